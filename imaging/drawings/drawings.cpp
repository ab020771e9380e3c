/*
 * Keeps the loaded drawings in one table and offers them to callers as plain integer handles.
 * Loading and pasting add an entry; the functions that measure, draw, save or copy look the handle
 * up with find() and work on the copy they get. An unknown handle yields a drawing without a
 * picture, which these functions treat as failure or as nothing to do. The table has its own lock,
 * which isn't held while a picture is drawn or saved.
 */
#include "imaging/drawings/drawings.h"

#include <map>
#include <mutex>

#include <fmt/format.h>

#include "common/components/drawing_library.h"
#include "imaging/core/errors.h"
#include "imaging/core/opened_clipboard.h"
#include "imaging/drawings/drawing_formats.h"
#include "imaging/drawings/vector_picture.h"
#include "platform/base/debug.h"
#include "platform/base/memory_block.h"

namespace {
// Stores all drawings by handle. New ones get the lowest free handle.
class Drawings {
public:
    ~Drawings() {
        if (!all.empty()) OutputDebugString(fmt::format("KVL32: Free {} images !\n", all.size()));
    }

    int add(Drawing drawing) {
        std::lock_guard guard(lock);
        int id = 1;
        // The map is sorted, so id moves past each handle in an unbroken row from 1 and stops at
        // the first gap: with 1, 2 and 4 in use it ends at 3.
        for (const auto& each : all)
            if (each.first == id) ++id;
        if (id > INT16_MAX) throw KxlError::outOfMemory;
        all.emplace(id, std::move(drawing));
        return id;
    }
    // Returns a copy made under the lock. It shares the picture, so the picture outlives a
    // remove() on another thread until the caller is done.
    Drawing find(int id) {
        std::lock_guard guard(lock);
        const auto found = all.find(id);
        return found == all.end() ? Drawing() : found->second;
    }
    void remove(int id) {
        std::lock_guard guard(lock);
        all.erase(id);
    }

private:
    std::mutex lock;
    std::map<int, Drawing> all;
} drawings;

int uses = 0;
} // namespace

int KVLInitLibraries() {
    return kxlExported([] {
        (void)DrawingLibrary::open(); // if that fails, some drawings can't be loaded
        return ++uses;
    });
}

void KVLFreeLibraries() {
    kxlExported([] {
        // Surplus calls end here, so the count can't become negative.
        if (uses == 0) return;
        --uses;
        DrawingLibrary::close();
    });
}

int KVLLoadImage(const char* path, KblYield) {
    return kxlExported([&] { return drawings.add(loadDrawing(path)); });
}

int KVLLoadImageOffset(const char* path, int64_t, KblYield unused) { return KVLLoadImage(path, unused); }

int KVLDeleteImage(int drawing) {
    if (drawing == 0) return 0;
    drawings.remove(drawing);
    return 1;
}

int KVLBreakLoad(intptr_t, intptr_t, intptr_t) { return 0; }

int KVLWidth(int drawing) { return drawings.find(drawing).size.cx; }
int KVLHeight(int drawing) { return drawings.find(drawing).size.cy; }

void KVLStretchDraw(HDC dc, int left, int top, int right, int bottom, int drawing) {
    kxlExported([&] {
        if (const Drawing found = drawings.find(drawing); found.picture)
            found.picture->draw(dc, {left, top, right, bottom});
    });
}

int KVLGetMetafile(METAFILEPICT* out, int drawing) {
    return kxlExported([&] {
        const Drawing found = drawings.find(drawing);
        return int(out && found.picture && found.picture->copyAsMetafile(*out));
    });
}

int KVLSaveImage(int drawing, const char* path, int format, int) {
    return kxlExported([&] {
        // The cast also gives null for an unknown handle and for pictures of any other class, so
        // both are refused.
        const auto picture = std::dynamic_pointer_cast<const MetafilePicture>(drawings.find(drawing).picture);
        if (!picture || !path || format != wmfDrawing) return 0;
        picture->save(path);
        return 1;
    });
}

int KVLCopyImageToClipboard(HWND owner, int drawing, int clipboardFormat, int empty) {
    return kxlExported([&] {
        const OpenedClipboard clipboard(owner);
        if (drawing == 0 || !clipboard) return 0;
        if (empty) EmptyClipboard();
        METAFILEPICT picture;
        if (clipboardFormat != CF_METAFILEPICT || !KVLGetMetafile(&picture, drawing)) return 0;
        const HGLOBAL block = GlobalAlloc(GHND, sizeof picture);
        // The lock ends with this statement, before the block is handed to the clipboard.
        if (const BlockLock<METAFILEPICT> copy(block); copy) *copy.get() = picture;
        // On success the system owns the block and the metafile in it. Otherwise both still belong
        // to this function and are freed below.
        if (block && SetClipboardData(CF_METAFILEPICT, block)) return 1;
        GlobalFree(block);
        DeleteMetaFile(picture.hMF);
        return 0;
    });
}

int KVLCreateImageFromClipboard(HWND owner) {
    return kxlExported([&] {
        const OpenedClipboard clipboard(owner);
        if (!clipboard || !IsClipboardFormatAvailable(CF_METAFILEPICT)) return 0;
        const BlockLock<METAFILEPICT> picture(static_cast<HGLOBAL>(GetClipboardData(CF_METAFILEPICT)));
        // The block comes from another program, perhaps, so its size is checked before the
        // structure is read.
        if (!picture || picture.size() < sizeof(METAFILEPICT)) return 0;
        return drawings.add(
            {wmfDrawing, {picture->xExt, picture->yExt}, std::make_shared<MetafilePicture>(*picture.get())});
    });
}
