/*
 * Checks that attribute maps, knot vectors and matrices survive being written and read back, and
 * that their bytes keep a fixed layout. Write puts a value into a new stream; Read rewinds a
 * stream, reads it into a second object and returns the error text, which is empty on success.
 * Streams built by hand serve as the expected bytes and as damaged input.
 */
#include "serialization/qxBICadcamTypes2.h"
#include "serialization/qxBOCadcamTypes.h"
#include "tests/serialization/ByteStream.h"

using namespace cadcam;

namespace {

// The end of the stream is checked only if reading doesn't throw: a leftover byte fails the test,
// while a damaged stream just returns its message.
std::string Read(ByteStream& stream, auto& value, std::uint32_t version = 2149) {
    stream.Seek(0);
    return GetError([&] {
        qxBICadcamTypes2(stream, version, false, nullptr, true, true) >> value;
        EXPECT_TRUE(stream.IsAtEnd());
    });
}
template<class T> ByteStream Write(const T& value) {
    ByteStream stream;
    qxBOCadcamTypes(stream, false) << value;
    return stream;
}

} // namespace

TEST(AttributeRecord, ComesBackWithEveryKey) {
    using Map = qxTPAttributes;
    Map all;
    Map::ForEachKey([&]<Map::Key K>() { all.SetAttribute<K>(Map::Type<K>(1.5 * int(K))); });
    Map read;
    ByteStream stream = Write(all);
    // The count takes 8 bytes. Each of the 72 records then has a 4 byte key and an 8 byte size
    // before its value: 51 values of one byte, 16 of four and 5 of eight, 1027 bytes in all.
    EXPECT_EQ(stream.GetSize(), 8u + 72 * 12 + 51 * 1 + 16 * 4 + 5 * 8);
    EXPECT_EQ(Read(stream, read), "");
    EXPECT_TRUE(read == all);
    read.SetAttribute<Map::AC_GEODESIC_DISTANCE>(42.0000000001);
    EXPECT_FALSE(read == all);

    Map one;
    one.SetAttribute<Map::ROTATION_NUMBER>(3);
    EXPECT_EQ(Write(one).GetBytes(), ByteStream(Size(1), 14, Size(4), 3).GetBytes());
    EXPECT_EQ(Write(Map()).GetBytes(), ByteStream(Size(0)).GetBytes());
}

TEST(AttributeRecord, PassesOverWhatItDoesntExpect) {
    using Map = qxTPAttributes;
    Map read;
    // Of these seven records just key 14 with value 3 is kept. The others are passed over by their
    // stated size, so reading still ends at the last byte, and the second record for key 14
    // doesn't replace the 3 with 6.
    ByteStream stream(Size(7), 0, Size(2), std::int16_t(1), -5, Size(0), 14, Size(4), 3, 9, Size(4), 5, 14,
                      Size(4), 6, 73, Size(1), true, 20, Size(1), true);
    EXPECT_EQ(Read(stream, read), "");
    EXPECT_EQ(read.GetAttribute<Map::ROTATION_NUMBER>(), 3);
    EXPECT_EQ(read.GetCount(), 1u);

    // The size in wide is 2^64 - 8. Added to position 20, behind count, key and size, it would
    // wrap around to 12, which lies inside the stream again.
    ByteStream none, wide(Size(1), 99, ~Size(7), 1.), many(~Size(0));
    // For version 279 no attribute bytes are read, not even a count, so an empty stream is no
    // error.
    EXPECT_EQ(Read(none, read, 279), "");
    EXPECT_EQ(Read(wide, read), EndOfStream);
    EXPECT_EQ(Read(many, read), EndOfStream);
}

TEST(Attributes, AreCopiedAndCompared) {
    using Map = qxTPAttributes;
    Map source, target;
    EXPECT_TRUE(source == target);
    EXPECT_EQ(GetError([&] { source.GetAttribute<Map::NON_CUTTING>(); }), "0 Attribute not set");
    source.SetAttribute<Map::NON_CUTTING>(false);
    EXPECT_FALSE(source == target);
    const Map shared(source);
    source.SetAttribute<Map::NON_CUTTING>(true);
    EXPECT_FALSE(shared.GetAttribute<Map::NON_CUTTING>());
    target.SetAttribute<Map::GOUGE_FLAGS>(7);
    target.CopyAttributes(source);
    EXPECT_TRUE(target.GetAttribute<Map::NON_CUTTING>());
    // CopyAttributes merges: GOUGE_FLAGS stays and NON_CUTTING joins it.
    EXPECT_EQ(target.GetCount(), 2u);
    // NaN is unequal even to itself, so a fresh copy of the map differs from its source.
    source.SetAttribute<Map::AC_GEODESIC_DISTANCE>(std::nan(""));
    EXPECT_FALSE(source == Map(source));
}

TEST(ValueRecords, ComeBack) {
    qxUVKnotVectors knots(3, 2), readKnots(1, 1);
    knots.SetU(2, 5);
    knots.SetV(0, 7);
    ByteStream stream = Write(knots);
    EXPECT_EQ(stream.GetBytes(), ByteStream(Size(3), Size(2), 0., 0., 5., 7., 0.).GetBytes());
    EXPECT_EQ(Read(stream, readKnots), "");
    EXPECT_EQ(readKnots.GetUVector(), knots.GetUVector());
    EXPECT_EQ(readKnots.GetVVector(), knots.GetVVector());
    EXPECT_EQ(GetError([&] { knots.GetU(3); }), "2052 Index out of bounds");
    EXPECT_EQ(GetError([&] { knots.SetV(2, 1); }), "2052 Index out of bounds");

    const auto check = [](const auto& element, const std::string& bytes) {
        using Element = std::decay_t<decltype(element)>;
        qxDynamicMatrix<Element> matrix(2, 3), read(1, 1);
        matrix[1][0] = element;
        ByteStream stream = Write(matrix);
        // Rows follow one another: in a 2 by 3 matrix [1][0] is element 3, with three zero
        // elements before it and two behind.
        EXPECT_EQ(stream.GetBytes(), ByteStream(Size(2), Size(3)).GetBytes() +
                                         std::string(3 * sizeof element, '\0') + bytes +
                                         std::string(2 * sizeof element, '\0'));
        EXPECT_EQ(Read(stream, read), "");
        EXPECT_EQ(read.GetRowCount(), 2u);
        EXPECT_EQ(read[0], matrix[0]);
        EXPECT_EQ(read[1], matrix[1]);
    };
    check(4., ByteStream(4.).GetBytes());
    check(qxTPoint3d<double>(1, 2, 3), ByteStream(1., 2., 3.).GetBytes());
    check(std::array{1., 2., 3., 4.}, ByteStream(1., 2., 3., 4.).GetBytes());
    std::array<double, 3> triple{};
    ByteStream three(1., 2., 3.);
    EXPECT_EQ(Read(three, triple), "");
    EXPECT_EQ(triple, (std::array{1., 2., 3.}));
}

TEST(ValueRecords, HaveSizesThatCanBe) {
    const std::string noKnots = "2252 Cannot create 0 sized uv knot vectors",
                      noMatrix = "2350 Cannot create a 0 sized matrix";
    qxUVKnotVectors knots(1, 1);
    qxDynamicMatrix<double> matrix(1, 1);
    for (const auto& [first, second] : {std::pair(Size(0), Size(4)), {4, 0}}) {
        ByteStream stream(first, second, 1., 2.);
        EXPECT_EQ(Read(stream, knots), noKnots);
        EXPECT_EQ(Read(stream, matrix), noMatrix);
    }
    // The sizes promise 10^10 doubles, 80 GB, but the million bytes behind them hold 125000.
    // Reading has to end with EndOfStream instead of failing to get the promised memory.
    const ByteStream promising(Size(100000), Size(100000));
    ByteStream large(promising);
    std::size_t size = 1000000;
    large.Seek(16);
    large.Write(std::vector<char>(size).data(), size);
    EXPECT_EQ(Read(large, matrix), EndOfStream);
}
