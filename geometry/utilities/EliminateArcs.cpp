/*
 * Rebuilds a contour with its arcs replaced by the tangents at their ends, extended until they
 * meet in a corner. For each arc, a helper works out how far away that corner is and compares it
 * with the limit. Arcs of more than half a turn stay, since their tangents don't meet ahead. Where
 * the corner is too far away, the arc either stays too or shrinks to a smaller one between two
 * shortened lines.
 */
#include "geometry/utilities/EliminateArcs.h"

#include "geometry/core/qxScalarMath.h"

namespace cadcam {
namespace {

template<class T> using Element = misc::qxAutoPointer<qx2dGeometry<T>>;
using Point = qxTPoint2d<double>;

template<class T> Point ToDouble(const qxTPoint2d<T>& p) {
    return Point(p.x, p.y);
}
template<class T> qxTPoint2d<T> FromDouble(const Point& p) {
    return qxTPoint2d<T>(T(p.x), T(p.y));
}

// The lines that leave an arc's ends along its tangents. In double, as those of flat arcs meet far away.
template<class T> class TangentExtension {
public:
    TangentExtension(const qx2dArc<T>& arc, T limit)
        : mArc(arc), mLimit(limit), mDirection(arc.IsClockwise() ? -1 : 1) {
        // The corner lies radius * tan(half the sweep) away from both ends: a quarter circle of
        // radius 10 has it at 10 * tan(45) = 10.
        const double halfTurn = std::abs(double(arc.GetSweepAngle())) / 2, cosine = mathdef::CosDeg(halfTurn);
        mIsBeyondHalf = cosine < -qxTraits<T>::Eps;
        // The tangents of a half circle are parallel. Its corner counts as hugely far away, which
        // makes sense only with a limit to cut the lines off.
        const bool isHalf = std::abs(cosine) <= qxTraits<T>::Eps;
        if (isHalf && limit == qxTraits<T>::Huge)
            throw misc::qxException(0, "Parallel lines with no extension limit found");
        mToCorner = isHalf ? qxTraits<double>::Huge : arc.GetRadius() * mathdef::SinDeg(halfTurn) / cosine;
    }

    // Their ends lie behind the arc.
    bool HasCorner() const { return !mIsBeyondHalf; }
    bool IsLimited() const {
        constexpr double rounding = 1 + qxTraits<T>::Eps;
        // A negative limit always applies, however near the corner is. The margin keeps a corner
        // right at the limit from counting as beyond it through rounding.
        return mLimit < 0 || mToCorner > mLimit * rounding;
    }

    void AppendLinesToCorner(qx2dContour<T>& output) const {
        // Reckoned from the start alone and used for both lines, so that they join without a gap.
        const qxTPoint2d<T> corner = FromDouble<T>(GetPoint(mArc.GetStartPoint(), mToCorner));
        AppendLine(mArc.GetStartPoint(), corner, output);
        AppendLine(corner, mArc.GetEndPoint(), output);
    }
    // Lines as long as the limit, and between them an arc that goes on along both.
    void AppendLinesAndArc(qx2dContour<T>& output) const {
        const double length = std::abs(double(mLimit));
        // Happens just for negative limits: with -15 and a corner at 10, the lines meet before
        // they reach their length.
        if (length >= mToCorner) return AppendLinesToCorner(output);
        const Point start = GetPoint(mArc.GetStartPoint(), length),
                    end = GetPoint(mArc.GetEndPoint(), -length);
        // The radius shrinks in proportion to the way covered. For a quarter circle around (0, 0)
        // from (10, 0) to (0, 10) and length 4, the lines end at (10, 4) and (4, 10), and the new
        // center is (4, 4) with radius 6.
        const Point toCenter = ToDouble(mArc.GetCenter()) - ToDouble(mArc.GetStartPoint()),
                    center = start + toCenter * (1 - length / mToCorner);
        const qxTPoint2d<T> arcStart = FromDouble<T>(start), arcEnd = FromDouble<T>(end);
        AppendLine(mArc.GetStartPoint(), arcStart, output);
        output.AddGeometry(
            Element<T>(new qx2dArc<T>(FromDouble<T>(center), arcStart, arcEnd, mArc.IsClockwise())));
        AppendLine(arcEnd, mArc.GetEndPoint(), output);
    }

private:
    // On the tangent at an end of the arc, that far along it.
    Point GetPoint(const qxTPoint2d<T>& end, double distance) const {
        // The radius turned by 90 degrees counter-clockwise points along a counter-clockwise arc,
        // and the sign turns it round for a clockwise one. Negative distances lead back, as needed
        // from the arc's end.
        const Point onArc = ToDouble(end), radius = (onArc - ToDouble(mArc.GetCenter())).GetNormalized();
        return onArc + Point(-radius.y, radius.x) * (mDirection * distance);
    }
    static void AppendLine(const qxTPoint2d<T>& start, const qxTPoint2d<T>& end, qx2dContour<T>& output) {
        output.AddGeometry(Element<T>(new qx2dLine<T>(start, end)));
    }

    // Not a copy, so the arc must outlive this object.
    const qx2dArc<T>& mArc;
    const T mLimit;
    const int mDirection;
    double mToCorner;
    bool mIsBeyondHalf;
};

} // namespace

template<class T>
misc::qxAutoPointer<qx2dContour<T>>&
EliminateArcs(const ExtensionLimit<T>& limit, misc::qxAutoPointer<qx2dContour<T>>& output,
              const misc::qxAutoPointer<qx2dContour<T>>& input, bool keepLimitedArcs) {
    // Built apart from the output, so input and output may be the same pointer.
    const auto result = misc::MakeAuto<qx2dContour<T>>();
    for (const Element<T>& element : input->GetElements()) {
        const qx2dGeometry<T>& geometry = *element;
        if (const auto* line = dynamic_cast<const qx2dLine<T>*>(&geometry)) {
            result->AddGeometry(Element<T>(new qx2dLine<T>(*line)));
        } else if (const auto* arc = dynamic_cast<const qx2dArc<T>*>(&geometry)) {
            const TangentExtension<T> extension(*arc, limit.value);
            // The corner has to be checked first: for 270 degrees and radius 10 the distance is 10
            // * tan(135) = -10, which would pass as within a limit. With a negative limit,
            // keepLimitedArcs keeps every arc.
            if (!extension.HasCorner() || (keepLimitedArcs && extension.IsLimited()))
                result->AddGeometry(element);
            else if (extension.IsLimited())
                extension.AppendLinesAndArc(*result);
            else
                extension.AppendLinesToCorner(*result);
        }
    }
    return output = result;
}

#define QX_PRECISION(T)                                                                                      \
    template misc::qxAutoPointer<qx2dContour<T>>& EliminateArcs(                                             \
        const ExtensionLimit<T>&, misc::qxAutoPointer<qx2dContour<T>>&,                                      \
        const misc::qxAutoPointer<qx2dContour<T>>&, bool);
QX_PRECISION(float)
QX_PRECISION(double)

} // namespace cadcam
