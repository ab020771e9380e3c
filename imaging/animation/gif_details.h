// Lists the blocks of a GIF file, for users who want to examine it.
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
    int32_t position = 0, length = 0; // in bytes; the lengths add up to the size of the file without its last byte
    int32_t width = 0, height = 0;    // of the header and of pictures only
    int32_t flags = 0;                // the flags of controls and pictures; for colour tables: the bits of an index
    char text[48] = {};               // the beginning of a comment, or the name of an application
};

#pragma GCC visibility push(default)

extern "C" {
// Both return the number of blocks in the file, and write at most `capacity` of them; 0 if it isn't a GIF file.
// KBLGetGifDetails() also stores the version in the header's text, and returns 0 for incomplete files.
int KBLGetGifDetails(const char* path, GifDetail* details, int capacity);
int KBLGetGIFDetailsEx(const char* path, GifDetail* details, int capacity);
}

#pragma GCC visibility pop
