// Paints a sheet with lines, arrows, gradients and shadows, for checking them by eye. See `usage` below. KVect5 shows a
// .kmf file in a window.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <span>
#include <string>

#include "common/drawing/files.h"
#include "common/drawing/layers.h"
#include "common/drawing/printing.h"
#include "drawing/render/test_sheet.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/printing.h"
#include "platform/objects/png.h"

namespace {
// Builds one test sheet and writes it to a file or prints it. The first argument is the target,
// and its ending chooses one of five functions, which report success as a bool; the remaining
// arguments are options. The sheet is filled, and its marks are shown, before any output starts,
// so all formats get the same contents. The exit code is 0 for success, 1 for a failed output and
// 2 when this text was shown.
const char usage[] =
    "drawing_sheet sheet.png [quality 1 to 6] [width in pixels]\n"
    "drawing_sheet sheet.emf, or .wmf, .eps, .dxf, .plt, .jpg, .kmf\n"
    "drawing_sheet sheet.pdf [a5] [fit] [centred] [spread] [crosses] [plates] [marks] [photographs.jpg]\n"
    "drawing_sheet printer, which is the usual one, with the same options\n"
    "drawing_sheet sheet.pdf export [photographs.jpg]";

// The file is closed even after an incomplete write, because fclose is called before `done` is
// looked at. Its result counts too: buffered bytes may reach the disk only then, so a full disk
// can show up here. If the file can't be opened, the answer is false and nothing else is called.
bool write(const std::string& path, const std::vector<uint8_t>& bytes) {
    std::FILE* file = std::fopen(path.c_str(), "wb");
    const bool done = file && std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
    return file && std::fclose(file) == 0 && done;
}

bool picture(const TestSheet& sheet, const std::string& path, int quality, int width) {
    // The height follows from the proportions of the sheet, rounded down. The product needs 64
    // bits: a width of 10,000 pixels and a sheet 297,000 units high give 2.97 billion, more than
    // an int can hold.
    const RECT source = sheet.area(), target = {0, 0, width, int(int64_t(width) * source.height() / source.width())};
    const Pixels pixels = createPixels({target.right, target.bottom, 32, true});
    // The bitmap is the way to draw into `pixels`, which are read for the PNG after the bitmap is
    // gone.
    const HBITMAP bitmap = bitmapFromPixels(pixels);
    const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
    const DrawRequest request = {.source = source, .device = {.quality = quality}, .background = &white};
    const HRESULT result = sheet.document->DrawPageToBitmaps(bitmap, nullptr, target, request);
    DeleteObject(bitmap);
    return result == S_OK && write(path, writePng(*pixels));
}

bool metafile(const TestSheet& sheet, const std::string& path, bool enhanced) {
    const DrawRequest request = {.source = sheet.area()};
    if (enhanced) {
        HENHMETAFILE made = nullptr;
        sheet.document->GetPageEnhMetafile(&made, request);
        // Without a metafile `write` isn't called, so an existing file of that name is left as it
        // was.
        return made && write(path, GetEnhMetaFileBits(made));
    }
    METAFILEPICT made;
    sheet.document->GetPageMetafile(&made, request);
    return made.hMF && write(path, GetMetaFileBitsEx(made.hMF));
}

// Shows the layers for page borders and document geometry, both in views and on paper.
void showMarks(const TestSheet& sheet) {
    // The two arrays belong together by index, and the 2 in the calls is their common length.
    const int ids[] = {IVnxVirtualLayers::visible, IVnxVirtualLayers::printable};
    intptr_t values[] = {1, 1};
    Holder<IVnxVirtualLayers> layers;
    sheet.document->GetVirtualLayers(layers.out());
    layers->AccessLayerProperties(true, IVnxVirtualLayers::pageDisplay, ids, values, 2);
    layers->AccessLayerProperties(true, IVnxVirtualLayers::documentGeometry, ids, values, 2);
}

// `options` are those of the print dialog, in any order.
bool paper(const TestSheet& sheet, const std::string& path, std::span<char* const> options) {
    // Compares the text of whole arguments, not pointers, as one side is a string_view. Words that
    // nobody asks for, such as the names of photographs, are ignored.
    const auto wants = [&](std::string_view word) { return std::ranges::find(options, word) != options.end(); };
    PrintRequest request{.title = "Test sheet", .fitToSheet = wants("fit"), .centered = wants("centred")};
    request.spread = wants("spread");
    if (wants("crosses")) request.cutMarks = PrintRequest::CutMarks::crosses;
    if (wants("plates"))
        request.plates = {ColorPlate::cyan, ColorPlate::magenta, ColorPlate::yellow, ColorPlate::black};
    constexpr int tenths[][2] = {{2100, 2970}, {1480, 2100}}; // in tenths of a millimetre
    // The bool serves as an index: without "a5" it is 0 and gives 210 x 297 mm, with it 1 and 148
    // x 210 mm.
    const auto& [width, height] = tenths[wants("a5")];
    const HDC printer =
        CreatePrinterDC({.paperWidth = width, .paperHeight = height, .outputFile = path == "printer" ? "" : path});
    const HRESULT result = printer ? sheet.document->PrintPages(printer, request) : E_FAIL;
    DeleteDC(printer);
    return result == S_OK;
}

// Arranges the photographs among the options in rows, each filling its frame.
void placePhotographs(const TestSheet& sheet, std::span<char* const> options) {
    // Frames of 4 to 3, four to a row, 2000 apart and 5000 from the edge of the page. A row ends
    // at 5000 + 4 * 48,000 + 3 * 2000 = 203,000. Nothing limits the number of rows.
    constexpr int columns = 4, width = 48'000, height = 36'000;
    const RECT page = *sheet.data().GetPageRect();
    int count = 0;
    for (const std::string_view option : options)
        if (option.ends_with(".jpg")) {
            // The sixth photograph, with count 5, goes to column 1 of row 1: 55,000 from the left
            // edge of the page and 43,000 from the top.
            const int left = page.left + 5000 + count % columns * (width + 2000);
            const int top = page.top + 5000 + count / columns * (height + 2000);
            sheet.picture(std::string(option), {left, top, left + width, top + height}, BitmapBody::trimmed);
            ++count;
        }
    // Without photographs the sheet gets its usual contents instead.
    if (count == 0) sheet.fill();
}

bool exportPdf(const TestSheet& sheet, const std::string& path) {
    PdfSettings settings;
    settings.title = "Test sheet";
    settings.author = "Anna";
    settings.subject = "What a page can hold";
    settings.keywords = "lines, gradients";
    settings.creator = "drawing_sheet";
    return Holder<IVnxDocumentFile>::query(sheet.document.get())->ExportPdf(path.c_str(), settings) == S_OK;
}

// Takes all endings that main doesn't know, too; whether such a file can be made is left to
// ExportFile, and a refusal ends as "failed".
bool exported(const TestSheet& sheet, const std::string& path) {
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    if (path.ends_with(".kmf")) return file->SaveFile(path.c_str(), true) == S_OK;
    return file->ExportFile(path.c_str(), 1, false, false) == S_OK;
}
} // namespace

int main(int count, char** arguments) {
    if (count < 2 || arguments[1][0] == '-') return std::puts(usage), 2;
    // The last four characters with the dot, in lower case only. A path has to be longer than
    // that, so a file named just ".png" has no ending.
    const std::string path = arguments[1], ending = path.size() > 4 ? path.substr(path.size() - 4) : "";
    const TestSheet sheet;
    const std::span<char* const> options(arguments + 2, size_t(count - 2));
    placePhotographs(sheet, options);
    if (std::ranges::find(options, std::string_view("marks")) != options.end()) showMarks(sheet);
    // Read for all targets but used by `picture` alone. For a PDF these places may hold words such
    // as "fit", which atoi turns into a 0 that nobody looks at.
    const int quality = count > 2 ? std::atoi(arguments[2]) : 6, width = count > 3 ? std::atoi(arguments[3]) : 1000;
    const bool wantsExport = std::ranges::find(options, std::string_view("export")) != options.end();
    const bool done = ending == ".emf" || ending == ".wmf" ? metafile(sheet, path, ending == ".emf")
                      : path == "printer" || ending == ".pdf"
                          ? !wantsExport ? paper(sheet, path, options) : exportPdf(sheet, path)
                      : ending == ".png" ? picture(sheet, path, quality, width)
                                         : exported(sheet, path);
    if (!done) std::puts("failed");
    return done ? 0 : 1;
}
