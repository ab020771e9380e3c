// A photograph whose file is opened once for all that showing it takes: how the camera was held, its size and its
// pixels. On network folders each opening costs more than the picture.
#pragma once

#include <memory>
#include <stop_token>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

class KblPhotograph {
public:
    explicit KblPhotograph(const char* path);
    ~KblPhotograph();
    KblPhotograph(const KblPhotograph&) = delete;

    explicit operator bool() const { return bool(open); } // false for other files than JPEG, whatever their names say
    int orientation() const;                              // as the tag counts: 1 upright to 8
    SIZE size() const;                                    // of the whole picture as it lies there

    // Images of the caller's own, not turned; 0 when the file is damaged. The first fits the box, as
    // KBLLoadImagePreviewOffset() gives it, the second is at least as large, as KblLoadImageAtLeast() gives it.
    HIMAGE preview(int maxWidth, int maxHeight);
    HIMAGE atLeast(int width, int height, std::stop_token stop = {});

private:
    struct File;
    std::unique_ptr<File> open;
};

#pragma GCC visibility pop
