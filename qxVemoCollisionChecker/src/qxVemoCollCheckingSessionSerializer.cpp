/*
 * Writes the calls made to a collision checker into a binary log that the session deserializer can
 * replay. The constructor writes a header of version, format flags and checker settings, each
 * Write method appends one record, and the destructor adds the end code. A record is an operation
 * code, then any ids, then the other arguments, with no length or separator, so a change to a
 * record needs the same change in the deserializer's Next. Plain values go through mBasic and
 * geometry through mCadcam; both write to mStream, so the order of the calls is the order of the
 * bytes.
 */
#include "qxVemoCollisionChecker/src/qxVemoCollCheckingSessionSerializer.h"

#include "misc/src/qxBOBasicTypes.h"
#include "misc/src/qxOFStream.h"
#include "misc/src/qxStdOutputStream.h"
#include "qxVemoCollisionChecker/src/AddDetail.h"
#include "qxVemoCollisionChecker/src/SessionLog.h"
#include "serialization/StreamVersion.h"
#include "serialization/qxBOCadcamTypes.h"

using Serializer = qxVemoCollCheckingSessionSerializer;

namespace {

// Takes the output of a rehearsal and drops it, so that an object can be written for trial without
// using memory or touching the file.
struct Nowhere : misc::qxBinOutputStream {
    void Write(const void*, std::size_t&) override {}
};

} // namespace

// Each member is built on an earlier one: the stream on the file, both writers on the stream.
// Members are initialized in the order of their declaration, so the class must declare them in
// this order.
Serializer::qxVemoCollCheckingSessionSerializer(const qxstring& fileName, double tolerance,
                                                const std::set<double>& additionalDepthThresholds,
                                                double safetyDistance, bool componentsChecking,
                                                bool dynamicCheckingAllowed, bool dynamicCheckingOn)
    : mFileName(fileName),
      mFile(new misc::qxOFStream(fileName, std::ios_base::out | std::ios_base::binary, misc::TextEncoding())),
      mStream(new misc::qxStdOutputStream(*mFile)), mBasic(new misc::qxBOBasicTypes(mStream.Get(), false)),
      mCadcam(new cadcam::qxBOCadcamTypes(*mStream, false)) {
    // Tell the reader how strings and sizes are stored. They directly follow the version, ahead of
    // the first value that depends on them.
    constexpr bool twoByteCharacters = true, longSizes = true;
    try {
        mBasic->Write(cadcam::SessionLogVersion);
    } catch (qxException& error) { // the file can't be written
        AddDetail(error, fileName);
        throw;
    }
    mBasic->Write(twoByteCharacters);
    mBasic->Write(longSizes);
    mBasic->Write(tolerance);
    // Written even when the set is empty, as a count of 0, because the reader expects a list here.
    WriteList(additionalDepthThresholds);
    mBasic->Write(safetyDistance);
    mBasic->Write(componentsChecking);
    // Allowed comes before on. The reader takes them in this order, and both are plain flags, so a
    // swap would go unnoticed.
    mBasic->Write(dynamicCheckingAllowed);
    mBasic->Write(dynamicCheckingOn);
}

// A log whose end can't be written is a log without an end, as after a crash.
Serializer::~qxVemoCollCheckingSessionSerializer() {
    // An exception must not leave a destructor, least of all while another one is being handled.
    // The end code is what makes the deserializer stop without an error.
    try {
        mBasic->Write(cadcam::SessionLogEndCode);
        mFile->close();
    } catch (...) {
    }
}

// Starts a record. The arguments must follow at once and completely, since the reader finds the
// next code only by having consumed them all.
void Serializer::Begin(std::uint32_t operationCode) {
    mBasic->Write(operationCode);
}

void Serializer::Begin(std::uint32_t operationCode, const qxstring& id) {
    Begin(operationCode);
    mBasic->Write(id);
}

// The order of the ids matters for records with values for each object, such as the ignored parts.
void Serializer::Begin(std::uint32_t operationCode, const qxstring& firstId, const qxstring& secondId) {
    Begin(operationCode, firstId);
    mBasic->Write(secondId);
}

// What can't be written to its end throws before the log has anything of it. It stays readable.
template<class Function>
void Serializer::WriteObject(std::uint32_t operationCode, const qxstring& id, const Function& write) {
    // The function runs twice, first into nowhere and then into the log, so it must write the same
    // both times and change nothing. An object that throws does so in the first run.
    Nowhere nowhere;
    cadcam::qxBOCadcamTypes rehearsal(nowhere, false);
    DoNamed(id, [&] { write(rehearsal); });
    // Up to here the log is untouched and still ends with a complete record.
    Begin(operationCode, id);
    write(*mCadcam);
}

// The log has no place for a null pointer to a tool, and one to a shape does the same to the id.
bool Serializer::BeginTool(std::uint32_t operationCode, const qxstring& id, const Tool& tool,
                           const double& tolerance) {
    // False tells the caller to append nothing more. A shape record ends with its shape, so
    // thresholds or a flag behind it would be read as the code of the next record.
    if (!tool) {
        WriteAddObjectShape(id, {});
        return false;
    }
    WriteObject(operationCode, id, [&tool](cadcam::qxBOCadcamTypes& writer) {
        // The units go first because the reader has to know them before it can read the tool.
        writer.GetHelper().WriteInt(tool->GetUnits());
        writer << *tool;
    });
    // Comes after the tool and outside the rehearsal, as a plain number that doesn't depend on the
    // object.
    mBasic->Write(tolerance);
    return true;
}

// Writes the elements in storage order and without a count, since the size is fixed by the type.
void Serializer::Write(const Matrix& matrix) {
    for (float element : matrix.m) mBasic->Write(element);
}

void Serializer::Write(const qxTPoint3d<double>& point) {
    mCadcam->GetHelper().WritePoint(point);
}

// Writes a 32-bit count and then the elements; {0.5, 1.5} becomes 2, 0.5, 1.5. The reader's
// counterpart is Count, so a list must have fewer than 2^32 elements.
template<class List> void Serializer::WriteList(const List& list) {
    mBasic->Write(std::uint32_t(list.size()));
    for (const auto& element : list) {
        // Decided at compile time, so only the branch that fits the element type has to compile:
        // numbers go straight to mBasic, points to the overload of Write for them.
        if constexpr (std::is_same_v<typename List::value_type, double>)
            mBasic->Write(element);
        else
            Write(element);
    }
}

void Serializer::WriteAddObjectTool(const qxstring& id, const Tool& tool, const double& tolerance) {
    BeginTool(SessionLog::AddObjectTool, id, tool, tolerance);
}

void Serializer::WriteAddObjectToolWithAdditionalDepthThresholds(const qxstring& id, const Tool& tool,
                                                                 const double& tolerance,
                                                                 const std::set<double>& thresholds) {
    // With a null tool the record is already complete as a shape, so the thresholds are left out.
    if (!BeginTool(SessionLog::AddObjectToolWithAdditionalDepthThresholds, id, tool, tolerance)) return;
    WriteList(thresholds);
}

void Serializer::WriteAddObjectToolWithAdditionalDepthThresholdsEnableComponentsChecking(
    const qxstring& id, const Tool& tool, const double& tolerance, const std::set<double>& thresholds,
    bool componentsChecking) {
    // Order after the tool: tolerance, thresholds, flag. The last two are written only if a tool
    // record was begun.
    if (!BeginTool(SessionLog::AddObjectToolWithAdditionalDepthThresholdsEnableComponentsChecking, id, tool,
                   tolerance))
        return;
    WriteList(thresholds);
    mBasic->Write(componentsChecking);
}

// The mesh goes through the rehearsal, so one that can't be written throws before its code and id
// are in the log.
void Serializer::WriteAddObjectMesh(const qxstring& id, const qxAutoPointer<qxTMesh<float>>& mesh) {
    WriteObject(SessionLog::AddObjectMesh, id, [&mesh](cadcam::qxBOCadcamTypes& writer) {
        writer.GetHelper().WriteMesh(qxAutoPointer<const qxTMesh<float>>(mesh));
    });
}

// Also called by BeginTool with a null pointer, so a null shape must remain something that can be
// written.
void Serializer::WriteAddObjectShape(const qxstring& id, const qxAutoPointer<qx3dShape<double>>& shape) {
    WriteObject(SessionLog::AddObjectShape, id, [&shape](cadcam::qxBOCadcamTypes& writer) {
        writer.GetHelper().WriteShape(qxAutoPointer<const qx3dShape<double>>(shape));
    });
}

void Serializer::WriteRemoveObject(const qxstring& id) {
    Begin(SessionLog::RemoveObject, id);
}

void Serializer::WriteEnableObject(const qxstring& id, bool enabled) {
    Begin(SessionLog::EnableObject, id);
    mBasic->Write(enabled);
}

void Serializer::WriteObjectChanged(const qxstring& id, const Matrix& start, const Matrix& end) {
    Begin(SessionLog::ObjectChanged, id);
    Write(start);
    Write(end);
}

// Has a code of its own instead of storing the placement twice, so that the replay calls
// ObjectChanged with one placement as well.
void Serializer::WriteObjectChangedSimple(const qxstring& id, const Matrix& placement) {
    Begin(SessionLog::ObjectChangedSimple, id);
    Write(placement);
}

// The pair records differ in their codes because nothing in the arguments would tell the reader
// which kind of distances follows, if any.
void Serializer::WriteAddCollisionPairNoSafetyDistances(const qxstring& firstId, const qxstring& secondId) {
    Begin(SessionLog::AddCollisionPairNoSafetyDistances, firstId, secondId);
}

void Serializer::WriteAddCollisionPairSafetyDistance(const qxstring& firstId, const qxstring& secondId,
                                                     double safetyDistance) {
    Begin(SessionLog::AddCollisionPairSafetyDistance, firstId, secondId);
    mBasic->Write(safetyDistance);
}

void Serializer::WriteAddCollisionPairSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                                                      const std::vector<double>& distances) {
    Begin(SessionLog::AddCollisionPairSafetyDistances, firstId, secondId);
    WriteList(distances);
}

// Uses the same list format as the plain distances, but each element is a point, written by the
// geometry helper.
void Serializer::WriteAddCollisionPairNonUniformSafetyDistances(
    const qxstring& firstId, const qxstring& secondId, const std::vector<qxTPoint3d<double>>& distances) {
    Begin(SessionLog::AddCollisionPairNonUniformSafetyDistances, firstId, secondId);
    WriteList(distances);
}

void Serializer::WriteRemoveCollisionPair(const qxstring& firstId, const qxstring& secondId) {
    Begin(SessionLog::RemoveCollisionPair, firstId, secondId);
}

void Serializer::WriteRemoveCollisionPairsWithObject(const qxstring& id) {
    Begin(SessionLog::RemoveCollisionPairsWithObject, id);
}

void Serializer::WriteEnableCollisionPair(const qxstring& firstId, const qxstring& secondId, bool enable) {
    Begin(SessionLog::EnableCollisionPair, firstId, secondId);
    mBasic->Write(enable);
}

void Serializer::WriteSetSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                                         const std::vector<double>& distances) {
    Begin(SessionLog::SetSafetyDistances, firstId, secondId);
    WriteList(distances);
}

void Serializer::WriteSetNonUniformSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                                                   const std::vector<qxTPoint3d<double>>& distances) {
    Begin(SessionLog::SetNonUniformSafetyDistances, firstId, secondId);
    WriteList(distances);
}

void Serializer::WriteSetIgnoreObjectParts(const qxstring& firstId, const qxstring& secondId,
                                           unsigned int firstParts, unsigned int secondParts) {
    Begin(SessionLog::SetIgnoreObjectParts, firstId, secondId);
    // The casts fix the width in the file at 32 bits, whatever size unsigned int has.
    mBasic->Write(std::uint32_t(firstParts));
    mBasic->Write(std::uint32_t(secondParts));
}

void Serializer::WriteSetToolPartSafetyDistances(
    const qxAutoPointer<qxVemoCollisionChecker::ToolPartSafetyDistances>& distances) {
    Begin(SessionLog::SetToolPartSafetyDistances);
    // The flag says that the distances are missing: a null pointer gives true and ends the record,
    // otherwise false and three doubles follow. PartDistances in the deserializer relies on this
    // sense.
    mBasic->Write(!distances);
    if (!distances) return;
    mBasic->Write(distances->holderDistance);
    mBasic->Write(distances->arborDistance);
    mBasic->Write(distances->nonCuttingDistance);
}

// The reader fetches this length with LongCount. Switching to WriteList here would need Count
// there, and logs already written would no longer be readable.
void Serializer::WriteSetCollisionDetectionTolerance(const double& tolerance,
                                                     const std::set<double>& thresholds) {
    Begin(SessionLog::SetCollisionDetectionTolerance);
    mBasic->Write(tolerance);
    mBasic->WriteSize(thresholds.size()); // the one list of numbers with a long length
    for (double threshold : thresholds) mBasic->Write(threshold);
}

void Serializer::WriteSetDynamicCollisionEnabled(bool enabled) {
    Begin(SessionLog::SetDynamicCollisionEnabled);
    mBasic->Write(enabled);
}

void Serializer::WriteSetMaxNumberOfParallelChecks(int count) {
    Begin(SessionLog::SetMaxNumberOfParallelChecks);
    // Signed, unlike the counts of lists, and read back as a signed 32-bit number.
    mBasic->Write(std::int32_t(count));
}

void Serializer::WriteThreadSafeNotification(bool enable) {
    Begin(SessionLog::ThreadSafeNotification);
    mBasic->Write(enable);
}

void Serializer::WriteRunCheckOnSeparateThread(bool on) {
    Begin(SessionLog::RunCheckOnSeparateThread);
    mBasic->Write(on);
}

void Serializer::WriteReset() {
    Begin(SessionLog::Reset);
}

// The flag is always written. The reader expects it only from a certain version on, so the version
// in the header must not fall below that one.
void Serializer::WriteCheckCollision(bool forceStaticChecking) {
    Begin(SessionLog::CheckCollision);
    mBasic->Write(forceStaticChecking);
}

void Serializer::WriteCheckCollisionForObject(const qxstring& id, bool forceStaticChecking) {
    Begin(SessionLog::CheckCollisionForObject, id);
    mBasic->Write(forceStaticChecking);
}

// Of the traits only stopAtFirstCollision is logged. Then come the number of steps and, for each
// step, its number of moves with id and placement. Two steps with one move and none give 2, 1, id,
// matrix, 0.
void Serializer::WriteSimulateMotion(const Steps& steps,
                                     const qxVemoCollisionChecker::SimulationTraits& traits) {
    Begin(SessionLog::SimulateMotion);
    mBasic->Write(traits.stopAtFirstCollision);
    mBasic->WriteSize(steps.size());
    for (const auto& step : steps) {
        // Needed for an empty step too; its 0 keeps the steps behind it in their places.
        mBasic->WriteSize(step.size());
        for (const qxVemoCollisionChecker::DecoratedMatrix& moved : step) {
            mBasic->Write(moved.id);
            Write(moved.matrix);
        }
    }
}

// Only the question is logged and not the answer, so a replay repeats the call without a result to
// compare.
void Serializer::WriteGetSpatialInformation(const qxstring& firstId, const qxstring& secondId) {
    Begin(SessionLog::GetSpatialInformation, firstId, secondId);
}
