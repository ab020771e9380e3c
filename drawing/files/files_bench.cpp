// Benchmarks with styled shapes: saving, opening, copying and pasting ten thousand, and copying twelve times as many.
#include <benchmark/benchmark.h>

#include "common/drawing/files.h"
#include "common/drawing/layers.h"
#include "common/drawing/library.h"
#include "common/drawing/selection.h"
#include "drawing/document/document_data.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/undo.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/styles.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/stock_objects.h"
#include "platform/base/test_folder.h"
#include "platform/objects/data_object.h"

namespace {
struct Look {
    int opaque = 0;          // number of opaque shapes for each half-transparent one
    bool isOutlined = false; // ellipses with a wide pen
};
struct Drawing {
    // Makes 100 rows of shapes, so the number of columns sets the total: 100 columns give 10,000
    // shapes and 1200 give 120,000.
    explicit Drawing(int columns = 100, int side = 1000, Look look = {}) {
        KmfInit(0, 0, nullptr);
        const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
        Holder<IUnknown> made;
        services->CreateDocument(made.out(), nullptr, nullptr);
        document = Holder<IVnxDocument>::query(made.get());
        file = Holder<IVnxDocumentFile>::query(made.get());
        const RECT page = *KmfGetKWDocFromIUnknownNR(made.get())->GetPageRect();
        Holder<IVnxStyleList> styles;
        document->GetStyleTable(styles.out());
        // Lasts until the end of the constructor, so that the undo list does not start with the
        // creation of the shapes.
        const UndoPause pause(document.get());
        for (int i = 0; i < columns * 100; ++i) {
            const auto shape = createObject<IVnxDrawObject>(look.isOutlined ? CLSID_VnxEllipse : CLSID_VnxRectangle);
            shape->Init(document.get());
            // With the default values, shape 250 is in column 50 and row 2, at 50,000 and 2000
            // from the corner of the page.
            const int x = page.left + i % columns * side, y = page.top + i / columns * side;
            // Leaves a fifth of the side as a gap, so neighbours do not overlap: 800 of 1000.
            const int size = side * 4 / 5;
            const POINT frame[4] = {{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}};
            shape->SetFrame(frame);
            tagVNXFILLSTYLEDATA fill;
            fill.kind = tagVNXFILLSTYLEDATA::solid;
            // The index is part of the colour, so no two shapes ask for the same fill.
            fill.setColor({0, uint32_t(i), 0});
            int32_t id = -1;
            styles->AddStyle(makeStyle(CLSID_VnxFillStyle, &fill, sizeof fill).get(), &id);
            shape->SetStyle(fillRole, id);
            // Gives back the reference from AddStyle(). This must follow SetStyle(), so that the
            // style is in use by the shape before it is given up here.
            styles->ReleaseStyleRef(id);
            if (look.isOutlined) shape->SetStyle(penRole, widePen);
            // A value of 100 makes shapes 0, 100, 200 and so on half-transparent, 1 makes all of
            // them so, and 0 none.
            if (look.opaque && i % look.opaque == 0) shape->SetStyle(transparencyRole, halfTransparency);
            document->InsertCustomObject(shape.get(), 1, 0, nullptr);
        }
    }
    // Members are destroyed only after this body, which would be after KmfDone(). The document is
    // therefore released by hand first.
    ~Drawing() {
        file.reset();
        document.reset();
        KmfDone(0);
    }
    // Must be declared before `path`, which is initialised from it.
    const TestFolder folder;
    const std::string path = folder.path + "/a.kmf";
    Holder<IVnxDocument> document;
    Holder<IVnxDocumentFile> file;
};

void saveDrawing(benchmark::State& state) {
    const Drawing drawing;
    for (auto _ : state)
        if (drawing.file->SaveFile(drawing.path.c_str(), true) != S_OK) std::abort();
}
BENCHMARK(saveDrawing)->Unit(benchmark::kMillisecond);

void openDrawing(benchmark::State& state) {
    const Drawing drawing;
    // Saved once before the loop, so that only opening and releasing the document are measured.
    drawing.file->SaveFile(drawing.path.c_str(), true);
    const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    for (auto _ : state) {
        Holder<IUnknown> opened;
        if (services->OpenDocument(drawing.path.c_str(), opened.out()) != S_OK) std::abort();
    }
}
BENCHMARK(openDrawing)->Unit(benchmark::kMillisecond);

void openManyLayers(benchmark::State& state) {
    // A single column gives just 100 shapes, so that the layers make up most of the work.
    const Drawing drawing(1);
    Holder<IVnxVirtualLayers> layers;
    drawing.document->GetVirtualLayers(layers.out());
    // AddLayer() takes the properties as two parallel arrays with their length. Here each has one
    // element, the id and the value of the name.
    const int id = IVnxVirtualLayers::name;
    for (int i = 0; i < 4000; ++i) {
        const std::string name = "Layer " + std::to_string(i);
        intptr_t value = reinterpret_cast<intptr_t>(name.c_str());
        layers->AddLayer(i, nullptr, &id, &value, 1);
    }
    drawing.file->SaveFile(drawing.path.c_str(), true);
    const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    for (auto _ : state) {
        Holder<IUnknown> opened;
        if (services->OpenDocument(drawing.path.c_str(), opened.out()) != S_OK) std::abort();
    }
}
BENCHMARK(openManyLayers)->Name("4,000 layers opened, limit 1000 ms")->Unit(benchmark::kMillisecond);

void copyAndPasteAll(benchmark::State& state) {
    const Drawing drawing;
    Holder<IVnxSelection> selection;
    Holder<IVnxUndoManager> undo;
    drawing.document->GetSelection(selection.out());
    drawing.document->GetUndoManager(undo.out());
    tagVNXCOPYOPTIONS options;
    // Leaves out the picture formats, so that the time is spent on the records. copyMany()
    // measures the copy command with its other formats.
    options.metafile = options.bitmap = 0;
    for (auto _ : state) {
        // Selects anew in each round, so that the same shapes are copied whatever the paste and
        // its undoing leave selected.
        selection->SelectAll(1);
        Holder<IDataObject> data;
        if (drawing.file->CreateDataObject(data.out(), &options) != S_OK) std::abort();
        if (drawing.file->Paste(1, 0, data.get(), 0, &options) != S_OK) std::abort();
        // Undoing is not measured, but it is needed: otherwise the drawing would grow with each
        // round and later rounds would take longer.
        state.PauseTiming();
        undo->Undo();
        state.ResumeTiming();
    }
}
BENCHMARK(copyAndPasteAll)->Unit(benchmark::kMillisecond);

// The work of the copy command in all formats, during which the window is blocked.
void copyMany(benchmark::State& state) {
    const Drawing drawing(1200, 100, {int(state.range(0)), state.range(1) != 0});
    Holder<IVnxSelection> selection;
    drawing.document->GetSelection(selection.out());
    // Once is enough, as nothing is pasted that could change the selection.
    selection->SelectAll(1);
    for (auto _ : state)
        if (drawing.file->CopyToClipboard(nullptr) != S_OK) std::abort();
}
// The four cases are opaque rectangles, one half-transparent shape in a hundred, all shapes
// half-transparent, and opaque ellipses with a wide pen.
BENCHMARK(copyMany)
    ->ArgNames({"opaque", "outlined"})
    ->Args({0, 0})
    ->Args({100, 0})
    ->Args({1, 0})
    ->Args({0, 1})
    ->Unit(benchmark::kMillisecond);
} // namespace
