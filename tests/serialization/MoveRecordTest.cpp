/*
 * Compares CNC moves, their extended attributes, machine moves, axis frames and flag arrays with
 * the bytes they are stored as. Record turns a value into bytes; ReadInto reads bytes of a given
 * stream version into a value and returns the error text, which is empty when reading worked. The
 * expected bytes are strung together field by field, so the C++ type of a literal matters: 1. and
 * 1.f are different fields. Tables of old versions mostly have rows on both sides of a change, and
 * 2149 is the form that is also written.
 */
#include "tests/serialization/CadcamRecords.h"
#include "toolpath/qxMoveMarker.h"
#include "toolpath/qxMoveVisitors.h"

#include <numbers>

using namespace toolbytes;
using Point = qxTPoint3d<double>;

namespace {

constexpr const char* UnknownMove = "2637 Unknown move type";
constexpr const char* WrongVersion = "2335 This file cannot be loaded, the software version does not match.";

} // namespace

TEST(MoveRecord, HasTheFieldsOfItsClass) {
    const qxCNCMove plain({1, 2, 3}, {0, 1, 0}, 4, true, 5, 6);
    const qx3axMove three({1, 2, 3}, {0, 1, 0}, 4, true, 5, 6);
    const qx5axMove bare(plain), five(plain, {7, 8, 9}, {1, 0, 0}, ~Size(1), true);
    // The record has another order than the constructor: the axis 0, 1, 0 comes after 4, true and
    // 5, and the last argument 6 ends the shared part. The rows put the kind before it and what a
    // class adds after it.
    const std::string common = Bytes(1., 2., 3., 4., true, 5, 0., 1., 0., 6.),
                      auxiliary = Bytes(true, 7., 8., 9., 1., 0., 0., ~Size(1));
    const auto marked = MakeAuto<qx5axMarkedMove>(five, qx5axMarkedMove::Markers());
    // The marker has no counterpart in the expected bytes, which are those of five apart from the
    // kind 4. Markers are thus not part of the record.
    marked->AddMarker(MakeAuto<qxMoveGenericMarker>(1));
    // The move is held by reference so that a derived one isn't sliced to qxCNCMove. The two
    // qx6axMove temporaries live as long as the array because braces initialize an aggregate;
    // giving this struct a constructor would leave the references dangling.
    const struct {
        const qxCNCMove& move;
        std::string bytes;
    } cases[] = {{three, Bytes(2, common)},
                 {bare, Bytes(1, common, false)},
                 {five, Bytes(1, common, auxiliary)},
                 {*marked, Bytes(4, common, auxiliary)},
                 {qx6axMove(bare, 0.5), Bytes(3, common, false, 0.5)},
                 {qx6axMove(five, qx6axMove::NoAngle), Bytes(3, common, auxiliary, -1e308)}};
    for (const auto& [move, bytes] : cases) {
        SCOPED_TRACE(GetTypeOfMove(move));
        EXPECT_EQ(Record(move), bytes);
        qxCNCMovePtr read;
        EXPECT_EQ(ReadInto(read, bytes), "");
        EXPECT_EQ(GetTypeOfMove(*read), GetTypeOfMove(move));
        EXPECT_EQ(Record(*read), bytes);
    }
    ByteStream none;
    EXPECT_EQ(GetError([&] { qxBOCadcamTypes(none, false) << plain; }), UnknownMove);
    EXPECT_EQ(none.GetSize(), 0u);
}

TEST(MoveRecord, CompactFormKeepsSixAxisMovesUsable) {
    const double tilt = std::sqrt(0.5);
    const qx6axMove move(qx5axMove(qxCNCMove({1, 2, 3}, {tilt, 0, tilt}, 0, false, 0, 0)), Point(0, 1, 0));
    EXPECT_EQ(Record(qx3axMove(), true).size(), 37u);
    qxCNCMovePtr read;
    EXPECT_EQ(ReadInto(read, Record(move, true), 2149, true), "");
    EXPECT_TRUE(static_cast<qx6axMove&>(*read).GetSide().IsWithinDistance(Point(0, 1, 0), 1e-5));
    EXPECT_EQ(ReadInto(read, Record(qx6axMove(), true), 2149, true), "");
    EXPECT_EQ(static_cast<qx6axMove&>(*read).GetAngle(), qx6axMove::NoAngle);

    // Half a turn is a little more when rounded.
    for (const double back : {std::numbers::pi, -std::numbers::pi}) {
        const qx6axMove backwards(qx5axMove(), back);
        EXPECT_EQ(ReadInto(read, Record(backwards, true), 2149, true), "");
        // Compared without a tolerance. As a float, pi is about 3.14159274, beyond half a turn by
        // some 9e-8. A reader that brought this back into range by subtracting a full turn would
        // make almost -pi of it, so both signs are tried.
        EXPECT_EQ(static_cast<qx6axMove&>(*read).GetAngle(), back);
    }

    const qx6axMove withoutAxis(qx5axMove(qxCNCMove({1, 2, 3}, {}, 0, false, 0, 0)), 1.);
    EXPECT_EQ(ReadInto(read, Record(withoutAxis)), "");
    EXPECT_TRUE(static_cast<qx6axMove&>(*read) == withoutAxis);
}

TEST(MoveRecord, ReadsOldStreams) {
    const qxCNCMove plain({1, 2, 3}, {0, 1, 0}, 4, true, 5, 0);
    const qx3axMove position({1, 2, 3}, {0, 0, 1}, 0, false, 0, 0),
        upright({1, 2, 3}, {0, 0, 1}, 4, true, 5, 0), three({1, 2, 3}, {0, 1, 0}, 4, true, 5, 0),
        parameterized({1, 2, 3}, {0, 1, 0}, 4, true, 5, 6);
    const qx5axMove five(plain), withVectors(plain, {7, 8, 9}, {1, 0, 0}, 0, true),
        withId(plain, {7, 8, 9}, {1, 0, 0}, 11, true);
    const qx5axMarkedMove marked(five, {}), markedWithVectors(withVectors, {});
    const qx6axMove six(five, 0.5), withoutAngle(five, qx6axMove::NoAngle);

    // The expected moves have nothing for 99: rows up to version 79 carry it between true and 5,
    // and from 80 on it is gone. Reading must step over it, or 99 would be taken for the 5 and the
    // fields after it would shift.
    const std::string place = Bytes(1., 2., 3.), motion = Bytes(4., true, 5), axis = Bytes(0., 1., 0.),
                      oldMotion = Bytes(4., true, 99, 5), none = Bytes(false), angle = Bytes(0.5),
                      vectors = Bytes(true, 7., 8., 9., 1., 0., 0.);
    const struct {
        std::uint32_t version;
        std::string bytes;
        const qxCNCMove& move;
    } cases[] = {
        {3, Bytes(0, place), position},
        {4, Bytes(1, 0, place, oldMotion, axis, none), five},
        {4, Bytes(4, 0, place, oldMotion, axis, vectors), markedWithVectors},
        {4, Bytes(3, 0, place, oldMotion, axis, none), withoutAngle},
        {5, Bytes(0, place), position},
        {5, Bytes(2, 0, place, oldMotion), upright},
        {6, Bytes(1, 2, 0, place, oldMotion, axis, vectors), withVectors},
        {6, Bytes(4, 2, 0, place, oldMotion, axis, none), marked},
        {6, Bytes(3, 2, 0, place, oldMotion, axis, none, angle), six},
        {7, Bytes(2, place, oldMotion, axis), three},
        {79, Bytes(3, place, oldMotion, axis, none, angle), six},
        {80, Bytes(2, place, motion, axis), three},
        {90, Bytes(1, place, motion, axis, vectors), withVectors},
        {91, Bytes(1, place, motion, axis, vectors, Size(11)), withId},
        {174, Bytes(2, place, motion, axis), three},
        {175, Bytes(2, place, motion, axis, 6.), parameterized},
    };
    for (const auto& [version, bytes, expected] : cases) {
        SCOPED_TRACE(testing::Message() << version << " kind " << int(bytes[0]));
        qxCNCMovePtr move;
        ASSERT_EQ(ReadInto(move, bytes, version), "");
        EXPECT_EQ(Record(*move), Record(expected));
    }

    // Which kinds exist depends on the version: 2 is unknown in version 4 but read in 5, and 0 is
    // read in 5 but unknown in 7. Kind 5 gives UnknownMove with nothing behind it, so the kind is
    // judged before more is read.
    const struct {
        std::uint32_t version;
        std::string bytes, error;
    } damaged[] = {{4, Bytes(2, 0, place), UnknownMove},
                   {4, Bytes(1, 2, 0, place), WrongVersion},
                   {6, Bytes(1, 0, place), WrongVersion},
                   {6, Bytes(2, 2, 0, place), WrongVersion},
                   {6, Bytes(5), UnknownMove},
                   {7, Bytes(0, place), UnknownMove},
                   {2149, Bytes(5), UnknownMove},
                   {2149, Bytes(-1), UnknownMove},
                   {2149, Bytes(2, place), EndOfStream}};
    for (const auto& [version, bytes, error] : damaged) {
        qxCNCMovePtr move;
        EXPECT_EQ(ReadInto(move, bytes, version), error) << version;
        EXPECT_FALSE(move);
    }
}

using Attribute = misc::qxAutoPointer<qxExtendedMoveAttribute>;

// The points are fixed so that they match the six floats in the expected records. Callers pass 0
// or false for what the record of the tested version lacks, since that is what reading must leave
// there.
static qxArcAttribute MakeArc(bool firstFlag, float firstValue, bool secondFlag, float secondValue) {
    qxArcAttribute arc;
    arc.SetFirstPoint({1, 2, 3});
    arc.SetSecondPoint({4, 5, 6});
    arc.SetFirstFlag(firstFlag);
    arc.SetFirstValue(firstValue);
    arc.SetSecondFlag(secondFlag);
    arc.SetSecondValue(secondValue);
    return arc;
}

TEST(MoveAttributeRecord, ReadsAndWritesEachKind) {
    const qxKeepPartsAttribute::Points points{{1, 2, 3}, {4, 5, 6}};
    const qxKeepPartsAttribute::Lines lines{{{1, 2, 3}, {4, 5, 6}}};
    const std::list<qxstring> names{"a", "bc"};
    qxThreadAttribute thread;
    thread.SetFirstValue(1);
    thread.SetSecondValue(2);
    qxAdditionalInfoAttribute infos;
    infos.AddInfo(names);
    infos.AddInfo({});
    qxChuckJawsStateChangeAttribute jaws(names, 3), secondName(names, 3);
    secondName.SetSecondName("second");
    const std::string six = Bytes(1.f, 2.f, 3.f, 4.f, 5.f, 6.f), nameBytes = Text(u"a") + Text(u"bc"),
                      texts = Bytes(Size(2)) + nameBytes, name = Text(u"name"), empty = Text(u""),
                      second = Text(u"second"), first = Text(u"first");
    // A row holds from its oldest to its newest version, and neighbouring rows meet at a change.
    // The first attribute has just points up to 426, gets the flag and the name from 427 and the
    // lines from 477. The thread attribute has an extra true from 370 to 474, which is read over.
    const struct {
        const qxExtendedMoveAttribute& attribute;
        std::string bytes;
        std::uint32_t oldestVersion = 0, newestVersion = 2149;
    } cases[] = {
        {qxKeepPartsAttribute(points, lines, "name", true), Bytes(0, true, name, Size(2), six, Size(1), six),
         477},
        {qxKeepPartsAttribute(points, "name", true), Bytes(0, true, name, Size(2), six), 427, 476},
        {qxKeepPartsAttribute(points, "", false), Bytes(0, Size(2), six), 7, 426},
        {qxKeepPartsAttribute(lines, "name", true), Bytes(3, true, name, Size(1), six), 7, 2149},
        {thread, Bytes(1, 1., 2.), 475},
        {thread, Bytes(1, 1., 2., true), 370, 474},
        {thread, Bytes(1, 1., 2.), 7, 369},
        {infos, Bytes(2, Size(2), texts, Size(0)), 7},
        {MakeArc(true, 7, true, 8), Bytes(4, six, true, 7.f, true, 8.f), 773},
        {MakeArc(true, 7, true, 0), Bytes(4, six, true, 7.f, true), 645, 772},
        {MakeArc(true, 7, false, 0), Bytes(4, six, true, 7.f), 498, 644},
        {MakeArc(true, 0, false, 0), Bytes(4, six, true), 458, 497},
        {MakeArc(false, 0, false, 0), Bytes(4, six), 7, 457},
        {secondName, Bytes(5, texts, 3, second, empty, 0), 905},
        {secondName, Bytes(5, texts, 3, second), 7, 904},
        {qxChuckJawsStateChangeAttribute("first", 3, 4), Bytes(5, Size(0), 3, empty, first, 4), 905},
        {qxCustomerMoveAttribute(), Bytes(6), 7},
        {qxShortestPathRotationAttribute(names), Bytes(7, texts), 793},
        {qxShortestPathRotationAttribute(), Bytes(7), 7, 792},
    };
    for (const auto& c : cases) {
        // 2149 as the newest version marks the form written today. Kind 3 is left out although it
        // is readable up to there, because writing isn't expected to produce it.
        const bool isWritten = c.newestVersion == 2149 && c.bytes[0] != 3;
        if (isWritten) {
            EXPECT_EQ(Record(c.attribute), c.bytes) << int(c.bytes[0]);
        }
        for (const std::uint32_t version : {c.oldestVersion, c.newestVersion}) {
            SCOPED_TRACE(testing::Message() << version << " kind " << int(c.bytes[0]));
            Attribute read;
            ASSERT_EQ(ReadInto(read, c.bytes, version), "");
            EXPECT_TRUE(AreEqual(*read, c.attribute));
            // Also what equality leaves out.
            if (isWritten) {
                EXPECT_EQ(Record(*read), c.bytes);
            }
        }
    }
    Attribute jawsRead;
    EXPECT_EQ(ReadInto(jawsRead, Bytes(5, texts, 3, second, first, 4)), "");
    EXPECT_TRUE(AreEqual(*jawsRead, qxChuckJawsStateChangeAttribute("first", 3, 4)));
}

TEST(MoveAttributeRecord, RefusesWhatItDoesntKnow) {
    struct Unknown : qxExtendedMoveAttribute {
        // No overload of Visit can name this local class, so the call goes to the one for the base
        // class. That is how an attribute of unknown type reaches the writer.
        void AcceptVisitor(qxExtendedMoveAttributeVisitor& visitor) const override { visitor.Visit(*this); }
    };
    EXPECT_EQ(GetError([] { Record(Unknown()); }), "2246 Unknown extended move attribute type");
    const auto kept = MakeAuto<qxCustomerMoveAttribute>();
    Attribute read = kept;
    for (const int kind : {8, -1}) EXPECT_EQ(ReadInto(read, Bytes(kind)), UnknownMove);
    // Counts far beyond the stream must end in EndOfStream. A reader that first made room for 2^60
    // elements would fail in the allocation instead, with another error.
    for (const std::string& damaged :
         {Bytes(2, ~Size(0)), Bytes(7, Size(1) << 60, Size(0)), Bytes(0, true, Size(0), ~Size(0), 1.f)})
        EXPECT_EQ(ReadInto(read, damaged), EndOfStream);
    EXPECT_EQ(read, Attribute(kept));
}

static qxMachineMove MakeMachineMove(std::initializer_list<float> values) {
    qxMachineMove move{std::uint16_t(values.size())};
    std::copy(values.begin(), values.end(), move.GetAxisValues().begin());
    move.SetText1("one");
    move.SetFlag1(true);
    move.SetValue1(4);
    move.SetValue2(5);
    move.SetValue3(6);
    return move;
}

TEST(MachineMoveRecord, ReadsEveryVersion) {
    const std::string values = Bytes(Size(2), 1.f, 2.f), one = Text(u"one"), two = Text(u"two"),
                      middle = Bytes(true, 4.f, 5.f, 6.f), attributes = Bytes(Size(1), 6);
    // The defaults describe versions 787 and 855, whose rows give nothing but the bytes; the other
    // old rows state what differs. Before version 204 the record has no number, and 8 is expected
    // in its place, not the 7 of the later rows.
    const struct {
        std::uint32_t version;
        std::string bytes;
        std::uint32_t number = 7;
        bool hasAttributes = true, hasFlag2 = true, hasText2 = true, hasFlag3 = false;
    } cases[] = {
        {132, Bytes(Size(2), 1., 2., one, middle), 8, false, false, false},
        {133, Bytes(values, one, middle), 8, false, false, false},
        {203, Bytes(values, one, middle), 8, false, false, false},
        {204, Bytes(values, one, middle, 7), 7, false, false, false},
        {365, Bytes(values, one, middle, 7), 7, false, false, false},
        {366, Bytes(values, one, middle, 7, attributes), 7, true, false, false},
        {416, Bytes(values, one, middle, 7, attributes), 7, true, false, false},
        {417, Bytes(values, one, middle, 7, attributes, true), 7, true, true, false},
        {786, Bytes(values, one, middle, 7, attributes, true), 7, true, true, false},
        {787, Bytes(values, one, two, middle, 7, attributes, true)},
        {855, Bytes(values, one, two, middle, 7, attributes, true)},
        {856, Bytes(values, one, two, middle, 7, attributes, true, true), 7, true, true, true, true},
        {2149, Bytes(values, one, two, middle, 7, attributes, true, true), 7, true, true, true, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.version);
        // The target starts with one axis and a second text, so leftovers would show. Up to
        // version 786 the record has no second text and expected has none either, so "before" must
        // vanish even though nothing in the stream replaces it.
        qxMachineMove expected = MakeMachineMove({1, 2}), read = MakeMachineMove({9});
        read.SetText2("before");
        expected.SetNumber(c.number);
        if (c.hasAttributes) expected.SetAttributes({MakeAuto<qxCustomerMoveAttribute>()});
        expected.SetFlag2(c.hasFlag2);
        if (c.hasText2) expected.SetText2("two");
        expected.SetFlag3(c.hasFlag3);
        EXPECT_EQ(ReadInto(read, c.bytes, c.version), "");
        EXPECT_TRUE(read == expected);
        if (c.version == 2149) {
            EXPECT_EQ(Record(expected), c.bytes);
        }
    }
    qxMachineMove move;
    // Cut to 16 bits, 65536 would be 0 axes and 65537 would be 1, and both would pass for valid
    // counts. The 300000 zero bytes are more than the 65537 * 4 = 262148 that so many floats need,
    // so the error comes from the count and not from the end of the stream.
    for (const Size count : {Size(65536), Size(65537), ~Size(0)})
        EXPECT_EQ(ReadInto(move, Bytes(count) + std::string(300000, '\0')), "2052 Index out of bounds");
    const qxMachineMove most{std::uint16_t(65535)};
    EXPECT_EQ(ReadInto(move, Record(most)), "");
    EXPECT_TRUE(move == most);
}

TEST(MachineMoveRecord, ListsHaveOneNumberOfAxes) {
    qxMemoryPoolList moves, read;
    moves.PushBack(MakeMachineMove({1, 2, 3}));
    moves.PushBack(MakeMachineMove({4, 5, 6}));
    EXPECT_EQ(Record(moves),
              Bytes(Size(2), Record(MakeMachineMove({1, 2, 3})), Record(MakeMachineMove({4, 5, 6}))));
    EXPECT_EQ(ReadInto(read, Record(moves)), "");
    EXPECT_TRUE(read == moves);
    moves.PushBack(MakeMachineMove({1, 2, 3, 4}));
    EXPECT_EQ(ReadInto(read, Record(moves)), "2156 Invalid number of axes");
    // Reading appends: two moves are left from the first reading, and two of the second are added
    // before the move with four axes is refused. They stay in the list after the error.
    EXPECT_EQ(read.GetCount(), 4u);
}

TEST(ValueRecords, FramesAndFlagsComeBack) {
    const qxAxisFrame frame({1, 2, 3}, {4, 5, 6}, {7, 8, 9}, {10, 11, 12});
    qxAxisFrame read;
    EXPECT_EQ(Record(frame), Bytes(1., 2., 3., 4., 5., 6., 7., 8., 9., 10., 11., 12.));
    EXPECT_EQ(ReadInto(read, Record(frame)), "");
    EXPECT_EQ(read, frame);

    // The stream has its own order of flags: its first goes to index 2, its second to index 0, and
    // index 1 is written last. Setting a single flag at a time shows where it lands.
    std::array<bool, 4> flags{};
    EXPECT_EQ(ReadInto(flags, Bytes(true, false, false, false)), "");
    EXPECT_EQ(flags, (std::array{false, false, true, false}));
    EXPECT_EQ(ReadInto(flags, Bytes(false, true, false, false)), "");
    EXPECT_EQ(flags, (std::array{true, false, false, false}));
    EXPECT_EQ(Record(std::array{false, true, false, false}), Bytes(false, false, false, true));
}
