/*
 * Finds when a moving cone touches a triangle during one step. Polynomials of the step's parameter
 * give the times at which the contact can begin or end, and their sorted roots divide the step
 * into stretches. The solver's distance is then taken at one place in each stretch and at both
 * ends of the step. Between a free place and a touching one, bisection finds the limit. If no
 * place touches, the event times themselves are tried, to record a graze as a failure.
 */
#include "collision/primitives/MovingConeHitsTriangle.h"

#include "collision/contact/Dreieck.h"
#include "collision/primitives/UnitIntervalRoots.h"

#include <vector>

namespace cc {

namespace {

using Point = collTri::Point;

// Polynomials of the step's parameter. Their degrees never add up to more than 6.
Polynomial operator+(Polynomial a, const Polynomial& b) {
    for (std::size_t i = 0; i < a.size(); ++i) a[i] += b[i];
    return a;
}
Polynomial operator*(const Polynomial& a, const Polynomial& b) {
    Polynomial product{};
    // Coefficients run from the lowest power up: {1, 1} times itself gives {1, 2, 1}. Powers
    // beyond the array are dropped, which is why the degrees have to stay within the limit.
    for (std::size_t i = 0; i < a.size(); ++i)
        for (std::size_t k = 0; i + k < a.size(); ++k) product[i + k] += a[i] * b[k];
    return product;
}
Polynomial operator*(double factor, Polynomial p) {
    for (double& coefficient : p) coefficient *= factor;
    return p;
}
Polynomial operator-(const Polynomial& a, const Polynomial& b) {
    return a + -1.0 * b;
}

struct Curve {
    Polynomial x, y, z;

    static Curve Constant(const Point& p) { return {{p.x}, {p.y}, {p.z}}; }
    static Curve Line(const Point& start, const Point& end) {
        const Point way = end - start;
        return {{start.x, way.x}, {start.y, way.y}, {start.z, way.z}};
    }
};

Curve operator+(const Curve& a, const Curve& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
Curve operator*(const Polynomial& factor, const Curve& c) {
    return {factor * c.x, factor * c.y, factor * c.z};
}
Curve operator-(const Curve& a, const Curve& b) {
    return a + Polynomial{-1} * b;
}
Polynomial Dot(const Curve& a, const Curve& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
Curve Cross(const Curve& a, const Curve& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
Polynomial Squared(const Polynomial& p) {
    return p * p;
}
Polynomial Squared(const Curve& c) {
    return Dot(c, c);
}

// Where a part of the cone's surface begins or ceases to touch a part of the triangle.
class Events {
public:
    Events(const qxCollCone& cone, const MoveStep& step, const collTri& triangle)
        : mBottomRadius(cone.GetBottomRadius()), mTopRadius(cone.GetTopRadius()),
          mGrowth((mTopRadius - mBottomRadius) / cone.GetHeight()) {
        const Point axis0 = cone.GetMovement().AxisAt(step.from), axis1 = cone.GetMovement().AxisAt(step.to);
        // This follows the chord between both axes, so its length isn't 1 in between. The
        // polynomials below carry that length along instead of dividing by it.
        mAxis = Curve::Line(axis0, axis1);
        mBottom = Curve::Line(step.start, step.end);
        mTop = mBottom + Polynomial{cone.GetHeight()} * mAxis;
        // The blended axis is shorter than 1 between the ends.
        const double shortening = 1 - (0.5 * (axis0 + axis1)).Length();
        // The length is taken for a parabola that is 1 at both ends. With a shortening of 0.1 it
        // gives 1 - 0.2 + 0.1 = 0.9 in the middle.
        mAxisLength = {1, -4 * shortening, 4 * shortening};

        for (int i = 0; i < 3; ++i) {
            AddCorner(triangle[i]);
            AddEdge(triangle[i], (triangle[(i + 1) % 3] - triangle[i]).GetNormalized());
        }
        AddDisc(mBottom, mBottomRadius, triangle);
        AddDisc(mTop, mTopRadius, triangle);
        // The search takes the middle between neighbouring times, so they must ascend. Equal times
        // do no harm, as they only add a place at the event itself.
        std::sort(mTimes.begin(), mTimes.end());
    }

    const std::vector<double>& GetTimes() const { return mTimes; }

private:
    void AddRoots(const Polynomial& p) {
        const UnitIntervalRoots roots = FindUnitIntervalRoots(p);
        mTimes.insert(mTimes.end(), roots.begin(), roots.end());
    }

    // Of the mantle at the height of the point.
    Polynomial RadiusAt(const Curve& fromBottom) const {
        // This is the radius times the length of the axis. The cross products it is compared with
        // hold the distance from the axis times the same length, so the factor cancels out.
        return mBottomRadius * mAxisLength + mGrowth * Dot(fromBottom, mAxis);
    }

    void AddCorner(const Point& corner) {
        const Curve point = Curve::Constant(corner), fromBottom = point - mBottom;
        // The corner passes through the plane of the bottom here, then through that of the top,
        // and last through the mantle. Roots beyond the real surface are harmless: they add places
        // to look at but decide nothing.
        AddRoots(Dot(fromBottom, mAxis));
        AddRoots(Dot(point - mTop, mAxis));
        AddRoots(Squared(Cross(fromBottom, mAxis)) - Squared(RadiusAt(fromBottom)));
    }

    void AddEdge(const Point& start, const Point& direction) {
        const Curve along = Curve::Constant(direction), fromBottom = Curve::Constant(start) - mBottom;
        const Polynomial rise = Dot(along, mAxis), radius = RadiusAt(fromBottom);
        // How deep the edge lies in the mantle is a quadratic function a s^2 + 2 b s + c of its own
        // parameter. The edge is a tangent where that has a double root.
        const Curve aside = Cross(along, mAxis), startAside = Cross(fromBottom, mAxis);
        const Polynomial a = Squared(aside) - mGrowth * mGrowth * Squared(rise);
        const Polynomial b = Dot(aside, startAside) - mGrowth * (radius * rise);
        const Polynomial c = Squared(startAside) - Squared(radius);
        // For a = 1, b = -2 and c = 4 this is 4 - 4 = 0: the edge touches the mantle in the single
        // point s = 2.
        AddRoots(Squared(b) - a * c);

        AddRimCrossings(mBottom, mBottomRadius, start, along, rise);
        AddRimCrossings(mTop, mTopRadius, start, along, rise);
    }

    void AddRimCrossings(const Curve& center, double radius, const Point& start, const Curve& along,
                         const Polynomial& rise) {
        const Curve toStart = Curve::Constant(start) - center;
        // The edge meets the disc's plane at s = -Dot(toStart, mAxis) / rise, and that point must
        // be one radius from the center. Everything is multiplied by rise, so an edge parallel to
        // the disc causes no division by zero.
        AddRoots(Squared(rise * toStart - Dot(toStart, mAxis) * along) - radius * radius * Squared(rise));
    }

    void AddDisc(const Curve& center, double radius, const collTri& triangle) {
        const Curve normal = Curve::Constant(triangle.normal);
        const Polynomial height = Dot(center - Curve::Constant(triangle[0]), normal);
        const Polynomial tilt = Squared(Cross(mAxis, normal));
        AddRoots(height); // for a disc that stays parallel to the triangle
        // A tilted disc reaches as far from its center towards the plane as its radius times the
        // sine of the tilt. With radius 5 and sine 0.6 it touches at height 3: 9 = 25 * 0.36.
        AddRoots(Squared(height) * Squared(mAxis) - radius * radius * tilt);
    }

    double mBottomRadius, mTopRadius, mGrowth;
    Curve mAxis, mBottom, mTop;
    Polynomial mAxisLength;
    std::vector<double> mTimes;
};

} // namespace

qxCheckRes MovingConeHitsTriangle(const qxCollCone& cone, const SolverShape& shape, const MoveStep& step,
                                  const collTri& triangle) {
    prof::Dreieck simplex(ToVec3(triangle[0]), ToVec3(triangle[1]), ToVec3(triangle[2]));
    const auto distanceAt = [&](double t) {
        return prof::ProfileDistanceAt(step.motion, t, shape.GetProfile(), simplex);
    };
    // The axis turns evenly, not as the polynomials have it, so their roots only tell where to look.
    const auto findLimit = [&](double free, double hit) {
        const double accuracy = cone.GetToleranceValues().GetParameterAccuracy() / 16;
        // One end stays free and the other touching, whichever of them is earlier, so the same
        // loop finds both entry and exit. An accuracy of 0.016 stops it at 0.001, which takes 8
        // halvings from a distance of 0.25.
        while (std::abs(free - hit) > accuracy) {
            const double middle = (free + hit) / 2;
            (distanceAt(middle) <= 0 ? hit : free) = middle;
        }
        // The free end is returned, so the reported interval is slightly too long rather than too
        // short.
        return free;
    };

    // Between two events the cone either touches the triangle all the time or never.
    std::vector<double> places{0};
    double before = 0;
    const Events events(cone, step, triangle);
    for (const double time : events.GetTimes()) {
        // Events at 0.2 and 0.6 give the places 0, 0.1, 0.4, 0.8 and 1. Without events they are 0,
        // 0.5 and 1.
        places.push_back((before + time) / 2);
        before = time;
    }
    places.push_back((before + 1) / 2);
    places.push_back(1);

    const auto touches = [&](double t) { return distanceAt(t) <= 0; };
    const auto first = std::find_if(places.begin(), places.end(), touches);
    if (first != places.end()) {
        // The search from the back finds the last touching place. Free places between it and the
        // first one become part of the interval.
        const auto last = std::find_if(places.rbegin(), places.rend(), touches);
        return {true,
                first == places.begin() ? 0 : findLimit(first[-1], *first),
                last == places.rbegin() ? 1 : findLimit(last[-1], *last),
                {}};
    }
    qxCheckRes result;
    const double graze = cone.GetToleranceValues().GetLengthAccuracy();
    // The cone can touch for just a moment at an event, where the places on both sides are free.
    // There is no interval to report then, so a distance within the length accuracy sets an
    // exception.
    for (const double time : events.GetTimes())
        if (distanceAt(time) <= graze) {
            result.SetException(7000, "betw points exception , interval could not be set Cone");
            break;
        }
    return result;
}

} // namespace cc
