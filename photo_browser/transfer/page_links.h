// Finds links to pages and pictures in a web page.
#pragma once

#include <string>
#include <string_view>
#include <vector>

struct PictureKind {
    const char* extension; // for saved files
    // Content types; the first one is the standard, the others are also used by servers.
    std::vector<std::string_view> types;
    std::vector<std::string_view> linkEndings; // extensions in addresses, without the dot
};
extern const PictureKind gifPictures, jpegPictures, pngPictures;
using PictureKinds = std::vector<const PictureKind*>;

// Absolute addresses without duplicates, in the order of the page. The distinction is a guess from the address; only
// the server knows the type.
struct PageLinks {
    std::vector<std::string> pages, pictures;
    bool areLeftOut = false; // some were omitted, since together they would need more than mostBytes
};
PageLinks FindPageLinks(const std::string& url, std::string_view text, const PictureKinds& kinds,
                        std::string_view domain, size_t mostBytes = SIZE_MAX);
size_t BytesOfAddress(const std::string& url); // estimated memory for an address in WebCrawl
