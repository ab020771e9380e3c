/*
 * Turns the words of the command into one paint pass and an area of the drawing, then sends both
 * to a bitmap or a metafile. The ending of the file name decides: .png is painted into pixels,
 * .emf and other endings are recorded. writePage sets up the pass before it chooses the area,
 * because marks and the frame both widen what has to be seen. Imported pictures leave this path
 * and are drawn by the drawing library, which gets only the page, the quality and a bitmap.
 */
#include "tools/old_drawing/pages.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "common/components/drawing_library.h"
#include "common/drawing/document.h"
#include "platform/base/bytes.h"
#include "platform/base/replace_file.h"
#include "platform/classes/gdi_objects.h"
#include "platform/geometry/plane.h"
#include "platform/objects/png.h"
#include "tools/old_drawing/options.h"
#include "v3_engine/painting/page_painter.h"

const char pageUsage[] = "old_drawing FILE page NUMBER OUT.png, .wmf or .emf [options]\n"
                         "  width 800         in pixels, of a .png\n"
                         "  quality 6         1 outlines, 2 draft, 3 coarse, 4 normal, 6 smooth\n"
                         "  plate 2           2 cyan, 3 magenta, 4 yellow, 5 black\n"
                         "  part 10,10,50,40  left, top, width and height in millimetres\n"
                         "  mask MASK.png     black where something is drawn\n"
                         "  frame             the page's border, and what lies around it\n"
                         "  marks             for the printer, around the page\n"
                         "  imported          as the drawing library shows it; quality and width alone count\n";

namespace {
constexpr int unitsPerMillimetre = 1000;

template <typename Bytes>
bool write(const std::string& path, const Bytes& bytes) {
    return bool(replaceFile(path, asText(bytes)));
}

class PageBitmap {
public:
    explicit PageBitmap(SIZE size)
        : pixels(createPixels({size.cx, size.cy, 32, true}))
        , bitmap(bitmapFromPixels(pixels)) {}
    bool save(const std::string& path) const { return write(path, writePng(*pixels)); }

    // The bitmap is made from the pixels, so this member has to stay in front of it: members are
    // initialised in the order of their declaration. What is painted into the bitmap is then saved
    // from the pixels.
    const Pixels pixels;
    const CBitmap bitmap;
};

// Records the pass in an enhanced metafile for .emf, and for other endings in an old one with a
// header of its own in front.
bool saveMetafile(const V3PagePass& pass, const RECT& source, const std::string& path) {
    if (path.ends_with(".emf")) {
        HENHMETAFILE metafile = nullptr;
        return drawPage(pass, source, &metafile) == S_OK && write(path, TakeEnhMetaFileBits(metafile));
    }
    Owned<HMETAFILE> metafile;
    HMETAFILE made = nullptr;
    SIZE drawn;
    if (drawPage(pass, source, &made, &drawn) != S_OK) return false;
    metafile = made;
    // Other programs read the size of the picture from this header in front of the records.
    const double scale = std::min(1.0, 32000.0 / std::max(drawn.cx, drawn.cy));
    const auto length = [&](double units) { return uint16_t(units * scale + 0.5); };
    uint16_t head[11] = {0xCDD7, 0x9AC6, 0, 0, 0, length(drawn.cx), length(drawn.cy), length(25400)};
    // The last word is a checksum, the exclusive or of the ten words before it, so they must have
    // their final values here.
    for (int i = 0; i < 10; ++i)
        head[10] ^= head[i];
    std::vector<uint8_t> file(sizeof head);
    std::memcpy(file.data(), head, sizeof head);
    const std::vector<uint8_t> records = GetMetaFileBitsEx(metafile);
    file.insert(file.end(), records.begin(), records.end());
    return write(path, file);
}

// Draws the page in the way of a program that imports the file.
bool drawImported(const std::string& file, int page, int quality, const PageBitmap& picture, SIZE size) {
    // Stays false if the library, the file or its document interface can't be had; the picture is
    // then not saved.
    bool isDrawn = false;
    if (DrawingLibrary::open()) {
        const DrawingLibrary::Call library;
        Holder<IUnknown> opened;
        if (library) library->OpenDocument(file.c_str(), opened.out());
        if (const auto document = Holder<IVnxDocument>::query(opened.get())) {
            const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
            DrawRequest request = {.page = page, .device = {.quality = quality}, .background = &white};
            // The area is the page as the document itself reports it, so the part, marks and frame
            // of the command have no effect here.
            document->GetPageRect(&request.source);
            isDrawn = document->DrawPageToBitmaps(picture.bitmap, nullptr, {0, 0, size.cx, size.cy}, request) == S_OK;
        }
    }
    // The document and the library call belonged to the block above and are gone by now. Closing
    // the library earlier would leave them without it.
    DrawingLibrary::close();
    return isDrawn;
}

// The numbers count from the page's upper left corner. "10,10,50,40" gives an area from 10000 to
// 60000 units across and from 10000 to 50000 down, added to the page's left and top. Without four
// numbers the whole page is taken.
RECT partOf(const RECT& page, const std::string& text) {
    int left = 0, top = 0, width = 0, height = 0;
    if (std::sscanf(text.c_str(), "%d,%d,%d,%d", &left, &top, &width, &height) != 4) return page;
    const auto at = [](LONG start, int millimetres) { return start + millimetres * unitsPerMillimetre; };
    return {at(page.left, left), at(page.top, top), at(page.left, left + width), at(page.top, top + height)};
}
} // namespace

// Needs at least two words, the page number and the file name, which main checks before it calls.
bool writePage(const std::string& file, const CV3DocData& drawing, std::span<const std::string> words) {
    const Options options(words.subspan(2));
    const int number = std::atoi(words[0].c_str());
    const std::string& path = words[1];
    // Negative numbers are treated as 0, and so is text that isn't a number. A page that doesn't
    // exist ends the command here.
    const CV3PageNode* page = drawing.pages.GetAt(size_t(std::max(number, 0)));
    if (!page) return false;

    V3PagePass pass{drawing, *page, {.output = DrawDevice::inBitmap}};
    pass.device.quality = options.number("quality", DrawDevice::smooth);
    pass.device.plate = options.number("plate", ColorPlate::all);
    pass.paper = drawing.settings.paper;
    pass.hasFrame = options.has("frame");
    const RECT& sheet = drawing.GetMeasure().page;
    RECT source = partOf(sheet, options.text("part"));
    // Marks come first: they replace a chosen part by the whole sheet with room for the marks
    // around it. The name, page number and date are handed over for the texts among them.
    if (options.has("marks")) {
        pass.marks = {allPageMarks, path, number, int(drawing.GetPageCount()), currentDateText(), pass.device.plate};
        source = withPageMarks(sheet, unitsPerMillimetre, allPageMarks);
    } else if (pass.hasFrame) {
        // Leaves a margin of a twentieth of the page's width, 10500 units for a page of 210000, so
        // that the border and its surroundings are inside the picture.
        const LONG around = sheet.width() / 20;
        source = grown(source, around);
    }
    // The options that follow, width, mask and imported, concern pixels and are therefore not
    // looked at for a metafile.
    if (!path.ends_with(".png")) return saveMetafile(pass, source, path);

    const int width = std::clamp(options.number("width", 800), 1, 20000);
    // The height follows from the shape of the area: 800 pixels for 210000 by 297000 units give
    // 1131 rows. A very flat part still gets one row, since a bitmap can't have none.
    const SIZE size = {width, std::max(int(double(width) * source.height() / source.width()), 1)};
    const PageBitmap picture(size), mask(size);
    if (options.has("imported"))
        return drawImported(file, number, pass.device.quality, picture, size) && picture.save(path);
    const std::string maskPath = options.text("mask");
    // The mask is only painted when a file for it was named. The chain stops at the first failure,
    // so nothing is saved from a page that wasn't drawn completely.
    return drawPage(pass, source, picture.bitmap, maskPath.empty() ? nullptr : HBITMAP(mask.bitmap),
                    {0, 0, size.cx, size.cy}) == S_OK &&
           picture.save(path) && (maskPath.empty() || mask.save(maskPath));
}
