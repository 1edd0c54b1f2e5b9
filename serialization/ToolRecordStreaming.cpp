/*
 * Writes and reads a qxToolRecord: its tools, a few plain values, its meshes and a flag. A tool
 * that stands under several numbers is written once, behind the list of those numbers, and the
 * reader puts the one object back under each of them. Streams before version 2016 hold a single
 * tool instead of the groups. The reader collects everything in locals and assigns the record
 * last.
 */
#include "serialization/StreamCounts.h"
#include "serialization/qxBICadcamTypes2.h"
#include "serialization/qxBOCadcamTypes.h"

#include <algorithm>

namespace cadcam {
namespace {

// Meant for tools of the oldest streams, which have no units of their own.
constexpr std::int32_t DefaultUnits = measures::qxMetric;

// Each tool with the numbers under which it stands, in the order of the first of them.
using ToolGroups = std::vector<std::pair<qxToolRecord::ToolPointer, std::vector<std::int32_t>>>;
// If the tools are 1: A, 2: B and 5: A, the result is A with 1 and 5, then B with 2.
ToolGroups GroupNumbers(const qxToolRecord::Tools& tools) {
    ToolGroups groups;
    for (const auto& [number, tool] : tools) {
        auto group = std::ranges::find(groups, tool, &ToolGroups::value_type::first);
        // Insertion may move the groups, so the iterator must be renewed from the result.
        if (group == groups.end()) group = groups.insert(group, {tool, {}});
        group->second.push_back(number);
    }
    return groups;
}

} // namespace

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxToolRecord& record) {
    // Comes before the first write, so that a tool refused here doesn't leave half a record in the
    // stream.
    for (const auto& [number, tool] : record.GetTools()) qxBOTools::CheckHasRecord(*tool);

    // Counts the numbers, not the groups, because the reader subtracts the size of each group from
    // it.
    mWriter.Write(std::int32_t(record.GetTools().size()));
    for (const auto& [tool, numbers] : GroupNumbers(record.GetTools())) {
        mWriter.Write(std::int32_t(numbers.size()));
        for (const std::int32_t number : numbers) mWriter.Write(number);
        *this << *tool;
    }
    mWriter.Write(record.GetFirstText());
    mWriter.Write(record.GetInteger());
    mWriter.Write(record.GetTolerance());
    mWriter.Write(record.GetSecondText());
    mWriter.WriteSize(record.GetMeshes().size());
    for (const auto& [number, mesh] : record.GetMeshes()) {
        mWriter.Write(number);
        mHelper.WriteMesh(misc::qxAutoPointer<const qxTMesh<float>>(mesh));
    }
    return mWriter.Write(record.GetFlag());
}

qxToolRecord::Tools qxBICadcamTypes2::ReadToolGroups() {
    qxToolRecord::Tools tools;
    std::int32_t count;
    mReader.Read(count);
    // With a count of 3 and groups of 2 and 1, left goes 3, 1, 0. A group larger than the rest
    // makes it negative, which ends the loop too.
    for (std::int64_t left = count; left > 0;) {
        std::int32_t groupSize;
        mReader.Read(groupSize);
        std::vector<std::int32_t> numbers;
        // Grows with what is read, so the size alone doesn't reserve memory.
        for (std::int32_t i = 0; i < groupSize; ++i) mReader.Read(numbers.emplace_back());
        const qxToolRecord::ToolPointer tool = ReadTool(DefaultUnits);
        // The numbers of a group share one tool. A number that comes twice keeps the later one.
        for (const std::int32_t number : numbers) tools[number] = tool;
        left -= std::int64_t(numbers.size());
    }
    return tools;
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxToolRecord& record) {
    const bool hasToolGroups = mVersion >= 2016, hasFirstText = mVersion >= 151, hasMeshes = mVersion >= 266,
               hasFlag = mVersion >= 1061;
    // Only one of the two is filled. With groups this pointer stays null in the constructor call
    // below, and SetTools supplies the tools.
    qxToolRecord::ToolPointer tool;
    qxToolRecord::Tools tools;
    if (hasToolGroups)
        tools = ReadToolGroups();
    else
        tool = ReadTool(DefaultUnits);

    misc::qxstring firstText, secondText;
    std::int32_t integer;
    double tolerance;
    bool flag = false;
    if (hasFirstText) mReader.Read(firstText);
    mReader.Read(integer);
    mReader.Read(tolerance);
    mReader.Read(secondText);
    qxToolRecord::Meshes meshes;
    // A count of zero stands in for the missing list in versions before 266.
    for (std::size_t left = hasMeshes ? ReadCount(mReader, mStream) : 0; left > 0; --left) {
        std::int32_t number;
        mReader.Read(number);
        mHelper.ReadRecordMesh(meshes[number]);
    }
    if (hasFlag) mReader.Read(flag);

    qxToolRecord read(tool, firstText, secondText, integer, tolerance, meshes);
    if (hasToolGroups) read.SetTools(tools);
    read.SetFlag(flag);
    // If a read above throws, the caller's record is still what it was.
    record = read;
    return mStream;
}

} // namespace cadcam
