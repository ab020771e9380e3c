// Calls the exported functions of the imaging library by hand and in scripts. Each command is a row in the table at the
// end.
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <thread>
#include <vector>

#include <fmt/format.h>

#include "tools/kxl/batch.h"
#include "tools/kxl/effects.h"
#include "tools/kxl/open_picture.h"

#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/refusals.h"
#include "imaging/core/saving.h"
#include "imaging/drawings/drawings.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/previews.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/photograph.h"
#include "imaging/metadata/picture_exif.h"
#include "imaging/metadata/transforms.h"

namespace {
using Arguments = std::vector<std::string>;

// Returns 1 as the exit code of the failed command. The threads of preview call it at the same
// time, so it mustn't keep any state.
int refuse(const std::string& file, const char* why) {
    fmt::print(stderr, "{}: {}\n", file, why);
    return 1;
}

int describe(const Arguments& arguments) {
    const std::string& file = arguments[0];
    tagKblFileInfo info;
    if (!KBLGetInfoFile(file.c_str(), &info)) return refuse(file, "no picture that this library reads");
    KblFormatRecord format{};
    KBLGetFormatName(info.format, &format);
    fmt::print("{}: {} ({}), {} x {}, {} bits, {} x {} dpi, {} in the file\n", file, format.name, info.description,
               info.width, info.height, info.bpp, info.xDpi, info.yDpi, info.count);
    return 0;
}

// The pixels of a row as red, green and blue bytes.
std::vector<uint8_t> colorsOf(HIMAGE image, int y) {
    // The rows are stored from the bottom up, so row y from the top lies at index height - 1 - y.
    // The stride comes from KBLGetScanBytes, because rows may be padded.
    const int width = KBLWidth(image), bpp = KBLbpp(image);
    const uint8_t* row = KBLGetBits(image) + size_t(KBLHeight(image) - 1 - y) * size_t(KBLGetScanBytes(image));
    const RGBQUAD* palette = KBLGetBitmapInfoHeader(image)->bmiColors;
    std::vector<uint8_t> colors;
    for (int x = 0; x < width; ++x) {
        const uint8_t* pixel = row + x * bpp / 8;
        // Up to 8 bits, a pixel is an index into the palette, and the leftmost pixel has the
        // highest bits of its byte. With 4 bits and x = 3 the byte is number 1 and the shift is 8
        // - 4 - 12 % 8 = 0, which gives the lower half. Above 8 bits, a pixel has to begin with
        // its blue, green and red bytes.
        if (bpp <= 8) {
            const RGBQUAD& color = palette[*pixel >> (8 - bpp - x * bpp % 8) & ((1 << bpp) - 1)];
            colors.insert(colors.end(), {color.rgbRed, color.rgbGreen, color.rgbBlue});
        } else {
            colors.insert(colors.end(), {pixel[2], pixel[1], pixel[0]});
        }
    }
    return colors;
}

int decode(const Arguments& arguments) {
    const std::string &file = arguments[0], &out = arguments[1];
    const HIMAGE image = openPicture(file);
    if (!image) return refuse(file, "can't be decoded");
    // The count stays 1 unless KBLGetInfoFile puts another one there; its answer isn't needed,
    // since the picture is already decoded.
    tagKblFileInfo info{.count = 1};
    KBLGetInfoFile(file.c_str(), &info);
    fmt::print("{} {} {}\n", KBLWidth(image), KBLHeight(image), info.count);
    std::FILE* target = std::fopen(out.c_str(), "wb");
    if (!target) return refuse(out, "can't be written");
    // A binary PPM has its rows from top to bottom, with three bytes for each pixel and no
    // padding, which is just what colorsOf returns.
    fmt::print(target, "P6\n{} {}\n255\n", KBLWidth(image), KBLHeight(image));
    for (int y = 0; y < KBLHeight(image); ++y) {
        const auto colors = colorsOf(image, y);
        std::fwrite(colors.data(), 1, colors.size(), target);
    }
    KBLDeleteImage(image);
    // The error flag has to be read before fclose, which ends the stream. fclose itself can fail
    // too, when it writes out the rest of the buffer.
    const bool failed = std::ferror(target);
    return std::fclose(target) == 0 && !failed ? 0 : refuse(out, "can't be written");
}

int preview(const Arguments& arguments) {
    int width = 0, height = 0;
    if (std::sscanf(arguments[0].c_str(), "%dx%d", &width, &height) != 2) return refuse(arguments[0], "no size");
    const std::filesystem::path folder = arguments[1];
    // The files begin at index 2, after the size and the folder. Each next++ is atomic, so no two
    // threads get the same file, and a slow file holds up only its own thread.
    std::atomic<size_t> next = 2;
    std::atomic<int> failed = 0;
    const auto work = [&] {
        for (size_t i = next++; i < arguments.size(); i = next++) {
            const char* file = arguments[i].c_str();
            // Files whose format KBLGetFormatFile recognizes go to the KBL loader, the others to
            // the KVL one.
            const HIMAGE image = KBLGetFormatFile(file)
                                     ? KBLLoadImagePreviewOffset(nullptr, file, 0, width, height, nullptr)
                                     : KVLLoadImagePreviewOffset(file, 0, width, height, nullptr);
            // Only the file name is kept and its extension replaced: "a/one.jpg" becomes "one.png"
            // in the output folder.
            const auto out = folder / std::filesystem::path(arguments[i]).filename().replace_extension(".png");
            if (!image || !KBLSaveImage(image, out.c_str(), pngFormat, 0, 0, nullptr))
                failed = refuse(arguments[i], "no preview");
            KBLDeleteImage(image);
        }
    };
    // hardware_concurrency may return 0 when the number isn't known, and without a thread no file
    // would be handled.
    std::vector<std::thread> threads(std::max(1u, std::thread::hardware_concurrency()));
    for (std::thread& thread : threads)
        thread = std::thread(work);
    // The threads use local variables by reference, so all have to end before the function
    // returns. One failure is enough for exit code 1, but the other files are still done.
    for (std::thread& thread : threads)
        thread.join();
    return failed;
}

int convert(const Arguments& arguments) {
    const std::string &file = arguments[0], &out = arguments[1];
    // Rotated according to its metadata, if the format has any.
    HIMAGE image = KblLoadUprightImage(nullptr, file.c_str());
    if (!image) image = openPicture(file);
    if (!image) return refuse(file, KblIsTooLarge(file.c_str()) ? "has too many pixels" : "can't be decoded");
    tagKxlFormatInfo own, settings{.format = KBLGetFormatFileNDA(out.c_str())};
    // Read before the colours are reduced, because that replaces the image. The flags are needed
    // at the end.
    KxlGetFormatInfo(image, own);
    // For these two formats a picture with more than 8 bits is reduced before saving.
    // std::exchange puts the new picture into image and hands the old one to KBLDeleteImage.
    const bool fewColors = settings.format == gifFormat || settings.format == wpgFormat;
    if (fewColors && KBLbpp(image) > 8)
        KBLDeleteImage(std::exchange(image, KblConvertImageToProperDepth(image, settings)));
    if (arguments.size() > 2) settings.quality = std::atof(arguments[2].c_str());
    const int saved = KblSaveImageToFile(out.c_str(), image, &settings, nullptr, nullptr, nullptr);
    KBLDeleteImage(image);
    // The reason is fetched only after a failed saving. It is kept in a variable because refuse
    // gets a pointer into its text.
    const auto refusal = saved ? std::nullopt : KxlTakeRefusal();
    if (!saved) return refuse(out, refusal ? refusal->text.c_str() : "can't be written");
    // A damaged picture is still saved with what could be read, but the command then returns 1, so
    // that scripts notice.
    return own.flags & tagKxlFormatInfo::incomplete ? refuse(file, "damaged: a part of the picture is missing") : 0;
}

int exif(const Arguments& arguments) {
    const CImageExifData* data = KblGetImageExifData(arguments[0].c_str(), nullptr);
    if (!data) return refuse(arguments[0], "no Exif data");
    // An entry without a label is shown by its tag number, and one without a readable value by its
    // size, such as "(12 bytes)".
    for (const auto* list : {&data->GetImageList(), &data->GetExifList()})
        for (const ExifTagEntry& entry : *list) {
            const ImageInfoField field = CImageExifData::FormatTagValue(&entry);
            const std::string size = fmt::format("({} bytes)", entry.data.size());
            fmt::print("{}\t{}\n", field.label.empty() ? std::to_string(entry.tag) : field.label,
                       field.value.empty() ? size : field.value);
        }
    for (const ImageInfoField& field : data->GetGpsTextList())
        fmt::print("{}\t{}\n", field.label, field.value);
    // The caller owns the data. The fields printed above are used up before this point.
    delete data;
    return 0;
}

int setTitle(const Arguments& arguments) {
    auto exif = KblPictureExif::Open(arguments[0]);
    if (!exif) return refuse(arguments[0], "can't be changed");
    exif->SetImageTag(ExifTagEntry::text(270, arguments[1]));
    const auto written = exif->Write();
    // Success is tested first, because only a failed result has an error to read.
    if (written) return 0;
    const std::string& reason = written.error().text; // may tell the new name of the picture
    return refuse(arguments[0], reason.empty() ? "can't be changed" : reason.c_str());
}

int renewThumbnail(const Arguments& arguments) {
    return KblJPGUpdateExifPreview(arguments[0].c_str()) ? 0 : refuse(arguments[0], "can't be changed");
}

// Without an operation code, rotates the picture according to its metadata.
int turn(const Arguments& arguments) {
    const char *file = arguments[0].c_str(), *out = arguments[1].c_str();
    // Any fourth argument switches this on; its text isn't looked at.
    const bool exact = arguments.size() > 3;
    const int done = arguments.size() > 2 ? KblTransformBitmap(file, out, std::atoi(arguments[2].c_str()), exact)
                                          : KblTransformByFlag(file, out);
    return done ? 0 : refuse(file, "can't be turned");
}

struct Command {
    const char *name, *arguments;
    // The number of arguments that the function reads without checking. It has to cover each index
    // used that way, since main compares nothing else. With 0 for "effect", a bare "kxl effect"
    // gets through and prints its list.
    size_t least;
    int (*run)(const Arguments& arguments);
};
constexpr Command commands[] = {
    {"describe", "FILE", 1, describe},
    {"decode", "FILE OUT.ppm", 2, decode},
    {"preview", "WIDTHxHEIGHT OUTFOLDER FILE...", 3, preview},
    {"convert", "FILE OUT [QUALITY]", 2, convert},
    {"exif", "FILE", 1, exif},
    {"title", "FILE.jpg TEXT", 2, setTitle},
    {"thumbnail", "FILE.jpg", 1, renewThumbnail},
    {"turn", "FILE OUT [CODE [exact]]", 2, turn},
    {"resize", "WIDTHxHEIGHT FILE OUT [TYPE]", 3, runResize},
    {"caption", "TEXT FILE OUT [HEIGHT]", 3, runCaption},
    {"border", "WIDTH FILE OUT", 3, runBorder},
    {"rename", "PATTERN FILE...", 2, runRename},
    {"effect", "[NAME FILE OUT [NUMBER...]]", 0, runEffect},
};
} // namespace

int main(int count, char** words) {
    KblExifSetKeepMakerNote(1); // like the programs of the suite
    // The program's and the command's names are left out: "kxl exif a.jpg" has a count of 3 and
    // leaves just "a.jpg". std::min keeps the start within the array when there is no command.
    const Arguments arguments(words + std::min(count, 2), words + count);
    // A known command with too few arguments is passed over like an unknown one, so both end with
    // the help and exit code 2.
    for (const Command& command : commands)
        if (count > 1 && std::string(words[1]) == command.name && arguments.size() >= command.least)
            return command.run(arguments);
    for (const Command& command : commands)
        fmt::print(stderr, "kxl {} {}\n", command.name, command.arguments);
    return 2;
}
