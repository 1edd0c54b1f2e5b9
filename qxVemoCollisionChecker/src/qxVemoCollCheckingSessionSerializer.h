/*
 * Declares the log of a checker's session, with one method for each kind of call that can be
 * recorded. The constructor takes the settings the checker was made with, and each method after it
 * takes the arguments of the call it stands for, so the order of calls on this object is the order
 * of the session. Inside, an entry starts from an operation code with no, one or two object ids,
 * and matrices, points and lists have helpers of their own. The checker owns the object and goes
 * without one when nothing is logged.
 */
#pragma once
#include "qxVemoCollisionChecker/include/qxVemoCollisionChecker.h"

namespace misc {
class qxBOBasicTypes;
class qxBinOutputStream;
class qxOFStream;
} // namespace misc
namespace cadcam {
class qxBOCadcamTypes;
}

// Writes the calls on one checker to a file, each before the checker looks at it, so that the session can be
// replayed.
class qxVemoCollCheckingSessionSerializer {
public:
    using Matrix = qxMatrix<float, 4, 4>;
    using Tool = qxAutoPointer<const qxTool>;
    using Steps = std::vector<std::vector<qxVemoCollisionChecker::DecoratedMatrix>>;

    // The order differs from the checker's own constructor: here the safety distance and
    // componentsChecking come before the two dynamic flags. Three bools stand side by side, so
    // swapped arguments would compile without an error.
    qxVemoCollCheckingSessionSerializer(const qxstring& fileName, double tolerance,
                                        const std::set<double>& additionalDepthThresholds,
                                        double safetyDistance, bool componentsChecking,
                                        bool dynamicCheckingAllowed, bool dynamicCheckingOn);
    qxVemoCollCheckingSessionSerializer(const qxVemoCollCheckingSessionSerializer&) = delete;
    // The stream classes are incomplete types in this header, so the body belongs in a source file
    // that includes their definitions.
    ~qxVemoCollCheckingSessionSerializer();

    void WriteAddObjectTool(const qxstring& id, const Tool&, const double& tolerance);
    void WriteAddObjectToolWithAdditionalDepthThresholds(const qxstring& id, const Tool&,
                                                         const double& tolerance,
                                                         const std::set<double>& thresholds);
    void WriteAddObjectToolWithAdditionalDepthThresholdsEnableComponentsChecking(
        const qxstring& id, const Tool&, const double& tolerance, const std::set<double>& thresholds,
        bool componentsChecking);
    void WriteAddObjectMesh(const qxstring& id, const qxAutoPointer<qxTMesh<float>>&);
    void WriteAddObjectShape(const qxstring& id, const qxAutoPointer<qx3dShape<double>>&);
    void WriteRemoveObject(const qxstring& id);
    void WriteEnableObject(const qxstring& id, bool enabled);
    // Takes the start before the end, as the public call does. The implementation's ObjectChanged
    // takes them the other way round.
    void WriteObjectChanged(const qxstring& id, const Matrix& start, const Matrix& end);
    void WriteObjectChangedSimple(const qxstring& id, const Matrix& placement);
    void WriteAddCollisionPairNoSafetyDistances(const qxstring& firstId, const qxstring& secondId);
    void WriteAddCollisionPairSafetyDistance(const qxstring& firstId, const qxstring& secondId,
                                             double safetyDistance);
    void WriteAddCollisionPairSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                                              const std::vector<double>&);
    void WriteAddCollisionPairNonUniformSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                                                        const std::vector<qxTPoint3d<double>>&);
    void WriteRemoveCollisionPair(const qxstring& firstId, const qxstring& secondId);
    void WriteRemoveCollisionPairsWithObject(const qxstring& id);
    void WriteEnableCollisionPair(const qxstring& firstId, const qxstring& secondId, bool enable);
    void WriteSetSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                                 const std::vector<double>&);
    void WriteSetNonUniformSafetyDistances(const qxstring& firstId, const qxstring& secondId,
                                           const std::vector<qxTPoint3d<double>>&);
    void WriteSetIgnoreObjectParts(const qxstring& firstId, const qxstring& secondId, unsigned int firstParts,
                                   unsigned int secondParts);
    // The pointer can be null, because the checker records the call before its own null test.
    void
    WriteSetToolPartSafetyDistances(const qxAutoPointer<qxVemoCollisionChecker::ToolPartSafetyDistances>&);
    void WriteSetCollisionDetectionTolerance(const double& tolerance, const std::set<double>& thresholds);
    void WriteSetDynamicCollisionEnabled(bool enabled);
    // Gets the count as the caller gave it, so a negative one arrives here before it is turned
    // into the number of processors.
    void WriteSetMaxNumberOfParallelChecks(int count);
    void WriteThreadSafeNotification(bool enable);
    void WriteRunCheckOnSeparateThread(bool on);
    void WriteReset();
    void WriteCheckCollision(bool forceStaticChecking);
    void WriteCheckCollisionForObject(const qxstring& id, bool forceStaticChecking);
    void WriteSimulateMotion(const Steps&, const qxVemoCollisionChecker::SimulationTraits&);
    void WriteGetSpatialInformation(const qxstring& firstId, const qxstring& secondId);

private:
    void Begin(std::uint32_t operationCode);
    void Begin(std::uint32_t operationCode, const qxstring& id);
    void Begin(std::uint32_t operationCode, const qxstring& firstId, const qxstring& secondId);
    template<class Function>
    void WriteObject(std::uint32_t operationCode, const qxstring& id, const Function& write);
    bool BeginTool(std::uint32_t operationCode, const qxstring& id, const Tool&, const double& tolerance);
    void Write(const Matrix&);
    void Write(const qxTPoint3d<double>&);
    template<class List> void WriteList(const List&); // its length first

    qxstring mFileName;
    // Unless released by hand, these pointers go in the reverse order of declaration: mCadcam,
    // mBasic, mStream and then mFile. Keep the file first if you add another.
    qxAutoPointer<misc::qxOFStream> mFile;
    qxAutoPointer<misc::qxBinOutputStream> mStream;
    qxAutoPointer<misc::qxBOBasicTypes> mBasic;
    qxAutoPointer<cadcam::qxBOCadcamTypes> mCadcam;
};
