/*
 * Carries out single batch steps on files: three of them change a picture and write it to another
 * file, and one prints new names for a list of files. The three share change, which opens the
 * source, makes a true colour picture of it, hands that to a lambda and saves what comes back. The
 * lambda returns the same picture, a new one, or 0 for failure. Required arguments are read by
 * position without a check, so the caller has to count them first.
 */
#include "tools/kxl/batch.h"
#include "tools/kxl/open_picture.h"

#include <cstdlib>

#include <fmt/format.h>

#include "imaging/batch/batch_steps.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/saving.h"
#include "imaging/effects/image_header.h"

namespace {
// Loads a picture with 24 bits, calls `step`, and saves the result.
template <typename Step>
int change(const std::string& file, const std::string& out, Step step) {
    const HIMAGE loaded = openPicture(file), image = KblMakeTrueColor(loaded);
    KBLDeleteImage(loaded);
    const HIMAGE result = image ? step(image) : HIMAGE(0);
    const int saved = result && KBLSaveImageEx(result, out.c_str(), KBLGetFormatFileNDA(out.c_str()), 0, 0, nullptr);
    // The caption step returns the very picture it was given. Without this test that picture would
    // be deleted twice.
    if (result != image) KBLDeleteImage(result);
    KBLDeleteImage(image);
    if (!saved) fmt::print(stderr, "{}: {}\n", file, !image ? "can't be decoded" : "can't be changed or written");
    return saved ? 0 : 1;
}
} // namespace

int runResize(const std::vector<std::string>& arguments) {
    uint32_t width = 0, height = 0;
    std::sscanf(arguments[0].c_str(), "%ux%u", &width, &height);
    const unsigned type = arguments.size() > 3 ? unsigned(std::atoi(arguments[3].c_str())) : unsigned(resizeToBox);
    return change(arguments[1], arguments[2], [&](HIMAGE image) -> HIMAGE {
        constexpr unsigned areaMean = 3;
        uint32_t newWidth = width, newHeight = height;
        // This call settles the size of the result in newWidth and newHeight, which can differ
        // from the request. The call that fills the result gets the original request again.
        if (!KblConvertResize(image, 0, newWidth, newHeight, type, areaMean, 0, 0)) return 0;
        const HIMAGE result = KBLCreateImage(int(newWidth), int(newHeight), 24);
        KblConvertResizeTransparent(image, result, width, height, type, areaMean, 0, 0);
        return result;
    });
}

int runCaption(const std::vector<std::string>& arguments) {
    const int size = arguments.size() > 3 ? std::atoi(arguments[3].c_str()) : 32;
    return change(arguments[1], arguments[2], [&](HIMAGE image) -> HIMAGE {
        const LOGFONT font{.lfHeight = size, .lfFaceName = "Arial"};
        constexpr unsigned bottomMiddle = 5;
        const int done = KblConvertAddOverlayText(image, arguments[0].c_str(), &font, 80, 0, -size / 2, bottomMiddle, 0,
                                                  0xFFFFFF, 1, 1, 1, 0x602000);
        return done ? image : HIMAGE(0);
    });
}

int runBorder(const std::vector<std::string>& arguments) {
    // The division drops the remainder: a width of 20 gives lines of 2, and one below 8 gives
    // lines of 0.
    const int width = std::atoi(arguments[0].c_str()), line = width / 8;
    return change(arguments[1], arguments[2], [&](HIMAGE image) {
        return KblConvertAddBorder(image, {width, width, width, width}, {line, line, line, line},
                                   {line, line, line, line}, 0xF0F0F0, 0x404040, 0x808080);
    });
}

int runRename(const std::vector<std::string>& arguments) {
    // The pattern is at index 0, so i starts with the first file and also numbers the files from
    // 1.
    for (size_t i = 1; i < arguments.size(); ++i) {
        char* name = KblConvertRename(arguments[i].c_str(), arguments[0].c_str(), "{E}", int(i), 3, 0, nullptr);
        fmt::print("{}\t{}\n", arguments[i], name ? name : "");
        KblDelete(name);
    }
    return 0;
}
