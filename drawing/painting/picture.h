// A picture in a drawing. It is stored as its original file, and only decoded while it is displayed.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "drawing/painting/draw_context.h"
#include "drawing/painting/printed_picture.h"
#include "drawing/painting/set_aside.h"
#include "imaging/core/owned_image.h"

#pragma GCC visibility push(default)

class Picture {
public:
    explicit Picture(std::vector<uint8_t> file);
    ~Picture();
    Picture(const Picture&) = delete;

    SetAside::Bytes file() const { return stored.get(); }
    size_t fileSize() const { return stored.size(); }
    bool isThere() const { return stored.isThere(); }   // false: its temporary file is lost
    std::optional<StoredPhotograph> photograph() const; // empty if the file isn't a photograph
    // The same without the file, which large documents must first read from the disk.
    std::optional<StoredPhotograph> photographWithoutFile() const;
    // The size of the upright picture, or a smaller one with about its proportions. 0 x 0 if it can't be shown.
    SIZE proportions() const;
    // Returns the decoded picture, reduced if possible, but not below the given size. Without colours if the file is
    // damaged. May be called on any thread.
    std::shared_ptr<const KblStoredPicture> pixels(SIZE atLeast) const;

private:
    const SetAside stored;
    mutable std::optional<KblStoredPhotograph> form;
    mutable bool isExamined = false;
    mutable std::mutex decoding; // waiting threads share one decoding
};

// Returns the picture at full size, since fills stretch or repeat it to an unknown size.
OwnedImage imageForFill(const Picture& picture); // empty if it can't be shown

// Draws the picture at the resolution of the device; on paper its file is used. `fit` may change which part of the
// picture is drawn where; it receives its size in pixels. S_FALSE: it can't be shown.
using FitPicture = std::function<void(LaidPicture& picture)>;
HRESULT DrawStoredPicture(IVnxDrawContext& context, const Picture& picture, std::span<const POINT, 4> corners,
                          const POINT* offset, const FitPicture& fit = {});

// Decodes photographs on all cores, as DrawStoredPicture() will need them.
class PhotographsAhead {
public:
    // Ignores other pictures: they are read at full size, so that many at once would fill the memory. Returns false if
    // this one must be drawn before more are added: there are enough, or it is so large that it isn't decoded ahead,
    // since large ones would push each other out of the cache.
    bool add(IVnxDrawContext& context, const Picture& picture, std::span<const POINT, 4> corners);
    void decode() const;

private:
    // Each picture once, in its first size: others are made from what is decoded by then, and mustn't come before it.
    struct Needed {
        const Picture* picture;
        SIZE size;
    };
    std::vector<Needed> needed;
};

#pragma GCC visibility pop
