#include "geometry/polygon/RestoreArcs.h"

#include "geometry/contour/qx2dContourUtils.h"
#include "geometry/contour/qxGeometryEvaluator.h"
#include "geometry/contour/qxScaleCalculator.h"
#include "geometry/core/qxVectorAngles.h"

#include <algorithm>
#include <optional>

namespace cadcam::qx2dContourUtils {
namespace {

template<class T> bool IsFullCircle(const qx2dArc<T>& arc) {
    return std::abs(std::abs(arc.GetSweepAngle()) - 360) <= qxTraits<T>::Eps;
}

// Whether the arc bulges by no more than rounding moves points of its circle. Then whatever lies beside it
// would pass for a part of it.
template<class T> bool IsNearlyStraight(const qx2dArc<T>& arc) {
    const T sweep = arc.GetSweepAngle() * qxTraits<T>::DegToRad;
    return sweep * sweep / 8 <= qxTraits<T>::Eps;
}

// An arc that chords may have been cut from.
template<class T> class SourceArc {
public:
    using Point = qxTPoint2d<T>;

    SourceArc(const qx2dArc<T>& arc, T chordTolerance)
        : mArc(arc), mRounding(qxScaleCalculator::Calculate<T>(arc) * qxTraits<T>::Eps),
          mChordTolerance(chordTolerance + mRounding), mBox(arc.GetBoundingBox()) {
        mBox.Inflate(mRounding + qxTraits<T>::Eps);
    }

    // Whether a segment is a chord of the arc, and whether it runs clockwise then. The line that closes an
    // open arc connects its ends too: it leaves the end or arrives at the start.
    bool IsChord(const Point& from, const Point& to, bool& isClockwise) const {
        if (!IsOnArc(from) || !IsOnArc(to)) return false;
        const Point& center = mArc.GetCenter();
        if (mArc.GetRadius() - ((from + to) / T(2) - center).Length() > mChordTolerance) return false;
        isClockwise = Cross(from - center, to - center) < 0;
        if (IsFullCircle(mArc)) return true;
        const bool isBackwards = isClockwise != mArc.IsClockwise();
        const Point &start = isBackwards ? mArc.GetEndPoint() : mArc.GetStartPoint(),
                    &end = isBackwards ? mArc.GetStartPoint() : mArc.GetEndPoint();
        return from != end && to != start;
    }
    bool IsWhole(const Point& from, const Point& to) const {
        const Point &start = mArc.GetStartPoint(), &end = mArc.GetEndPoint();
        return (from == start && to == end) || (from == end && to == start);
    }
    qx2dArc<T> GetPiece(const Point& from, const Point& to, bool isClockwise) const {
        const Point& center = mArc.GetCenter();
        if (from != to) return qx2dArc<T>(center, from, to, isClockwise);
        return qx2dArc<T>(center, (from - center).Length(), GetDirectionAngleDeg(from - center),
                          isClockwise ? -360 : 360, from, to);
    }

private:
    bool IsOnArc(const Point& point) const {
        return mBox.min.x <= point.x && point.x <= mBox.max.x && mBox.min.y <= point.y &&
               point.y <= mBox.max.y && qxGeometryEvaluator::IsPointOnGeometry(mArc, point, mRounding);
    }

    const qx2dArc<T>& mArc;
    T mRounding, mChordTolerance;
    qx2dBoundingBox<T> mBox;
};

// Chords of one arc that follow one another.
template<class T> struct ChordRun {
    const SourceArc<T>* arc;
    bool isClockwise;
    qxTPoint2d<T> start, end;
    T length;
    bool isSingle;
};

template<class T> class ArcRestorer {
public:
    using Arcs = std::vector<SourceArc<T>>;

    explicit ArcRestorer(const Arcs& arcs) : mArcs(arcs) {}

    qx2dContour<T> Restore(const qx2dContour<T>& polygon) {
        Segments segments(polygon.GetElements().begin(), polygon.GetElements().end());
        if (polygon.IsClosed()) StartBehindArc(segments);
        for (const auto& segment : segments) {
            const qxTPoint2d<T> start = segment->GetStartPoint(), end = segment->GetEndPoint();
            if (ContinueRun(start, end)) continue;
            FinishRun();
            mRun = FindArcForSegment(start, end);
            if (!mRun) mOutput.AddGeometry(qxGeometryCopy::CopyGeometry2dPtr(std::as_const(*segment)));
        }
        FinishRun();
        return std::move(mOutput);
    }

private:
    using Segments = std::vector<misc::qxAutoPointer<qx2dGeometry<T>>>;

    // An arc that the outline starts within would come back in two pieces.
    void StartBehindArc(Segments& segments) {
        if (segments.empty()) return;
        mRun = FindArcForSegment(segments.back()->GetStartPoint(), segments.back()->GetEndPoint());
        const auto end = std::find_if(segments.begin(), segments.end(), [this](const auto& segment) {
            return !ContinueRun(segment->GetStartPoint(), segment->GetEndPoint());
        });
        mRun.reset();
        std::rotate(segments.begin(), end, segments.end());
    }

    bool ContinueRun(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) {
        bool isClockwise;
        if (!mRun || !mRun->arc->IsChord(start, end, isClockwise) || isClockwise != mRun->isClockwise)
            return false;
        mRun->end = end;
        mRun->length += (end - start).Length();
        mRun->isSingle = false;
        return true;
    }
    std::optional<ChordRun<T>> FindArcForSegment(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end) const {
        bool isClockwise;
        for (const SourceArc<T>& arc : mArcs)
            if (arc.IsChord(start, end, isClockwise))
                return ChordRun<T>{&arc, isClockwise, start, end, (end - start).Length(), true};
        return {};
    }
    // One segment alone stays a line: it may have been one, with both ends on the arc. So does a run that is
    // so short that rounding makes a whole circle or nothing of it.
    void FinishRun() {
        if (!mRun) return;
        const auto& [arc, isClockwise, start, end, length, isSingle] = *mRun;
        misc::qxAutoPointer<qx2dGeometry<T>> element(new qx2dLine<T>(start, end));
        if (!isSingle || arc->IsWhole(start, end)) {
            const qx2dArc<T> piece = arc->GetPiece(start, end, isClockwise);
            if (std::abs(piece.GetLength() - length) < length) element = misc::MakeAuto<qx2dArc<T>>(piece);
        }
        mOutput.AddGeometry(element);
        mRun.reset();
    }

    const Arcs& mArcs;
    std::optional<ChordRun<T>> mRun;
    qx2dContour<T> mOutput;
};

} // namespace

template<class T>
std::vector<qx2dContour<T>> RestoreArcs(std::vector<qx2dContour<T>> polygons,
                                        const std::vector<qx2dContour<T>>& sources, T chordTolerance) {
    const auto shared = CollectArcs(sources);
    if (shared.empty()) return polygons;
    std::vector<SourceArc<T>> arcs;
    arcs.reserve(shared.size());
    for (const auto& element : shared)
        if (const auto& arc = static_cast<const qx2dArc<T>&>(*element); !IsNearlyStraight(arc))
            arcs.emplace_back(arc, chordTolerance);
    std::vector<qx2dContour<T>> restored;
    restored.reserve(polygons.size());
    for (const qx2dContour<T>& polygon : polygons) restored.push_back(ArcRestorer<T>(arcs).Restore(polygon));
    return restored;
}

template std::vector<qx2dContour<float>> RestoreArcs(std::vector<qx2dContour<float>>,
                                                     const std::vector<qx2dContour<float>>&, float);
template std::vector<qx2dContour<double>> RestoreArcs(std::vector<qx2dContour<double>>,
                                                      const std::vector<qx2dContour<double>>&, double);

} // namespace cadcam::qx2dContourUtils
