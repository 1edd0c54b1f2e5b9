/*
 * Meshes a ravlin tool as one closed body from cross sections along -x. The constructor shrinks
 * the measures by the offset, GetBodyLength finds where the bar ends, and DrawSection gives the
 * outline at each x. CreateMesh closes the first and last section with caps and joins neighbours
 * with strips. That works because the sections of a tool have equally many points in the same
 * order.
 */
#include "geometry/core/qxScalarMath.h"
#include "geometry/mesh/qxTMeshBuilder.h"
#include "tools/MillParameters.h"
#include "tools/meshes/ToolMeshCreators.h"
#include "tools/meshes/qxIntersectLineWithCircle.h"
#include "tools/qxSpecialTools.h"

#include <cmath>

namespace cadcam {

namespace {

using Point = qxTPoint3d<double>;
using Section = std::vector<Point>;

// Never less than the floor, unless it was so before.
double Shrink(double length, double by, double floor) {
    // With a floor of 0.1, taking 0.2 off a length of 0.15 gives 0.1, while a length of 0.05 stays
    // as it is.
    return std::max(length - by, std::min(length, floor));
}

int ToCount(double value, int fewest) {
    constexpr int most = 10000;
    return int(std::fmin(std::fmax(value, fewest), most)); // also when it isn't a number
}

// A bar along -x with a flat top. Its flanks lean outwards, its bottom rises towards the back, and seen from
// above its sides draw in along an arc.
class qxRavlinToolMeshCreator : public qxToolMeshBase<double> {
public:
    qxRavlinToolMeshCreator(const qxRavlinTool& tool, double offset)
        : mUnits(tool.GetUnits()), mOffset(offset), mWidth(tool.GetParameter(1)),
          mCornerRadius(tool.GetParameter(3)), mHeight(tool.GetParameter(4)),
          mFlankAngle(ToRadians(tool.GetParameter(5))), mRise(mathdef::Tan(ToRadians(tool.GetParameter(6)))),
          mSideRadius(tool.GetParameter(7)), mLength(tool.GetParameter(8)) {
        if (offset == 0) return;
        // These lose the offset at both ends. Together with the shift in DrawSection, a height of
        // 5 with an offset of 0.2 becomes 4.6 and reaches from 0.2 to 4.8.
        for (double* length : {&mWidth, &mHeight, &mLength}) *length = Shrink(*length, 2 * offset, 0.1);
        mCornerRadius = Shrink(mCornerRadius, offset, 0);
        mSideRadius = Shrink(mSideRadius, offset, 0.5);
    }

    misc::qxAutoPointer<qxTMesh<double>> CreateMesh(bool) override {
        const double length = GetBodyLength();
        // Sections stand about one unit apart: a length of 32.4 gives 32 steps, and short bars get
        // 10.
        const int steps = ToCount(length, 10);
        qxTMeshBuilder<double> builder(qxTraits<double>::Eps);
        Section section = DrawSection(0);
        AddCap(builder, section, false);
        for (int i = 1; i <= steps; ++i) {
            const Section next = DrawSection(-i * length / steps);
            AddStrip(builder, section, next);
            section = next;
        }
        AddCap(builder, section, true);
        auto mesh = misc::MakeAuto<qxTMesh<double>>(mUnits);
        mesh->AssignWeldingPoints(builder);
        return mesh;
    }

private:
    // Up to where the two lower corners meet.
    double GetBodyLength() const {
        // Beyond the side radius the arc of the sides has no more points.
        const double longest = std::min(mLength, mSideRadius);
        if (mWidth >= 2 * (mCornerRadius + mSideRadius)) return longest;
        // The line is the middle of the bar, the circle the path of the corner's centre. Width 4,
        // corner 0.5 and side radius 20 put the circle's centre at -18.5, so the bar ends at
        // sqrt(400 - 342.25) = 7.6.
        const auto meeting = qxIntersectLineWithCircle<double>(
            {0, 0}, {-1, 0}, {0, mWidth / 2 - mSideRadius - mCornerRadius}, mSideRadius);
        return meeting.found && meeting.t2 > 0 ? std::min(longest, meeting.t2) : longest;
    }

    // Counter-clockwise as seen from the front, from the middle of the top line.
    Section DrawSection(double x) const {
        constexpr double chordTolerance = 0.05;
        // How far the arc has come in at x: a side radius of 20 gives 20 - 19.36 = 0.64 at x = -5.
        const double drawnIn = mSideRadius - std::sqrt(std::max(Squared(mSideRadius) - Squared(x), 0.0));
        const double lean = mathdef::Tan(mFlankAngle), bottom = -mRise * x;
        const double top = std::max(lean * mHeight + mWidth / 2 - drawnIn, 0.0),
                     center = mWidth / 2 - mCornerRadius - drawnIn - lean * mRise * x;
        const double sweep = M_PI / 2 - mFlankAngle;
        // The length of the arc divided by 0.05, rounded. It doesn't depend on x, so that AddStrip
        // can pair the points of two sections.
        const int chords = ToCount(sweep * mCornerRadius / chordTolerance + 0.5, 0);

        Section half{{x, top, mHeight}};
        for (int i = chords; i >= 0; --i) {
            const double angle = chords == 0 ? 0 : i * sweep / chords;
            const double down = chords == 0 ? 0 : mCornerRadius * mathdef::Cos(angle);
            // Where the sides would cross the middle, the points stop at y = 0 and some triangles
            // lose their area.
            half.push_back({x, std::max(center + mCornerRadius * mathdef::Sin(angle), 0.0),
                            bottom + mCornerRadius - down});
        }
        Section section{{x, 0, mHeight}};
        for (auto p = half.begin(); p != half.end(); ++p) section.push_back({x, -p->y, p->z});
        // The second half runs back from the bottom to the top, which closes the ring at the first
        // point.
        section.insert(section.end(), half.rbegin(), half.rend());
        for (Point& point : section) point += Point(-mOffset, 0, mOffset);
        return section;
    }

    static void AddTriangle(qxTMeshBuilder<double>& builder, const Point& a, const Point& b, const Point& c) {
        // Triangles without an area get a zero normal instead of a division by zero.
        builder.AddTriangle(a, b, c, Cross(b - a, c - a).GetNormalizedOrZero());
    }
    // A fan from the middle of the top line.
    static void AddCap(qxTMeshBuilder<double>& builder, const Section& section, bool facesBackwards) {
        for (std::size_t i = 2; i < section.size(); ++i) {
            const Point &a = section[i - 1], &b = section[i];
            AddTriangle(builder, section[0], facesBackwards ? b : a, facesBackwards ? a : b);
        }
    }
    static void AddStrip(qxTMeshBuilder<double>& builder, const Section& front, const Section& back) {
        for (std::size_t i = 0; i < front.size(); ++i) {
            const std::size_t next = (i + 1) % front.size();
            AddTriangle(builder, front[i], back[i], back[next]);
            AddTriangle(builder, front[i], back[next], front[next]);
        }
    }

    std::int32_t mUnits;
    double mOffset, mWidth, mCornerRadius, mHeight, mFlankAngle, mRise, mSideRadius, mLength;
};

} // namespace

qxToolMeshCreatorPtr MakeMeshCreator(const qxRavlinTool& tool, const qxToolMeshOptions& options) {
    // The offset is the one option used here; chord tolerance and part flags have no effect.
    return qxToolMeshCreatorPtr(new qxRavlinToolMeshCreator(tool, options.offset));
}

} // namespace cadcam
