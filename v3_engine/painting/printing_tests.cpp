// Pages of old drawings are printed to PDF files, which another program paints.
#include <gtest/gtest.h>

#include <algorithm>
#include <csignal>
#include <fstream>
#include <sstream>

#include <sys/resource.h>
#include <unistd.h>

#include "platform/base/process.h"
#include "platform/base/test_folder.h"
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/painting/print_settings.h"

namespace {
// 127 / 25.4 millimetres per inch is exactly 5, so expected places can be computed without
// rounding the scale.
constexpr int dotsPerInch = 127; // 5 pixels per millimetre
constexpr int pixelsPerMillimetre = 5;

struct Paper {
    int width = 0, height = 0;
    std::vector<uint8_t> bytes; // red, green, blue
    // Rows follow each other without padding, three bytes per pixel; the caller must keep x and y
    // within the page.
    const uint8_t* at(int x, int y) const { return &bytes[size_t(3 * (y * width + x))]; }
    RECT ink() const { return ink({0, 0, width, height}); }
    // A pixel counts as ink if its darkest channel is below 160, so a bright but saturated colour
    // counts too. Right and bottom are exclusive: ink in columns 10 to 19 gives 10 and 20.
    RECT ink(const RECT& within) const {
        CV3Bounds box;
        for (int y = within.top; y < within.bottom; ++y)
            for (int x = within.left; x < within.right; ++x)
                if (std::min({at(x, y)[0], at(x, y)[1], at(x, y)[2]}) < 160) box.AddPoint({x, y});
        return {box.left, box.top, box.right + 1, box.bottom + 1};
    }
};

// Each test gets a fixture of its own, with a freshly loaded drawing and a folder; so tests may
// change the document without affecting others.
class OldPrinting : public Conversion {
protected:
    void SetUp() override {
        // The skip returns from SetUp() at once, before the base class prepares anything.
        if (access("/usr/bin/pdftoppm", X_OK) != 0) GTEST_SKIP() << "no viewer for comparison";
        Conversion::SetUp();
    }
    // The paper is given in tenths of a millimetre: 210 becomes 2100. The caller must delete the
    // device.
    HDC printer(const std::string& to, SIZE millimetres = {210, 297}) const {
        return CreatePrinterDC({.paperWidth = millimetres.cx * 10,
                                .paperHeight = millimetres.cy * 10,
                                .resolution = dotsPerInch,
                                .outputFile = to});
    }
    std::vector<Paper> print(const V3PrintJob& job, SIZE millimetres = {210, 297}) const {
        const HDC dc = printer(pdf, millimetres);
        // A failure is only recorded here, since the ASSERT macros can't be used in a function
        // that returns a value.
        EXPECT_EQ(printPages(*document->GetData(), dc, job), S_OK);
        DeleteDC(dc);
        return sheets();
    }
    // Has the PDF file painted at the resolution of the tests and splits the output into pages.
    // Without a file name for its output the program writes all pages to its standard output, one
    // PPM image after the other. Smoothing is off, so that edges stay sharp for the comparisons.
    // If the program doesn't start, there are no pages.
    std::vector<Paper> sheets() const {
        std::string all;
        auto process =
            Process::start("/usr/bin/pdftoppm",
                           {"-r", std::to_string(dotsPerInch), "-aa", "no", "-aaVector", "no", pdf}, {.talks = true});
        if (process)
            (void)process->talk({.input = [] { return std::span<const uint8_t>(); },
                                 .output =
                                     [&](std::span<const uint8_t> bytes) {
                                         all.append(bytes.begin(), bytes.end());
                                         return true;
                                     }});
        std::vector<Paper> pages;
        std::istringstream in(all);
        std::string kind;
        int most = 0;
        // Each image starts with its kind, width, height and highest value; the loop ends when no
        // further header can be read.
        for (Paper page; in >> kind >> page.width >> page.height >> most; pages.push_back(page)) {
            // Exactly one white space separates the header from the pixels. Skipping more could
            // swallow pixel bytes that look like spaces.
            in.get();
            page.bytes.resize(size_t(3 * page.width * page.height));
            in.read(reinterpret_cast<char*>(page.bytes.data()), std::streamsize(page.bytes.size()));
        }
        return pages;
    }

    const Holder<CV3Document> document = loadOldDrawing("rectangle");
    const TestFolder folder;
    // Initialized from `folder`, which therefore must be declared before it.
    const std::string pdf = folder.path + "/a.pdf";
};

void expectNear(const RECT& box, const RECT& wanted, const char* what) {
    constexpr int air = 3; // the bounds are larger than the line by half a millimetre
    for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
        EXPECT_NEAR(box.*side, wanted.*side, air) << what;
}

// Compares where the ink lies with the bounds of the objects, for several scales and placements on
// the sheet.
TEST_F(OldPrinting, sizesAndPlaces) {
    const CV3DocData& drawing = *document->GetData();
    const CV3Bounds objects = drawing.GetContentBounds(*drawing.pages.GetAt(1));
    const RECT& page = drawing.GetMeasure().page;
    // A thousand document units are a millimetre: 20000 units from the page's corner are 100
    // pixels at 100 percent and 33 at 33 percent.
    const auto scaled = [&](double percent, POINT from) -> RECT {
        const double zoom = percent / 100 * pixelsPerMillimetre / 1000;
        return {int((objects.left - from.x) * zoom), int((objects.top - from.y) * zoom),
                int((objects.right - from.x) * zoom), int((objects.bottom - from.y) * zoom)};
    };
    V3PrintJob job;
    expectNear(print(job)[0].ink(), scaled(100, {page.left, page.top}), "own size");
    // The fraction must be dropped, not rounded: the wanted box is computed with 33.
    job.request.scale = 33.7;
    const RECT third = scaled(33, {page.left, page.top});
    expectNear(print(job)[0].ink(), third, "whole percent");

    job.request.centered = true;
    const Paper middle = print(job)[0];
    const int left = (middle.width - third.width()) / 2, top = (middle.height - third.height()) / 2;
    expectNear(middle.ink(), {left, top, left + third.width(), top + third.height()}, "in the middle");

    // Replaces the whole request, so that the scale and the centring from above no longer apply.
    job.request = {.fitToSheet = true};
    const Paper fitted = print(job)[0];
    const RECT ink = fitted.ink();
    // The proportions stay, so only one side has to fill the sheet; equal margins on opposite
    // sides show that the ink is in the middle.
    EXPECT_GT(std::max(double(ink.width()) / fitted.width, double(ink.height()) / fitted.height), 0.9);
    EXPECT_NEAR(ink.left, fitted.width - ink.right, 3);
    EXPECT_NEAR(ink.top, fitted.height - ink.bottom, 3);

    document->GetData()->selection.Clear();
    job.request.onlySelected = true;
    const HDC dc = printer(folder.path + "/none.pdf");
    EXPECT_EQ(countSheets(drawing, dc, job), 0);
    EXPECT_EQ(printPages(drawing, dc, job), S_OK) << "a page without anything is left out";
    DeleteDC(dc);
}

// Prints the page once on a large sheet and once as a poster, then looks up each pixel of the
// first in the sheet of the second that should have it.
TEST_F(OldPrinting, postersLaidTogetherAreThePage) {
    const Paper whole = print({})[0];
    constexpr SIZE small = {90, 148};
    V3PrintJob job;
    job.request.spread = true;
    // This device only measures; print() creates another one for the poster.
    const HDC dc = printer(pdf, small);
    const SheetGrid grid = posterSheets(*document->GetData(), dc);
    EXPECT_EQ(countSheets(*document->GetData(), dc, job), grid.columns * grid.rows);
    DeleteDC(dc);
    const std::vector<Paper> parts = print(job, small);
    // Must stop the test if it fails, since the loop below indexes the sheets by the grid.
    ASSERT_EQ(parts.size(), size_t(grid.columns * grid.rows));
    constexpr int margin = 5 * pixelsPerMillimetre;
    // A sheet of about 450 x 740 pixels loses 25 at each side, which leaves about 400 x 690 for
    // its part of the page.
    const SIZE shown = {parts[0].width - 2 * margin, parts[0].height - 2 * margin};
    const RECT& page = document->GetData()->GetMeasure().page;
    const int width = std::min(whole.width, page.width() * pixelsPerMillimetre / 1000);
    const int height = std::min(whole.height, page.height() * pixelsPerMillimetre / 1000);
    int different = 0;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // Sheets come row by row. With 400 x 690 pixels shown, the pixel at 450, 100 is in row
            // 0 and column 1, at 75, 125 of that sheet with its margins.
            const Paper& part = parts[size_t(y / shown.cy * grid.columns + x / shown.cx)];
            different += std::abs(whole.at(x, y)[1] - part.at(x % shown.cx + margin, y % shown.cy + margin)[1]) > 64;
        }
    // The allowance is one pixel for each pixel of the page's circumference, far less than a part
    // shifted or exchanged as a whole would need if it had much ink.
    EXPECT_LT(different, 2 * (width + height)) << "but for marks at their edges";

    job.request.sheets = {{2, 1}};
    const std::vector<Paper> strip = print(job, small);
    ASSERT_EQ(strip.size(), 1u);
    // Looks only at the left margin, below the top 50 pixels.
    const RECT beside = strip[0].ink({0, 2 * margin, margin, height});
    EXPECT_GT(beside.height(), margin) << "words, though the strip is too narrow for those above it";
}

TEST_F(OldPrinting, framedPagesHaveTheirPaper) {
    document->GetData()->settings.paper = CV3Color(RGB(250, 250, 100));
    const RECT& page = document->GetData()->GetMeasure().page;
    const Paper framed = print({.hasFrame = true})[0];
    // The page's lower right corner in pixels. The samples are 2 millimetres inside and 4 outside
    // of it, clear of the frame; blue tells the paper, 100, from the bare sheet, 255.
    const int right = page.width() * pixelsPerMillimetre / 1000, bottom = page.height() * pixelsPerMillimetre / 1000;
    EXPECT_EQ(framed.at(right - 10, bottom - 10)[2], 100);
    EXPECT_EQ(framed.at(right + 20, bottom + 20)[2], 255);
}

TEST_F(OldPrinting, eachPlateHasItsInk) {
    const CV3DocData& drawing = *document->GetData();
    // No copies are requested on purpose: the call must print one and report it in the record.
    V3PrintSettings settings{.flags = V3PrintSettings::plates | V3PrintSettings::magenta | V3PrintSettings::black,
                             .copies = 0};
    const HDC dc = printer(pdf);
    ASSERT_EQ(V3PrintDocument(drawing, dc, {}, settings, "a"), S_OK);
    // The device is deleted before sheets() reads the file that it wrote.
    DeleteDC(dc);
    EXPECT_EQ(settings.copies, 1u);
    const std::vector<Paper> plates = sheets();
    ASSERT_EQ(plates.size(), 2u);
    const CV3Object& object = *(*(*drawing.pages.GetAt(1))->layers.GetFirst())->objects.GetFirst()->object;
    const CV3Bounds& box = object.GetBounds();
    const RECT& page = drawing.GetMeasure().page;
    // The middle of the first object, relative to the page's corner, in pixels of the sheet.
    const int x = ((box.left + box.right) / 2 - page.left) * pixelsPerMillimetre / 1000;
    const int y = ((box.top + box.bottom) / 2 - page.top) * pixelsPerMillimetre / 1000;
    const CV3Color color = object.GetFill().color;
    // Magenta comes first because jobOf() adds the plates in a fixed order, not because of the
    // order in the flags above.
    EXPECT_EQ(plates[0].at(x, y)[0], GetRValue(color.GetComponent(CV3Color::Component::magenta)));
    EXPECT_EQ(plates[1].at(x, y)[0], GetRValue(color.GetComponent(CV3Color::Component::black)));
}

TEST_F(OldPrinting, isMeasuredBefore) {
    using Settings = V3PrintSettings;
    constexpr uint32_t passes = Settings::onlyMeasure | Settings::countPasses;
    // Both fields start as 7, so a 7 in the table means that the call must leave the field alone.
    // Counting passes changes only the column; without a counting flag neither changes.
    const struct {
        uint32_t flags;
        int column, row;
    } cases[] = {
        {passes, 1, 7},
        {passes | Settings::plates, 0, 7},
        {passes | Settings::plates | Settings::cyan | Settings::yellow, 2, 7},
        {passes | Settings::poster, 2, 7},
        {passes | Settings::poster | Settings::oneSheet, 0, 7}, // there is no such sheet
        {Settings::onlyMeasure | Settings::countSheets, 2, 1},
        {Settings::onlyMeasure, 7, 7},
    };
    const HDC dc = printer(pdf, {90, 148}); // the paper is narrower than the page
    for (const auto& one : cases) {
        // Three copies are requested, yet the first case expects 1, since measuring ignores them.
        Settings settings{.flags = one.flags, .copies = 3, .column = 7, .row = 7};
        EXPECT_EQ(V3PrintDocument(*document->GetData(), dc, {}, settings, ""), S_OK);
        EXPECT_EQ(std::pair(settings.column, settings.row), std::pair(one.column, one.row)) << std::hex << one.flags;
    }
    DeleteDC(dc);
    EXPECT_NE(access(pdf.c_str(), F_OK), 0) << "nothing is printed";
}

TEST_F(OldPrinting, failuresAreTold) {
    const CV3DocData& drawing = *document->GetData();
    // Every case gets a device of its own, so one failed job can't influence the next.
    const auto result = [&](const std::string& to, const V3PrintJob& job) {
        const HDC dc = printer(to);
        const HRESULT printed = printPages(drawing, dc, job);
        DeleteDC(dc);
        return printed;
    };
    EXPECT_EQ(result(folder.path + "/missing/a.pdf", {}), E_FAIL);
    EXPECT_EQ(result(pdf, {.isPartOfAnother = true}), E_FAIL) << "nobody started that job";
    // A progress function that returns false cancels the job, which is told apart from a failure
    // by its result.
    EXPECT_EQ(result(pdf, {.progress = [](double) { return false; }}), E_ABORT);

    // Writing beyond the size limit raises this signal, which would end the test program; when it
    // is ignored, the write fails with an error instead.
    const auto oldSignal = std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit is lowered, to 64 bytes. The hard limit stays, or the process might not
    // be allowed to raise the soft one again.
    const rlimit tiny = {64, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &tiny);
    const HRESULT full = result(pdf, {});
    // The limit applies to the whole process, so it is restored before anything else is checked.
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, oldSignal);
    EXPECT_EQ(full, E_FAIL);
    EXPECT_NE(access(pdf.c_str(), F_OK), 0) << "half a file is left";
}
} // namespace
