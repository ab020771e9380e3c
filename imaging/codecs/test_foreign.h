// Pictures written or read by other programs, for comparisons.
#pragma once

#include "imaging/core/test_images.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"

class ForeignPictures {
public:
    // Creates a picture with soft and hard edges, odd width and height, and more than 256 colours.
    ForeignPictures() {
        run("convert -size 45x31 gradient:red-navy \\( -size 31x45 gradient:black-lime -rotate 90 \\) -compose plus "
            "-composite -fill yellow -draw 'circle 20,15 27,20' -alpha off -depth 8 #/in.png");
    }

    // # in the command stands for the test's folder, which contains a small colour picture in.png.
    void run(std::string command) const {
        for (size_t at; (at = command.find('#')) != std::string::npos;)
            command.replace(at, 1, folder.path);
        EXPECT_EQ(std::system(command.c_str()), 0) << command;
    }
    std::string path(const std::string& name) const { return folder.path + "/" + name; }
    std::vector<uint8_t> bytes(const std::string& name) const { return readFile(path(name)).valueOr({}); }

    // The file as ImageMagick displays it on a white background.
    Pixels shown(const std::string& name) const {
        run("convert '#/" + name +
            "[0]' -background white -alpha remove -alpha off -colorspace sRGB -depth 8 +set comment #/shown.ppm");
        const std::vector<uint8_t> ppm = bytes("shown.ppm");
        int width = 0, height = 0, start = 0;
        if (std::sscanf(reinterpret_cast<const char*>(ppm.data()), "P6 %d %d 255%n", &width, &height, &start) != 2)
            return nullptr;
        const Pixels pixels = newPixels(width, height, 24);
        const uint8_t* from = ppm.data() + start + 1;
        for (int y = 0; y < height; ++y)
            for (uint8_t* out = pixels->row(y); out < pixels->row(y) + 3 * width; out += 3, from += 3)
                std::reverse_copy(from, from + 3, out);
        return pixels;
    }

private:
    const TestFolder folder;
};
