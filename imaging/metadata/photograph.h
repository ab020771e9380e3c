// Opens the file of a picture only once to read everything that is needed to display it: format, orientation, size and
// pixels. On network drives, opening a file takes longer than reading it.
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

    // Detected by the content, or by the name if that isn't conclusive. 0: the format isn't supported.
    int format() const;
    explicit operator bool() const { return format() != 0; }
    // Whether the picture can be decoded at a reduced size and its size is known before; only for JPEG files. Otherwise
    // size() may return 0 x 0.
    bool isReducible() const;
    bool isOnItsSide() const; // whether the orientation swaps width and height
    SIZE size() const;
    bool isAnimation(); // reads a whole GIF file

    // These return upright images that the caller owns, or 0 if the file is damaged. preview() returns an image that
    // fits into the box and may use a thumbnail in the file. within() returns at most as many pixels as `room`.
    // atLeast() returns at least the given size if the picture has it. 0 x 0: the full size.
    HIMAGE preview(int maxWidth, int maxHeight);
    HIMAGE within(SIZE room, std::stop_token stop = {});
    HIMAGE atLeast(int width, int height, std::stop_token stop = {});
    HIMAGE withTransparency(); // in full size; the other functions lay the picture over white
    HIMAGE frames();           // returns all frames of an animation

private:
    struct File;
    template <typename Read>
    HIMAGE read(Read work);
    std::unique_ptr<File> open;
};

// Like KBLGetInfoFile(), but with the size in which the picture is displayed. To be used for all information that users
// see.
struct tagKblFileInfo;
int KblGetShownInfo(const char* path, tagKblFileInfo* info);

bool KblIsTooLarge(const char* path); // whether the picture has more pixels than an image can have

#pragma GCC visibility pop
