/*
 * Writes solid shapes as byte records, compares them with bytes put together by hand and reads
 * them back. A record opens with a Size that is zero for no shape, then come a type tag and the
 * numbers in the shape's own precision. ExpectWritten runs this round trip for float and double.
 * The later tests feed hand-made streams to ReadShape to reach a cone tag that WriteShape does not
 * use, an absent shape and damaged input.
 */
#include "tests/serialization/ByteStream.h"

namespace {

template<class T> using Shape = misc::qxAutoPointer<qx3dShape<T>>;
template<class T> misc::qxAutoPointer<qx3dPoint<T>> At(T x, T y, T z) {
    return misc::MakeAuto<qx3dPoint<T>>(x, y, z);
}
template<class T> Shape<T> ReadShape(ByteStream& stream) {
    Shape<T> shape;
    stream.MakeReader().ReadShape(shape);
    return shape;
}
template<class T, class S> void ExpectWritten(const S& shape, ByteStream expected) {
    ByteStream stream;
    qxBOHelper(stream, false).WriteShape(misc::qxAutoPointer<const qx3dShape<T>>(new S(shape)));
    EXPECT_EQ(stream.GetBytes(), expected.GetBytes()) << typeid(S).name();

    const auto read = ReadShape<T>(stream);
    EXPECT_TRUE(stream.IsAtEnd());
    // Writing the shape that was read must give the same bytes again, so a number lost or
    // misplaced in reading shows up even where no getter is called.
    ByteStream again;
    qxBOHelper(again, false).WriteShape(read);
    EXPECT_EQ(again.GetBytes(), stream.GetBytes());
    EXPECT_EQ(read->GetBoundingBox().min, shape.GetBoundingBox().min);
    EXPECT_EQ(read->GetBoundingBox().max, shape.GetBoundingBox().max);
}

template<class T> class ShapeRecord : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ShapeRecord, Precisions);

TYPED_TEST(ShapeRecord, EveryShapeComesBack) {
    using T = TypeParam;
    const auto a = At<T>(1, 2, 3), b = At<T>(4, 5, 7);
    const Size there = 1;
    ExpectWritten<T>(qxBox<T>(a, 10, 20, 30, At<T>(0, 0, 1), 90),
                     ByteStream(there, 0, T(1), T(2), T(3), T(10), T(20), T(30), T(0), T(0), T(1), T(90)));
    ExpectWritten<T>(qxSphere<T>(a, 5), ByteStream(there, 1, T(1), T(2), T(3), T(5)));
    // The integer argument stands before the radius in the constructor but ends the record.
    ExpectWritten<T>(qxCylinder<T>(a, b, 3, 5),
                     ByteStream(there, 2, T(1), T(2), T(3), T(4), T(5), T(7), T(5), 3));
    ExpectWritten<T>(qxTruncatedCone<T>(a, b, 7, 5, 2),
                     ByteStream(there, 4, T(1), T(2), T(3), T(4), T(5), T(7), T(5), T(2), 7));
    // WriteShape stores a cone under the truncated cone's tag 4, with a second radius of zero.
    ExpectWritten<T>(qxCone<T>(a, b, 7, 5),
                     ByteStream(there, 4, T(1), T(2), T(3), T(4), T(5), T(7), T(5), T(0), 7));
    ExpectWritten<T>(qxClosedTorus<T>(a, b, 9),
                     ByteStream(there, 5, T(1), T(2), T(3), T(4), T(5), T(7), T(9)));
}

TEST(ShapeRecords, ConeRecordHasOneRadius) {
    // Tag 3 keeps its single radius, 6, between the two centres. These differ only in z, so the
    // height is 9 - 3 = 6. The leading 77 shows that a presence mark other than 1 is accepted.
    ByteStream stream(Size(77), 3, 1., 2., 3., 6., 1., 2., 9., 5);
    const auto shape = ReadShape<double>(stream);
    EXPECT_TRUE(stream.IsAtEnd());
    const auto& cone = dynamic_cast<const qxCone<double>&>(*shape);
    EXPECT_EQ(cone.GetRadius1(), 6);
    EXPECT_EQ(cone.GetRadius2(), 0);
    EXPECT_EQ(cone.GetHeight(), 6);
    EXPECT_EQ(cone.GetClosedEnds(), 5);

    ByteStream direct;
    qxBO3dShape<double>(direct).WriteCone(cone);
    // WriteCone puts out no presence mark, so the Size at the front is left out of the comparison.
    EXPECT_EQ(direct.GetBytes(), stream.GetBytes().substr(sizeof(Size)));
}

TEST(ShapeRecords, AbsentShape) {
    ByteStream stream;
    qxBOHelper(stream, false).WriteShape(Shape<double>());
    EXPECT_EQ(stream.GetBytes(), ByteStream(Size(0)).GetBytes());
    // Starts with a sphere to show that reading an absent shape clears the pointer.
    Shape<double> shape = misc::MakeAuto<qxSphere<double>>();
    stream.MakeReader().ReadShape(shape);
    EXPECT_FALSE(shape);
}

TEST(ShapeRecords, RefusesDamagedShapes) {
    for (const int tag : {6, -1}) {
        ByteStream stream(Size(1), tag, 0., 0., 0., 0.);
        EXPECT_EQ(GetError([&] { ReadShape<double>(stream); }), "0 Unknown geometric type");
    }
    // Both centres are (1, 2, 3), which leaves the cylinder without an axis.
    ByteStream flat(Size(1), 2, 1., 2., 3., 1., 2., 3., 5., 7);
    EXPECT_EQ(GetError([&] { ReadShape<double>(flat); }), "0 center1 and center2 should be not equal");
    // The sphere's centre is there but its radius is missing.
    ByteStream cut(Size(1), 1, 1., 2., 3.);
    EXPECT_EQ(GetError([&] { ReadShape<double>(cut); }), EndOfStream);
}

} // namespace
