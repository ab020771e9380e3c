// Tests for printing and PDF files. Other programs render the results.
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include <unistd.h>

#include "common/drawing/files.h"
#include "common/drawing/layers.h"
#include "common/drawing/printing.h"
#include "common/drawing/progress.h"
#include "drawing/geometry/conversions.h"
#include "drawing/painting/canvas.h"
#include "drawing/painting/draw_context.h"
#include "drawing/painting/mapper.h"
#include "drawing/render/test_sheet.h"
#include "drawing/render/test_viewers.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "imaging/metadata/exif_files.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/printing.h"
#include "platform/objects/component.h"

namespace {
// Prints small documents to PDF files, has external viewers draw or list them, and compares the
// result with numbers or with other prints. Most tests put shapes on the fixture's sheet, call the
// print helper and look at the returned pages. The helpers write to one path in a temporary
// folder, so each print replaces the last and a test must keep the pages it still needs. Exports
// go through the document's file interface instead, with settings in place of a print request.
// Document units are thousandths of a millimetre, paper sizes tenths, and pictures of pages have
// 96 dots per inch.
constexpr int dotsPerInch = 96;
// An inch has 25,400 document units, so a pixel covers about 264.6 of them. Dividing units by this
// gives pixels.
constexpr double unitsPerPixel = 25400.0 / dotsPerInch;

std::vector<Shown> pagesOf(const std::string& pdf) {
    // The viewer draws at the resolution of the test printer and without smoothing, so that prints
    // can be compared pixel by pixel and edges stay sharp.
    return pagesIn(outputOf("pdftoppm", {"-r", std::to_string(dotsPerInch), "-aa", "no", "-aaVector", "no", pdf}));
}

class Printing : public testing::Test {
protected:
    void SetUp() override {
        // A skip in SetUp also keeps the test's body from running, so machines without the viewer
        // report a skip instead of failures.
        if (access("/usr/bin/pdftoppm", X_OK) != 0) GTEST_SKIP() << "no viewer for comparison";
    }
    HDC printer(int width, int height) const { // the size is in tenths of a millimetre
        return CreatePrinterDC(
            {.paperWidth = width, .paperHeight = height, .resolution = dotsPerInch, .outputFile = pdf});
    }
    // The device context is deleted before the file is read. The check is an EXPECT because an
    // ASSERT can't leave a function that returns a value. The default paper, 210 by 297
    // millimetres, is as large as the page.
    std::vector<Shown> print(const PrintRequest& request, int width = 2100, int height = 2970) const {
        const HDC dc = printer(width, height);
        EXPECT_EQ(sheet.document->PrintPages(dc, request), S_OK);
        DeleteDC(dc);
        return pagesOf(pdf);
    }
    RECT box(int left, int top, int right, int bottom) const { // in millimetres from the page's corner
        // The page need not begin at zero in document coordinates, so its corner is added.
        // Negative millimetres give places beside the page, which some tests want.
        const RECT& page = *sheet.data().GetPageRect();
        return {page.left + left * 1000, page.top + top * 1000, page.left + right * 1000, page.top + bottom * 1000};
    }
    // Writes a single property of a virtual layer. Larger values such as sizes and colours are
    // passed as the address of a variable cast to an integer, so that variable must live during
    // the call. A failed ASSERT leaves this helper but not the test that called it.
    void setProperty(int layer, int id, intptr_t value) const {
        Holder<IVnxVirtualLayers> layers;
        sheet.document->GetVirtualLayers(layers.out());
        ASSERT_EQ(layers->AccessLayerProperties(true, layer, &id, &value, 1), S_OK);
    }

    const TestSheet sheet;
    // Must stand before the path below, which is built from it: members are initialized in the
    // order of their declaration.
    const TestFolder folder;
    const std::string pdf = folder.path + "/a.pdf";
};

TEST_F(Printing, SheetsLaidTogetherAreThePage) {
    sheet.fill();
    const Shown whole = print({})[0];
    constexpr int width = 1050, height = 1480;
    // This context serves just to ask for the grid. The print below makes its own with the same
    // paper, so both must get the same size for the grid to fit.
    const HDC dc = printer(width, height);
    SheetGrid grid;
    ASSERT_EQ(sheet.document->GetSheetGrid(dc, &grid), S_OK);
    DeleteDC(dc);
    const std::vector<Shown> sheets = print({.spread = true}, width, height);
    ASSERT_EQ(sheets.size(), size_t(grid.columns * grid.rows));
    // Two sheets of 105 by 148 millimetres would span 210 by 296 at most, and the margins take
    // some of that. The page of 210 by 297 therefore needs three in each direction.
    EXPECT_EQ(sheets.size(), 9u);

    constexpr int margin = 18; // 5 millimetres
    const int across = int(std::lround(grid.sheet.cx / unitsPerPixel)),
              down = int(std::lround(grid.sheet.cy / unitsPerPixel));
    // Counts pixels whose three channels differ by more than 60 in sum, so slight shifts of colour
    // don't matter.
    int different = 0;
    for (int y = 0; y < whole.height; ++y)
        for (int x = 0; x < whole.width; ++x) {
            // Skips pixels at the edges, where marks may be.
            if (x % across < 2 || y % down < 2 || x > whole.width - 3 || y > whole.height - 3) continue;
            // Sheets come row by row. With three columns, a pixel 5 right of the first seam and 5
            // below the second lies on sheet 2 * 3 + 1 = 7, at 5 pixels inside its margins.
            const Shown& part = sheets[size_t(y / down * grid.columns + x / across)];
            const uint8_t *there = part.at(margin + x % across, margin + y % down), *here = whole.at(x, y);
            different +=
                std::abs(there[0] - here[0]) + std::abs(there[1] - here[1]) + std::abs(there[2] - here[2]) > 60;
        }
    // One pixel in a thousand may differ, about 890 on this page, since edges can be rounded
    // differently when a shape starts on another sheet.
    EXPECT_LT(different, whole.width * whole.height / 1000);

    // Sheets are chosen by column and row, counted from 1. With three columns {3, 1} is the last
    // of the first row, index 2, and {1, 2} begins the second row, index 3.
    const std::vector<Shown> chosen = print({.spread = true, .sheets = {{3, 1}, {1, 2}}}, width, height);
    ASSERT_EQ(chosen.size(), 2u);
    EXPECT_EQ(chosen[0].bytes, sheets[2].bytes);
    EXPECT_EQ(chosen[1].bytes, sheets[3].bytes);
}

TEST_F(Printing, PagesOfThePapersSizeAreNotSpread) {
    sheet.fill();
    const std::vector<Shown> whole = print({}), spread = print({.spread = true});
    // The page fits on one sheet, so the request to spread must change nothing, down to the last
    // byte of the picture.
    ASSERT_EQ(spread.size(), 1u);
    EXPECT_EQ(spread[0].bytes, whole[0].bytes);
}

TEST_F(Printing, PlatesLaidOverEachOtherAreThePage) {
    sheet.fill();
    const Shown whole = print({})[0];
    const auto plates =
        print({.plates = {ColorPlate::cyan, ColorPlate::magenta, ColorPlate::yellow, ColorPlate::black}});
    ASSERT_EQ(plates.size(), 4u);
    int64_t difference = 0;
    for (size_t i = 0; i < whole.bytes.size(); ++i) {
        // Each plate is printed in grey, where darker means more ink. Cyan takes away red, magenta
        // green and yellow blue, so the channel's index also picks the plate, while black darkens
        // all three. A cyan plate of 155 and a black one of 205 give 100 and 50 of ink, thus a red
        // of 105.
        const int ink = 255 - plates[i % 3].bytes[i], black = 255 - plates[3].bytes[i];
        // Inks may add up to more than 255, hence the lower bound of zero.
        difference += std::abs(std::max(255 - ink - black, 0) - whole.bytes[i]);
    }
    // This is the mean error per channel, which must stay below one of 255 steps. Single pixels
    // may be further off.
    EXPECT_LT(double(difference) / double(whole.bytes.size()), 1);
}

// Viewers smooth the edges of each band, through which the paper must not shine.
TEST_F(Printing, GradientsCoverThePaper) {
    // Red and blue change along the gradient but green is the same in both stops. A higher green
    // can therefore come only from white paper showing between the bands.
    constexpr int green = 0x20; // of both colours
    using Fill = tagVNXFILLSTYLEDATA;
    constexpr int32_t kinds[] = {Fill::linear, Fill::radial, Fill::conic, Fill::cross, Fill::square, Fill::wave};
    const std::vector<tagFILLSTOP> stops = {{{0, 0x802000, 0}, 0}, {{0, 0x2020A0, 0}, 1}};
    constexpr int height = 40;
    int top = 10;
    for (const int32_t kind : kinds) {
        sheet.rectangle(box(10, top, 100, top + height), {sheet.gradient({kind, stops, 0, 0.4f, 0.6f})});
        top += height + 5;
    }
    // The printer's resolution is finer here than in the other tests, and the viewer below runs
    // without the options that turn smoothing off, because smoothing is what would reveal the
    // seams.
    const HDC dc = CreatePrinterDC({.paperWidth = 2100, .paperHeight = 2970, .resolution = 600, .outputFile = pdf});
    ASSERT_EQ(sheet.document->PrintPages(dc, {}), S_OK);
    DeleteDC(dc);
    const Shown page = pagesIn(outputOf("pdftoppm", {"-r", std::to_string(dotsPerInch), pdf}))[0];
    const auto pixel = [](int millimetres) { return int(millimetres * 1000 / unitsPerPixel); };
    top = 10;
    for (const int32_t kind : kinds) {
        int lightest = 0;
        // Stays a millimetre inside the rectangle, whose own smoothed edges do mix with the paper.
        // The maximum is kept because a mean would hide a thin light line.
        for (int y = pixel(top + 1); y < pixel(top + height - 1); ++y)
            for (int x = pixel(11); x < pixel(99); ++x)
                lightest = std::max(lightest, int(page.at(x, y)[1]));
        EXPECT_NEAR(lightest, green, 10) << kind;
        top += height + 5;
    }
}

TEST_F(Printing, PagesLieWhereTheRequestSays) {
    sheet.rectangle(box(10, 20, 60, 50), {sheet.solid(0)});
    // Allows less than three pixels, about 0.8 millimetres, on each side for rounding and the
    // width of edges.
    const auto near = [](const RECT& a, const RECT& b) {
        return std::abs(a.left - b.left) < 3 && std::abs(a.top - b.top) < 3 && std::abs(a.right - b.right) < 3 &&
               std::abs(a.bottom - b.bottom) < 3;
    };
    const auto pixels = [](double left, double top, double right, double bottom) {
        const auto of = [](double millimetres) { return int(millimetres * dotsPerInch / 25.4); };
        return RECT{of(left), of(top), of(right), of(bottom)};
    };
    sheet.rectangle(box(100, 200, 110, 210), {sheet.solid(0)}, 0); // on the master page
    // The ink of both rectangles is measured as one box, from the corner of the first to the far
    // corner of the one on the master page. Once the master page is no longer printable, the box
    // shrinks to the first.
    EXPECT_TRUE(near(print({})[0].ink(), pixels(10, 20, 110, 210)));
    setProperty(IVnxVirtualLayers::masterPage, IVnxVirtualLayers::printable, 0);
    EXPECT_TRUE(near(print({})[0].ink(), pixels(10, 20, 60, 50)));
    // The scale applies to the distance from the corner as well as to the size: 10 to 60
    // millimetres become 5 to 30.
    EXPECT_TRUE(near(print({.scale = 50})[0].ink(), pixels(5, 10, 30, 25)));
    // What is centred is the drawn object, not the page: (210 - 50) / 2 = 80 and (297 - 30) / 2 =
    // 133.5.
    EXPECT_TRUE(near(print({.centered = true})[0].ink(), pixels(80, 133.5, 130, 163.5)));
    // The object of 50 by 30 grows until it is as wide as the sheet, 210 / 50 = 4.2 times. It is
    // then 126 high and begins at (297 - 126) / 2 = 85.5.
    EXPECT_TRUE(near(print({.fitToSheet = true})[0].ink(), pixels(0, 85.5, 210, 211.5)));
    // Here the whole page is fitted, not its objects. The paper is half as wide and high, so the
    // empty border around the object is kept at half its size.
    EXPECT_TRUE(near(print({.fitPage = true}, 1050, 1485)[0].ink(), pixels(5, 10, 30, 25)));

    sheet.document->AddPage(1);
    // A last page beyond the end is cut to the two pages there are, and two copies make four
    // sheets.
    EXPECT_EQ(print({.lastPage = 9, .copies = 2}).size(), 4u);
    EXPECT_EQ(print({.lastPage = 9, .fitToSheet = true}).size(), 1u) << "nothing stands on the other page";
    const HDC dc = printer(2100, 2970);
    // A first page beyond the end is an error, unlike a last one. A request that finds nothing
    // selected succeeds without printing, which S_FALSE tells. Both are called directly because
    // the helper expects S_OK.
    EXPECT_EQ(sheet.document->PrintPages(dc, {.firstPage = 3, .lastPage = 9}), E_INVALIDARG);
    EXPECT_EQ(sheet.document->PrintPages(dc, {.onlySelected = true}), S_FALSE);
    DeleteDC(dc);
}

TEST_F(Printing, OnlyAnObjectThatCoversThePageMayReachBeyondThePaper) {
    const auto fitted = [this] { return print({.fitToSheet = true})[0].ink(); };
    // Four bars that lie wholly outside the page and together span 250 by 337 millimetres.
    const RECT edges[] = {box(-20, -20, 230, -10), box(-20, 307, 230, 317), box(-20, -20, -10, 317),
                          box(220, -20, 230, 317)};
    for (const RECT& edge : edges)
        sheet.rectangle(edge, {sheet.solid(0)});
    // The bars are shrunk to the paper by the tighter ratio, 210 / 250 = 0.84 against 297 / 337 =
    // 0.88, which leaves a height of about 283.
    EXPECT_NEAR(fitted().height() * 25.4 / dotsPerInch, 337 * 210 / 250.0, 1);
    // This one covers the page and sticks out at the sides. Now the ink must fill the full height
    // of the paper, so the parts outside no longer make the drawing smaller.
    sheet.rectangle(box(-20, 0, 230, 297), {sheet.solid(0)});
    EXPECT_NEAR(fitted().height() * 25.4 / dotsPerInch, 297, 1);
}

TEST_F(Printing, MarksStandAroundThePage) {
    sheet.rectangle(box(50, 50, 60, 60), {sheet.solid(0)});
    setProperty(IVnxVirtualLayers::pageDisplay, IVnxVirtualLayers::printable, 1);
    // The bits for marks on paper sit in the same value as other display elements, shifted to
    // their own place.
    setProperty(IVnxVirtualLayers::pageDisplay, IVnxVirtualLayers::displayElements, cropMarks << marksOnPaper);
    constexpr int width = 2500, height = 3370; // 2 cm larger than the page on each side
    const auto inkOf = [&] { return print({.scale = 100, .centered = true}, width, height)[0].ink(); };
    const RECT crops = inkOf();
    // The marks reach 9 millimetres beyond the page on each side, which the paper has room for.
    EXPECT_NEAR(crops.width(), (210 + 18) * dotsPerInch / 25.4, 3);
    EXPECT_NEAR(crops.height(), (297 + 18) * dotsPerInch / 25.4, 3);
    const RECT unasked = print({}, width, height)[0].ink();
    EXPECT_NEAR(unasked.left, crops.left, 1) << "marks need room on all sides";
    EXPECT_NEAR(unasked.bottom, crops.bottom, 1);
    // Equal proportions show that the marks were shrunk along with the page instead of being cut
    // off on the smaller paper.
    const RECT fitted = print({.fitPage = true}, 1050, 1485)[0].ink();
    EXPECT_NEAR(double(fitted.width()) / fitted.height(), double(crops.width()) / crops.height(), 0.01);
    setProperty(IVnxVirtualLayers::pageDisplay, IVnxVirtualLayers::displayElements, pageInformation << marksOnPaper);
    // The returned pages aren't needed. The words are searched for in the file that this print
    // leaves behind.
    print({.title = "Mountain week", .centered = true}, width, height);
    EXPECT_NE(outputOf("pdftotext", {pdf, "-"}).find("Mountain week"), std::string::npos);
    EXPECT_NE(outputOf("pdftotext", {pdf, "-"}).find("1/1"), std::string::npos);
}

TEST_F(Printing, TransparentObjectsHaveTheChosenResolutionOnPaper) {
    sheet.rectangle(box(10, 10, 30, 30), {sheet.solid(0x800000), -1, -1, halfTransparency});
    for (const int resolution : {200, 600})
        for (const double scale : {50, 100, 300}) {
            // The resolution is meant for the paper, so it must come out the same at each scale.
            // The printer itself stays at 96 dots per inch.
            print({.scale = scale, .resolution = resolution});
            std::istringstream images(outputOf("pdfimages", {"-list", pdf}));
            std::string line, word;
            // The list starts with a heading and a line of dashes. After three reads the variable
            // holds the third line, the first picture.
            for (int skipped = 0; skipped < 3; ++skipped)
                std::getline(images, line);
            std::istringstream words(line);
            // The thirteenth word is the horizontal resolution on the page, counting the two
            // numbers of the object's ID separately.
            for (int column = 0; column < 13; ++column)
                words >> word;
            EXPECT_NEAR(std::atoi(word.c_str()), resolution, 2) << scale << "\n" << line;
        }

    // Three metres at 300 dots per inch are about 35,400 pixels. The test asks that the export
    // succeeds, not how the picture is divided.
    const SIZE banner = {3'000'000, 10'000}; // has more than the 32,767 pixels that cairo takes
    setProperty(IVnxVirtualLayers::documentGeometry, IVnxVirtualLayers::pageSize, reinterpret_cast<intptr_t>(&banner));
    sheet.rectangle(box(0, 0, 3000, 10), {sheet.solid(0x800000), -1, -1, halfTransparency});
    PdfSettings settings;
    settings.resolution = 300;
    EXPECT_EQ(Holder<IVnxDocumentFile>::query(sheet.document.get())->ExportPdf(pdf.c_str(), settings), S_OK);
}

// Writes a photograph with quarters in red, green, blue and yellow.
std::string photograph(const std::string& path, int width, int height) {
    const OwnedImage image(KBLCreateImage(width, height, 24));
    // Pixels are stored as blue, green, red, so the first entry is red. The order is top left, top
    // right, bottom left, bottom right.
    constexpr uint8_t colors[4][3] = {{0, 0, 255}, {0, 255, 0}, {255, 0, 0}, {0, 255, 255}};
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            std::copy_n(colors[y / (height / 2) * 2 + x / (width / 2)], 3,
                        KBLGetBits(image.get()) + (height - 1 - y) * KBLGetScanBytes(image.get()) + 3 * x);
    EXPECT_TRUE(KBLSaveImage(image.get(), path.c_str(), jpegFormat, 0, 95, nullptr));
    return path;
}

TEST_F(Printing, PhotographsStandUprightAndKeepTheirPixels) {
    const std::string path = folder.path + "/a.jpg";
    for (int orientation = 1; orientation <= 8; ++orientation) {
        SCOPED_TRACE(orientation);
        photograph(path, 160, 80);
        CImageExifData* const exif = KxlCreateExifSection(0, 1);
        // Tag 0x112 is the orientation in Exif. Its values 1 to 8 stand for the four rotations,
        // each with and without mirroring.
        exif->SetImageTag(ExifTagEntry::number(0x112, ExifType::shortNumber, uint32_t(orientation)));
        ASSERT_TRUE(KxlExifJPGUpdateData(path.c_str(), exif, 0, 0));
        delete exif;

        const TestSheet page;
        const RECT& corner = *page.data().GetPageRect();
        // Orientations 5 to 8 swap the sides, so a photograph of 160 by 80 pixels stands upright
        // and needs a tall frame.
        const int width = orientation > 4 ? 40'000 : 80'000, height = orientation > 4 ? 80'000 : 40'000;
        page.picture(path, {corner.left, corner.top, corner.left + width, corner.top + height});
        PdfSettings settings;
        settings.pictureResolution = 0;
        ASSERT_EQ(Holder<IVnxDocumentFile>::query(page.document.get())->ExportPdf(pdf.c_str(), settings), S_OK);
        const auto file = readFile(pdf), packed = readFile(path);
        const std::span pixels = std::span(*packed).last(packed->size() / 2); // behind the camera data
        // The second half of the JPEG file must occur unchanged in the PDF. Turning the picture
        // must therefore be left to the page's description instead of packing the pixels again.
        EXPECT_FALSE(std::ranges::search(*file, pixels).empty()) << "packed anew";

        const Shown onPaper = pagesOf(pdf)[0];
        const Canvas canvas(width / 1000, height / 1000);
        const RECT target = {0, 0, canvas.width, canvas.height};
        // The expected colours come from drawing the same area on a canvas. The test thus shows
        // that paper and screen agree on the orientation.
        ASSERT_EQ(
            page.document->DrawPage(canvas.dc(), target,
                                    {.source = {corner.left, corner.top, corner.left + width, corner.top + height}}),
            S_OK);
        // Looks at the middle of each quarter, far from the seams where JPEG blurs the colours.
        // The picture starts at the page's corner, so no offset is added.
        for (const int x : {1, 3})
            for (const int y : {1, 3}) {
                const COLORREF expected = GetPixel(canvas.dc(), x * canvas.width / 4, y * canvas.height / 4);
                const uint8_t* found =
                    onPaper.at(int(x * width / 4 / unitsPerPixel), int(y * height / 4 / unitsPerPixel));
                EXPECT_NEAR(found[0], GetRValue(expected), 20);
                EXPECT_NEAR(found[1], GetGValue(expected), 20);
                EXPECT_NEAR(found[2], GetBValue(expected), 20);
            }
    }
}

// Whoever takes the pictures out of a PDF file would see people who were cut off.
TEST_F(Printing, FilesHoldOnlyWhatIsSeenOfAPhotograph) {
    // Passed as the picture's fit where the frame has other proportions than the photograph and
    // the surplus is cut off.
    constexpr uint32_t trimmed = 2;
    const std::string path = photograph(folder.path + "/a.jpg", 160, 80);
    const RECT& corner = *sheet.data().GetPageRect();
    const auto at = [&](int left, int top, int width, int height) {
        return RECT{corner.left + left, corner.top + top, corner.left + left + width, corner.top + top + height};
    };
    struct Case {
        const char* what;
        RECT frame;
        uint32_t fit;
        int columns, rows;
    };
    // The photograph has 160 by 80 pixels. A square frame leaves 80 by 80 of them, however small
    // it is, since no resolution limit is set. A frame with half its width and half its height
    // beyond the page leaves 80 by 40.
    for (const Case& one : {Case{"whole", at(10'000, 10'000, 80'000, 40'000), 0, 160, 80},
                            Case{"fills its place", at(10'000, 10'000, 40'000, 40'000), trimmed, 80, 80},
                            Case{"very fine", at(10'000, 10'000, 2'000, 2'000), trimmed, 80, 80},
                            Case{"beyond the edge", at(-40'000, -20'000, 80'000, 40'000), 0, 80, 40}}) {
        SCOPED_TRACE(one.what);
        const TestSheet page;
        page.picture(path, one.frame, one.fit);
        PdfSettings settings;
        settings.pictureResolution = 0;
        ASSERT_EQ(Holder<IVnxDocumentFile>::query(page.document.get())->ExportPdf(pdf.c_str(), settings), S_OK);
        std::istringstream images(outputOf("pdfimages", {"-list", pdf}));
        std::string line, word;
        for (int skipped = 0; skipped < 3; ++skipped)
            std::getline(images, line);
        int columns = 0, rows = 0;
        // The first three words are the page, the number and the type; width and height in pixels
        // follow.
        std::istringstream(line) >> word >> word >> word >> columns >> rows;
        EXPECT_NEAR(columns, one.columns, 2);
        EXPECT_NEAR(rows, one.rows, 2);
    }
}

TEST_F(Printing, PdfFilesAreMadeAsTheSettingsSay) {
    sheet.text(box(10, 10, 150, 40), "Seven days");
    sheet.picture(photograph(folder.path + "/a.jpg", 1600, 1200), box(20, 50, 120, 125));
    sheet.document->AddPage(1);
    sheet.rectangle(box(10, 20, 60, 50), {sheet.solid(0)}, 2);
    PdfSettings settings;
    settings.title = "Mountain wéek";
    settings.author = "Anna";
    settings.subject = "Lake Aur";
    settings.keywords = "mountains, lake";
    settings.creator = "Test";
    // Uses the settings as they are at the time of the call. Changes add up: later exports below
    // keep what earlier steps switched off. Each file must also pass the syntax check of qpdf.
    const auto write = [&] {
        EXPECT_EQ(Holder<IVnxDocumentFile>::query(sheet.document.get())->ExportPdf(pdf.c_str(), settings), S_OK);
        EXPECT_NE(outputOf("qpdf", {"--check", pdf}).find("No syntax"), std::string::npos);
    };
    write();
    const std::string about = outputOf("pdfinfo", {pdf});
    for (const char* line : {"Title:           Mountain wéek", "Subject:         Lake Aur", "Author:          Anna",
                             "Keywords:        mountains, lake", "Creator:         Test", "Pages:           2"})
        EXPECT_NE(about.find(line), std::string::npos) << line;
    EXPECT_NE(outputOf("pdftotext", {pdf, "-"}).find("Seven days"), std::string::npos);
    const auto images = [&] { return outputOf("pdfimages", {"-list", pdf}); };
    // The picture is 100 by 75 millimetres, and 100 / 25.4 * 150 is about 591, 75 / 25.4 * 150
    // about 443. The 1600 by 1200 pixels were reduced.
    EXPECT_NE(images().find(" 591   443 "), std::string::npos) << "150 dots per inch\n" << images();

    const auto holds = [&](std::string_view text) {
        const auto file = readFile(pdf);
        return !std::ranges::search(*file, text).empty();
    };
    // Tf is the PDF operator that chooses a font. In a packed page it can't be found as plain
    // text.
    EXPECT_FALSE(holds(" Tf"));
    settings.packPages = false;
    settings.photographs = settings.otherPictures = PdfSettings::Packing::none;
    write();
    EXPECT_TRUE(holds(" Tf")) << "the page can be read";
    // Unpacked, the picture alone takes three bytes for each pixel.
    EXPECT_GT(readFile(pdf)->size(), size_t(3 * 591 * 443));

    settings.textAsCurves = true;
    write();
    EXPECT_EQ(outputOf("pdftotext", {pdf, "-"}).find("Seven"), std::string::npos);

    const tagCOLORDATALITE black = {0, 0, 0};
    setProperty(IVnxVirtualLayers::documentGeometry, IVnxVirtualLayers::paperColor, reinterpret_cast<intptr_t>(&black));
    write();
    // This pixel lies about 185 millimetres across and 265 down, away from the text and the
    // picture, so it shows the paper's colour.
    EXPECT_LT(pagesOf(pdf)[0].at(700, 1000)[0], 20) << "pale texts need their dark page";
    // A failed export to another path must leave the earlier file as it was.
    const auto before = readFile(pdf);
    EXPECT_EQ(Holder<IVnxDocumentFile>::query(sheet.document.get())
                  ->ExportPdf((folder.path + "/missing/a.pdf").c_str(), settings),
              E_FAIL);
    EXPECT_EQ(*readFile(pdf), *before);
}

TEST_F(Printing, PicturesThatFillShapesKeepTheirPixels) {
    const OwnedImage image(KBLLoadImage(nullptr, photograph(folder.path + "/a.jpg", 160, 80).c_str(), nullptr));
    const auto mapper = Holder<XVnxMapper>::take(new XVnxMapper(1, {}, {}, 0, {}, true));
    // The first corner is repeated to close the outline. It is 400 by 200, the size of the tile
    // set below, so the tiled fill shows one copy too.
    const POINT corners[] = {{100, 100}, {500, 100}, {500, 300}, {100, 300}, {100, 100}};
    const OutlineHolder outline(
        FMegaPPLineToMegaPPLine(FOutlineHolder(CreateFMegaPPLineFromPoints(corners, int(std::size(corners)))).get()));
    for (const bool isTiled : {false, true}) {
        tagVNXFILLSTYLEDATA fill;
        fill.kind = tagVNXFILLSTYLEDATA::bitmap;
        fill.tiled = isTiled;
        fill.stops = 400; // size of the tile, of which there is only one
        fill.firstStop = 200;
        const tagFillStylePack pack = {&fill, image.get()};
        const DrawDevice device{.output = DrawDevice::onPrinter};
        const HDC dc = printer(2100, 2970);
        ASSERT_TRUE(StartDoc(dc, "") && StartPage(dc));
        {
            Holder<IVnxDrawContext> context;
            ASSERT_EQ(KmfCreateDrawContext(context.out(), dc, mapper.get(), nullptr, &device), S_OK);
            EXPECT_EQ(context->DrawOutline(outline.get(), &pack, nullptr, nullptr), S_OK);
        }
        ASSERT_TRUE(EndPage(dc) && EndDoc(dc));
        DeleteDC(dc);
        const std::string images = outputOf("pdfimages", {"-list", pdf});
        EXPECT_NE(images.find(" 160    80 "), std::string::npos);
        // The word stands in the list's column for interpolation. It must be there for the
        // stretched picture and missing for the tiled one.
        EXPECT_EQ(images.find(" yes ") == std::string::npos, isTiled) << "coarse patterns aren't smoothed\n" << images;
        const Shown page = pagesOf(pdf)[0];
        // The upper left quarter spans 100 to 300 across and 100 to 200 down. Printer and viewer
        // have the same resolution, so the drawing's coordinates can be used as pixels.
        EXPECT_GT(page.at(200, 150)[0], 200) << "red above";
        EXPECT_LT(page.at(200, 150)[2], 60);
        EXPECT_GT(page.at(200, 250)[2], 200) << "blue below";
    }
}

// Cancels in the middle of the second page or, if it waits for the end, while the file is completed.
class Impatient final : public Component<IVnxProgress> {
public:
    HRESULT SetPos(const float* fraction, const char*) override {
        if (fraction) reached = *fraction;
        // A null fraction marks the stage in which the file is completed. The last known fraction
        // is kept then, for the test to read.
        return (waitsForEnd ? !fraction : reached > 0.6f) ? cancelled : S_OK;
    }
    HRESULT SetPos(const float*, uint32_t) override { return S_OK; }
    HRESULT Show(bool) override { return S_OK; }
    HRESULT SetPhases(uint32_t, const float*, bool) override { return S_OK; }
    HRESULT NextPhase() override { return S_OK; }
    HRESULT SetDelay(int, bool) override { return S_OK; }
    float reached = 0;
    bool waitsForEnd = false;
};

TEST_F(Printing, TellsWhyItIsRefused) {
    std::string refusal;
    const HDC dc = CreatePrinterDC({.outputFile = folder.path + "/missing/a.pdf"});
    // The context can be created for a folder that doesn't exist. The failure shows up in
    // printing, and the reason must name the path.
    EXPECT_EQ(sheet.document->PrintPages(dc, {.refusal = &refusal}), E_FAIL);
    DeleteDC(dc);
    EXPECT_NE(refusal.find("missing"), std::string::npos) << refusal;
}

TEST_F(Printing, LeavesTheOldFileWhenItIsStopped) {
    sheet.document->AddPage(1);
    for (const int page : {1, 2})
        for (int i = 0; i < 10; ++i)
            sheet.rectangle(box(10 * i, 20, 10 * i + 5, 50), {sheet.solid(0)}, page);
    // Nine bytes stand for an older file. The temporary stream is closed at the end of the
    // statement, so they are written before the export starts.
    std::ofstream(pdf) << "as it was";
    const auto progress = Holder<Impatient>::take(new Impatient);
    PdfSettings settings;
    // The settings hold a plain pointer, so the holder above must outlive the exports.
    settings.progress = progress.get();
    const auto file = Holder<IVnxDocumentFile>::query(sheet.document.get());
    EXPECT_EQ(file->ExportPdf(pdf.c_str(), settings), E_ABORT);
    // The second page starts at one half. A value of at most 0.71 shows that the export stopped
    // soon after the cancellation at 0.6.
    EXPECT_NEAR(progress->reached, 0.65, 0.06);
    EXPECT_EQ(readFile(pdf)->size(), 9u);

    // From here on cancelling happens at the very end, when the pages are drawn. The old file must
    // survive this as well.
    progress->waitsForEnd = true;
    settings.deflateLevel = 9;
    EXPECT_EQ(file->ExportPdf(pdf.c_str(), settings), E_ABORT);
    EXPECT_EQ(readFile(pdf)->size(), 9u);

    std::string refusal;
    PrintRequest request;
    request.progress = progress.get();
    request.refusal = &refusal;
    const HDC dc = CreatePrinterDC({.outputFile = pdf});
    EXPECT_EQ(sheet.document->PrintPages(dc, request), E_ABORT);
    DeleteDC(dc);
    // Cancelling is the caller's own wish, so no reason for a refusal is given, unlike for a
    // missing folder.
    EXPECT_EQ(refusal, "");
}
} // namespace
