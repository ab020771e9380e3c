/*
 * Keeps the images in one table and controls who may use them. A handle is the index of a record;
 * ReadLock and WriteLock look it up, wait for other threads and give access until they end. Images
 * can share pixels until one of them is written to or exposed to callers, which is when it gets a
 * copy of its own. Records leave the table under the mutex, but endDoomed() destroys them after it
 * is released, on the same thread. An image released while it is locked lives until its last lock
 * ends.
 */
#include "imaging/core/image_store.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <functional>
#include <mutex>
#include <queue>
#include <thread>

#include <fmt/format.h>

#include "imaging/core/errors.h"
#include "imaging/core/load_budget.h"
#include "imaging/core/palettes.h"
#include "imaging/core/special_data.h"
#include "platform/base/debug.h"

// A thread that has locked the image, and how often.
struct KblImageRecord::Holder {
    std::thread::id thread;
    // Locks of one thread nest and are counted; the entry is erased when both counts are 0.
    int reads = 0, writes = 0;
};

KblImageRecord::KblImageRecord() = default;

KblImageRecord::~KblImageRecord() {
    // detach() sets the member to null, so a detached bitmap survives its record.
    if (bitmap) DeleteObject(bitmap);
}

class ImageStore {
public:
    enum class Access { read, write };

    // Never destroyed, since other libraries may release images while the process ends.
    static ImageStore& instance() {
        static ImageStore& store = *new ImageStore;
        return store;
    }

    // Uses the lowest freed handle first: if 1 to 5 were given out and 4 and 2 are freed, the next
    // are 2, 4 and 6. A handle kept after its image is gone can therefore name another image.
    HIMAGE add(std::unique_ptr<KblImageRecord> record) {
        std::lock_guard guard(mutex);
        HIMAGE handle = 0;
        if (!freed.empty()) {
            handle = freed.top();
            freed.pop();
        } else if (used < maxImages) {
            handle = ++used;
        } else {
            return 0;
        }
        record->handle = handle;
        if (!record->firstFrame) record->firstFrame = handle;
        records[handle] = std::move(record);
        return handle;
    }

    // The end is fixed before the loop, so being woken doesn't extend the 3 seconds. After each
    // wait the record is looked up again, as it may be gone by then. Returns null for an unknown
    // handle, on timeout, and for a deleted image unless this thread still holds it.
    KblImageRecord* lock(HIMAGE image, Access access) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(3);
        const auto self = std::this_thread::get_id();
        std::unique_lock guard(mutex);
        for (;;) {
            KblImageRecord* record = find(image);
            if (!record) return nullptr;
            auto own = std::find_if(record->holders.begin(), record->holders.end(),
                                    [&](const auto& holder) { return holder.thread == self; });
            const bool held = own != record->holders.end();
            if (record->deleted && !held) return nullptr;
            if (mayEnter(*record, access, held)) {
                // Nobody holds the image at this moment, so its colours can be replaced.
                if (record->holders.empty()) adoptColors(*record);
                KblImageRecord::Holder& holder = held ? *own : record->holders.emplace_back();
                holder.thread = self;
                ++(access == Access::read ? holder.reads : holder.writes);
                return record;
            }
            ++waiting;
            const bool late = changed.wait_until(guard, end) == std::cv_status::timeout;
            --waiting;
            if (late) return nullptr;
        }
    }

    void unlock(KblImageRecord* record, Access access) {
        std::lock_guard guard(mutex);
        const auto self = std::this_thread::get_id();
        auto own = std::find_if(record->holders.begin(), record->holders.end(),
                                [&](const auto& holder) { return holder.thread == self; });
        --(access == Access::read ? own->reads : own->writes);
        // The header must follow the pixels, or adoptColors() would take its old colours for
        // changes by a caller and undo what was just written.
        if (access == Access::write && record->header) fillHeader(*record->pixels, *record->header);
        if (own->reads + own->writes == 0) record->holders.erase(own);
        if (record->deleted && record->holders.empty()) doom(take(*record));
        // All images share one condition, so every waiting thread has to check its own image.
        if (waiting > 0) changed.notify_all();
    }

    // Returns the number of references left. After the last one, only threads that already hold
    // the image can lock it, and the last unlock() removes it. Unknown and deleted handles also
    // give 0.
    int release(HIMAGE image) {
        std::lock_guard guard(mutex);
        KblImageRecord* record = find(image);
        if (!record || record->deleted) return 0;
        if (--record->references > 0) return record->references;
        record->deleted = true;
        if (record->holders.empty()) doom(take(*record));
        return 0;
    }

    bool share(HIMAGE image) {
        std::lock_guard guard(mutex);
        KblImageRecord* record = find(image);
        if (!record || record->deleted) return false;
        ++record->references;
        return true;
    }

    // Destroys the removed records. Must be called without the mutex, since their own images are released in this
    // class, too. Destroys one after the other: recursion would be as deep as an animation has frames.
    static void endDoomed() {
        thread_local bool busy = false;
        // Deleting a record can release other images and lead back here. The inner call returns at
        // once, and the loop below finds what was added to the list.
        if (std::exchange(busy, true)) return;
        while (KblImageRecord* record = doomed) {
            // Unlinked before the delete, which may put new records at the head.
            doomed = record->nextDoomed;
            delete record;
        }
        busy = false;
    }

    // Returns true if the pixels can be passed to a caller, false if they are shared with copies.
    bool expose(KblImageRecord& record) {
        std::lock_guard guard(mutex);
        if (!record.exposed && record.pixels.use_count() > 1) return false;
        // Stays set for good: callers may keep the pointer, so later copies need pixels of their
        // own.
        record.exposed = true;
        return true;
    }

    Pixels share(const KblImageRecord& record) {
        {
            std::lock_guard guard(mutex);
            if (!record.exposed) return record.pixels;
        }
        // Callers can change exposed pixels without a lock, so these are copied instead of shared.
        // This happens outside the mutex, so that other images needn't wait for it.
        return copyPixels(*record.pixels);
    }

    // Copies shared pixels before a write. Needs a write lock, or the mutex while nobody holds the
    // image, as in adoptColors().
    void separate(KblImageRecord& record) {
        if (!record.exposed && record.pixels.use_count() > 1) {
            Pixels copy = copyPixels(*record.pixels);
            if (!copy) throw KxlError::outOfMemory;
            record.pixels = std::move(copy);
        } else {
            Pixels synchronised = record.pixels; // orders writes after the reads of former sharers
        }
    }

    static void setPixels(KblImageRecord& record, Pixels pixels) {
        // Callers may still hold a pointer to the old memory.
        if (record.exposed) throw KxlError::badArgument;
        record.pixels = std::move(pixels);
    }

    // Callers may hold just a read lock, so several threads can get here at once; the mutex makes
    // sure that they get the same bitmap.
    HBITMAP bitmapOf(KblImageRecord& record) {
        std::lock_guard guard(mutex);
        if (!record.bitmap) record.bitmap = bitmapFromPixels(record.pixels);
        return record.bitmap;
    }

    BitmapHeader* headerOf(KblImageRecord& record) {
        std::lock_guard guard(mutex);
        if (!record.header) {
            record.header = std::make_unique<BitmapHeader>();
            fillHeader(*record.pixels, *record.header);
        }
        return record.header.get();
    }

    HBITMAP detach(KblImageRecord& record) {
        std::lock_guard guard(mutex);
        return std::exchange(record.bitmap, nullptr);
    }

    static void attach(KblImageRecord& record, HBITMAP bitmap) {
        record.bitmap = bitmap;
        // The caller knows the bitmap and can draw on it, so copies must not share its pixels.
        record.exposed = true;
    }

    void clear() {
        int count = 0;
        HIMAGE last = 0;
        {
            std::lock_guard guard(mutex);
            for (HIMAGE handle = used; handle > 0; --handle) {
                if (!records[handle]) continue;
                if (records[handle]->holders.empty()) {
                    // References don't matter here. When the records are destroyed later and
                    // release their own images, those are already taken or marked as deleted, and
                    // release() does nothing.
                    doom(take(*records[handle]));
                } else { // a thread still uses the image; deleting it could crash the program at its end
                    OutputDebugString("KBL32: PERMISSION!!! ->>> IODeleteAll\n");
                    records[handle]->deleted = true;
                }
                ++count;
                last = handle;
            }
        }
        endDoomed();
        OutputDebugString(fmt::format("KBL32: Free {} images ! [{}]\n", count, last));
    }

private:
    static constexpr HIMAGE maxImages = 32767; // callers store handles in signed 16 bits

    // Handles start at 1, so records[0] stays empty and 0 finds nothing.
    KblImageRecord* find(HIMAGE image) { return image <= maxImages ? records[image].get() : nullptr; }

    // A thread that writes is the only holder, so a look at the first one is enough. A thread that
    // is alone may go from reading to writing; with other readers it has to wait until they have
    // left.
    static bool mayEnter(const KblImageRecord& record, Access access, bool held) {
        const size_t others = record.holders.size() - held;
        if (others == 0) return true;
        return access == Access::read && (held || record.holders.front().writes == 0);
    }

    // The handle can be given out again from here on, though the record still exists. Needs the
    // mutex.
    std::unique_ptr<KblImageRecord> take(KblImageRecord& record) {
        freed.push(record.handle);
        return std::move(records[record.handle]);
    }

    // The list belongs to the thread, so whoever calls this must call endDoomed() on the same
    // thread after releasing the mutex.
    static void doom(std::unique_ptr<KblImageRecord> record) {
        record->nextDoomed = doomed;
        doomed = record.release();
    }

    // Takes over colours that callers have changed in the header.
    void adoptColors(KblImageRecord& record) {
        if (!record.header) return;
        const std::vector<RGBQUAD>& colors = record.pixels->colors;
        if (std::equal(colors.begin(), colors.end(), record.header->colors)) return;
        // Copied first, because separate() may give the record other pixels than those that
        // `colors` refers to. Images that share the old pixels keep their colours.
        const std::vector<RGBQUAD> wanted(record.header->colors, record.header->colors + colors.size());
        separate(record);
        record.pixels->colors = wanted;
    }

    // A plain pointer, since it is still used while the thread ends.
    static inline thread_local KblImageRecord* doomed = nullptr;
    std::mutex mutex; // guards all members, and the locks of the images
    std::condition_variable changed;
    int waiting = 0;
    std::array<std::unique_ptr<KblImageRecord>, maxImages + 1> records; // by handle
    HIMAGE used = 0;                                                    // the highest handle so far
    std::priority_queue<HIMAGE, std::vector<HIMAGE>, std::greater<>> freed;
};

using Access = ImageStore::Access;

ReadLock::ReadLock(HIMAGE image)
    : record(ImageStore::instance().lock(image, Access::read)) {}

ReadLock::~ReadLock() {
    if (!record) return;
    ImageStore::instance().unlock(record, Access::read);
    ImageStore::endDoomed();
}

WriteLock::WriteLock(HIMAGE image)
    : record(ImageStore::instance().lock(image, Access::write)) {}

WriteLock::~WriteLock() {
    if (!record) return;
    ImageStore::instance().unlock(record, Access::write);
    ImageStore::endDoomed();
}

// May replace shared pixels by a copy, so use the returned reference and not one taken before.
PixelMemory& WriteLock::pixels() const {
    ImageStore::instance().separate(*record);
    return *record->pixels;
}

void WriteLock::setPixels(Pixels pixels) const { ImageStore::setPixels(*record, std::move(pixels)); }

// Rounds up to the next depth in use: 2 becomes 4, 16 becomes 24, 30 becomes 32. newPixels()
// bypasses this for bits565, which gives 16.
int normalDepth(int bpp) {
    if (bpp < 2) return 1;
    if (bpp < 5) return 4;
    if (bpp < 9) return 8;
    return bpp < 25 ? 24 : 32;
}

Pixels newPixels(int64_t width, int64_t height, int bpp) {
    if (width < 1 || height < 1 || width > maxSide || height > maxSide) throw KxlError::badArgument;
    const int depth = bpp == bits565 ? 16 : normalDepth(bpp);
    LoadShare::take(rowBytesFor(int(width), depth) * size_t(height));
    Pixels pixels = createPixels({.width = int(width), .height = int(height), .bitsPerPixel = depth});
    if (!pixels) throw KxlError::outOfMemory;
    setDefaultColors(*pixels);
    return pixels;
}

OwnedImage createImage(Pixels pixels) {
    // Null is what copyPixels() returns without memory, so callers can pass on its result
    // unchecked.
    if (!pixels) throw KxlError::outOfMemory;
    auto record = std::make_unique<KblImageRecord>();
    record->pixels = std::move(pixels);
    OwnedImage image(ImageStore::instance().add(std::move(record)));
    if (!image) throw KxlError::outOfMemory;
    return image;
}

OwnedImage attachBitmap(HBITMAP section) {
    Pixels pixels = pixelsOfBitmap(section);
    if (!pixels || pixels->width > maxSide || pixels->height > maxSide) return {};
    if (pixels->topDown) {
        // Turns the caller's bitmap in place. With 5 rows, 0 and 4 change places, then 1 and 3;
        // row 2 stays.
        for (int y = 0; y < pixels->height / 2; ++y)
            std::swap_ranges(pixels->row(y), pixels->row(y) + pixels->rowBytes, pixels->row(pixels->height - 1 - y));
        pixels->topDown = false;
    }
    auto record = std::make_unique<KblImageRecord>();
    record->pixels = std::move(pixels);
    KblImageRecord* added = record.get();
    OwnedImage image(ImageStore::instance().add(std::move(record)));
    // The record owns the bitmap only from here on. If add() has failed, the caller keeps it.
    if (image) ImageStore::attach(*added, section);
    return image;
}

Pixels sharedPixels(const ReadLock& image) {
    Pixels pixels = ImageStore::instance().share(*image);
    if (!pixels) throw KxlError::outOfMemory;
    return pixels;
}

OwnedImage shareImage(HIMAGE image) { return OwnedImage(ImageStore::instance().share(image) ? image : HIMAGE(0)); }

int ReleaseImage(HIMAGE image) {
    const int left = ImageStore::instance().release(image);
    ImageStore::endDoomed();
    return left;
}

// Gives the image its own pixels if they are shared with copies, which requires a write lock.
static bool prepareExposure(HIMAGE image) {
    {
        ReadLock reading(image);
        if (!reading) return false;
        if (ImageStore::instance().expose(const_cast<KblImageRecord&>(*reading))) return true;
    }
    // The read lock has ended by now: two threads that both read and want to write would block
    // each other until the timeout. While this lock is held, no other thread can share the pixels
    // between the copy and expose().
    WriteLock writing(image);
    if (!writing) return false;
    writing.pixels();
    return ImageStore::instance().expose(*writing);
}

HBITMAP exposeBitmap(HIMAGE image) {
    if (!prepareExposure(image)) return nullptr;
    ReadLock reading(image);
    return reading ? ImageStore::instance().bitmapOf(const_cast<KblImageRecord&>(*reading)) : nullptr;
}

// The pointer outlives the lock: exposed pixels are neither separated nor replaced while the image
// exists.
uint8_t* exposeBits(HIMAGE image) {
    if (!prepareExposure(image)) return nullptr;
    ReadLock reading(image);
    return reading ? reading->pixels->bits : nullptr;
}

// Colours that a caller writes to the header are taken over by the next lock that finds the image
// without holders.
BitmapHeader* exposeHeader(HIMAGE image) {
    ReadLock reading(image);
    return reading ? ImageStore::instance().headerOf(const_cast<KblImageRecord&>(*reading)) : nullptr;
}

HBITMAP detachBitmap(HIMAGE image) {
    if (!exposeBitmap(image)) return nullptr;
    HBITMAP bitmap = nullptr;
    if (WriteLock writing(image); writing) bitmap = ImageStore::instance().detach(*writing);
    // Success uses up the caller's reference, so the handle must not be released again. After a
    // failure the caller still has it.
    if (bitmap) ReleaseImage(image);
    return bitmap;
}

// 16 bits need three masks, so 40 + 12 = 52 bytes; 8 bits with 256 colours need 40 + 1024 = 1064.
size_t headerSize(const PixelMemory& pixels) {
    return sizeof(BITMAPINFOHEADER) + sizeof(RGBQUAD) * (pixels.bitsPerPixel == 16 ? 3 : pixels.colors.size());
}

void fillHeader(const PixelMemory& pixels, BitmapHeader& header) {
    header.header = {.biWidth = pixels.width,
                     .biHeight = pixels.height,
                     .biBitCount = WORD(pixels.bitsPerPixel),
                     .biCompression = pixels.bitsPerPixel == 16 ? BI_BITFIELDS : BI_RGB,
                     .biSizeImage = DWORD(pixels.byteCount()),
                     .biClrUsed = DWORD(pixels.colors.size())};
    // Five bits of red, six of green and five of blue; they take the place of the colours after
    // the header.
    static const uint32_t masks[] = {0xF800, 0x07E0, 0x001F};
    if (pixels.bitsPerPixel == 16)
        std::memcpy(header.colors, masks, sizeof masks);
    else
        std::copy(pixels.colors.begin(), pixels.colors.end(), header.colors);
}

void FreeAllImages() { ImageStore::instance().clear(); }
