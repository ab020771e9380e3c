// Renders pages with other programs, for tests.
#pragma once

#include <algorithm>
#include <sstream>
#include <string>
#include <vector>

#include "platform/base/process.h"
#include "platform/base/types.h"

// Runs a program from /usr/bin with no input and collects what it writes. If it can't be started,
// the result is empty, just as for a program that writes nothing.
inline std::string outputOf(const std::string& program, const std::vector<std::string>& arguments) {
    std::string output;
    auto process = Process::start("/usr/bin/" + program, arguments, {.talks = true});
    if (process)
        (void)process->talk({.input = [] { return std::span<const uint8_t>(); },
                             .output =
                                 [&](std::span<const uint8_t> bytes) {
                                     output.append(bytes.begin(), bytes.end());
                                     return true;
                                 }});
    return output;
}

struct Shown {
    int width = 0, height = 0;
    std::vector<uint8_t> bytes; // red, green, blue

    // Three bytes for a pixel, row by row: in a picture 10 pixels wide, the pixel (2, 1) begins at
    // byte 36.
    const uint8_t* at(int x, int y) const { return &bytes[size_t(3 * (y * width + x))]; }
    // The smallest box around the dark pixels. Blue isn't looked at, so pure yellow counts as
    // paper. Without ink, the result is {width, height, 0, 0}, whose left edge isn't before its
    // right one.
    RECT ink() const {
        RECT box = {width, height, 0, 0};
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                if (at(x, y)[0] < 128 || at(x, y)[1] < 128)
                    box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                           std::max(box.bottom, y + 1)};
        return box;
    }
};

// Parses a sequence of PPM pictures, one for each page.
inline std::vector<Shown> pagesIn(const std::string& pictures) {
    std::vector<Shown> pages;
    std::istringstream in(pictures);
    std::string kind;
    int most = 0;
    for (Shown page; in >> kind; pages.push_back(page)) {
        while ((in >> std::ws).peek() == '#')
            std::getline(in, kind);
        in >> page.width >> page.height >> most;
        // Exactly one blank separates the header from the pixels. Skipping more could swallow
        // pixels whose bytes look like blanks.
        in.get();
        page.bytes.resize(size_t(3 * page.width * page.height));
        in.read(reinterpret_cast<char*>(page.bytes.data()), std::streamsize(page.bytes.size()));
    }
    return pages;
}
