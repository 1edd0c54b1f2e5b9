/*
 * Checks how a qxToolRecord, with its numbered tools, texts, meshes and flag, is written in the
 * current layout and read from current and older ones. Read parses bytes under a given version and
 * expects none to be left over. Tools and meshes may be shared, and the tests follow this sharing
 * through the bytes and back into pointers.
 */
#include "serialization/qxBICadcamTypes2.h"
#include "serialization/qxBOCadcamTypes.h"
#include "tests/serialization/ToolBytes.h"
#include "tools/qxToolRecord.h"

using namespace toolbytes;

namespace {

using Tool = qxToolRecord::ToolPointer;

qxToolRecord Read(const std::string& bytes, std::uint32_t version = 2149) {
    ByteStream stream = MakeStream(bytes);
    qxToolRecord record;
    qxBICadcamTypes2(stream, version, false, nullptr, true, true) >> record;
    EXPECT_TRUE(stream.IsAtEnd()) << version;
    return record;
}

} // namespace

TEST(ToolRecordStreaming, WritesASharedToolOnce) {
    const Tool wire(new qxWireTool(1, 2, 1, true)), saw(new qxChainSawTool);
    const auto mesh =
        MakeAuto<qxTMesh<float>>(qxTMesh<float>::Points{{1, 2, 3}}, qxTMesh<float>::Triangles(), 1);
    qxToolRecord record({}, "name", "more", 7, 0.5, {{4, mesh}, {6, mesh}});
    record.SetTools({{1, wire}, {2, saw}, {5, wire}});
    record.SetFlag(true);
    ByteStream stream;
    qxBOCadcamTypes(stream, false) << record;
    const std::string meshBytes = Bytes(Size(1), 1, Size(1), 1.f, 2.f, 3.f, Size(0), Size(0));
    // The 3 counts the tool numbers. They are grouped by tool: two numbers, 1 and 5, then the wire
    // tool, and one number, 2, then the saw. The second mesh is only Size(1), the mark that the
    // first one was stored under.
    EXPECT_EQ(stream.GetBytes(), Bytes(3, 2, 1, 5, Write(*wire), 1, 2, Write(*saw), Text(u"name"), 7, 0.5,
                                       Text(u"more"), Size(2), 4, meshBytes, 6, Size(1), true));

    const qxToolRecord read = Read(stream.GetBytes());
    EXPECT_TRUE(read == record && record == read);
    // Both numbers have to lead to the same tool again, which equal records alone would not show.
    EXPECT_EQ(read.GetTool(1), read.GetTool(5));

    // Number 2 has no tool; writing has to fail before the first byte goes out.
    record.SetTools({{1, wire}, {2, {}}});
    ByteStream none;
    EXPECT_NE(GetError([&] { qxBOCadcamTypes(none, false) << record; }), "");
    EXPECT_EQ(none.GetSize(), 0u);
}

TEST(ToolRecordStreaming, ReadsOldRecords) {
    // The cases up to version 266 store the wire tool under code 23 with float lengths, where the
    // current record has code 41 and doubles.
    const std::string wire = Write(qxWireTool(1, 2, 1, true)), oldWire = Bytes(23, 1, 1.f, 2.f),
                      middle = Bytes(7, 0.5, Text(u"more")), name = Text(u"name"),
                      meshes = Bytes(Size(1), 4, Size(9), 1, Size(0), Size(0), Size(0));
    // The versions stand on both sides of each change: the first text comes with 151, meshes with
    // 266, the flag with 1061 and numbered tools with 2016. Before that there is a single tool
    // without a number, found under 0.
    const struct {
        std::uint32_t version;
        std::string bytes;
        bool hasName = true, hasMesh = true, hasFlag = false;
    } cases[] = {
        {150, oldWire + middle, false, false},
        {151, oldWire + name + middle, true, false},
        {265, oldWire + name + middle, true, false},
        {266, oldWire + name + middle + Bytes(Size(1), 4, 1, 1, Size(0), Size(0))},
        {1060, wire + name + middle + meshes},
        {1061, wire + name + middle + meshes + '\1', true, true, true},
        {2015, wire + name + middle + meshes + '\1', true, true, true},
        {2016, Bytes(1, 1, 0) + wire + name + middle + meshes + '\1', true, true, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.version);
        const qxToolRecord record = Read(c.bytes, c.version);
        EXPECT_TRUE(dynamic_cast<const qxWireTool*>(record.GetTool(0).Get()));
        EXPECT_EQ(record.GetFirstText(), c.hasName ? "name" : "");
        EXPECT_EQ(record.GetSecondText(), "more");
        EXPECT_EQ(record.GetInteger(), 7);
        EXPECT_EQ(record.GetTolerance(), 0.5);
        EXPECT_EQ(record.GetMeshes().size(), c.hasMesh);
        EXPECT_EQ(record.GetFlag(), c.hasFlag);
    }
    EXPECT_TRUE(Read(Bytes(0) + name + middle + Bytes(Size(0), false)).GetTools().empty());
    // The first claims 0x7fffffff numbers for one tool, the second as many tools with a group of
    // -1. Both have to end as a stream that is too short.
    for (const std::string& damaged : {Bytes(1, 0x7fffffff, 1, 2, 3), Bytes(0x7fffffff, -1, wire)})
        EXPECT_EQ(GetError([&] { Read(damaged); }), EndOfStream);
}
