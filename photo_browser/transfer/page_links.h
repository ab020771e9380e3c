// What a page of the web leads to.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct PictureKind {
    const char* extension;                     // of saved files
    std::vector<std::string_view> types;       // as servers name them; the first one is the right one
    std::vector<std::string_view> linkEndings; // of addresses, without the dot
};
extern const PictureKind gifPictures, jpegPictures, pngPictures;
using PictureKinds = std::vector<const PictureKind*>;

// Whole addresses, each once, in the order of the page. Pictures may turn out to be pages, and the other way round: the
// server knows.
struct PageLinks {
    std::vector<std::string> pages, pictures;
    bool areLeftOut = false; // some: together they would take more than the given bytes
};
PageLinks FindPageLinks(const std::string& url, std::string_view text, const PictureKinds& kinds,
                        std::string_view domain, size_t mostBytes = SIZE_MAX);
size_t BytesOfAddress(const std::string& url); // in memory, where it is remembered and waits
