// Benchmarks for editing 10,000 selected objects and undoing it.
#include <benchmark/benchmark.h>

#include "common/drawing/selection.h"
#include "drawing/document/undo.h"
#include "drawing/geometry/matrix.h"
#include "drawing/render/test_sheet.h"

namespace {
constexpr int objectCount = 10'000;

// A drawing with equal squares on one page. It is built once per benchmark, before the measured
// rounds start.
class Drawing : public TestSheet {
public:
    Drawing() {
        for (int i = 0; i < objectCount; ++i) {
            // Fills rows of 100 squares at distances of 100: number 250 stands at x = 5000, y =
            // 200. The squares are 50 wide, so they don't touch.
            const int x = i % 100 * 100, y = i / 100 * 100;
            rectangle({x, y, x + 50, y + 50}, {});
        }
        document->GetSelection(selection.out());
        document->GetUndoManager(undo.out());
    }
    Holder<IVnxSelection> selection;
    Holder<IVnxUndoManager> undo;
};

// Undoing is part of the measured time. It also restores the drawing, so that the next round
// starts with the same objects.
template <typename Edit>
void measure(benchmark::State& state, Edit edit) {
    Drawing drawing;
    for (auto _ : state) {
        state.PauseTiming();
        // Edits and undoing may change what is selected, so the selection is renewed in each round
        // while the clock stands still.
        drawing.selection->SelectAll(1);
        state.ResumeTiming();
        edit(*drawing.selection);
        drawing.undo->Undo();
    }
}

void transform(benchmark::State& state) {
    tagTRANSFORMMATRIX2D matrix;
    // The centre of rotation is close to the middle of the squares, which reach from 0 to 9950.
    mtMakeRotationMatrix(&matrix, nullptr, 5000, 5000, 30);
    measure(state, [&](IVnxSelection& selection) { selection.Transform(&matrix); });
}
// A group, like those of imported metafiles.
void moveGroup(benchmark::State& state) {
    Drawing drawing;
    tagTRANSFORMMATRIX2D matrix;
    mtMakeOffsetMatrix(&matrix, nullptr, 100, 100);
    drawing.selection->SelectAll(1);
    // The group is made once, outside the loop. Undo() takes back just the move, so the group is
    // there for the next round too.
    drawing.selection->Group();
    for (auto _ : state) {
        drawing.selection->Transform(&matrix);
        drawing.undo->Undo();
    }
}
void arrange(benchmark::State& state) {
    measure(state, [](IVnxSelection& selection) {
        // Aligning to the page needs no object as a reference.
        selection.Arrange(IVnxSelection::align, IVnxSelection::lowX, IVnxSelection::toPage);
    });
}
void order(benchmark::State& state) {
    measure(state, [](IVnxSelection& selection) { selection.BringToFront(); });
}
void group(benchmark::State& state) {
    measure(state, [](IVnxSelection& selection) { selection.Group(); });
}
void copy(benchmark::State& state) {
    // Undoing removes the copies; otherwise the number of objects would grow from round to round.
    measure(state, [](IVnxSelection& selection) { selection.Duplicate(nullptr); });
}
void remove(benchmark::State& state) {
    measure(state, [](IVnxSelection& selection) { selection.DeleteSelected(); });
}
// The limits are part of the names for the reader of the results. A slower run isn't reported as a
// failure.
BENCHMARK(transform)->Name("turn 10,000 objects and undo (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(moveGroup)->Name("move a group of 10,000 objects and undo (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(arrange)->Name("align 10,000 objects and undo (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(order)->Name("bring 10,000 objects to the front and undo (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(group)->Name("group 10,000 objects and undo (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(copy)->Name("copy 10,000 objects and undo (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(remove)->Name("delete 10,000 objects and undo (limit 100 ms)")->Unit(benchmark::kMillisecond);
} // namespace
