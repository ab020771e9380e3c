/*
 * Translates the words of the command into a print job, then opens a printer whose output goes to
 * the named file. The job is complete before the printer is used, either to print it or, with
 * "count", only to measure it. Both ways end at the same place, where the device context is
 * deleted.
 */
#include "tools/old_drawing/printing.h"

#include <cstdio>
#include <sstream>

#include <fmt/format.h>

#include "platform/base/path.h"
#include "platform/graphics/gdi.h"
#include "tools/old_drawing/options.h"
#include "v3_engine/painting/page_printer.h"

const char printUsage[] =
    "old_drawing FILE print OUT.pdf [options]\n"
    "  pages 1,3         the first and the last one\n"
    "  copies 2\n"
    "  scale 50          in percent\n"
    "  fit, centre       the objects, as large as the paper takes them or in its middle\n"
    "  plates 2,5        2 cyan, 3 magenta, 4 yellow, 5 black: a sheet for each\n"
    "  poster            over several sheets, to be cut at corners or, with \"crosses\", at crosses\n"
    "  sheet 2,1         only this column and row of a poster\n"
    "  frame, marks      the page's border; what printers want around it\n"
    "  paper 210,297     width and height in millimetres\n"
    "  count             tells how many sheets it takes, and prints nothing\n";

namespace {
// "2,5" gives 2 and 5. An empty text gives an empty list, which the callers take as an option that
// wasn't used. A piece without a number counts as 0.
std::vector<int> numbers(const std::string& text) {
    std::vector<int> all;
    std::istringstream in(text);
    for (std::string one; std::getline(in, one, ',');)
        all.push_back(std::atoi(one.c_str()));
    return all;
}
} // namespace

// Needs at least the name of the output file as its first word, even when the sheets are only
// counted.
HRESULT printDrawing(const std::string& file, const CV3DocData& drawing, std::span<const std::string> words) {
    const Options options(words.subspan(1));
    V3PrintJob job;
    PrintRequest& request = job.request;
    request.title = path::fileName(file);
    request.lastPage = int(drawing.GetPageCount());
    // Only the ends of the list count: "1,3" prints pages 1 to 3, and "3" alone prints just that
    // page. Without the option the range runs to the last page set above.
    if (const auto pages = numbers(options.text("pages")); !pages.empty())
        request.firstPage = pages.front(), request.lastPage = pages.back();
    request.copies = options.number("copies", 1);
    if (const std::string scale = options.text("scale"); !scale.empty()) request.scale = std::atof(scale.c_str());
    request.fitToSheet = options.has("fit");
    request.centered = options.has("centre");
    for (const int plate : numbers(options.text("plates")))
        request.plates.push_back(plate);
    request.spread = options.has("poster");
    if (options.has("crosses")) request.cutMarks = PrintRequest::CutMarks::crosses;
    // Taken only if there are exactly two numbers; otherwise the option is ignored, as is the
    // paper size below.
    if (const auto sheet = numbers(options.text("sheet")); sheet.size() == 2) request.sheets = {{sheet[0], sheet[1]}};
    job.hasFrame = options.has("frame");
    if (options.has("marks")) job.marks = allPageMarks;

    // The printer settings count in tenths of a millimetre: paper of 210 by 297 is passed as 2100
    // by 2970.
    constexpr int tenths = 10;
    PrinterSettings settings{.outputFile = words[0]};
    if (const auto paper = numbers(options.text("paper")); paper.size() == 2)
        settings.paperWidth = paper[0] * tenths, settings.paperHeight = paper[1] * tenths;
    const HDC printer = CreatePrinterDC(settings);
    if (!printer) return E_FAIL;
    HRESULT result = S_OK;
    // Counting needs the printer too, because the number of sheets depends on it. The grid is
    // worked out without the job, so it tells what a poster would take even if none was asked for.
    if (options.has("count")) {
        const SheetGrid grid = posterSheets(drawing, printer);
        fmt::print("{} sheets; a poster has {} columns and {} rows\n", countSheets(drawing, printer, job), grid.columns,
                   grid.rows);
    } else
        result = printPages(drawing, printer, job);
    DeleteDC(printer);
    return result;
}
