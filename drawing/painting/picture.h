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

#pragma GCC visibility pop
