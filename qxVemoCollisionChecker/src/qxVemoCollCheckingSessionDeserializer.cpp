/*
 * Replays a logged session of collision checker calls from a file. The constructor loads the whole
 * log into memory, and PreparePlay reads the settings behind the version and flags and creates a
 * checker from them. Next then turns one record at a time into a call, until it meets the end
 * code; Play does all of this in one go. Records carry no length, so each case must read exactly
 * what the serializer wrote, in the same order, or the following record is read from the wrong
 * place. Calls go through Forward, which picks either the callback or the checker.
 */
#include "qxVemoCollisionChecker/include/qxVemoCollCheckingSessionDeserializer.h"

#include "misc/src/qxBIBasicTypes.h"
#include "misc/src/qxFileSystem.h"
#include "misc/src/qxMemoryIOStream.h"
#include "misc/src/qxStdInputStream.h"
#include "qxVemoCollisionChecker/src/SessionLog.h"
#include "serialization/StreamCounts.h"
#include "serialization/StreamVersion.h"
#include "serialization/qxBICadcamTypes2.h"

using Deserializer = qxVemoCollCheckingSessionDeserializer;
using Checker = qxVemoCollisionChecker;
using Matrix = qxMatrix<float, 4, 4>;

// The log in memory and the readers on it.
struct Deserializer::Source {
    // Sets up the readers in a fixed order: bytes, version, the two format flags, then the reader
    // for tools, meshes and shapes. An exception here leaves the deserializer unconstructed.
    explicit Source(const qxstring& fileName) {
        misc::qxStdInputStream file(fileName);
        std::size_t size = file.GetSize();
        // Makes the read start at the first byte, wherever GetSize has left the position.
        file.Seek(0);
        contents.resize(size);
        if (size) { // an empty file ends before its version, like any other that is cut off
            file.Read(contents.data(), size);
            stream.Attach(contents.data(), size);
        }
        // Both flags describe how strings and sizes are stored, so they must be read and passed to
        // basic before the first string or size. The version and the flags themselves come ahead
        // of them and depend on neither.
        bool twoByteCharacters = false, longSizes = false;
        basic.Read(version);
        basic.Read(twoByteCharacters);
        basic.Read(longSizes);
        basic.mTwoByteChars = twoByteCharacters;
        basic.mLongSizes = longSizes;
        // Created last because it needs the version and both flags. It works on the same stream as
        // basic, so a read through either one moves the position for both.
        cadcam = std::make_unique<cadcam::qxBICadcamTypes2>(stream, version, false, &lostData,
                                                            twoByteCharacters, longSizes);
    }
    // A copy would have a basic that still points to the stream of the original.
    Source(const Source&) = delete;

    // The stream is attached to this buffer, so it must not be resized or released while anything
    // is being read. Being declared first, it is destroyed last, after the stream and the readers
    // that use it.
    std::vector<std::byte> contents;
    misc::qxMemoryIOStream stream;
    // The values given here only last until the constructor has read the real flags.
    misc::qxBIBasicTypes basic{&stream, false, false, false};
    std::uint32_t version = 0;
    std::vector<misc::qxBILostData> lostData;
    std::unique_ptr<cadcam::qxBICadcamTypes2> cadcam;
};

// Reads the arguments of a record in their order.
struct Deserializer::Arguments {
    // The position is kept in the source and not here, so a new Arguments carries on where the
    // previous one stopped.
    Source& source;

    // Each call consumes bytes, so the order of calls is the order of the log. Don't put two reads
    // into the argument list of one function call, where C++ leaves their order open; separate
    // declarators and braced lists are evaluated from left to right.
    template<class T> T Get() {
        T value{};
        source.basic.Read(value);
        return value;
    }
    bool Bool() { return Get<bool>(); }
    qxstring Id() { return Get<qxstring>(); }
    double Double() { return Get<double>(); }
    // For lists whose length was written as 32 bits, as WriteList does. The element size goes to
    // CheckCount together with the number, before a container is sized by the result.
    std::size_t Count(std::size_t elementSize) {
        return cadcam::CheckCount(source.stream, Get<std::uint32_t>(), elementSize);
    }
    // For lengths written with WriteSize. These aren't interchangeable with the 32-bit ones of
    // Count, so each list needs the method that matches its writer.
    std::size_t LongCount(std::size_t elementSize) {
        return cadcam::ReadCount(source.basic, source.stream, elementSize);
    }

    std::vector<double> Doubles() { return Doubles(Count(sizeof(double))); }
    std::vector<double> Doubles(std::size_t count) {
        std::vector<double> values(count);
        for (double& value : values) value = Double();
        return values;
    }
    // The set sorts the values and merges equal ones, so 2, 1, 2 becomes 1, 2.
    std::set<double> Thresholds() {
        const std::vector<double> values = Doubles();
        return {values.begin(), values.end()};
    }
    std::vector<qxTPoint3d<double>> Points() {
        std::vector<qxTPoint3d<double>> points(Count(sizeof(qxTPoint3d<double>)));
        for (qxTPoint3d<double>& point : points) source.cadcam->GetHelper() >> point;
        return points;
    }
    // Takes the elements in the order in which the matrix stores them, as the serializer wrote
    // them: 16 floats, or 64 bytes, without a length in front.
    Matrix Placement() {
        Matrix matrix;
        for (float& element : matrix.m) element = Get<float>();
        return matrix;
    }
    qxAutoPointer<qxTMesh<float>> Mesh() {
        qxAutoPointer<qxTMesh<float>> mesh;
        source.cadcam->GetHelper().ReadRecordMesh(mesh);
        return mesh;
    }
    qxAutoPointer<qx3dShape<double>> Shape() {
        qxAutoPointer<qx3dShape<double>> shape;
        source.cadcam->GetHelper().ReadShape(shape);
        return shape;
    }
    // The units stand in front of the tool because ReadTool needs them as an argument.
    qxAutoPointer<const qxTool> Tool() {
        std::int32_t units;
        *source.cadcam >> units;
        return source.cadcam->ReadTool(units);
    }
    qxAutoPointer<Checker::ToolPartSafetyDistances> PartDistances() {
        // The flag is true when there are no distances, and then nothing follows it. For false,
        // three doubles follow: holder, arbor, non-cutting.
        if (Bool()) return {};
        const double holder = Double(), arbor = Double(), nonCutting = Double();
        return qxAutoPointer<Checker::ToolPartSafetyDistances>(
            new Checker::ToolPartSafetyDistances{holder, arbor, nonCutting});
    }
    // Reads a list of steps, each a list of moved objects with an id and a placement. Both levels
    // use long lengths.
    std::vector<std::vector<Checker::DecoratedMatrix>> Steps() {
        // The smallest element is what counts here: even a step without moves takes up its own
        // length, so the size of a small integer is used and not that of a matrix.
        std::vector<std::vector<Checker::DecoratedMatrix>> steps(LongCount(sizeof(std::uint32_t)));
        for (auto& step : steps) {
            // A move takes at least its matrix, and the id comes on top, so this size is a lower
            // bound too.
            step.resize(LongCount(sizeof(Matrix)));
            for (Checker::DecoratedMatrix& moved : step) {
                moved.id = Id();
                moved.matrix = Placement();
            }
        }
        return steps;
    }
};

Deserializer::qxVemoCollCheckingSessionDeserializer(
    const qxstring& logFileName, qxAutoPointer<qxVemoCollisionCheckerNotificationHandler> handler)
    : mHandler(handler) {
    // Without a file mSource stays null, and Play and PreparePlay then return without doing
    // anything. Next has no such test and needs a source.
    if (!misc::qxFileSystem::FileExists(logFileName)) return;
    mSource = qxAutoPointer<Source>(new Source(logFileName));
    mVersion = mSource->version;
}

// Defined here and not in the class because Source is a complete type only in this file.
Deserializer::~qxVemoCollCheckingSessionDeserializer() = default;

// Zero means that no number is imposed. A number set before PreparePlay is kept and applied once
// the checker exists; a later one is forwarded at once. Records of the log that set the number are
// still replayed and come after it.
void Deserializer::SetMaxNumberOfThreads(int count) {
    mMaxThreads = count;
    if (count != 0 && mChecker)
        Forward([count](auto& target) { target.SetMaxNumberOfParallelChecks(count); });
}

// Next returns false only for the end code, so an exception from a read or from a replayed call
// ends the loop and reaches the caller.
void Deserializer::Play(const qxstring& newLogFileName) {
    if (!mSource) return;
    PreparePlay(newLogFileName);
    while (Next()) {
    }
}

// Reads the settings in the order in which the serializer's constructor wrote them, leaving out
// those that the version of the log doesn't have yet. It must run once, before the first Next,
// since it moves the stream on to the first record.
void Deserializer::PreparePlay(const qxstring& newLogFileName) {
    if (!mSource) return;
    Arguments read{*mSource};
    const double tolerance = read.Double();
    std::set<double> thresholds;
    // An older log has no list at this place. Reading one anyway would take the first bytes of the
    // safety distance for a count.
    if (mVersion >= SessionLog::FirstVersionWithThresholds) thresholds = read.Thresholds();
    const double safetyDistance = read.Double();
    const bool componentsChecking = read.Bool();
    // Logs without these flags replay with dynamic checking neither allowed nor on.
    bool allowed = false, on = false;
    if (mVersion >= SessionLog::FirstVersionWithDynamicFlags) {
        allowed = read.Bool();
        on = read.Bool();
    }
    // The version picks the constructor as well, so a log without thresholds uses the one that
    // takes none, rather than passing an empty set.
    mChecker = qxAutoPointer<Checker>(
        mVersion >= SessionLog::FirstVersionWithThresholds
            ? new Checker(tolerance, thresholds, allowed, on, safetyDistance, componentsChecking,
                          newLogFileName)
            : new Checker(tolerance, safetyDistance, componentsChecking, newLogFileName));
    // The callback learns of the checker before the handler is registered and before any record is
    // replayed, so it can already use it when the first call arrives.
    if (mCallback) mCallback->CheckerCreated(mChecker);
    if (mHandler) mChecker->RegisterNotificationHandler(mHandler, false);
    if (mMaxThreads != 0) mChecker->SetMaxNumberOfParallelChecks(mMaxThreads);
}

// Calls one target and never both: with a callback set, the checker sees a record only if the
// callback passes it on. The generic lambdas are compiled for both types, so the callback must
// offer every method used here, callable with the same arguments.
template<class Call> void Deserializer::Forward(const Call& call) {
    if (mCallback)
        call(*mCallback);
    else
        call(*mChecker);
}

// The arguments are read in full before the call, which may throw.
bool Deserializer::Next() {
    // When a call throws, the stream already stands behind its arguments, so the next call of Next
    // starts at the following record.
    Arguments read{*mSource};
    switch (read.Get<std::uint32_t>()) {
    case cadcam::SessionLogEndCode:
        return false;
    case SessionLog::AddObjectTool: {
        const qxstring id = read.Id();
        const auto tool = read.Tool();
        const double tolerance = read.Double();
        Forward([&](auto& target) { target.AddObject(id, tool, tolerance); });
        break;
    }
    case SessionLog::AddObjectToolWithAdditionalDepthThresholds: {
        const qxstring id = read.Id();
        const auto tool = read.Tool();
        const double tolerance = read.Double();
        const std::set<double> thresholds = read.Thresholds();
        Forward([&](auto& target) { target.AddObject(id, tool, tolerance, thresholds); });
        break;
    }
    // The same layout as the record above with one flag appended. Each overload of AddObject has
    // its own code, so the replay calls the overload that was logged.
    case SessionLog::AddObjectToolWithAdditionalDepthThresholdsEnableComponentsChecking: {
        const qxstring id = read.Id();
        const auto tool = read.Tool();
        const double tolerance = read.Double();
        const std::set<double> thresholds = read.Thresholds();
        const bool componentsChecking = read.Bool();
        Forward([&](auto& target) { target.AddObject(id, tool, tolerance, thresholds, componentsChecking); });
        break;
    }
    case SessionLog::AddObjectMesh: {
        const qxstring id = read.Id();
        const auto mesh = read.Mesh();
        Forward([&](auto& target) { target.AddObject(id, mesh); });
        break;
    }
    // A tool that was null when it was logged also arrives here, since the serializer writes it as
    // a null shape.
    case SessionLog::AddObjectShape: {
        const qxstring id = read.Id();
        const auto shape = read.Shape();
        Forward([&](auto& target) { target.AddObject(id, shape); });
        break;
    }
    case SessionLog::RemoveObject: {
        const qxstring id = read.Id();
        Forward([&](auto& target) { target.RemoveObject(id); });
        break;
    }
    case SessionLog::EnableObject: {
        const qxstring id = read.Id();
        const bool enabled = read.Bool();
        Forward([&](auto& target) { target.EnableObject(id, enabled); });
        break;
    }
    case SessionLog::ObjectChanged: {
        const qxstring id = read.Id();
        // The start is stored before the end. The declarators are evaluated from left to right, so
        // the two can't be swapped.
        const Matrix start = read.Placement(), end = read.Placement();
        Forward([&](auto& target) { target.ObjectChanged(id, start, end); });
        break;
    }
    case SessionLog::ObjectChangedSimple: {
        const qxstring id = read.Id();
        const Matrix placement = read.Placement();
        Forward([&](auto& target) { target.ObjectChanged(id, placement); });
        break;
    }
    case SessionLog::AddCollisionPairNoSafetyDistances: {
        const qxstring first = read.Id(), second = read.Id();
        Forward([&](auto& target) { target.AddCollisionPair(first, second); });
        break;
    }
    case SessionLog::AddCollisionPairSafetyDistance: {
        const qxstring first = read.Id(), second = read.Id();
        const double distance = read.Double();
        Forward([&](auto& target) { target.AddCollisionPair(first, second, distance); });
        break;
    }
    case SessionLog::AddCollisionPairSafetyDistances: {
        const qxstring first = read.Id(), second = read.Id();
        const std::vector<double> distances = read.Doubles();
        Forward([&](auto& target) { target.AddCollisionPair(first, second, distances); });
        break;
    }
    case SessionLog::AddCollisionPairNonUniformSafetyDistances: {
        const qxstring first = read.Id(), second = read.Id();
        const auto distances = read.Points();
        Forward([&](auto& target) { target.AddCollisionPair(first, second, distances); });
        break;
    }
    case SessionLog::RemoveCollisionPair: {
        const qxstring first = read.Id(), second = read.Id();
        Forward([&](auto& target) { target.RemoveCollisionPair(first, second); });
        break;
    }
    case SessionLog::RemoveCollisionPairsWithObject: {
        const qxstring id = read.Id();
        Forward([&](auto& target) { target.RemoveCollisionPairsInvolvingGivenObject(id); });
        break;
    }
    case SessionLog::EnableCollisionPair: {
        const qxstring first = read.Id(), second = read.Id();
        const bool enable = read.Bool();
        Forward([&](auto& target) { target.EnableCollisionPair(first, second, enable); });
        break;
    }
    case SessionLog::SetSafetyDistances: {
        const qxstring first = read.Id(), second = read.Id();
        const std::vector<double> distances = read.Doubles();
        Forward([&](auto& target) { target.SetSafetyDistances(first, second, distances); });
        break;
    }
    case SessionLog::SetNonUniformSafetyDistances: {
        const qxstring first = read.Id(), second = read.Id();
        const auto distances = read.Points();
        Forward([&](auto& target) { target.SetSafetyDistances(first, second, distances); });
        break;
    }
    case SessionLog::SetIgnoreObjectParts: {
        const qxstring first = read.Id(), second = read.Id();
        // Two 32-bit masks or numbers in the order of the ids: the first belongs to the first
        // object, the second to the second.
        const auto firstParts = read.Get<std::uint32_t>(), secondParts = read.Get<std::uint32_t>();
        Forward([&](auto& target) { target.SetIgnoreObjectParts(first, second, firstParts, secondParts); });
        break;
    }
    case SessionLog::SetToolPartSafetyDistances: {
        const auto distances = read.PartDistances();
        Forward([&](auto& target) { target.SetToolPartSafetyDistances(distances); });
        break;
    }
    case SessionLog::SetCollisionDetectionTolerance: {
        const double tolerance = read.Double();
        // This list has a long length, so Thresholds(), which expects 32 bits, can't be used here.
        // The serializer writes it with WriteSize to match.
        const std::vector<double> values = read.Doubles(read.LongCount(sizeof(double)));
        const std::set<double> thresholds(values.begin(), values.end());
        Forward([&](auto& target) { target.SetCollisionDetectionTolerance(tolerance, thresholds); });
        break;
    }
    case SessionLog::SetDynamicCollisionEnabled: {
        const bool enabled = read.Bool();
        Forward([&](auto& target) { target.SetDynamicCollisionEnabled(enabled); });
        break;
    }
    case SessionLog::SetMaxNumberOfParallelChecks: {
        const auto count = read.Get<std::int32_t>();
        Forward([&](auto& target) { target.SetMaxNumberOfParallelChecks(count); });
        break;
    }
    case SessionLog::ThreadSafeNotification: {
        const bool enable = read.Bool();
        Forward([&](auto& target) { target.ThreadSafeNotification(enable); });
        break;
    }
    case SessionLog::RunCheckOnSeparateThread: {
        const bool on = read.Bool();
        Forward([&](auto& target) { target.RunCheckOnSeparateThread(on); });
        break;
    }
    case SessionLog::Reset:
        Forward([](auto& target) { target.Reset(); });
        break;
    case SessionLog::CheckCollision: {
        // The version is tested first, so for an older log && skips the read: the record then
        // consists of its code alone, and forceStatic is false.
        const bool forceStatic = mVersion >= SessionLog::FirstVersionWithForcedStatic && read.Bool();
        Forward([&](auto& target) { target.CheckCollision(forceStatic); });
        break;
    }
    case SessionLog::CheckCollisionForObject: {
        const qxstring id = read.Id();
        const bool forceStatic = read.Bool();
        Forward([&](auto& target) { target.CheckCollisionForObject(id, forceStatic); });
        break;
    }
    case SessionLog::SimulateMotion: {
        // Only stopAtFirstCollision is in the log; whatever else the traits hold keeps its
        // default.
        Checker::SimulationTraits traits;
        traits.stopAtFirstCollision = read.Bool();
        const auto steps = read.Steps();
        // The call needs this argument, but its value isn't used after the replay.
        int last = 0;
        Forward([&](auto& target) { target.SimulateMotion(steps, traits, last); });
        break;
    }
    case SessionLog::GetSpatialInformation: {
        const qxstring first = read.Id(), second = read.Id();
        // The log holds only the two ids, so the result is dropped and not compared with anything.
        Forward([&](auto& target) { target.GetSpatialInformation(first, second); });
        break;
    }
    default:
        break; // a code without a meaning stands alone
    }
    return true;
}
