// Builds toolpaths of 100,000 and of a million moves in a thousand slices, walks them, copies them and
// converts their units. One line a step: its name, the moves, the median time, and the number of moves in the
// result.
#include "benchmarks/Measure.h"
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
}
