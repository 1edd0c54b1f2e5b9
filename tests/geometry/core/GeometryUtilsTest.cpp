/*
 * Checks the helpers that classify elements and contours, and the transformation of arcs,
 * polylines and contours in space by a matrix. One arc is carried through most of the
 * transformation test and is reversed halfway, so the later expectations rest on the reversed
 * direction. Matrices start as the identity and get single entries changed, each to bring out one
 * property. Refused input is checked by its exception, often by the exact text.
 */
#include "geometry/core/qx3dTransformationFactory.h"
#include "geometry/core/qxGeometryUtils.h"
#include "tests/Thrown.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace {

using Matrix = qxMatrix<double, 4, 4>;
using Arc = qx3dArc<double>;
using Point = qxTPoint3d<double>;

// Contours hold their elements by pointer, so this puts a copy on the heap and leaves the local
// element independent of it.
template<class E> auto Owned(const E& element) {
    return misc::qxAutoPointer<E>(new E(element));
}

} // namespace

TEST(GeometryUtils, TellElementsApart) {
    const qx2dArc<double> quarter({0, 0}, 1, 0, 90), half({0, 0}, 1, 0, 180), circle({0, 0}, 1, 0, 360);
    const qx2dLine<double> line({0, 0}, {3, 4});
    EXPECT_TRUE(qxGeometryUtils::IsArc(quarter));
    EXPECT_FALSE(qxGeometryUtils::IsArc(line));
    EXPECT_TRUE(qxGeometryUtils::IsLine(line));
    // The second pair of parentheses keeps the comma between the template arguments from splitting
    // the macro argument.
    EXPECT_FALSE((qxGeometryUtils::IsGeometry<qx3dArc<double>, qx2dGeometryConstVisitorParam<double>>(half)));
    EXPECT_TRUE(qxGeometryUtils::IsBoundingBoxSpannedByEndPoints(quarter));
    // The half circle rises to (0, 1), while both of its ends lie at y = 0.
    EXPECT_FALSE(qxGeometryUtils::IsBoundingBoxSpannedByEndPoints(half));
    EXPECT_FALSE(qxGeometryUtils::AllBoundingBoxesSpannedByEndPoints(
        std::vector<misc::qxAutoPointer<qx2dGeometry<double>>>{Owned(line), Owned(half)}));
    EXPECT_TRUE(qxGeometryUtils::IsClosed(circle, 0.));
    EXPECT_FALSE(qxGeometryUtils::IsClosed(half, 0.));

    qx2dContour<double> inner, outer;
    inner.AddGeometry(Owned(half));
    outer.AddGeometry(Owned(inner));
    EXPECT_TRUE(qxGeometryUtils::HasArc(inner));
    // Only direct elements are looked at: the arc sits one level deeper, inside the nested
    // contour.
    EXPECT_FALSE(qxGeometryUtils::HasArc(outer));
    const qx2dContour<double> empty;
    // Through the base class an empty contour is merely not closed, whereas a list that holds one
    // throws.
    EXPECT_FALSE(qxGeometryUtils::IsClosed(static_cast<const qx2dGeometry<double>&>(empty), 0.));
    EXPECT_EQ(MessageOf([&] { qxGeometryUtils::IsClosed(std::vector{empty}, 0.); }),
              "cadcam::qxGeometryUtils::IsClosed: Can't define if empty contour is closed.");
    // The ends differ in height by just the 0.25 allowed, and their average is 0.125. With 0.2
    // allowed the same line is refused.
    EXPECT_EQ(qxGeometryUtils::GetAverageHeight(qx3dLine<double>({0, 0, 0}, {5, 0, 0.25}), 0.25), 0.125);
    EXPECT_THROW(qxGeometryUtils::GetAverageHeight(qx3dLine<double>({0, 0, 0}, {5, 0, 0.25}), 0.2),
                 misc::qxException);
}

TEST(TransformationFactory, KeepsTheDirectionOfArcs) {
    Arc arc({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}, 1e-9);
    Matrix scaling, stretched, projective;
    // Equal scaling of all axes keeps a circle round; stretching X alone would make an ellipse of
    // it.
    scaling(0, 0) = scaling(1, 1) = scaling(2, 2) = 2;
    stretched(0, 0) = 2;
    projective(3, 3) = 2;
    EXPECT_EQ(qx3dTransformationFactory::Transform(arc, scaling).GetStartVector(), Point(2, 0, 0));
    EXPECT_EQ(MessageOf([&] { qx3dTransformationFactory::Transform(arc, stretched); }),
              "cadcam::qx3dTransformationFactory::Transform: Arc can't be transformed to an arc with this "
              "matrix.");
    EXPECT_EQ(MessageOf([&] { qx3dTransformationFactory::Transform(arc, projective); }),
              "cadcam::qx3dTransformationFactory::Transform: Only affine transformations supported");
    arc.Reverse();
    const Arc moved = qx3dTransformationFactory::Transform(arc, Matrix::CreateTranslation({5, 5, 5}));
    // The result carries the reversal in its own data and not as a flag: it starts at the former
    // end, (0, 1, 0) + (5, 5, 5).
    EXPECT_FALSE(moved.IsReversed());
    EXPECT_EQ(moved.GetStartPoint(), Point(5, 6, 5));
    EXPECT_EQ(moved.GetEndPoint(), Point(6, 5, 5));

    Matrix mirror;
    mirror(0, 0) = -1;
    // A mirror turns the sense of rotation around, yet the sweep has to come out as a positive
    // quarter.
    EXPECT_NEAR(qx3dTransformationFactory::Transform(arc, mirror).GetSweepAngleDeg(), 90, 1e-9);
    const qx3dArc<float> small({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}, 1e-6f);
    // Near 3000 neighbouring floats are about 2.4e-4 apart, far more than the 1e-6 given to the
    // arc. Moving there and back must not be refused for that.
    const auto away = qxMatrix4<float>::CreateTranslation({3000, 1000, 0}),
               back = qxMatrix4<float>::CreateTranslation({-3000, -1000, 0});
    EXPECT_NO_THROW(
        qx3dTransformationFactory::Transform(qx3dTransformationFactory::Transform(small, away), back));

    Matrix flat;
    flat(2, 2) = 0;
    const qx3dPolyLine<double> line({{0, 0, 0}, {0, 0, 1}, {1, 0, 0}});
    // Flattening drops (0, 0, 1) onto (0, 0, 0), and the repeated point is left out.
    EXPECT_EQ(qx3dTransformationFactory::Transform(line, flat).GetPoints(),
              (std::vector<Point>{{0, 0, 0}, {1, 0, 0}}));
    qx3dContour<double> contour;
    contour.AddGeometry(Owned(arc));
    EXPECT_EQ(qx3dTransformationFactory::Transform(contour, scaling).GetElements().size(), 1u);
    contour.AddGeometry(Owned(line));
    // A contour is transformed element by element only for supported kinds; a polyline inside it
    // is refused, though it can be transformed by itself.
    EXPECT_EQ(MessageOf([&] { qx3dTransformationFactory::Transform(contour, scaling); }), "Not implemented");
}
