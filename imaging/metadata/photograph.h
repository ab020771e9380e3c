// A picture whose file is opened once for all that showing it takes: its kind, how the camera was held, its size and
// its pixels. On network folders each opening costs more than the picture.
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

    // By the content; names count where that says little. 0: the file has none of the library's formats.
    int format() const;
    explicit operator bool() const { return format() != 0; }
    // Only photographs can be decoded smaller than they are, and tell their size before. 0 x 0: not known yet.
    bool isReducible() const;
    bool isOnItsSide() const; // the camera was, so width and height of the file are those of the picture exchanged
    SIZE size() const;
    bool isAnimation(); // walks through all of a GIF file

    // Upright images of the caller's own; 0 when the file is damaged. The first fits the box and may come from a
    // thumbnail in the file, the second has no more pixels than the room and may be smaller, the third has at least so
    // many where the file does. 0 x 0: all there are.
    HIMAGE preview(int maxWidth, int maxHeight);
    HIMAGE within(SIZE room, std::stop_token stop = {});
    HIMAGE atLeast(int width, int height, std::stop_token stop = {});
    HIMAGE withTransparency(); // all of it; the others are laid over white
    HIMAGE frames();           // of an animation

private:
    struct File;
    template <typename Read>
    HIMAGE read(Read work);
    std::unique_ptr<File> open;
};

// As KBLGetInfoFile(), with the size in which the picture is seen. What tells users of a picture asks here.
struct tagKblFileInfo;
int KblGetShownInfo(const char* path, tagKblFileInfo* info);

bool KblIsTooLarge(const char* path); // its picture has more pixels than an image can

#pragma GCC visibility pop
