#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/core/qxGeometryCopy.h"
#include "geometry/joining/JoinIntoClosedContours.h"
#include "geometry/joining/qx2dContourGapCloser.h"
#include "tools/profiles/ProfileElements.h"
#include "tools/profiles/RevolvedProfileSteps.h"
#include "tools/qxRevolvedProfileComposition.h"
#include "tools/qxRevolvedProfileValidation.h"

#include <optional>

namespace cadcam::qxRevolvedProfileNormalization {

using namespace qxRevolvedProfileValidation;

namespace {

// Copies a profile with lines in place of its points. Wherever there is no point, gaps stay.
template<class T> class qx2dContourPointsConnector : public qx2dGeometryConstVisitor<T> {
public:
    using qx2dGeometryConstVisitor<T>::Visit;
    void Visit(const qx2dCurve<T>&) override {
        throw misc::qxException(0, u"Abstract qx2dCurve is not implemented.");
    }
    void Visit(const qx2dPolyLine<T>& polyLine) override { Append(polyLine); }
    void Visit(const qx2dContour<T>& contour) override {
        if (!mIsTopLevelSeen) {
            mIsTopLevelSeen = true;
            for (const auto& element : contour.GetElements()) std::as_const(*element).AcceptVisitor(*this);
            return;
        }
        qx2dContourPointsConnector nested;
        contour.AcceptVisitor(nested);
        if (!nested.mOutput.GetElements().empty()) {
            Append(nested.mOutput);
            mIsPointPending = nested.mIsPointPending;
        } else if (nested.mLastPoint) {
            Visit(qx2dPoint<T>(*nested.mLastPoint));
        }
    }
    void Visit(const qx2dArc<T>& arc) override { Append(arc); }
    void Visit(const qx2dLine<T>& line) override { Append(line); }
    void Visit(const qx2dPoint<T>& point) override {
        if (mLastPoint) AppendLineTo(point.GetPoint());
        mLastPoint = point.GetPoint();
        mIsPointPending = true;
    }

    qx2dContour<T> TakeOutput() { return std::move(mOutput); }

private:
    void AppendLineTo(const qxTPoint2d<T>& point) {
        mOutput.AddGeometry(misc::MakeAuto<qx2dLine<T>>(*mLastPoint, point));
    }
    void ConnectPending(const qx2dGeometry<T>& element) {
        if (mIsPointPending) AppendLineTo(element.GetStartPoint());
        mLastPoint = element.GetEndPoint();
        mIsPointPending = false;
    }
    template<class E> void Append(const E& element) {
        ConnectPending(element);
        mOutput.AddGeometry(misc::MakeAuto<E>(element));
    }

    qx2dContour<T> mOutput;
    std::optional<qxTPoint2d<T>> mLastPoint;
    bool mIsPointPending = false, mIsTopLevelSeen = false;
};

// Reverses elements whose end, and not their start, meets the end of the one before them.
template<class T> class qx2dContourSegmentsAligner : public qx2dGeometryVisitor<T> {
public:
    explicit qx2dContourSegmentsAligner(T tolerance) : mTolerance(tolerance) {}

    using qx2dGeometryVisitor<T>::Visit;
    void Visit(qx2dCurve<T>&) override {
        throw misc::qxException(0, u"Aligning of abstract qx2dCurve is not implemented.");
    }
    void Visit(qx2dPolyLine<T>& polyLine) override {
        if (!polyLine.GetPoints().empty()) AlignToLastEnd(polyLine);
    }
    void Visit(qx2dContour<T>& contour) override {
        if (contour.GetElements().empty()) return;
        const auto before = mLastEnd;
        AlignToLastEnd(contour);
        mLastEnd = before;
        for (const auto& element : contour.EditElements()) element->AcceptVisitor(*this);
        mLastEnd = contour.GetEndPoint();
    }
    void Visit(qx2dArc<T>& arc) override { AlignToLastEnd(arc); }
    void Visit(qx2dLine<T>& line) override { AlignToLastEnd(line); }
    void Visit(qx2dPoint<T>& point) override { mLastEnd = point.GetPoint(); }

private:
    void AlignToLastEnd(qx2dGeometry<T>& element) {
        if (mLastEnd && !IsNear(element.GetStartPoint(), *mLastEnd) &&
            IsNear(element.GetEndPoint(), *mLastEnd))
            element.Reverse();
        mLastEnd = element.GetEndPoint();
    }
    bool IsNear(const qxTPoint2d<T>& a, const qxTPoint2d<T>& b) const {
        return SquaredDistance(a, b) <= mTolerance * mTolerance;
    }

    const T mTolerance;
    std::optional<qxTPoint2d<T>> mLastEnd;
};

template<class T> void AlignElements(qx2dContour<T>& profile, T tolerance) {
    auto& elements = profile.EditElements();
    // The elements after the first one can only follow it when it runs the right way itself.
    if (elements.size() > 1) {
        qx2dGeometry<T>&first = *elements.front(), &second = **std::next(elements.begin());
        const auto meetsSecond = [&second, tolerance](const qxTPoint2d<T>& point) {
            return std::min(SquaredDistance(point, second.GetStartPoint()),
                            SquaredDistance(point, second.GetEndPoint())) <= tolerance * tolerance;
        };
        if (!meetsSecond(first.GetEndPoint()) && meetsSecond(first.GetStartPoint())) first.Reverse();
    }
    qx2dContourSegmentsAligner<T> aligner(tolerance);
    profile.AcceptVisitor(aligner);
}

} // namespace

template<class T> void CloseProfileGaps(qx2dContour<T>& profile, T tolerance) {
    profile = qx2dContourGapCloser::CloseGaps(profile, tolerance, true);
}

template<class T> std::vector<qx2dContour<T>> SplitAtGaps(const qx2dContour<T>& profile) {
    std::vector<qx2dContour<T>> runs(1);
    for (const auto& element : profile.GetElements()) {
        if (!runs.back().GetElements().empty() &&
            SquaredDistance(runs.back().GetEndPoint(), element->GetStartPoint()) > qxTraits<T>::Eps2)
            runs.emplace_back();
        runs.back().AddGeometry(element);
    }
    return runs;
}

template<class T> bool ConnectProfile(qx2dContour<T>& profile, T tolerance) {
    if (profile.GetElements().empty()) return true;
    if (profile.IsValid(0)) {
        if (!profile.IsClosed() && profile.IsClosed(tolerance)) CloseProfileGaps(profile, tolerance);
        return true;
    }
    if (!profile.IsValid(tolerance)) AlignElements(profile, tolerance);
    if (profile.IsValid(tolerance)) {
        CloseProfileGaps(profile, tolerance);
        return true;
    }
    // Elements out of order may still form one chain. Others are taken in the order in which they come,
    // unless the lines between them cross something.
    std::vector<qx2dContour<T>> parts = SplitIntoClosedProfiles(profile, tolerance);
    const bool isChain = parts.size() == 1;
    if (isChain && !IsSelfIntersecting(parts.front())) {
        profile = std::move(parts.front());
        return true;
    }
    qx2dContour<T> closed = qx2dContourGapCloser::CloseGaps(profile, tolerance, true);
    if (isChain || !IsSelfIntersecting(closed)) {
        profile = std::move(closed);
        return true;
    }
    return ComposeParts(profile, parts, tolerance);
}

template<class T> bool ConnectLoops(qx2dContour<T>& profile, T tolerance) {
    const auto& elements = profile.GetElements();
    if (elements.empty()) return true;
    const bool closesEarly =
        std::any_of(elements.begin(), std::prev(elements.end()), [&elements](const auto& element) {
            return element->GetEndPoint() == elements.front()->GetStartPoint();
        });
    if (profile.IsValid(tolerance) && !closesEarly) return ConnectProfile(profile, tolerance);
    std::vector<qx2dContour<T>> loops = SplitIntoClosedProfiles(profile, tolerance);
    const bool areLoops = loops.size() > 1 && std::all_of(loops.begin(), loops.end(), [](const auto& loop) {
                              return loop.GetStartPoint() == loop.GetEndPoint();
                          });
    if (!areLoops) return ConnectProfile(profile, tolerance);
    std::vector<qx2dContour<T>> bodies = qxRevolvedProfileComposition::UniteLoops(loops, tolerance);
    SortSubContours(bodies);
    // Only what stands on the axis can be run through in one go.
    if (bodies.size() < 2 || !bodies.back().IsClosed(qxTraits<T>::Eps))
        return ComposeParts(profile, bodies, tolerance);
    profile = qx2dContour<T>();
    for (const qx2dContour<T>& body : bodies) profile.AppendContour(body);
    return false;
}

template<class T>
bool ComposeParts(qx2dContour<T>& profile, std::vector<qx2dContour<T>>& parts, T tolerance) {
    std::vector<qx2dContour<T>> pieces(1);
    for (qx2dContour<T>& part : parts) {
        if (part.IsClosed()) OrientProfile(part);
        if (!qxRevolvedProfileComposition::AddToCompositeProfile(pieces.back(), part, tolerance))
            pieces.push_back(std::move(part));
    }
    profile = qx2dContour<T>();
    for (const qx2dContour<T>& piece : pieces) profile.AppendContour(piece);
    return pieces.size() == 1;
}

template<class T>
std::vector<qx2dContour<T>> SplitIntoClosedProfiles(const qx2dContour<T>& profile, T tolerance) {
    qx2dContour<T> pieces = qx2dContourUtils::FlattenContour(profile);
    std::erase_if(pieces.EditElements(), [tolerance](const auto& piece) {
        return HasDegeneratedSegments(std::as_const(*piece), tolerance);
    });
    std::vector<qx2dContour<T>> profiles;
    for (const qx2dContour<T>& run : qx2dContourUtils::JoinIntoClosedContours(pieces, tolerance)) {
        profiles.emplace_back();
        for (const auto& element : run.GetElements()) {
            // What follows a closed loop is another one.
            if (!profiles.back().GetElements().empty() &&
                profiles.back().GetEndPoint() == profiles.back().GetStartPoint())
                profiles.emplace_back();
            profiles.back().AddGeometry(element);
        }
    }
    return profiles;
}

template<class T> qx2dContour<T> ConnectProfilePoints(const qx2dContour<T>& profile) {
    qx2dContourPointsConnector<T> connector;
    profile.AcceptVisitor(connector);
    return connector.TakeOutput();
}

#define QX_PROFILE_CONNECTION(T)                                                                             \
    template bool ConnectLoops(qx2dContour<T>&, T);                                                          \
    template void CloseProfileGaps(qx2dContour<T>&, T);                                                      \
    template std::vector<qx2dContour<T>> SplitAtGaps(const qx2dContour<T>&);                                 \
    template bool ConnectProfile(qx2dContour<T>&, T);                                                        \
    template std::vector<qx2dContour<T>> SplitIntoClosedProfiles(const qx2dContour<T>&, T);                  \
    template bool ComposeParts(qx2dContour<T>&, std::vector<qx2dContour<T>>&, T);                            \
    template qx2dContour<T> ConnectProfilePoints(const qx2dContour<T>&);
QX_PROFILE_CONNECTION(float)
QX_PROFILE_CONNECTION(double)

} // namespace cadcam::qxRevolvedProfileNormalization
