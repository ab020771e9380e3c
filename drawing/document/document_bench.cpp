// Benchmarks of edits that affect many objects, like pasting, selecting and undoing in a map or a plan.
#include <benchmark/benchmark.h>

#include "common/drawing/document.h"
#include "common/drawing/selection.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/object_data.h"
#include "drawing/document/undo.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"

namespace {
// Must stay in step with the fixed 100 columns in create() and the names of the benchmarks at the
// end.
constexpr int objectCount = 10'000;

class Drawing {
public:
    Drawing() {
        document = createObject<IVnxDocument>(CLSID_VnxDocument);
        document->InitNew(1, true, false, nullptr, nullptr);
        document->GetSelection(selection.out());
        document->GetUndoManager(undo.out());
    }
    void create() {
        // One step encloses all insertions, so a single Undo() or Redo() in the benchmarks below
        // affects all objects.
        const UndoStep step(document.get(), "create");
        for (int i = 0; i < objectCount; ++i) {
            // Places the objects in rows of 100. Object 1234 gets x = 34000 and y = 12000; with
            // sides of 900, neighbours stay 100 apart.
            const int x = i % 100 * 1000, y = i / 100 * 1000;
            const POINT corners[] = {{x, y}, {x + 900, y}, {x + 900, y + 900}, {x, y + 900}};
            const auto shape = createObject<IVnxDrawObject>(CLSID_VnxRectangle);
            shape->Init(document.get());
            shape->SetFrame(corners);
            document->InsertCustomObject(shape.get(), 1, 0, nullptr);
        }
    }
    // Members are destroyed in reverse order, so the document is released after its undo manager
    // and selection.
    Holder<IVnxDocument> document;
    Holder<IVnxSelection> selection;
    Holder<IVnxUndoManager> undo;
};

// Keeps the library initialized for as long as it lives. It must be created before the first
// component and outlive the last one.
struct Library {
    Library() { KmfInit(0, 0, nullptr); }
    ~Library() { KmfDone(0); }
};

// Measures only `work`; everything else happens between the measurements.
template <typename Prepare, typename Work>
void measure(benchmark::State& state, Prepare prepare, Work work) {
    const Library library;
    for (auto _ : state) {
        state.PauseTiming();
        // On the heap, so that reset() below can destroy the drawing while the clock stands still,
        // rather than at the end of the scope.
        auto drawing = std::make_unique<Drawing>();
        prepare(*drawing);
        state.ResumeTiming();
        work(*drawing);
        state.PauseTiming();
        drawing.reset();
        state.ResumeTiming();
    }
}

void create(benchmark::State& state) {
    measure(
        state, [](Drawing&) {}, [](Drawing& drawing) { drawing.create(); });
}
void select(benchmark::State& state) {
    measure(
        state, [](Drawing& drawing) { drawing.create(); },
        [](Drawing& drawing) {
            const tagSELECTIONINFO* info = nullptr;
            drawing.selection->SelectAll(1);
            drawing.selection->GetInfo(&info);
            // Ends the run if the selection is incomplete, so that a fast but wrong result can't
            // pass for a good one.
            if (info->objects != objectCount) std::abort();
        });
}
void undo(benchmark::State& state) {
    measure(
        state, [](Drawing& drawing) { drawing.create(); }, [](Drawing& drawing) { drawing.undo->Undo(); });
}
void redo(benchmark::State& state) {
    measure(
        state,
        [](Drawing& drawing) {
            drawing.create();
            // Leaves exactly one step to redo, the one with all objects.
            drawing.undo->Undo();
        },
        [](Drawing& drawing) { drawing.undo->Redo(); });
}
// The limits are only part of the displayed names; reading the times against them is up to the
// user.
BENCHMARK(create)->Name("create 10,000 objects (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(select)->Name("select 10,000 objects (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(undo)->Name("undo 10,000 objects (limit 100 ms)")->Unit(benchmark::kMillisecond);
BENCHMARK(redo)->Name("redo 10,000 objects (limit 100 ms)")->Unit(benchmark::kMillisecond);
} // namespace
