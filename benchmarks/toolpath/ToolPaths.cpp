// Builds toolpaths of 100,000 and of a million moves in a thousand slices, walks them, copies them and
// converts their units. Then compares a path of 10,000 and of 100,000 moves with itself, with twice as many
// points on the same way, and with a copy one layer deeper. Last come the reports on a copy with another
// feedrate, also of a path that returns to one place again and again. One line a step: its name, the moves,
// the median time, and the number of moves in the result, of those that differ, or the verdict.
#include "benchmarks/Measure.h"
#include "toolpath/qxPolyLineSnakeCompare.h"
#include "toolpath/qxTPUtils.h"
#include "toolpath/qxToolPath.h"

namespace {

using namespace cadcam;

void Fill(qxToolPath& toolPath, int count) {
    constexpr int slices = 1000;
    toolPath.PrepareForInsertion();
    qxTPPass& pass = *toolPath.GetChildren().front();
    for (int i = 0; i < count; ++i) {
        if (i % (count / slices) == 0) pass.GetChildren().push_back(misc::MakeAuto<qxTPSlice>());
        const qxTPoint3d<double> place(i % 100, i / 100 % 100, i / 10000);
        toolPath.AddMove(misc::MakeAuto<qx5axMove>(qxCNCMove(place, {0, 0, 1}, 1000, false, 0, i)));
    }
}

// Rows of 100 mm, back and forth.
qxCNCMoveList MakeLayer(int steps, int movesPerStep, double depth) {
    constexpr int stepsPerRow = 100;
    qxCNCMoveList moves;
    for (int i = 0; i < steps * movesPerStep; ++i) {
        const int row = i / (stepsPerRow * movesPerStep);
        const double x = double(i % (stepsPerRow * movesPerStep)) / movesPerStep;
        const qxTPoint3d<double> place(row % 2 ? stepsPerRow - x : x, row, -depth);
        moves.push_back(misc::MakeAuto<qxCNCMove>(place, qxTPoint3d<double>(0, 0, 1), 1000, false, 0, i));
    }
    return moves;
}

void MeasureComparison(const char* name, const qxCNCMoveList& examined, const qxCNCMoveList& reference) {
    Measure(name, int(examined.size()), [&](int) {
        const qxPathTolerances tolerances{0.01, 0.01, 10};
        return qxPolyLineSnakeCompare::FindDifferences(examined, reference, tolerances, nullptr, 0).size();
    });
}

void MeasureReport(const char* name, const qxCNCMoveList& moves) {
    qxToolPath former(measures::qxMetric), current(measures::qxMetric);
    for (const qxCNCMovePtr& move : moves) former.AddMove(move);
    current.DeepCopy(former);
    (*current.begin())->SetFeedrate(500);
    Measure(name, int(moves.size()), [&](int) {
        qxTPComparisonReport report;
        return qxTPUtils::CompareToolpaths(former, current, {0.01, 0.01, 10}, 0.9999, report);
    });
}

} // namespace

int main() {
    for (const int count : {100000, 1000000}) {
        qxToolPath toolPath(measures::qxMetric);
        Measure("build", count, [&](int) {
            toolPath = qxToolPath(measures::qxMetric);
            Fill(toolPath, count);
            return toolPath.GetMovesCount();
        });
        Measure("walk", count, [&](int) {
            double moves = 0;
            for (const qxCNCMovePtr& move : toolPath) moves += !move->IsRapid();
            return moves;
        });
        Measure("deep copy", count, [&](int) {
            qxToolPath copy(measures::qxMetric);
            copy.DeepCopy(toolPath);
            return copy.GetMovesCount();
        });
        Measure("convert", count, [&](int step) {
            toolPath.SetUnits(step % 2 ? measures::qxMetric : measures::qxInch, false);
            return toolPath.GetMovesCount();
        });
    }
    for (const int count : {10000, 100000}) {
        const qxCNCMoveList moves = MakeLayer(count, 1, 0);
        MeasureComparison("same", moves, moves);
        MeasureComparison("more moves", moves, MakeLayer(count, 2, 0));
        MeasureComparison("one layer deeper", moves, MakeLayer(count, 1, 1));
        MeasureReport("report", moves);
        qxCNCMoveList returning = MakeLayer(count, 1, 0);
        int i = 0;
        for (const qxCNCMovePtr& move : returning)
            if (i++ % 3 == 0) move->SetPosition({0, 0, 100});
        MeasureReport("report, returning", returning);
    }
}
