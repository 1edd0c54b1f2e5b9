#include "collision/primitives/MoveSteps.h"

#include "collision/primitives/SolverShape.h"

namespace cc {

namespace {

constexpr double kOnPlane = 1e-12;  // heights below this count as none
constexpr double kRounding = 1e-12; // of a deviation

} // namespace

MoveStep::MoveStep(const qxCollFrame& startFrame, const qxCollFrame& endFrame, double from, double to,
                   const Body& body)
    : from(from), to(to), start(startFrame.origin + body.movedZ * startFrame.axis),
      end(endFrame.origin + body.movedZ * endFrame.axis),
      motion(ToVec3(start), ToVec3(startFrame.axis), ToVec3(end), ToVec3(endFrame.axis)),
      mBottom(startFrame.origin + body.bottomZ * startFrame.axis), mAxis(startFrame.axis),
      mBottomChange(endFrame.origin + body.bottomZ * endFrame.axis - mBottom),
      mAxisChange(endFrame.axis - startFrame.axis) {
    // Beyond 45 degrees the axis is too far from its chord to tell what stays below the bottom.
    mTurnsFar = Dot(startFrame.axis, endFrame.axis) < std::sqrt(0.5);

    // All places lie between those at both ends, but for the bulge of the arc over its chord.
    const Point meanAxis = mAxis + 0.5 * mAxisChange;
    const double bottom = body.bottomZ - body.movedZ, top = body.topZ - body.movedZ;
    const double bulge = 1 - meanAxis.Length();
    const double room = bulge * (std::max(std::abs(bottom), std::abs(top)) + body.radius) + 1e-6;
    const Point up = meanAxis.GetNormalized();
    const Point way = end - start + (bottom + top) / 2 * mAxisChange;
    Point along = way - Dot(way, up) * up;
    along = along.Length2() > 1e-12 ? along.GetNormalized() : up.GetOrthogonal();
    const Point directions[] = {Cross(up, along), along, up};
    for (int i = 0; i < 3; ++i) {
        Slab& slab = mSlabs[i] = {directions[i], qxTraits<double>::Huge, -qxTraits<double>::Huge};
        const auto add = [&](const Point& point, const Point& axis) {
            const double disc = body.radius * Cross(slab.direction, axis).Length() + room;
            for (const double z : {bottom, top}) {
                const double middle = Dot(slab.direction, point + z * axis);
                slab.low = std::min(slab.low, middle - disc);
                slab.high = std::max(slab.high, middle + disc);
            }
        };
        add(start, startFrame.axis);
        add(end, endFrame.axis);
    }
}

bool MoveStep::Misses(const collTri& triangle) const {
    const Point center(triangle.sphereCenter);
    for (const Slab& slab : mSlabs) {
        const double middle = Dot(slab.direction, center);
        if (middle - triangle.sphereRadius > slab.high || middle + triangle.sphereRadius < slab.low)
            return true;
    }
    for (const Slab& slab : mSlabs) {
        const double a = Dot(slab.direction, triangle[0]), b = Dot(slab.direction, triangle[1]),
                     c = Dot(slab.direction, triangle[2]);
        if (std::min({a, b, c}) > slab.high || std::max({a, b, c}) < slab.low) return true;
    }
    return StaysBelow(triangle[0]) && StaysBelow(triangle[1]) && StaysBelow(triangle[2]);
}

bool MoveStep::Misses(const Point& point) const {
    for (const Slab& slab : mSlabs) {
        const double middle = Dot(slab.direction, point);
        if (middle > slab.high || middle < slab.low) return true;
    }
    return StaysBelow(point);
}

// The height over the moving bottom is a quadratic function of the parameter.
bool MoveStep::StaysBelow(const Point& point) const {
    if (mTurnsFar) return false;
    const Point toPoint = point - mBottom;
    const double a = -Dot(mAxisChange, mBottomChange);
    const double b = Dot(mAxisChange, toPoint) - Dot(mAxis, mBottomChange);
    const double c = Dot(mAxis, toPoint);
    if (c > kOnPlane || a + b + c > kOnPlane) return false;
    const bool isHighestBetween = a < 0 && b > 0 && b < -2 * a;
    return !isHighestBetween || c - b * b / (4 * a) <= kOnPlane;
}

class MoveSteps::Splitter {
public:
    Splitter(MoveSteps& result, const qxCollFramePair& move, const MoveStep::Body& body, double deviation)
        : result(result), move(move), body(body), deviation(deviation) {}

    // The smallest number of equal parts of which the first one fits.
    int CountParts() const {
        double previous = 0;
        for (int count = 1;; ++count) {
            const double bulge = BulgeOf(move.AxisAt(0) + move.AxisAt(1.0 / count));
            if (Fits(bulge)) return count;
            ThrowIfStalled(previous, bulge);
            previous = bulge;
        }
    }

    // The axis turns faster in the middle of the move, so a part can need steps itself.
    void AddSteps(double from, double to, double previous) const {
        const double here = BulgeBetween(from, to);
        if (!Fits(here)) {
            ThrowIfStalled(previous, here);
        } else if (Fits(LagBetween(from, to))) {
            result.mSteps.emplace_back(FrameAt(from), FrameAt(to), from, to, body);
            return;
        }
        const double middle = (from + to) / 2;
        AddSteps(from, middle, here);
        AddSteps(middle, to, here);
    }

    qxCollFrame FrameAt(double t) const {
        return {move.start.origin + t * (move.end.origin - move.start.origin), move.AxisAt(t), {1, 0, 0}};
    }

private:
    // How far the moved point's arc between two axes rises over its chord.
    double BulgeOf(const qxCollFrame::Point& sumOfAxes) const {
        return std::abs(body.movedZ) * std::abs(1 - sumOfAxes.Length() / 2);
    }
    // Of the moved point half-way from where the solver takes it. It needn't be half-way along the arc.
    double BulgeBetween(double from, double to) const {
        const auto sumOfAxes = move.AxisAt(from) + move.AxisAt(to);
        return std::abs(body.movedZ) * (move.AxisAt((from + to) / 2) - 0.5 * sumOfAxes).Length();
    }
    // Of the ends, as the solver turns the axis evenly.
    double LagBetween(double from, double to) const {
        constexpr double tooSmallToMatter = 0.01; // radians
        const auto first = move.AxisAt(from), last = move.AxisAt(to);
        const double turn = std::acos(std::clamp(Dot(first, last), -1.0, 1.0));
        if (turn < tooSmallToMatter) return 0;
        double lag = 0;
        for (const double share : {0.25, 0.5, 0.75}) {
            const auto even =
                (std::sin((1 - share) * turn) * first + std::sin(share * turn) * last) / std::sin(turn);
            lag = std::max(lag, (move.AxisAt(std::lerp(from, to, share)) - even).Length());
        }
        const double reach =
            std::max(std::abs(body.bottomZ - body.movedZ), std::abs(body.topZ - body.movedZ)) + body.radius;
        return reach * lag;
    }
    bool Fits(double bulge) const { return bulge <= std::abs(deviation) + kRounding; }
    // Shorter steps don't help where the height or the turn isn't a number, either.
    static void ThrowIfStalled(double previous, double bulge) {
        if (!(std::abs(previous - bulge) > kRounding))
            throw misc::qxException(7002, "Angle step too large for the desired collision tolerance");
    }

    MoveSteps& result;
    const qxCollFramePair& move;
    const MoveStep::Body& body;
    double deviation;
};

void MoveSteps::Set(const qxCollFramePair& move, const MoveStep::Body& body, double deviation,
                    int minCount) try {
    mSteps.clear();
    mParts.clear();
    const Splitter splitter(*this, move, body, deviation);
    const int count = std::max(splitter.CountParts(), minCount);
    for (int i = 0; i < count; ++i) {
        const double from = double(i) / count, to = double(i + 1) / count;
        if (count > 1) mParts.emplace_back(splitter.FrameAt(from), splitter.FrameAt(to));
        splitter.AddSteps(from, to, 0);
    }
} catch (const cadcam::qxcadcamException& error) {
    constexpr std::uint32_t nullVector = 2189;
    if (error.GetErrorCode() != nullVector) throw;
    throw misc::qxException(2843, "Encountered antiparallel tool orientations.", &error);
}

} // namespace cc
