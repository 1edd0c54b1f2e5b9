/*
 * Checks the records of 2d geometry for float and double: a type number, then the data, with
 * points and nested elements as records of their own. ReadGeometry rewinds a stream and reads one
 * record as a given version, As casts the result to the class that is expected, and GetBytesOf
 * writes a geometry for comparison by bytes. Streams put together by hand pin down the layouts of
 * older versions and the errors for data that cannot be read. In these streams 0 is a point, 1 a
 * line, 2 an arc, 4 a contour and 5 a polyline.
 */
#include "tests/serialization/ByteStream.h"

#include <cmath>

namespace {

template<class T> using Ptr = misc::qxAutoPointer<qx2dGeometry<T>>;
template<class T> using P2 = qxTPoint2d<T>;

template<class T> Ptr<T> ReadGeometry(ByteStream& stream, std::uint32_t version = 2149) {
    stream.Seek(0);
    qxBI2dGeometry<T> reader(stream, version, true);
    Ptr<T> geometry;
    reader >> geometry;
    return geometry;
}
// A cast of a reference throws std::bad_cast for another class, so a wrong type ends the test at
// once. The reference lives only as long as the geometry it was taken from.
template<class E, class T> const E& As(const Ptr<T>& geometry) {
    return dynamic_cast<const E&>(*geometry);
}
template<class T> std::string GetBytesOf(const qx2dGeometry<T>& geometry) {
    ByteStream stream;
    qxBO2dGeometry<T>(stream) << geometry;
    return stream.GetBytes();
}

template<class T> class GeometryRecord : public testing::Test {};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(GeometryRecord, Precisions);

TYPED_TEST(GeometryRecord, ContourOfEveryKindComesBack) {
    using T = TypeParam;
    qx2dContour<T> inner, contour;
    inner.AddGeometry(misc::MakeAuto<qx2dPoint<T>>(P2<T>(7, 8)));
    contour.AddGeometry(misc::MakeAuto<qx2dLine<T>>(P2<T>(1, 2), P2<T>(3, 4)));
    const auto arc = misc::MakeAuto<qx2dArc<T>>(P2<T>(1, 1), T(2), T(30), T(100));
    // Reversing turns the sweep of 100 into -100, so the sign has to survive as well as the end
    // points.
    arc->Reverse();
    contour.AddGeometry(arc);
    contour.AddGeometry(misc::MakeAuto<qx2dPolyLine<T>>(std::vector{P2<T>(0, 0), P2<T>(1, 0), P2<T>(1, 5)}));
    // A contour within a contour makes the reader call itself for an element.
    contour.AddGeometry(misc::MakeAuto<qx2dContour<T>>(inner));

    ByteStream stream;
    qxBO2dGeometry<T>(stream) << contour;
    const auto read = ReadGeometry<T>(stream);
    EXPECT_TRUE(stream.IsAtEnd());

    const auto& elements = As<qx2dContour<T>>(read).GetElements();
    ASSERT_EQ(elements.size(), 4u);
    auto element = elements.begin();
    EXPECT_EQ((*element)->GetStartPoint(), P2<T>(1, 2));
    EXPECT_EQ((*element++)->GetEndPoint(), P2<T>(3, 4));
    const auto& readArc = As<qx2dArc<T>>(*element++);
    EXPECT_EQ(readArc.GetStartPoint(), arc->GetStartPoint());
    EXPECT_EQ(readArc.GetEndPoint(), arc->GetEndPoint());
    EXPECT_EQ(readArc.GetStoredSweepAngle(), T(-100));
    EXPECT_EQ(As<qx2dPolyLine<T>>(*element++).GetPoints().back(), P2<T>(1, 5));
    EXPECT_EQ(As<qx2dContour<T>>(*element).GetElements().front()->GetStartPoint(), P2<T>(7, 8));

    // Writing what was read must give the same bytes, which also covers data that the checks above
    // leave out.
    EXPECT_EQ(GetBytesOf<T>(*read), stream.GetBytes());
}

TYPED_TEST(GeometryRecord, EveryPointIsARecordOfItsOwn) {
    using T = TypeParam;
    // The counts and types keep their width, while the coordinates take that of T.
    EXPECT_EQ(GetBytesOf<T>(qx2dLine<T>({1, 2}, {3, 4})),
              ByteStream(1, 0, T(1), T(2), 0, T(3), T(4)).GetBytes());
    EXPECT_EQ(GetBytesOf<T>(qx2dPolyLine<T>({{5, 6}})), ByteStream(5, Size(1), 0, T(5), T(6)).GetBytes());
}

TEST(GeometryRecords, PolyLineCountsItsLinesInOldStreams) {
    // Three points follow a count of 2. Up to version 391 that means two lines and so three
    // points; from 392 on it means two points, and the third stays unread.
    ByteStream stream(5, Size(2), 0, 0., 0., 0, 1., 0., 0, 2., 0.);
    EXPECT_EQ(As<qx2dPolyLine<double>>(ReadGeometry<double>(stream, 391)).GetPoints().size(), 3u);
    EXPECT_TRUE(stream.IsAtEnd());
    EXPECT_EQ(As<qx2dPolyLine<double>>(ReadGeometry<double>(stream, 392)).GetPoints().size(), 2u);
    // No lines must give no points, not the one that adding 1 to the count would give.
    ByteStream empty(5, Size(0));
    EXPECT_TRUE(As<qx2dPolyLine<double>>(ReadGeometry<double>(empty, 391)).GetPoints().empty());
}

TEST(GeometryRecords, PointsThatCoincideAreJoined) {
    // For double 1e-13 counts as the same place and 1e-7 does not; for float 1e-7 already does.
    // Each list of three thus loses one point.
    ByteStream doubles(5, Size(3), 0, 0., 0., 0, 1e-13, 0., 0, 1e-7, 0.);
    EXPECT_EQ(As<qx2dPolyLine<double>>(ReadGeometry<double>(doubles)).GetPoints().size(), 2u);
    ByteStream floats(5, Size(3), 0, 0.f, 0.f, 0, 1e-7f, 0.f, 0, 1.f, 0.f);
    EXPECT_EQ(As<qx2dPolyLine<float>>(ReadGeometry<float>(floats)).GetPoints().size(), 2u);
}

TEST(GeometryRecords, ArcHasEndPointsFromVersion914On) {
    // Centre, radius 10, start angle 0 and sweep 90: the short form, from which the end points
    // (10, 0) and (0, 10) are calculated.
    ByteStream stream(2, 0, 0., 0., 10., 0., 90.);
    const auto shortSize = stream.GetSize();
    // Differs a little from the calculated 10, close enough to be accepted as the same arc,
    // whereas the 0.001 of the conflict below is refused.
    const double nearlyTen = 10 + 1e-12;
    stream.Put(0, nearlyTen, 0., 0, 0., 10.);
    // Version 921 is an exception that has the short form again, between 920 and 922 with the long
    // one. The position shows that the appended end points were not touched.
    for (const std::uint32_t version : {3u, 913u, 921u}) {
        const auto arc = ReadGeometry<double>(stream, version);
        EXPECT_EQ(stream.GetPosition(), shortSize) << version;
        EXPECT_EQ(arc->GetStartPoint(), P2<double>(10, 0));
    }
    for (const std::uint32_t version : {914u, 920u, 922u, 2149u}) {
        const auto arc = ReadGeometry<double>(stream, version);
        EXPECT_TRUE(stream.IsAtEnd()) << version;
        EXPECT_EQ(arc->GetStartPoint(), P2<double>(nearlyTen, 0));
    }
    // The stored start is at 10.001 where centre, radius and angle give 10.
    ByteStream conflict(2, 0, 0., 0., 10., 0., 90., 0, 10.001, 0., 0, 0., 10.);
    EXPECT_EQ(GetError([&] { ReadGeometry<double>(conflict); }),
              "0 cadcam::qx2dArc<double>::qx2dArc: Arc end points are in conflict with other data.");
}

TEST(GeometryRecords, RefusesWhatItCannotRead) {
    // Types without a reader are told apart from unknown numbers. Type 9 is refused here because
    // the plain reader has no curve class to fill.
    const struct {
        std::int32_t type;
        const char* error;
    } cases[] = {{-1, "0 Unknown geometric type"},
                 {3, "0 Please define >> operator for spline."},
                 {6, "0 Please define >> operator for closed contour."},
                 {7, "0 Unknown geometric type"},
                 {8, "0 Please define >> operator for ellipse."},
                 {9, "0 Please setup a valid Bezier object."},
                 {10, "0 Unknown geometric type"}};
    for (const auto& [type, error] : cases) {
        ByteStream stream(type, 0., 0., 0., 0.);
        EXPECT_EQ(GetError([&] { ReadGeometry<double>(stream); }), error) << type;
    }
    // A line whose first point is an empty contour; the type of a nested record is checked too.
    ByteStream contourAsLineEnd(1, 4, Size(0), 0, 0., 0.);
    EXPECT_EQ(GetError([&] { ReadGeometry<double>(contourAsLineEnd); }),
              "0 Geometry type is differs from expected geometry type");
}

TEST(GeometryRecords, DamagedStreamsEndInAnError) {
    for (const std::int32_t type : {4, 5}) {
        // A count of 2^60 must not lead to reserving memory for that many elements; the reader has
        // to find the end of the stream instead.
        ByteStream stream(type, Size(1) << 60, 0, 0., 0.);
        EXPECT_EQ(GetError([&] { ReadGeometry<double>(stream); }), EndOfStream);
    }
    ByteStream nested;
    // Each level is a contour with one element, the next contour. A limit on the depth has to stop
    // the reader before 100000 nested calls use up the stack.
    for (int i = 0; i < 100000; ++i) nested.Put(4, Size(1));
    EXPECT_EQ(GetError([&] { ReadGeometry<double>(nested); }), "0 Contours are nested too deeply");
}

// A curve class as an extension would bring it.
class TestCurve : public qx2dCurve<double> {
public:
    void Polygonize(int, qx2dPolyLine<double>&) const override {}
    // Two control points make degree 1, which matches the 1 ahead of the two points in the stream
    // below.
    int GetDegree() const override { return int(points.size()) - 1; }
    void SetControlPoints(int, const std::vector<P2<double>>& p) override { points = p; }
    const qx2dBoundingBox<double>& GetBoundingBox() const override { return box; }
    // Needs at least one control point, since front and back of an empty vector are undefined.
    const P2<double>& GetStartPoint() const override { return points.front(); }
    const P2<double>& GetEndPoint() const override { return points.back(); }
    bool IsValid(double) const override { return true; }
    double GetLength() const override { return 0; }

    std::vector<P2<double>> points;
    qx2dBoundingBox<double> box;
};

TEST(GeometryRecords, BezierCurvesAndBoxesForExtensions) {
    struct Reader : qxBI2dGeometry<double> {
        using qxBI2dGeometry::qxBI2dGeometry;
        // Type 9 arrives here. The override creates the object, hands it to the caller's pointer
        // and lets the base class fill it.
        misc::qxBinInputStream& ReadBezierCurve(Ptr<double>& geometry) override {
            const auto curve = misc::MakeAuto<TestCurve>();
            geometry = curve;
            // The cast picks the operator for curves, which fills the object through
            // SetControlPoints.
            return *this >> static_cast<qx2dCurve<double>&>(*curve);
        }
    };
    ByteStream stream(9, 1, 0, 1., 2., 0, 3., 4., /* box */ 5., 1., 2., 7.);
    stream.Seek(0);
    Reader reader(stream, 2149, true);
    Ptr<double> curve;
    reader >> curve;
    EXPECT_EQ(curve->GetEndPoint(), P2<double>(3, 4));
    qx2dBoundingBox<double> box;
    reader >> box;
    // The box is two bare corners, (5, 1) and (2, 7), in any order; minimum and maximum are sorted
    // out for each axis.
    EXPECT_EQ(box.min, P2<double>(2, 1));
    EXPECT_EQ(box.max, P2<double>(5, 7));
    // The plain writer has no such extension and refuses the curve.
    EXPECT_EQ(GetError([&] { GetBytesOf<double>(*curve); }), "0 Please setup a valid Bezier object.");
}

} // namespace
