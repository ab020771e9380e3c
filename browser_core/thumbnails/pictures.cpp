#include "browser_core/thumbnails/pictures.h"

#include <algorithm>
#include <optional>

#include "browser_core/thumbnails/drawing_painter.h"
#include "browser_core/thumbnails/drawings.h"
#include "browser_core/thumbnails/file_kind.h"
#include "browser_core/thumbnails/file_sync_lock.h"
#include "browser_core/thumbnails/preview_block.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "common/components/metafile_pages.h"
#include "common/drawing/document.h"
#include "imaging/animation/flic.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/images.h"
#include "imaging/drawings/drawings.h"
#include "imaging/metadata/photograph.h"
#include "platform/graphics/scale.h"
#include "platform/media/player.h"

namespace {
HIMAGE findKept(const std::string& path, const FileStamp& stamp, const Context::Previews& previews) {
    RecentPreviews& recent = RecentPreviews::shared();
    if (const HIMAGE image = recent.find(path, stamp)) return image;
    if (!previews.cache) return 0;
    const HIMAGE image = imageOfBlock(previews.cache->lookup(path, stamp));
    if (image) recent.store(path, stamp, image, previews.replaced);
    return image;
}

HIMAGE decodePreview(const std::string& path, SIZE box) {
    if (isMetafile(path)) return 0; // left to paintPreviewOf(), since drawing a large one would delay photographs
    if (KBLGetFormatFileNDA(path.c_str())) {
        KblPhotograph picture(path.c_str());
        if (picture) return picture.preview(box.cx, box.cy);
    }
    return KVLGetFormatFile(path.c_str()) ? KVLLoadImagePreviewOffset(path.c_str(), 0, box.cx, box.cy, nullptr) : 0;
}

void keep(const std::string& path, const FileStamp& stamp, HIMAGE image, const Context::Previews& previews) {
    RecentPreviews::shared().store(path, stamp, image, previews.replaced);
    if (!previews.cache) return;
    const int storage = previews.params.storage;
    const auto block = storage == 0            ? plainBlock(image)
                       : storage == jpegFormat ? jpegBlock(image, previews.params.quality)
                                               : std::vector<uint8_t>();
    previews.cache->insert(path, stamp, block);
}

// Previews of damaged pictures aren't kept: they would also be found for the good copy from a backup, which has the
// same name, size and time.
template <typename Make>
HIMAGE madeAndKept(const std::string& path, const Context::Previews& previews, const Make& make) {
    // Before reading, so that the preview counts as outdated if the file changes meanwhile.
    const auto stamp = FileStamp::of(path);
    const SIZE box{px(previews.params.width), px(previews.params.height)};
    const HIMAGE image = stamp ? make(path, box) : HIMAGE(0);
    tagKxlFormatInfo own;
    if (KxlGetFormatInfo(image, own) && !(own.flags & tagKxlFormatInfo::incomplete))
        keep(path, *stamp, image, previews);
    return image;
}

// Reducible pictures (JPEG) load faster at the size of their window. Others are loaded at the largest useful size, so
// that they needn't be loaded again.
void readPicture(KblPhotograph& picture, KpxImageRoom room, KpxLoadedImage& result, std::stop_token stop) {
    result.type = picture.isAnimation() ? KpxAnimatedGif : KpxBitmap;
    result.image = result.type == KpxAnimatedGif
                       ? picture.frames()
                       : picture.within(picture.isReducible() ? room.place : room.screen, std::move(stop));
    if (result.type == KpxBitmap && result.image) result.wholeSize = picture.size();
}
} // namespace

HIMAGE keptPreviewOf(const std::string& path, const Context::Previews& previews) {
    const auto stamp = FileStamp::of(path);
    return stamp ? findKept(path, *stamp, previews) : HIMAGE(0);
}

HIMAGE makePreviewOf(const std::string& path, const Context::Previews& previews) {
    return madeAndKept(path, previews, decodePreview);
}

HIMAGE paintPreviewOf(const std::string& path, const Context::Previews& previews, const std::stop_token& stop) {
    if (!canPaintDrawing(path)) return 0;
    return madeAndKept(path, previews,
                       [&](const std::string& file, SIZE box) { return paintDrawing(file, box, stop); });
}

HIMAGE previewOf(const std::string& path, const Context::Previews& previews) {
    if (const HIMAGE kept = keptPreviewOf(path, previews)) return kept;
    const HIMAGE made = makePreviewOf(path, previews);
    return made ? made : paintPreviewOf(path, previews);
}

bool readWhole(const std::string& path, KpxImageRoom room, KpxLoadedImage& result, std::stop_token stop) {
    result = {};
    if (!fileExists(path)) return false;
    std::optional<PictureReading> reading(std::in_place);
    result.type = typeOfName(path);
    switch (result.type) {
    case KpxBitmap: {
        KblPhotograph picture(path.c_str());
        if (!picture) break;
        readPicture(picture, room, result, std::move(stop));
        return true;
    }
    case KpxDrawing:
        // Lock order: the drawing library before `FileSyncLock`, since its holder may wait for that lock. So it is
        // released here first.
        reading.reset();
        result.object = Drawings::shared().load(path, stop).release();
        return true;
    case KpxFlic: {
        FLICSTREAM* flic = nullptr;
        FLICFileOpen(&flic, path.c_str());
        result.flic = flic;
        return true;
    }
    case KpxAudio:
    case KpxVideo: {
        reading.reset(); // opening can take many seconds
        IMediaPlayer* player = nullptr;
        if (openMedia(path, &player)) {
            result.object = player;
            return true;
        }
        break;
    }
    default: break;
    }
    result = {};
    return false;
}

void freeLoaded(KpxLoadedImage& image) {
    if (image.image) KBLDeleteImage(image.image);
    if (image.object) {
        // A drawing must be freed by its owner thread.
        if (const auto document = Holder<IVnxDocument>::query(image.object)) document->SetOwnerThread();
        image.object->Release();
    }
    if (image.flic) FLICFileRelease(static_cast<FLICSTREAM*>(image.flic));
    image.image = 0;
    image.object = nullptr;
    image.flic = nullptr;
}
