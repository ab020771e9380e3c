// Benchmarks with ten thousand shapes. Edits of a whole drawing should feel immediate.
#include <benchmark/benchmark.h>

#include "common/drawing/document.h"
#include "common/drawing/selection.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/undo.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"

namespace {
constexpr int count = 10'000;

struct Drawing {
    Drawing() {
        // The library must be started before the first object is created and stopped after the
        // last one is released.
        KmfInit(0, 0, nullptr);
        document = createObject<IVnxDocument>(CLSID_VnxDocument);
        document->InitNew(1, true, true, nullptr, nullptr);
        document->GetUndoManager(undo.out());
        document->GetSelection(selection.out());
    }
    ~Drawing() {
        // Released by hand, as members are destroyed only after the body of the destructor, which
        // would be after KmfDone().
        selection.reset();
        undo.reset();
        document.reset();
        KmfDone(0);
    }
    void create() const {
        // Joins all insertions into one step, so that a single Undo() removes the ten thousand
        // shapes. The benchmarks below depend on this.
        const UndoStep step(document.get(), "shapes");
        for (int i = 0; i < count; ++i) {
            const auto shape = createObject<IVnxDrawObject>(CLSID_VnxRectangle);
            shape->Init(document.get());
            // A grid of 100 columns with gaps of 200 between the shapes: number 205 is at x =
            // 5000, y = 2000.
            const int x = i % 100 * 1000, y = i / 100 * 1000;
            const POINT frame[4] = {{x, y}, {x + 800, y}, {x + 800, y + 800}, {x, y + 800}};
            shape->SetFrame(frame);
            document->InsertCustomObject(shape.get(), 1, 0, nullptr);
        }
    }
    Holder<IVnxDocument> document;
    Holder<IVnxUndoManager> undo;
    Holder<IVnxSelection> selection;
};

// The second action restores the state; only the first one is measured.
template <typename Measured, typename Back>
void measure(benchmark::State& state, Measured measured, Back back) {
    for (auto _ : state) {
        measured();
        state.PauseTiming();
        // Each pass must start from the same state, or later passes would measure a different
        // amount of work.
        back();
        state.ResumeTiming();
    }
}

void created(benchmark::State& state) {
    const Drawing drawing;
    measure(
        state, [&] { drawing.create(); },
        [&] {
            // Starts the next pass with an empty drawing. Undoing and flushing both happen while
            // the clock is stopped.
            drawing.undo->Undo();
            drawing.undo->Flush(false);
        });
}
void undone(benchmark::State& state) {
    const Drawing drawing;
    // Done before the loop, so creating the shapes isn't part of the measured time.
    drawing.create();
    measure(
        state, [&] { drawing.undo->Undo(); }, [&] { drawing.undo->Redo(); });
}
void selected(benchmark::State& state) {
    const Drawing drawing;
    drawing.create();
    measure(
        state, [&] { drawing.selection->SelectAll(1); }, [&] { drawing.selection->DeselectAll(); });
}
// The limits are part of the names only: a slower run is reported but doesn't fail.
BENCHMARK(created)->Name("10,000 objects created (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(selected)->Name("10,000 objects selected (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(undone)->Name("10,000 objects undone (limit 100 ms)")->Unit(benchmark::kMillisecond);
} // namespace
