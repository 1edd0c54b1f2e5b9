/*
 * Writes and reads toolpaths as nested lists: passes, slices, sections, fits and moves, each list
 * led by its count. The writer finds the class of a section or fit through a visitor and puts a
 * kind in front; the reader switches on that kind to build the object again. Attributes follow
 * each section, markers and move reports the whole path. The reader also knows older layouts, in
 * which some of these levels or fields are absent.
 */
#include "misc/src/qxmiscException.h"
#include "serialization/StreamCounts.h"
#include "serialization/qxBICadcamTypes2.h"
#include "serialization/qxBOCadcamTypes.h"
#include "toolpath/HelixVectors.h"

#include <cmath>
#include <limits>

// Toolpaths and the containers below them.
namespace cadcam {
namespace {

// These values stand in the stream, so Contour and PolyLineFit must stay 0, Link and HelixFit 1.
enum SectionKind : std::int32_t { Contour, Link };
enum FitKind : std::int32_t { PolyLineFit, HelixFit };

// Serves sections and fits alike; both report an unknown kind with the same code.
[[noreturn]] void ThrowUnknownSection() {
    constexpr std::uint32_t unknownSectionType = 2253;
    throw qxcadcamException(unknownSectionType);
}

} // namespace

// The limit is tested before the cast, which would silently cut off higher bits. With mCompact
// 65535 passes and 65536 throws.
void qxBOCadcamTypes::WriteIndex(std::size_t index) {
    const std::size_t highest =
        mCompact ? std::numeric_limits<std::uint16_t>::max() : std::numeric_limits<std::uint32_t>::max();
    if (index > highest) throw qxmiscException(qxmiscException::ValueOutOfRange);
    mWriter.Write(std::uint32_t(index));
}

// The children are dereferenced, so the list must not hold null. Overloads on Child carry the
// writing down to the next level.
template<class Child>
void qxBOCadcamTypes::WriteChildren(const std::list<misc::qxAutoPointer<Child>>& children) {
    WriteIndex(children.size());
    for (const auto& child : children) *this << *child;
}

// Finds the concrete class of a fit by double dispatch. It keeps a reference to the stream object
// and lives only for one call of the operator below.
class qxBOCadcamTypes::qxBinTPSectionFit : public qxTPSFitVisitor {
public:
    explicit qxBinTPSectionFit(qxBOCadcamTypes& types) : mTypes(types) {}

    using qxTPSFitVisitor::Visit;
    void Visit(const qxTPHelixFit& fit) override {
        const qxTPHelixFit::Helix& helix = *fit.GetHelix();
        const auto& base = helix.GetBaseGeometry3d();
        const qxHelixFrame frame(helix);

        // The order must match ReadHelixFit for versions from 536: moves, start move, radius,
        // rise, sweep, origin, three axes, and the tolerances, with the angle in degrees.
        WriteMoves(HelixFit, fit);
        mTypes << *fit.GetStartMove();
        Write(base.GetRadius(), base.GetRisePerRadian(), base.GetSweepAngle());
        for (const auto& vector : {frame.origin, frame.i, frame.j, frame.k})
            mTypes.mHelper.WritePoint(vector);
        Write(fit.GetDistanceTolerance(), fit.GetAngleToleranceDeg());
    }
    void Visit(const qxTPPolyLineFit& fit) override { WriteMoves(PolyLineFit, fit); }

private:
    // Writes from left to right. The type of each argument selects the overload of Write, so an
    // int passed for a double would change the format.
    template<class... T> void Write(T... values) { (mTypes.mWriter.Write(values), ...); }
    // The kind goes first because the reader has to choose a class before it can interpret the
    // rest.
    void WriteMoves(std::int32_t kind, const qxTPSectionFit& fit) {
        Write(kind);
        mTypes.WriteChildren(fit.GetMoves());
    }

    qxBOCadcamTypes& mTypes;
};

// The counterpart for sections. A link adds its type behind the fits, which is why the reader can
// create the link only after reading them.
class qxBOCadcamTypes::qxBinTPSection : public qxTPSVisitor {
public:
    explicit qxBinTPSection(qxBOCadcamTypes& types) : mTypes(types) {}

    using qxTPSVisitor::Visit;
    void Visit(const qxTPLink& link) override {
        WriteFits(Link, link);
        mTypes.mWriter.Write(link.GetLinkType());
    }
    void Visit(const qxTPContour& contour) override { WriteFits(Contour, contour); }

private:
    void WriteFits(std::int32_t kind, const qxTPSection& section) {
        mTypes.mWriter.Write(kind);
        mTypes.WriteChildren(section.GetChildren());
    }

    qxBOCadcamTypes& mTypes;
};

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxTPSectionFit& fit) {
    qxBinTPSectionFit writer(*this);
    fit.AcceptVisitor(writer);
    return mStream;
}

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxTPSection& section) {
    qxBinTPSection writer(*this);
    section.AcceptVisitor(writer);
    // The cast selects the overload for attributes; without it the operator would call itself
    // forever.
    return *this << static_cast<const qxTPAttributes&>(section);
}

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxTPSlice& slice) {
    WriteChildren(slice.GetChildren());
    return mStream;
}

qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxTPPass& pass) {
    WriteChildren(pass.GetChildren());
    return mStream;
}

// Markers and reports come after the children because the reader attaches them to moves that must
// exist by then.
qxBOCadcamTypes::Stream& qxBOCadcamTypes::operator<<(const qxToolPath& toolPath) {
    mWriter.Write(toolPath.GetUnits());
    WriteChildren(toolPath.GetChildren());
    WriteMarkers(toolPath);
    return WriteMoveReports(toolPath);
}

// A child joins the list when all of it was read.
template<class Child> void qxBICadcamTypes2::ReadChildren(std::list<misc::qxAutoPointer<Child>>& children) {
    // The count has the 32 bits that WriteIndex gives it. Passes and slices have one class each
    // and are created here; the other children are read through a pointer, so that their own
    // operator can choose the class.
    for (std::size_t left = CheckCount(mStream, Read<std::uint32_t>()); left > 0; --left) {
        misc::qxAutoPointer<Child> child;
        if constexpr (std::is_same_v<Child, qxTPPass> || std::is_same_v<Child, qxTPSlice>) {
            child = misc::MakeAuto<Child>();
            *this >> *child;
        } else {
            *this >> child;
        }
        children.push_back(child);
    }
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxCNCMoveList& moves) {
    ReadChildren(moves);
    return mStream;
}

// Expects the kind to be consumed already. Sections from before version 359 have none and come
// here directly.
misc::qxAutoPointer<qxTPSectionFit> qxBICadcamTypes2::ReadPolyLineFit() {
    qxCNCMoveList moves;
    ReadChildren(moves);
    const auto fit = misc::MakeAuto<qxTPPolyLineFit>();
    for (const qxCNCMovePtr& move : moves) fit->AddMove(move);
    return fit;
}

misc::qxAutoPointer<qxTPSectionFit> qxBICadcamTypes2::ReadHelixFit() {
    // The angle tolerance has had three forms: a cosine before version 377, radians in 377 alone,
    // and degrees since.
    const bool hasHelix = mVersion >= 536, hasRadians = mVersion == 377, hasCosine = mVersion < 377;
    qxCNCMoveList moves;
    ReadChildren(moves);
    qxCNCMovePtr startMove;
    *this >> startMove;

    if (!hasHelix) {
        const qxTPoint3d<double> axis = ReadPoint();
        const double bulge = Read<double>(), distanceTolerance = Read<double>();
        double angleTolerance = Read<double>();
        // A stored cosine of 0.5 becomes about 1.047 radians here and 60 degrees in the next step.
        if (hasCosine) angleTolerance = std::acos(angleTolerance);
        if (hasCosine || hasRadians) angleTolerance *= qxTraits<double>::RadToDeg;
        return misc::MakeAuto<qxTPHelixFit>(startMove, axis, bulge, distanceTolerance, angleTolerance,
                                            moves.begin(), moves.end());
    }
    const double radius = Read<double>(), risePerRadian = Read<double>(), sweepAngle = Read<double>();
    const auto readVector = [this] { return ToVector(ReadPoint()); };
    // One declarator per vector keeps the reads in the order of the stream, which arguments of a
    // call wouldn't.
    const auto origin = readVector(), i = readVector(), j = readVector(), k = readVector();
    const double distanceTolerance = Read<double>(), angleTolerance = Read<double>();
    // Mind the order: the stream has the rise before the sweep angle, this constructor takes the
    // sweep angle first.
    const auto helix =
        misc::MakeAuto<qxTPHelixFit::Helix>(geoDef::qxTHelixBase<double>(radius, sweepAngle, risePerRadian),
                                            geoDef::qxTijkCoordSystem3d<double>(origin, i, j, k));
    return misc::MakeAuto<qxTPHelixFit>(startMove, helix, distanceTolerance, angleTolerance, moves.begin(),
                                        moves.end());
}

// The target is assigned only once a fit is complete; an unknown kind throws and leaves it alone.
qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(misc::qxAutoPointer<qxTPSectionFit>& fit) {
    switch (Read<std::int32_t>()) {
    case PolyLineFit:
        fit = ReadPolyLineFit();
        break;
    case HelixFit:
        fit = ReadHelixFit();
        break;
    default:
        ThrowUnknownSection();
    }
    return mStream;
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(misc::qxAutoPointer<qxTPSection>& section) {
    constexpr std::uint32_t typeOfOldLinks = 2;
    // Before version 359 a section held the moves of a single polyline fit, with neither a count
    // of fits nor a kind. Links before 72 have no type and get 2.
    const bool hasFits = mVersion >= 359, hasLinkType = mVersion >= 72;
    const auto kind = Read<std::int32_t>();
    // Checked before anything else is read, so that below everything but Contour can be taken for
    // a Link.
    if (kind != Contour && kind != Link) ThrowUnknownSection();

    qxTPSection::Children fits;
    if (hasFits)
        ReadChildren(fits);
    else
        fits.push_back(ReadPolyLineFit());
    misc::qxAutoPointer<qxTPSection> read;
    if (kind == Contour)
        read = misc::MakeAuto<qxTPContour>();
    else
        read = misc::MakeAuto<qxTPLink>(qxTPAttributes(),
                                        hasLinkType ? std::uint32_t(Read<std::int32_t>()) : typeOfOldLinks);
    // Hands over the list without copying; the new section's own empty one goes away with fits.
    read->GetChildren().swap(fits);
    *this >> static_cast<qxTPAttributes&>(*read);
    section = read;
    return mStream;
}

// Appends to the children that the slice already has. If a later child fails, those read before it
// remain.
qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxTPSlice& slice) {
    ReadChildren(slice.GetChildren());
    return mStream;
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxTPPass& pass) {
    ReadChildren(pass.GetChildren());
    return mStream;
}

qxBICadcamTypes::Stream& qxBICadcamTypes2::operator>>(qxToolPath& toolPath) {
    const bool hasContainers = mVersion >= 32, hasUnits = mVersion >= 117, hasMarkers = mVersion >= 283,
               hasMoveReports = mVersion >= 1000;
    // The oldest streams are a bare list of moves, without units or anything behind it. AddMove
    // puts them into the containers.
    if (!hasContainers) {
        qxCNCMoveList moves;
        ReadChildren(moves);
        for (const qxCNCMovePtr& move : moves) toolPath.AddMove(move);
        return mStream;
    }
    // The path may already hold moves. With 10 of them, firstRead points to the eleventh, so
    // markers and reports are applied from the first new move on. The count must be taken before
    // the children are read, the iterator after.
    const std::int32_t knownMoves = toolPath.GetMovesCount();
    if (hasUnits) toolPath.SetUnits(Read<std::int32_t>(), true);
    ReadChildren(toolPath.GetChildren());
    const qxToolPath::iterator firstRead = std::next(toolPath.begin(), knownMoves);
    if (hasMarkers) ReadMarkers(toolPath, firstRead);
    if (hasMoveReports) ReadMoveReports(toolPath, firstRead);
    return mStream;
}

} // namespace cadcam
