/*
 * Gives the kernel tests owning pointers for shapes and objects, a builder for triangle meshes and
 * a repeatable source of random input.
 */
#pragma once
#include "kernel/DtKernel.h"
#include "kernel/DtTypes.h"

#include <array>
#include <gtest/gtest.h>
#include <memory>
#include <random>
#include <vector>

struct ShapeDeleter {
    void operator()(DT_Shape* s) const { DT_DeleteShape(s); }
};
using ShapePtr = std::unique_ptr<DT_Shape, ShapeDeleter>;
struct ObjectDeleter {
    void operator()(DT_Object* o) const { DT_DestroyObject(o); }
};
using ObjectPtr = std::unique_ptr<DT_Object, ObjectDeleter>;

using Corners = std::array<DT_Vec3, 3>;

/* Vertices gather in the thread's buffer, and DT_EndUnsafe closes one triangle. These calls must
   stay between DT_NewComplexShape and DT_EndComplexShape. */
inline ShapePtr MakeMesh(const std::vector<Corners>& triangles) {
    ShapePtr shape(DT_NewComplexShape(nullptr));
    DT_C_StaticData* buffer = GetUnsafeThreadBuffer();
    for (const Corners& t : triangles) {
        for (const DT_Vec3& p : t) {
            const double v[3] = {p.x, p.y, p.z};
            DT_VertexUnsafe(v, buffer);
        }
        DT_EndUnsafe(buffer);
    }
    DT_EndComplexShape();
    return shape;
}

/* The state lives in engine alone, so equal seeds and an equal order of draws repeat a run; an
   added draw shifts all later values. */
struct Random {
    std::mt19937 engine;
    explicit Random(unsigned seed) : engine(seed) {}
    double operator()(double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(engine);
    }
    /* Uniform in a cube, not a ball: the length can reach size times the root of 3. */
    DT_Vec3 point(double size) {
        DT_Vec3 p;
        for (int i = 0; i < 3; ++i) p[i] = (*this)(-size, size);
        return p;
    }
    void place(DT_Object* object, double size) {
        const double q[4] = {(*this)(-1, 1), (*this)(-1, 1), (*this)(-1, 1), (*this)(-1, 1)};
        double p[3];
        Store(point(size), p);
        DT_SetOrientation(object, q);
        DT_SetPosition(object, p);
    }
    /* The edge bounds each coordinate of the offsets from p, so corners may lie up to size + edge
       out. */
    std::vector<Corners> triangles(int count, double size, double edge) {
        std::vector<Corners> result;
        for (int i = 0; i < count; ++i) {
            const DT_Vec3 p = point(size), q = p + point(edge);
            result.push_back({p, q, p + point(edge)});
        }
        return result;
    }
};
