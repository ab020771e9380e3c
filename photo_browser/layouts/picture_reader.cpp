/*
 * Turns files into bitmap styles, either ahead on worker threads or at the moment a page needs
 * them. Expect() makes one shared Picture for each distinct path and queues a job for it; Read()
 * takes the result, waits for it or does the work itself. Pictures are passed on as a path, while
 * drawings are drawn into an image first, and a preview stands in where that fails. The map of
 * expected pictures has no lock, so the public methods belong to one thread; the workers touch
 * only their Picture.
 */
#include "photo_browser/layouts/picture_reader.h"

#include <algorithm>
#include <atomic>
#include <mutex>

#include "browser_core/previews.h"
#include "common/components/component_calls.h"
#include "common/components/drawing_library.h"
#include "common/components/file_pages.h"
#include "common/drawing/files.h"
#include "common/drawing/formats.h"
#include "common/drawing/objects.h"
#include "common/drawing/paper.h"
#include "drawing/document/record_block.h"
#include "drawing/services/class_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/drawings/drawings.h"
#include "platform/base/parallel.h"

namespace {
// The path follows the fixed part, and the field at 36 tells where it starts. For a path of 5
// characters the record has 40 + 5 + 1 = 46 bytes, the last one for the terminating null.
RecordBlock recordOfFile(const std::string& path) {
    constexpr uint32_t nameOffset = 36, nameStart = 40;
    const auto size = uint32_t(nameStart + path.size() + 1);
    RecordBlock record(size);
    RecordWriter writer(record.data(), recordBitmapStyle, size);
    writer.header()->reserved = 1; // 1: the record contains a path, 0: an image
    writer.put(nameOffset, nameStart);
    writer.putBytes(nameStart, path.data(), path.size());
    return record;
}
// Holds only the handle, not the pixels, so the image must outlive the use of the record. A null
// handle is written as 0.
RecordBlock recordOfImage(HIMAGE image) {
    constexpr uint32_t size = 36, imagePlace = 32;
    RecordBlock record(size);
    RecordWriter(record.data(), recordBitmapStyle, size).put(imagePlace, int32_t(image));
    return record;
}

// Opens a drawing and returns the rectangle to be shown. Saved pages and those of other programs are shown in their own
// size, even with empty margins or with lines beyond their edges. Of a clip, only the objects are meant.
Holder<IVnxDocument> openDrawing(const DrawingLibrary::Call& library, const std::string& path, RECT& shown) {
    const DrawingFileFormat* format = drawingFormatOf(path);
    // Files of unknown format count as clips: they are imported into a new document, and the
    // bounds of their visible objects become `shown`.
    const bool isPage = format && (format->reader == DrawingFileFormat::byFilters || format->id == kmpDrawing);
    Holder<IUnknown> object;
    if (FAILED(isPage ? library->OpenDocument(path.c_str(), object.out())
                      : library->CreateDocument(object.out(), nullptr, nullptr)))
        return {};
    auto document = Holder<IVnxDocument>::query(object.get());
    if (isPage) return document && document->GetPageRect(&shown) == S_OK ? std::move(document) : Holder<IVnxDocument>();
    const auto file = Holder<IVnxDocumentFile>::query(object.get());
    const bool isThere = file->ImportFileIntoView(nullptr, path.c_str(), nullptr, false) == S_OK &&
                         document->GetPageBounds(1, notOnHiddenLayers, nullptr, nullptr, &shown) == S_OK;
    return isThere ? std::move(document) : Holder<IVnxDocument>();
}

// Draws the drawing with the resolution of a photograph, since embedded previews are only large enough for thumbnails.
OwnedImage pictureOfDrawing(const std::string& path, const std::stop_token& stop) {
    constexpr double longSide = 3000;
    const FilePages pages(
        path, [&](int) { return !stop.stop_requested(); }, FilePages::firstPage);
    if (pages.failure()) return {};
    const DrawingLibrary::Call library;
    if (!library || !KVLGetFormatFile(path.c_str())) return {};
    DrawRequest request = {.device = {.quality = DrawDevice::smooth}};
    const Holder<IVnxDocument> document = openDrawing(library, path, request.source);
    if (!document) return {};
    const tagCOLORDATALITE paper = paperColorOf(*document);
    request.background = &paper;
    // The longer side becomes 3000 pixels: 200 x 100 units are scaled by 15 to 3000 x 1500. The
    // 1.0 prevents a division by zero for an empty rectangle, and the size is at least one pixel
    // each way, so 10000 x 2 units give 3000 x 1.
    const double width = request.source.width(), height = request.source.height(),
                 scale = longSide / std::max({width, height, 1.0});
    const SIZE size = {std::max(1, int(width * scale)), std::max(1, int(height * scale))};
    OwnedImage image(KBLCreateImage(size.cx, size.cy, 24));
    const bool isDrawn = image && document->DrawPageToBitmaps(KBLGetBitmap(image.get()), nullptr,
                                                              {0, 0, size.cx, size.cy}, request) == S_OK;
    return isDrawn ? std::move(image) : OwnedImage();
}
} // namespace

struct PictureReader::Picture {
    Picture(Holder<IVnxStyleList> styles, std::string path, KpxContext previews)
        : styles(std::move(styles))
        , path(std::move(path))
        , previews(previews) {}

    // The first caller does the work with its own stop token; others block until it is done and
    // get the same style. A failure is final too, as call_once doesn't repeat a function that has
    // returned.
    const Holder<IVnxStyle>& read(const std::stop_token& stop = {}) {
        std::call_once(once, [&] {
            constexpr uint32_t insideProcess = 1;
            Holder<IUnknown> thread; // lets this thread use the drawing library
            KceCreateInstance(CLSID_VnxThreadLifetime, nullptr, insideProcess, IUnknown::iid, thread.outVoid());
            if (FAILED(styles->CreateStyle(CLSID_VnxBitmapStyle, style.out()))) return;
            tagKblFileInfo info{};
            const bool isPicture = KBLGetInfoFile(path.c_str(), &info);
            OwnedImage shown = isPicture ? OwnedImage() : pictureOfDrawing(path, stop);
            if (!isPicture && !shown && !stop.stop_requested()) shown.reset(KpxGetFilePreview(previews, path.c_str()));
            RecordBlock record = isPicture ? recordOfFile(path) : recordOfImage(shown.get());
            if (FAILED(style->WriteData(record.header()))) style.reset();
        });
        // Set only after call_once, so IsReady() can poll it without blocking.
        isRead = true;
        return style;
    }
    std::atomic<bool> isRead = false;

private:
    const Holder<IVnxStyleList> styles;
    const std::string path;
    const KpxContext previews;
    Holder<IVnxStyle> style;
    std::once_flag once;
};

void PictureReader::Expect(const Holder<IVnxStyleList>& styles, const std::vector<std::string>& paths) {
    Stop();
    if (paths.empty()) return;
    queue = std::make_unique<WorkQueue>("Pages", size_t(threadsFor(paths.size(), 1)));
    for (const std::string& path : paths) {
        // A path listed twice gets one Picture and one job. The job shares ownership, so Read() or
        // Stop() may drop the entry while it runs.
        auto& picture = expected[path];
        if (picture) continue;
        picture = std::make_shared<Picture>(styles, path, previews);
        queue->add(jobOf([picture](const std::stop_token& stop) { picture->read(stop); }, [](const auto&) {}));
    }
}

void PictureReader::Stop() {
    queue.reset();
    expected.clear();
}

bool PictureReader::IsReady(const std::string& path) const {
    const auto found = expected.find(path);
    return found == expected.end() || found->second->isRead || !drawingFormatOf(path);
}

Holder<IVnxStyle> PictureReader::Read(const Holder<IVnxStyleList>& styles, const std::string& path) {
    const auto found = expected.find(path);
    if (found == expected.end()) return Picture(styles, path, previews).read();
    // Copied before the entry is erased, because read() returns a reference into the Picture. If
    // the same path is read again later, it is no longer expected and is read on the calling
    // thread.
    Holder<IVnxStyle> style = found->second->read();
    expected.erase(found);
    return style;
}
