/*
 * Checks the geometry of the solid shapes in float and double: bounding boxes, local frames,
 * volumes, areas and the conditions for building them. The frame matrix links most of it, since
 * points known in a shape's own coordinates are carried through it and compared with corners, ends
 * or the bounding box. The remaining tests cover the visitor dispatch, bounding boxes after a move
 * and the ownership of centre points.
 */
#include "geometry/mesh/qx3dShape.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

namespace {

using std::numbers::pi;

template<class T> using P = qxTPoint3d<T>;
template<class T> misc::qxAutoPointer<qx3dPoint<T>> At(T x, T y, T z) {
    return misc::qxAutoPointer<qx3dPoint<T>>(new qx3dPoint<T>(x, y, z));
}

template<class T> class ShapeTest : public testing::Test {
protected:
    static constexpr double Near = std::is_same_v<T, float> ? 1e-4 : 1e-12;
    static void ExpectNear(const P<T>& a, const P<T>& b) {
        EXPECT_NEAR(a.x, b.x, Near);
        EXPECT_NEAR(a.y, b.y, Near);
        EXPECT_NEAR(a.z, b.z, Near);
    }
    // Takes the point by value because Transform changes it in place.
    static P<T> Apply(const qxMatrix<T, 4, 4>& m, P<T> p) {
        p.Transform(m, false);
        return p;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ShapeTest, Precisions);

TYPED_TEST(ShapeTest, BoxesOfTiltedSolidsAreExact) {
    using T = TypeParam;
    const auto c1 = At<T>(1, 2, 3), c2 = At<T>(4, 0, 5);
    const qxTruncatedCone<T> cone(c1, c2, 7, 3, T(0.5));
    // The end discs by sampling.
    qx3dBoundingBox<T> sampled;
    const auto frame = GetTransformationMatrix(cone);
    const T half = cone.GetHeight() / 2;
    // Steps of a tenth of a degree. Between two samples the rim of radius 3 rises by about 1e-6 at
    // most, well below the 1e-4 allowed.
    for (int i = 0; i < 3600; ++i) {
        const T s = T(std::sin(pi * i / 1800)), c = T(std::cos(pi * i / 1800));
        // The frame has its origin halfway between the centres and its y axis along them, so the
        // disc of radius 3 lies at -half and the one of radius 0.5 at +half.
        sampled.Add(this->Apply(frame, {3 * s, -half, 3 * c}));
        sampled.Add(this->Apply(frame, {T(0.5) * s, half, T(0.5) * c}));
    }
    const auto& box = cone.GetBoundingBox();
    for (int axis = 0; axis < 3; ++axis) {
        EXPECT_NEAR(box.min[axis], sampled.min[axis], 1e-4);
        EXPECT_NEAR(box.max[axis], sampled.max[axis], 1e-4);
    }
}

TYPED_TEST(ShapeTest, FrameCarriesTheLocalBoxOntoTheBox) {
    using T = TypeParam;
    const qxBox<T> box(At<T>(1, 2, 3), 2, 4, 6, At<T>(1, 1, 2), 40);
    const auto frame = GetTransformationMatrix(box);
    for (int corner = 0; corner < 8; ++corner) {
        const int i = corner & 1, j = corner >> 1 & 1, k = corner >> 2;
        // The sizes 2, 4 and 6 give local corners at 1, 2 and 3 on either side of the centre.
        // Corner 6 is binary 110, so i, j, k are 0, 1, 1 and the point is (-1, 2, 3).
        this->ExpectNear(this->Apply(frame, {T(2 * i - 1), T(2 * (2 * j - 1)), T(3 * (2 * k - 1))}),
                         box.GetCorner(i, j, k)->GetPoint());
    }
    // With no extent in y the direction of that axis can't come from the size. It must equal the
    // one of a unit cube turned the same way.
    const qxBox<T> flat(At<T>(1, 2, 3), 2, 0, 6, At<T>(1, 1, 2), 40);
    EXPECT_EQ(GetTransformationMatrix(flat)(0, 1),
              GetTransformationMatrix(qxBox<T>(flat.GetCenter(), 1, 1, 1, flat.GetRotationAxis(), 40))(0, 1));
}

TYPED_TEST(ShapeTest, CenterlineFrameIsRightHanded) {
    using T = TypeParam;
    // Two ends lie along coordinate axes, where a fixed helper direction could be parallel to the
    // centre line.
    for (const P<T>& end : {P<T>(0, 0, 10), P<T>(10, 0, 0), P<T>(-1, 2, 3)}) {
        const qxCylinder<T> cylinder(At<T>(0, 0, 0), At<T>(end.x, end.y, end.z), 7, 1);
        const auto m = GetTransformationMatrix(cylinder);
        this->ExpectNear(this->Apply(m, {0, end.Length() / 2, 0}), end);
        // The columns are the axes of the frame; a mirrored frame would give -z.
        const P<T> x(m(0, 0), m(1, 0), m(2, 0)), y(m(0, 1), m(1, 1), m(2, 1)), z(m(0, 2), m(1, 2), m(2, 2));
        this->ExpectNear(Cross(x, y), z);
    }
}

TYPED_TEST(ShapeTest, VolumesAndAreas) {
    using T = TypeParam;
    const auto a = At<T>(0, 0, 0), b = At<T>(0, 0, 4);
    const double near = this->Near * 100;
    EXPECT_NEAR(qxCone<T>(a, b, 7, 3).GetVolume(), pi * 9 * 4 / 3, near);
    // The third argument decides which parts of the surface count. With 1 the cone has its mantle
    // alone, Pi * 3 * 5 with the slant length 5 from 3 and 4; with 7 the cylinder has its mantle
    // and both discs, with 0 nothing.
    EXPECT_NEAR(qxCone<T>(a, b, 1, 3).GetSurfaceArea(), pi * 3 * 5, near);
    EXPECT_NEAR(qxCylinder<T>(a, b, 7, 3).GetSurfaceArea(), 2 * pi * 9 + 2 * pi * 3 * 4, near);
    EXPECT_EQ(qxCylinder<T>(a, b, 0, 3).GetSurfaceArea(), 0);
    EXPECT_NEAR(qxSphere<T>(a, 3).GetVolume(), 36 * pi, near);
    // 2 * (2 * 3 + 3 * 4 + 2 * 4) = 52, and the rotation has no part in it.
    EXPECT_EQ(qxBox<T>(a, 2, 3, 4, b, 30).GetSurfaceArea(), 52);
    EXPECT_THROW(qxClosedTorus<T>(a, b, 3).GetVolume(), misc::qxException);
}

TYPED_TEST(ShapeTest, CentersMustDiffer) {
    using T = TypeParam;
    EXPECT_THROW(qxCylinder<T>(At<T>(0, 0, 0), At<T>(0, 0, 0), 7, 1), misc::qxException);
    // Centres 1e-13 apart count as one point, which leaves no direction for the axis.
    EXPECT_THROW(qxClosedTorus<T>(At<T>(0, 0, 0), At<T>(0, 0, T(1e-13)), 1), misc::qxException);
    EXPECT_THROW(qxCylinder<T>(At<T>(0, 0, 0), {}, 7, 1), misc::qxException);
    qxCylinder<T> moved;
    // Asked for before the move, so that a box remembered from here would show up below as
    // outdated.
    moved.GetBoundingBox();
    moved.SetCenters(At<T>(0, 0, 50), At<T>(0, 0, 90));
    EXPECT_NEAR(moved.GetBoundingBox().max.z, 90, 1e-4);
}

// A cone hands itself over as a truncated cone, so a visitor's own overload for cones is not
// reached this way.
TEST(Shape, ConesAreVisitedAsTruncatedOnes) {
    struct : qx3dShapeVisitor<double> {
        int seen = 0;
        void Visit(const qxBox<double>&) override { seen = 1; }
        void Visit(const qxCylinder<double>&) override { seen = 2; }
        void Visit(const qxCone<double>&) override { seen = 3; }
        void Visit(const qxClosedTorus<double>&) override { seen = 4; }
        void Visit(const qxTruncatedCone<double>&) override { seen = 5; }
        void Visit(const qxSphere<double>&) override { seen = 6; }
    } visitor;
    qxCone<double>().AcceptShapeVisitor(visitor);
    EXPECT_EQ(visitor.seen, 5);
}

TEST(Shape, CopiesOfCenterlineShapesHaveTheirOwnPoints) {
    const qxCylinder<double> original;
    const qxCylinder<double> copy(original);
    // The height follows the points as they are now, so moving one through its pointer lengthens
    // the original from 100 to 130. The copy would change too if it shared the point.
    original.GetCenter1()->SetPoint({0, 0, -80});
    EXPECT_EQ(copy.GetHeight(), 100);
    EXPECT_EQ(original.GetHeight(), 130);
}

} // namespace
