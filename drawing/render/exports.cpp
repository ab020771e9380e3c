// Pages as files of other programs: the format follows from the path's extension.
#include <algorithm>

#include "KVect5Res_exporting_ids.h"
#include "common/drawing/formats.h"
#include "common/graphic_filters.h"
#include "drawing/files/document_file.h"
#include "drawing/render/page_printer.h"
#include "drawing/render/vector_writers.h"
#include "drawing/services/host.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/progress.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/classes/wait_cursor.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
struct Export {
    IVnxDocument& document;
    CKWDoc& data;
    std::string path;
    int page;
    RECT source;
    bool onlySelected;
};

bool write(const std::string& path, std::span<const uint8_t> bytes) {
    auto file = ReplaceFile::open(path);
    return file && file->write(bytes.data(), bytes.size()) && file->commit();
}

VectorPage vectorPage(const Export& wanted) {
    VectorPage page{{wanted.data, wanted.page, DrawDevice()}, wanted.source};
    page.pass.onlySelected = wanted.onlySelected;
    page.pass.withMaster = !wanted.onlySelected && wanted.data.GetMPVisible();
    return page;
}
template <std::string (*convert)(VectorPage)>
bool writeText(const Export& wanted) {
    const std::string text = convert(vectorPage(wanted));
    return write(wanted.path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

DrawRequest requestFor(const Export& wanted) {
    return {.page = wanted.page, .source = wanted.source, .onlySelected = wanted.onlySelected, .showProgress = true};
}

Owned<HENHMETAFILE> enhMetafile(const Export& wanted) {
    HENHMETAFILE metafile = nullptr;
    (void)wanted.document.GetPageEnhMetafile(&metafile, requestFor(wanted));
    return metafile;
}

bool writeEnhMetafile(const Export& wanted) {
    const Owned<HENHMETAFILE> metafile = enhMetafile(wanted);
    return metafile && write(wanted.path, GetEnhMetaFileBits(metafile));
}

bool writeFiltered(const Export& wanted) {
    const auto filters = graphicFilters();
    GraphicPage page{enhMetafile(wanted)};
    if (!filters || !page.picture) return false;
    constexpr int frameUnitsPerInch = 2540;
    GetEnhMetaFileFrame(page.picture, &page.box, nullptr);
    page.unitsPerInch = frameUnitsPerInch;
    return bool((*filters)->write(wanted.path, {&page, 1}, {}));
}

bool writePdf(const Export& wanted) {
    Holder<IVnxProgress> progress;
    if (SUCCEEDED(KmfCreateProgressControl(progress.out(), nullptr))) progress->Show(true);
    PdfSettings settings;
    settings.resolution = settings.pictureResolution = 300;
    settings.progress = progress.get();
    const PrintRequest which{.firstPage = wanted.page, .lastPage = wanted.page, .onlySelected = wanted.onlySelected};
    return ::writePdf(wanted.data, wanted.path, settings, which) == S_OK;
}

bool writePicture(const Export& wanted) {
    constexpr double unitsPerInch = 25400, dotsPerInch = 96;
    constexpr int mostPixels = 30'000;
    auto pixels = [=](int from, int to) {
        return std::clamp(cutHalf(std::abs(double(to) - from) * dotsPerInch / unitsPerInch), 1, mostPixels);
    };
    const RECT target = {0, 0, pixels(wanted.source.left, wanted.source.right),
                         pixels(wanted.source.top, wanted.source.bottom)};
    const OwnedImage image(KBLCreateImage(target.right, target.bottom, 24));
    DrawRequest request = requestFor(wanted);
    request.device.quality = DrawDevice::smooth;
    const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
    request.background = &white;
    return image && wanted.document.DrawPageToBitmaps(KBLGetBitmap(image.get()), nullptr, target, request) == S_OK &&
           KBLSaveImageEx(image.get(), wanted.path.c_str(), KBLGetFormatFileNDA(wanted.path.c_str()), 0, 0, nullptr);
}

using WriteExport = bool (*)(const Export& wanted);
WriteExport writerFor(const std::string& file) {
    constexpr std::pair<DrawingFormat, WriteExport> drawings[] = {
        {emfDrawing, writeEnhMetafile},      {pdfDrawing, writePdf},
        {epsDrawing, writeFiltered},         {aiDrawing, writeFiltered},
        {dxfDrawing, writeText<toExchange>}, {pltDrawing, writeText<toPlotter>},
        {hglDrawing, writeText<toPlotter>}};
    if (const DrawingFileFormat* format = drawingFormatOf(file))
        for (const auto& [id, writer] : drawings)
            if (id == format->id) return writer;
    return KBLGetFormatFileNDA(file.c_str()) > 0 ? writePicture : nullptr;
}

// What is selected on the page, or all that stands there.
RECT sourceOf(IVnxDocument& document, int page, bool onlySelected) {
    RECT bounds;
    document.GetPageBounds(page, onlySelected ? uint32_t(::onlySelected) : 0, nullptr, nullptr, &bounds);
    return bounds;
}

HRESULT exportPage(const DrawingExport& request, bool& handled) {
    const WriteExport writer = writerFor(request.path);
    const auto document = Holder<IVnxDocument>::query(request.document);
    handled = writer && document;
    if (!handled) return S_FALSE;
    const RECT source = sourceOf(*document, request.page, request.onlySelected);
    if (source.empty()) {
        KmfMessageBox(KVect5Res_ids::NothingToExport, MB_ICONINFORMATION, 0);
        return S_OK;
    }
    const bool done = exported([&] {
        const CWaitCursor wait;
        return writer({*document, *KmfGetKWDocFromIUnknownNR(request.document), request.path, request.page, source,
                       request.onlySelected});
    });
    if (!done) KmfMessageBox(KVect5Res_ids::ExportFailed, MB_ICONWARNING, 0);
    return done ? S_OK : E_FAIL;
}
[[maybe_unused]] const bool exports = (exportByExtension = exportPage);
} // namespace
