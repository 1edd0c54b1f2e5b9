/*
 * Supplies tests with random triangle meshes and with the update handler objects that collision
 * operations report to. MakeMesh draws its corners through RandomPoint and Random, which share one
 * engine with a fixed seed. A mesh therefore depends on the draws made before it in the same test,
 * while gtest's new fixture per test starts the sequence again.
 */
#pragma once
#include "collision/operation/CollOptMesh.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "misc/src/qxUpdateHandlerStatistics.h"

#include <gtest/gtest.h>
#include <random>

using namespace cc;
using Point = collTri::Point;

class Obstacles : public testing::Test {
protected:
    double Random(double low, double high) { return std::uniform_real_distribution<>(low, high)(random); }
    Point RandomPoint(double size) { return {Random(-size, size), Random(-size, size), Random(-size, size)}; }

    MeshPtr MakeMesh(int count, double extent, double size, double thickness = 1) {
        cadcam::qxTMeshBuilder<double> builder(1e-12);
        /* Scales the z of finished corners, so a thickness below 1 squeezes the mesh towards the
           plane z = 0. With extent 10, size 2 and thickness 0.1, heights stay within 1.2 instead
           of 12. */
        const auto flat = [&](Point p) {
            p.z *= thickness;
            return p;
        };
        for (int i = 0; i < count; ++i) {
            const Point corner = RandomPoint(extent);
            builder.AddTriangle(flat(corner), flat(corner + RandomPoint(size)),
                                flat(corner + RandomPoint(size)), {0, 0, 1});
        }
        MeshPtr mesh(new cadcam::qxTMesh<double>(measures::qxMetric));
        mesh->AssignWeldingPoints(builder);
        return mesh;
    }

    std::mt19937 random{4};
    /* Members are initialised in the order of declaration, and each of these three needs the one
       before it. */
    misc::qxAutoPointer<interact::qxUpdateHandlerInterface> handler{new interact::qxUpdateHandlerGeneric};
    interact::qxUpdateHandlerManager manager{misc::qxAutoPointer<interact::qxUpdateHandlerOperationTree>(
        new interact::qxUpdateHandlerOperationTree(handler))};
    interact::qxUpdateHandlerExecutant::Ptr reporter = manager.GetRootExecutant();
};
