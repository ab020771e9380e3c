// A picture in a drawing. It stays the file that it came from, and is decoded while somebody looks at it.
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
    bool isThere() const { return stored.isThere(); }   // or the disk has lost it
    std::optional<StoredPhotograph> photograph() const; // none: it is something else
    // Not much larger than needed. Without colours when the file is damaged. From any thread.
    std::shared_ptr<const KblStoredPicture> pixels(SIZE atLeast) const;

private:
    const SetAside stored;
    mutable std::optional<KblStoredPhotograph> form;
    mutable bool isExamined = false;
    mutable std::mutex decoding; // once for all threads that wait for it
};

// Fills stretch or repeat their picture, so that nobody knows how large it will be shown.
OwnedImage imageForFill(const Picture& picture); // none when it can't be shown

// As sharp as the device shows it, and on paper as its file. Its size in pixels decides which part of it lies where:
// "fit" may change that. S_FALSE: it can't be shown.
using FitPicture = std::function<void(LaidPicture& picture)>;
HRESULT DrawStoredPicture(IVnxDrawContext& context, const Picture& picture, std::span<const POINT, 4> corners,
                          const POINT* offset, const FitPicture& fit = {});

#pragma GCC visibility pop
