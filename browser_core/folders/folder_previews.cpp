// Previews and shooting data of the items of a folder.
#include "browser_core/folders/folder.h"
#include "browser_core/folders/picture_texts.h"
#include "browser_core/thumbnails/loader.h"
#include "common/drawing/formats.h"
#include "imaging/core/images.h"

namespace {
// Also true for drawings in formats that can't be opened, since their files may contain a preview.
bool canHavePreview(const ItemData& item) {
    switch (item.imageType) {
    case KpxBitmap:
    case KpxDrawing:
    case KpxAnimatedGif:
    case KpxFlic:
    case KpxUnseenGif: return true;
    case KpxNoImage: return drawingFormatOf(item.target());
    default: return false;
    }
}

// Holds handles and a copy of the path, not pointers: the folder or the item may be gone before
// deliver() runs, which then drops the result.
class IndicatorJob final : public Job {
public:
    IndicatorJob(KpxFolder folder, KpxItem item, std::string path)
        : folder(folder)
        , item(item)
        , path(std::move(path)) {}
    void work() override {
        if (const auto texts = readPictureTexts(path)) indicators = texts->indicators;
    }
    void deliver() override {
        const auto asked = Folder::find(folder);
        Item* const found = asked ? asked->item(item) : nullptr;
        if (!found) return;
        found->indicators = indicators;
        // Set even if the file couldn't be read; default indicators then replace the older ones.
        found->indicatorsRead = true;
        asked->tell(KpxItemPreview, item);
    }

private:
    const KpxFolder folder;
    const KpxItem item;
    const std::string path;
    Indicators indicators;
};
} // namespace

void Folder::readIndicators(Item& item) {
    const bool isPicture = item.data.imageType == KpxBitmap || item.data.imageType == KpxUnseenGif;
    // The flag is raised only for pictures. A second call queues nothing until
    // readIndicatorsAgain() has lowered it.
    if (!isPicture || std::exchange(item.indicatorsAsked, true)) return;
    loader().add(std::make_unique<IndicatorJob>(handle, item.handle, item.data.target()), WorkQueue::Lane::loose);
}

// Keeps the old indicators until the new ones are read. For hidden items, they are read at the next request.
void Folder::readIndicatorsAgain(Item& item) {
    item.indicatorsRead = false;
    if (std::exchange(item.indicatorsAsked, false) && item.isVisible) readIndicators(item);
}

void Folder::setVisible(Item& item, bool visible, bool cacheOnly) {
    // If nothing is stored, takePreview() now requests a new preview.
    if (visible && item.isVisible && !cacheOnly) item.isCacheOnly = false;
    if (item.isVisible == visible) return;
    if (visible) {
        if (!item.data.target().empty()) request(item, cacheOnly);
        return;
    }
    item.isVisible = item.isCacheOnly = false;
    if (item.preview) KBLDeleteImage(std::exchange(item.preview, HIMAGE(0)));
    // The entry is erased as well as the request cancelled: if an image still arrives,
    // takePreview() finds no entry and deletes it.
    if (const KpxRequest pending = std::exchange(item.request, nullptr)) {
        requests.erase(pending);
        cancelRequest(pending);
    }
}

void Folder::request(Item& item, bool cacheOnly) {
    // Once takePreview() got no image, previewWanted is false and stays so here. The request is
    // made nevertheless, with PreviewSource::nothing, so that the host gets its notice.
    item.previewWanted = item.previewWanted && canHavePreview(item.data);
    const PreviewSource source = !item.previewWanted ? PreviewSource::nothing
                                 : cacheOnly         ? PreviewSource::kept
                                                     : PreviewSource::any;
    const FileStamp stamp = item.data.stamp();
    item.request = requestPreview(context(), item.data.target(), previewNotify, source, &stamp);
    // A request that couldn't be made leaves the item hidden, so that the next setVisible() tries
    // again.
    item.isVisible = item.request != nullptr;
    item.isCacheOnly = cacheOnly && item.previewWanted;
    if (item.request) requests[item.request] = {item.handle, item.isCacheOnly};
}

int32_t Folder::notified(void* folder, KpxContext, int32_t code, uintptr_t first, uintptr_t second) {
    if (code == KpxPreviewReady) static_cast<Folder*>(folder)->takePreview(KpxRequest(first), HIMAGE(second));
    return 0;
}

void Folder::takePreview(KpxRequest request, HIMAGE image) {
    const auto found = requests.find(request);
    if (found == requests.end()) {
        KBLDeleteImage(image);
        return;
    }
    const PreviewRequest asked = found->second;
    requests.erase(found);
    // Needs an existing item: whoever removes one has to erase its entry in `requests`, too.
    Item& item = *this->item(asked.item);
    item.request = nullptr;
    // No preview is stored: request a new one if it was asked for meanwhile, otherwise hide the item.
    if (asked.isCacheOnly && !image) {
        // Example: setVisible() with cacheOnly, then without it while the cache is searched. The
        // second call clears item.isCacheOnly, but asked.isCacheOnly is still true, so an empty
        // result leads to a full request, which makes the item visible again. previewWanted isn't
        // touched, since a preview may still be made.
        item.isVisible = false;
        if (!std::exchange(item.isCacheOnly, false)) this->request(item, false);
        return;
    }
    item.isCacheOnly = false;
    // From here on the item owns the image; setVisible() deletes it when the item is hidden.
    item.preview = image;
    item.previewWanted = image != 0;
    tell(KpxItemPreview, item.handle);
}
