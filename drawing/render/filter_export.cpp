// Exports pages with the graphic filters, which receive them as metafiles.
#include "common/drawing/progress.h"
#include "common/graphic_filters.h"
#include "drawing/render/page_export.h"
#include "drawing/services/color.h"
#include "platform/base/path.h"
#include "platform/graphics/metafiles/metafile.h"

// The result of write() is returned unchanged by exportWithFilters, so a cancellation inside the
// filters has to carry the same code as one made here.
static_assert(exportGivenUp == GraphicFilters::cancelled);

namespace {
bool holdsOnePage(const std::string& path) {
    return path::hasExtension(path, ".eps") || path::hasExtension(path, ".ai");
}

// The progress of recording the pages; the filters take longer.
constexpr float recordingPart = 0.2f;

// Takes the finished part of the whole export, from 0 to 1. Without a progress object nothing can
// cancel, so the export goes on.
bool goesOn(const PageExport& wanted, float done) {
    return !wanted.request.progress || wanted.request.progress->SetPos(&done, nullptr) != IVnxProgress::cancelled;
}

Result<GraphicPage> recordPage(const PageExport& wanted, int number) {
    GraphicPage page{.name = path::baseName(wanted.path), .paper = CColor(wanted.data.GetPaperColor()).GetRGB()};
    HENHMETAFILE made = nullptr;
    // The resolution of TIFF files is part of their settings.
    DrawRequest drawing = holdsOnePage(wanted.path) ? wanted.drawing(number) : wanted.drawing(number, 0);
    // Files that are placed in other documents have no background, unless this is enabled in their settings.
    if (!holdsOnePage(wanted.path)) drawing.background = wanted.data.GetPaperColor();
    if (const HRESULT result = wanted.document.GetPageEnhMetafile(&made, drawing); result != S_OK)
        return errorOf(result);
    page.picture = made;
    GetEnhMetaFileFrame(made, &page.box, nullptr);
    // The frame of an enhanced metafile is measured in hundredths of a millimetre, and 25.4 mm
    // times 100 gives 2540 units per inch. A box that is 5080 units wide thus stands for two
    // inches.
    constexpr int frameUnitsPerInch = 2540;
    page.unitsPerInch = frameUnitsPerInch;
    return page;
}
} // namespace

Result<void> exportWithFilters(const PageExport& wanted) {
    const auto filters = graphicFilters();
    if (!filters) return filters.error();
    const ExportRequest& request = wanted.request;
    // Settings are edited only if there is an owner, and before any page is recorded, so declining
    // ends the export before any drawing work. An error and a refusal give different results.
    if (request.owner) {
        const auto isAgreed = (*filters)->editSettings(path::extension(wanted.path), request.owner);
        if (!isAgreed) return isAgreed.error();
        if (!*isAgreed) return gaveUp();
    }
    const bool isSingle = !wanted.wholePages || request.onlySelected || holdsOnePage(wanted.path);
    const int first = isSingle ? request.page : 1, last = isSingle ? request.page : wanted.document.GetPageCount();
    std::vector<GraphicPage> pages;
    for (int number = first; number <= last; ++number) {
        auto page = recordPage(wanted, number);
        if (!page) return page.error();
        pages.push_back(std::move(*page));
        // With four pages, the first brings the progress to 0.2 * 1 / 4 = 0.05 and the last to
        // 0.2, where listen takes over.
        if (!goesOn(wanted, recordingPart * float(pages.size()) / float(last - first + 1))) return gaveUp();
    }
    // Fits the percentage of the filters into the rest of the scale: 50 becomes 0.2 + 0.8 * 0.5 =
    // 0.6.
    const auto listen = [&](int percent) {
        return goesOn(wanted, recordingPart + (1 - recordingPart) * float(percent) / 100);
    };
    return (*filters)->write(wanted.path, pages, {.progress = listen});
}
