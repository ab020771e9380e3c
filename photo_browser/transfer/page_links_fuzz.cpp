/*
 * Feeds arbitrary bytes as a web page to the link finder and traps if the mirrored target of a
 * found address has an empty or ".." part.
 */
#include "photo_browser/transfer/page_links.h"
#include "photo_browser/transfer/web_target.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view page(reinterpret_cast<const char*>(data), size);
    const PageLinks links = FindPageLinks("http://h/d/p.html", page, {&gifPictures, &jpegPictures, &pngPictures}, "h");
    for (const auto& urls : {links.pages, links.pictures})
        for (const std::string& url : urls) {
            // The added slashes let both searches also catch such a part at the beginning or end
            // of the target.
            const std::string target = "/" + WebTarget(url, WebLayout::Mirrored, ".jpg") + "/";
            if (target.find("/../") != std::string::npos || target.find("//") != std::string::npos) __builtin_trap();
        }
    return 0;
}
