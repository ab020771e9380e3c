// The blocks of a GIF file, for people who want to look inside.
#pragma once

#include <cstdint>

struct GifDetail {
    enum Type : int32_t {
        otherExtension,
        header,
        globalColors,
        comment,
        application,
        control,
        localColors,
        picture,
        plainText
    };
    int32_t type = otherExtension;
    int32_t position = 0, length = 0; // in bytes; all lengths together are the file but for its last byte
    int32_t width = 0, height = 0;    // of the header and of pictures
    int32_t flags = 0;                // of controls and pictures; bits of an index of colours
    char text[48] = {};               // of comments its beginning, of applications their name
};

#pragma GCC visibility push(default)

extern "C" {
// Both give the number of blocks, of which as many are written as there is room for; 0 when it is no GIF file. The
// first also tells the version, and refuses files that end early.
int KBLGetGifDetails(const char* path, GifDetail* details, int capacity);
int KBLGetGIFDetailsEx(const char* path, GifDetail* details, int capacity);
}

#pragma GCC visibility pop
