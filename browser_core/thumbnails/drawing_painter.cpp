#include "browser_core/thumbnails/drawing_painter.h"

#include <algorithm>
#include <map>
#include <mutex>

#include "browser_core/thumbnails/drawings.h"
#include "browser_core/thumbnails/file_kind.h"
#include "common/components/drawing_library.h"
#include "common/components/file_pages.h"
#include "common/drawing/formats.h"
#include "common/drawing/objects.h"
#include "common/drawing/paper.h"
#include "imaging/core/owned_image.h"
#include "imaging/effects/previews.h"
#include "platform/base/file_stamp.h"
#include "platform/base/numbers.h"
#include "platform/base/time.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
// In milliseconds; much longer than mostWork, since a busy computer needs more time for the same work.
constexpr uint64_t mostTime = 30'000;
constexpr uint64_t mostLibraryTime = 3000; // shorter, since other threads wait for the drawing library meanwhile
constexpr ReadLimits mostWork{.seconds = 10, .memory = 512 << 20};
constexpr int finer = 4; // factor by which the page is drawn larger and then reduced, for smooth edges

class Patience {
public:
    Patience(const std::stop_token& stop, uint64_t milliseconds)
        : stop(stop)
        , end(GetTickCount64() + milliseconds) {}
    bool lasts() const { return !stop.stop_requested() && GetTickCount64() < end; }

private:
    const std::stop_token& stop;
    const uint64_t end;
};

// Files that couldn't be drawn, so that for example an endless PostScript program isn't started again whenever its
// folder is shown.
class InVain {
public:
    void add(const std::string& path) {
        const auto stamp = FileStamp::of(path);
        const std::lock_guard guard(lock);
        if (files.size() >= mostFiles) files.clear();
        if (stamp) files[path] = *stamp;
    }
    bool contains(const std::string& path) {
        const std::lock_guard guard(lock);
        const auto found = files.find(path);
        return found != files.end() && FileStamp::of(path) == found->second;
    }

private:
    static constexpr size_t mostFiles = 10'000;
    std::mutex lock;
    std::map<std::string, FileStamp> files;
};
InVain& inVain() {
    static auto* const files = new InVain;
    return *files;
}

// Creates a white image, `finer` times as large as the preview.
OwnedImage paperFor(SIZE proportions, SIZE box) {
    const double width = std::max(proportions.cx, 1), height = std::max(proportions.cy, 1);
    const double scale = finer * std::min(box.cx / width, box.cy / height);
    const auto side = [&](double length) { return std::max(cutHalf(length * scale), finer); };
    OwnedImage paper(KBLCreateImage(side(width), side(height), 24));
    if (paper) std::fill_n(KBLGetBits(paper.get()), KBLSizeImage(paper.get()), uint8_t(0xFF));
    return paper;
}
RECT areaOf(const OwnedImage& image) { return {0, 0, KBLWidth(image.get()), KBLHeight(image.get())}; }

// Draws the metafile of the import filter directly. Through the drawing library, other threads would have to wait for
// it.
OwnedImage paintFilteredPage(const std::string& path, SIZE box, const std::stop_token& stop) {
    const Patience patience(stop, mostTime);
    const auto file =
        readFilePages(path, {.pages = {1}, .limits = mostWork, .progress = [&](int) { return patience.lasts(); }});
    if (!file) return {};
    const GraphicPage& page = file->pages.front();
    OwnedImage paper = paperFor({page.box.width(), page.box.height()}, box);
    const CMemoryDC dc(nullptr);
    SelectObject(dc, KBLGetBitmap(paper.get()));
    const bool isDrawn = EnumEnhMetaFile(dc, page.picture, areaOf(paper),
                                         [&](HDC target, MetaHandles& handles, const MetaRecord& record) {
                                             PlayMetaFileRecord(target, handles, record);
                                             return patience.lasts();
                                         });
    return isDrawn ? std::move(paper) : OwnedImage();
}

OwnedImage paintFirstPage(const std::string& path, SIZE box, const std::stop_token& stop) {
    const DrawingLibrary::Call library; // locked until the document is freed, too
    const Patience patience(stop, mostLibraryTime);
    const GoesOn goesOn = [&](const float*) { return patience.lasts(); };
    const auto document = Holder<IVnxDocument>::query(Drawings::open(path, goesOn).get());
    const auto progress = Holder<IVnxProgress>::take(new AnsweredProgress(goesOn));
    DrawRequest request = {.progress = progress.get()};
    if (!document ||
        document->GetPageBounds(request.page, notOnHiddenLayers, nullptr, nullptr, &request.source) != S_OK)
        return {};
    const tagCOLORDATALITE color = paperColorOf(*document);
    request.background = &color;
    OwnedImage paper = paperFor({request.source.width(), request.source.height()}, box);
    const bool isDrawn =
        document->DrawPageToBitmaps(KBLGetBitmap(paper.get()), nullptr, areaOf(paper), request) == S_OK;
    return isDrawn ? std::move(paper) : OwnedImage();
}
} // namespace

bool canPaintDrawing(const std::string& path) {
    const DrawingFileFormat* format = drawingFormatOf(path);
    return format && format->reader != DrawingFileFormat::notRead && typeOfName(path) == KpxDrawing &&
           !inVain().contains(path);
}

HIMAGE paintDrawing(const std::string& path, SIZE box, const std::stop_token& stop) {
    const DrawingFileFormat* format = drawingFormatOf(path);
    if (!format) return 0;
    const bool isFiltered = format->reader == DrawingFileFormat::byFilters;
    OwnedImage painted = (isFiltered ? paintFilteredPage : paintFirstPage)(path, box, stop);
    if (!painted && !stop.stop_requested()) inVain().add(path);
    return painted ? KxlNormalizePreviewSize(painted.release(), box.cx, box.cy, 1) : HIMAGE(0);
}
