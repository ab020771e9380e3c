// Runs the graphic filters by hand. See `usage` below.
#include <cmath>
#include <cstdio>

#include <fmt/format.h>

#include "common/graphic_filters.h"
#include "graphic_filters/framework/export_run.h"
#include "graphic_filters/framework/picture_recorder.h"
#include "operation_text.h"
#include "platform/base/bytes.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/objects/png.h"

namespace {
const char usage[] = "filters                  lists the formats\n"
                     "filters IN               tells the pages of a file\n"
                     "filters IN OUT.emf       makes metafiles of them: OUT.emf, OUT-2.emf and so on\n"
                     "filters IN OUT.png [dpi] draws them\n"
                     "filters IN OUT           writes them in any other format that there is\n"
                     "filters settings FORMAT  lets one change how files of that format are written\n"
                     "filters IN operations    prints what export filters hear of them\n"
                     "filters IN operations OUT.emf  and what recorders make of that\n";

// Returns the exit code, so that callers can report and leave in one statement.
int fail(const Error& error) {
    fmt::print(stderr, "{} ({})\n", error.text, error.code);
    return 1;
}

void listFormats(GraphicFilters& filters) {
    for (const GraphicFormat& format : filters.formats())
        fmt::print("{:6}{:7}{:8}{}\n", format.extension, format.canRead ? "reads" : "", format.canWrite ? "writes" : "",
                   format.name);
}

Result<void> save(const std::string& path, const std::vector<uint8_t>& bytes) {
    return replaceFile(path, asText(bytes));
}

// Draws the metafile of a page into a bitmap in memory and writes that as PNG. Sizes go from page
// units over inches to pixels: 21000 units at 2540 per inch and 96 dpi give 793.7, rounded to 794.
// At least one pixel remains, even for an empty box.
Result<void> savePicture(const GraphicPage& page, const std::string& path, int dotsPerInch) {
    const auto pixels = [&](int units) {
        return std::max(int(std::lround(double(units) * dotsPerInch / page.unitsPerInch)), 1);
    };
    const Pixels picture = createPixels({pixels(page.box.width()), pixels(page.box.height()), 32});
    if (!picture) return Error{-1, "The picture is too large."};
    // The bitmap must share its memory with picture: the metafile is drawn into the bitmap, but
    // writePng reads picture.
    const CBitmap bitmap = bitmapFromPixels(picture);
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, HBITMAP(bitmap));
    const RECT all{0, 0, picture->width, picture->height};
    // A metafile paints only its own marks, so the paper has to be laid under them first.
    FillSolidRect(dc, all, RGB(255, 255, 255));
    PlayEnhMetaFile(dc, page.picture, all);
    DeleteDC(dc);
    return save(path, writePng(*picture));
}

// The first page keeps the path as it is. For later ones the extension is replaced by a number and
// the extension: index 1 turns OUT.emf into OUT-2.emf.
std::string numbered(const std::string& path, size_t index) {
    if (index == 0) return path;
    return path::withExtension(path, fmt::format("-{}{}", index + 1, path::extension(path)));
}

void tell(const GraphicPage& page) {
    const auto inches = [&](int units) { return double(units) / page.unitsPerInch; };
    fmt::print("{}: {:.2f} x {:.2f} inches\n", page.name, inches(page.box.width()), inches(page.box.height()));
}
// Answers 0 to each operation, inquiries too, and fills nothing in for them.
struct Printer : DeviceDriver {
    int perform(const Operation& operation) override {
        fmt::print("{}\n", textOf(operation));
        return 0;
    }
};

// Lets a recorder stand where a device is expected. Its pages are taken after play has ended.
struct RecordingDevice : DeviceDriver {
    PictureRecorder recorder;
    int perform(const Operation& operation) override { return recorder.perform(operation); }
};

// Has the import module send the pages to the device as single operations. A module without the
// entry point counts as error -1. The empty file that is returned only means success; callers test
// the result and don't look into it.
Result<GraphicFile> play(const GraphicFile& file, DeviceDriver& device) {
    const auto player = loadModule("wmfimport");
    if (!player) return player.error();
    auto* play = procAddress<decltype(ImportFile)>(*player, "ImportFile");
    if (const int error = play ? play(file.pages, device, nullptr) : -1) return Error{error, "The player failed."};
    return GraphicFile{};
}

int tellOperations(const GraphicFile& file) {
    Printer printer;
    const auto played = play(file, printer);
    return played ? 0 : fail(played.error());
}
} // namespace

// The filters know a format by its extension with the dot, so "emf" is asked for as ".emf". To
// cancel is no failure and also gives 0.
int editSettings(GraphicFilters& filters, const std::string& format) {
    const auto isAgreed = filters.editSettings("." + format, nullptr);
    if (!isAgreed) return fail(isAgreed.error());
    fmt::print("{}\n", *isAgreed ? "saved" : "cancelled");
    return 0;
}

int main(int count, char** arguments) {
    if (count > 1 && arguments[1][0] == '-') return fmt::print("{}", usage), 2;
    const auto filters = graphicFilters();
    if (!filters) return fail(filters.error());
    if (count < 2) return listFormats(**filters), 0;
    // Comes before any reading, so with three words "settings" is always the command and not the
    // name of a file.
    if (count == 3 && std::string_view(arguments[1]) == "settings") return editSettings(**filters, arguments[2]);
    auto file = (*filters)->read(arguments[1], {});
    if (!file) return fail(file.error());
    for (const std::string& message : file->messages)
        fmt::print(stderr, "{}\n", message);
    const int whole = file->messages.empty() ? 0 : 1; // the exit code, with which scripts detect an incomplete file
    std::string target = count > 2 ? arguments[2] : "";
    // Replaces the pages by what the recorder made of their operations, then goes on as if the
    // word "operations" had not been there. For `IN operations OUT.png 150` the shift leaves count
    // at 4 and puts 150 into arguments[3], where the resolution is looked for below.
    if (target == "operations") {
        if (count < 4) return tellOperations(*file);
        RecordingDevice device;
        if (const auto played = play(*file, device); !played) return fail(played.error());
        file->pages = device.recorder.takePages();
        target = arguments[3];
        ++arguments;
        --count;
    }
    const bool isDrawn = path::hasExtension(target, ".png") || path::hasExtension(target, ".emf");
    // Other formats get all pages in one call of their filter. PNG and EMF hold one page per file
    // and are written in the loop below, which also describes the pages when there is no target.
    if (!target.empty() && !isDrawn) {
        const auto written = (*filters)->write(target, file->pages, {});
        return written ? whole : fail(written.error());
    }
    const int dotsPerInch = count > 3 ? std::atoi(arguments[3]) : 96;
    for (size_t i = 0; i < file->pages.size(); ++i) {
        const GraphicPage& page = file->pages[i];
        tell(page);
        if (target.empty()) continue;
        const std::string path = numbered(target, i);
        const bool isPicture = path::hasExtension(path, ".png");
        const auto saved =
            isPicture ? savePicture(page, path, dotsPerInch) : save(path, GetEnhMetaFileBits(page.picture));
        // The first failure ends the run; files of earlier pages stay.
        if (!saved) return fail(saved.error());
    }
    return whole;
}
