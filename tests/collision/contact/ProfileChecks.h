#pragma once
#include "collision/contact/Werkzeug.h"
#include "tests/collision/contact/Outline.h"

// Random comparisons of a profile with its outline, half of them at round coordinates, where the special
// cases are. The profile should fit into a ball of radius 5 about the origin.

// Points, lines and planes, with their normals and witnesses.
void ExpectDistances(prof::Werkzeug&, const Outline&, int count = 2000);
// Whole triangles and edges: these depend on the verdicts.
void ExpectTriangleDistances(prof::Werkzeug&, const Outline&, int count = 1000);
// Triangles that touch a rim with an edge, with a vertex, or with one that misses it by a billionth.
void ExpectTrianglesAtRim(prof::Werkzeug&, const Outline&, double z, double r, int count = 300);
// The times at which a translated profile meets points and edges.
void ExpectTranslations(prof::Werkzeug&, const Outline&, int count = 1000);
// General moves against triangles: no hit is missed, and the ends of each contact touch.
void ExpectMoves(prof::Werkzeug&, int count = 1000);
