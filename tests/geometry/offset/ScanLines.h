/*
 * Measures how far a computed offset is from the true one without using any offset code. The
 * contours are flattened into simple elements, which can tell their distance from a point, their
 * share of the windings around it and the places where either may change along a level line.
 * GetDifference gathers these places from the input and from the offset, and tests one point in
 * each gap between them. This is exact as long as no place is missing, while superfluous ones only
 * split a gap in two.
 */
#pragma once
#include "geometry/core/qx2dGeometry.h"

#include <algorithm>
#include <cmath>
#include <vector>

// What an offset must be, from distances alone: along a level line every place between two changes is looked
// at by itself.
class ScanLines {
public:
    using Point = qxTPoint2d<double>;
    using Contours = std::vector<qx2dContour<double>>;

    explicit ScanLines(const Contours& contours) {
        for (const auto& contour : contours)
            for (const auto& element : contour.GetElements()) {
                // The values are copied, so the contours needn't outlive this object. An element
                // that isn't an arc keeps radius 0, which marks it as a line from here on.
                Element e;
                e.start = element->GetStartPoint();
                e.end = element->GetEndPoint();
                if (const auto* arc = dynamic_cast<const qx2dArc<double>*>(&*element)) {
                    e.center = arc->GetCenter();
                    e.radius = arc->GetRadius();
                    e.startAngle = arc->GetStartAngle();
                    e.sweep = arc->GetSweepAngle();
                }
                mElements.push_back(e);
            }
    }

    // How far along the line y an outline is off from this one, moved by the distance. Where the outline
    // doesn't go round counter-clockwise exactly once counts too.
    double GetDifference(const ScanLines& offset, double y, double distance) const {
        // For a square from 0 to 10 and distance 1, an offset whose right side is at 11.2 adds
        // that place to the 11 of the input. The middle, 11.1, has winding 1 but is 1.1 away from
        // the square, so the difference is 0.2.
        std::vector<double> changes;
        for (const Element& element : mElements) element.AddChanges(changes, y, std::abs(distance));
        for (const Element& element : offset.mElements) element.AddChanges(changes, y, 0);
        std::sort(changes.begin(), changes.end());
        double difference = 0;
        for (std::size_t i = 1; i < changes.size(); ++i) {
            const Point middle((changes[i - 1] + changes[i]) / 2, y);
            // The windings are compared with 0 or 1, so -1 and 2 are wrong everywhere.
            if (offset.GetWindings(middle) != IsInOffset(middle, distance))
                difference += changes[i] - changes[i - 1];
        }
        return difference;
    }
    bool IsInOffset(const Point& p, double distance) const {
        // An odd number counts as inside here, so the input's outlines may run either way round
        // and a hole is one by its nesting alone.
        const bool isInside = GetWindings(p) % 2 != 0;
        return distance > 0 ? isInside || GetDistance(p) <= distance
                            : isInside && GetDistance(p) >= -distance;
    }
    double GetDistance(const Point& p) const {
        // Without elements this stays, and every point is too far away to be reached by an offset.
        double distance = 1e300;
        for (const Element& element : mElements) distance = std::min(distance, element.GetDistance(p));
        return distance;
    }
    int GetWindings(const Point& p) const {
        int windings = 0;
        for (const Element& element : mElements) windings += element.CountCrossings(p);
        return windings;
    }

private:
    struct Element {
        Point start, end, center;
        double radius = 0, startAngle = 0, sweep = 0;

        // The angle is measured from the start in the direction of the sweep, and 720 is added
        // because fmod keeps the sign. For a start of 270 and a sweep of 180, a point at 0 degrees
        // gives -270 + 720 = 450, so 90, which is within the sweep. Start angles must not exceed
        // 540 in size.
        bool HasAngle(const Point& p) const {
            double angle = std::atan2(p.y - center.y, p.x - center.x) * 180 / M_PI - startAngle;
            if (sweep < 0) angle = -angle;
            return std::fmod(angle + 720, 360) <= std::abs(sweep);
        }
        double GetDistance(const Point& p) const {
            const double toEnds = std::min((p - start).Length(), (p - end).Length());
            if (radius > 0)
                return HasAngle(p) ? std::min(toEnds, std::abs((p - center).Length() - radius)) : toEnds;
            const Point along = end - start;
            // The place of the foot of the perpendicular, from 0 at the start to 1 at the end.
            // Beyond them an end is nearest.
            const double part = Dot(p - start, along) / along.Length2();
            return part <= 0 || part >= 1 ? toEnds : std::abs(Cross(along, p - start)) / along.Length();
        }
        // Upward ones to the right of the point count 1, downward ones -1.
        int CountCrossings(const Point& p) const {
            if (radius == 0) {
                // An end exactly at the height of the point counts as below, so a corner passed on
                // the way up is counted once, not twice. Level lines drop out here too, which
                // keeps the division below from being one by zero.
                if ((start.y > p.y) == (end.y > p.y)) return 0;
                const double x = start.x + (p.y - start.y) / (end.y - start.y) * (end.x - start.x);
                return x > p.x ? (end.y > start.y ? 1 : -1) : 0;
            }
            int crossings = 0;
            const double height = p.y - center.y, square = radius * radius - height * height;
            if (square <= 0) return 0;
            // A counter-clockwise circle goes up on its right and down on its left. From its
            // centre only the right crossing counts, giving 1; from a point to its left both do,
            // giving 0.
            for (const int side : {-1, 1}) {
                const Point crossing(center.x + side * std::sqrt(square), p.y);
                if (crossing.x > p.x && HasAngle(crossing)) crossings += sweep > 0 ? side : -side;
            }
            return crossings;
        }
        // Adds the places where the line y meets the border of the band of this width around the
        // element, or where another part of the element becomes the nearest. Lines are taken as
        // endless and arcs as full circles, which adds more places than needed.
        void AddChanges(std::vector<double>& xs, double y, double distance) const {
            const auto addCircle = [&](const Point& c, double r) {
                const double square = r * r - (y - c.y) * (y - c.y);
                if (square > 0) xs.insert(xs.end(), {c.x - std::sqrt(square), c.x + std::sqrt(square)});
            };
            const auto addLine = [&](const Point& p, const Point& along) {
                // A line parallel to y has no single place to add.
                if (along.y != 0) xs.push_back(p.x + (y - p.y) / along.y * along.x);
            };
            addCircle(start, distance);
            addCircle(end, distance);
            if (radius > 0) {
                for (const double r : {radius - distance, radius + distance}) addCircle(center, r);
                // On these lines through the centre the nearest place switches from the arc to one
                // of its ends.
                addLine(center, start - center);
                addLine(center, end - center);
            } else {
                const Point along = end - start,
                            normal = Point(-along.y, along.x) / along.Length() * distance;
                for (const Point& p : {start + normal, start - normal}) addLine(p, along);
                // The perpendiculars at the ends do the same for a line. With distance 0 the
                // normal vanishes and they add nothing.
                for (const Point& p : {start, end}) addLine(p, normal);
                addLine(start, along);
            }
        }
    };

    std::vector<Element> mElements;
};
