/*
 * Prints small documents to PDF files in temporary folders and examines the results, partly by
 * searching the bytes and partly with command line tools such as pdftoppm, pdftotext, pdfimages
 * and exiftool. The helper print() runs the whole sequence from CreatePrinterDC() to DeleteDC()
 * with one callback per page, and smallPage() supplies settings for a page of 200 x 150 pixels.
 * Comparisons by sight are skipped where pdftoppm can't be started. The last test calls the
 * plug-in directly, without a printer context.
 */
#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/base/process.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/font_face.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/print_service.h"
#include "platform/graphics/printing.h"
#include "platform/graphics/text.h"

namespace {
constexpr int width = 200, height = 150;

// At 96 dots per inch, 52.9 mm are 199.9 and 39.7 mm are 150.05 pixels, which round to `width` and
// `height`.
PrinterSettings smallPage(const std::string& file) {
    PrinterSettings settings;
    settings.outputFile = file;
    settings.resolution = 96;
    settings.paperWidth = 529; // 200 x 150 pixels
    settings.paperHeight = 397;
    return settings;
}

// Draws the same on a printer and on a bitmap, so that the two can be compared. The coordinates
// fit the page of smallPage().
void drawPage(HDC dc) {
    SetBkMode(dc, TRANSPARENT);
    SelectObject(dc, CreatePen(PS_SOLID, 5, RGB(200, 30, 30)));
    SelectObject(dc, CreateSolidBrush(RGB(250, 220, 90)));
    Rectangle(dc, 10, 10, 90, 60);
    SelectObject(dc, GetStockPen(StockPen::Null));
    Ellipse(dc, 100, 10, 190, 60);
    FillSolidRect(dc, {20, 80, 60, 140}, RGB(0, 90, 200));
    // Operations that combine with the background: over a part of the drawing above, and partly clipped.
    SaveDC(dc);
    IntersectClipRect(dc, 0, 0, 120, 120);
    // The clipping leaves 40 to 120 in both directions. That inverts parts of the rectangle, the
    // ellipse and the blue area as well as bare paper.
    InvertRect(dc, {40, 40, 140, 130});
    RestoreDC(dc, -1);
    const HDC source = CreateCompatibleDC(dc);
    const HBITMAP bitmap = CreateCompatibleBitmap(source, 30, 30);
    SelectObject(source, bitmap);
    FillSolidRect(source, {0, 0, 30, 30}, RGB(0, 160, 0));
    FillSolidRect(source, {0, 0, 15, 30}, RGB(160, 0, 160));
    StretchBlt(dc, 190, 80, -60, 60, source, 0, 0, 30, 30, SRCCOPY); // mirrored
    // Only columns 20 to 29 of the requested 20 to 49 exist in the source, which is a third of the
    // single target column.
    StretchBlt(dc, 195, 10, 1, 20, source, 20, 0, 30, 30, SRCCOPY);  // too narrow for the part that exists
    // On a printer, the page is written only at EndPage(), when this bitmap is gone. The recorded
    // copies therefore have to keep the pixels themselves.
    DeleteDC(source);
    DeleteObject(bitmap);
}

// Stops at the first error and returns it, but deletes the context in any case. After an error
// EndDoc() isn't reached, so nothing is committed.
Result<void> print(const PrinterSettings& settings, const std::vector<std::function<void(HDC)>>& pages,
                   const std::string& title = "Test") {
    const HDC dc = CreatePrinterDC(settings);
    auto done = StartDoc(dc, title);
    for (const auto& page : pages) {
        if (done) done = StartPage(dc);
        if (done) page(dc);
        if (done) done = EndPage(dc);
    }
    if (done) done = EndDoc(dc);
    DeleteDC(dc);
    return done;
}

TEST(Printing, APageLooksAsItDoesOnABitmap) {
    const TestFolder folder;
    const std::string file = folder.path + "/page.pdf", picture = folder.path + "/page";
    ASSERT_TRUE(print(smallPage(file), {drawPage}));
    // The resolution equals that of smallPage(), so one pixel of the viewer is one pixel of the
    // printer context.
    const auto viewer = Process::start("/usr/bin/pdftoppm", {"-r", "96", "-singlefile", file, picture});
    if (!viewer) GTEST_SKIP() << "no viewer for comparison";
    viewer->wait();
    std::ifstream in(picture + ".ppm", std::ios::binary);
    std::string kind;
    int wide = 0, high = 0, most = 0;
    in >> kind >> wide >> high >> most;
    // A single white space separates the header from the binary pixels. Without skipping it, the
    // colours would be shifted by one byte.
    in.get();
    ASSERT_EQ(wide, width);
    ASSERT_EQ(high, height);

    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, width, height);
    SelectObject(dc, bitmap);
    // The bitmap needs the white of the paper, as the inversion and the uncovered places depend on
    // the background.
    FillSolidRect(dc, {0, 0, width, height}, RGB(255, 255, 255));
    drawPage(dc);
    int different = 0;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const COLORREF expected = GetPixel(dc, x, y);
            // The initializers of one declaration run from left to right, so the three bytes
            // arrive in their order in the file.
            const int red = in.get(), green = in.get(), blue = in.get();
            const int distance = std::abs(red - GetRValue(expected)) + std::abs(green - GetGValue(expected)) +
                                 std::abs(blue - GetBValue(expected));
            different += distance > 150; // tolerates the smoothed edges of the viewer
        }
    // Fewer than 150 of the 30,000 pixels may differ, which is half a percent.
    EXPECT_LT(different, 150);
    DeleteDC(dc);
    DeleteObject(bitmap);
}

TEST(Printing, ClearPixelsLeaveNoEdgeAroundOthers) {
    const Pixels pixels = createPixels({40, 40, 32, true});
    // An opaque red square of 20 x 20 pixels in the middle; the border of 10 pixels around it
    // stays clear.
    for (int y = 10; y < 30; ++y)
        for (int x = 10; x < 30; ++x)
            reinterpret_cast<uint32_t*>(pixels->row(y))[x] = 0xFFFF0000;
    const HBITMAP bitmap = bitmapFromPixels(pixels);
    const TestFolder folder;
    const std::string file = folder.path + "/page.pdf", picture = folder.path + "/page";
    PrinterSettings fine = smallPage(file);
    // The viewer shows 100 dots per inch, so about 3 x 3 printed pixels merge into one. This mixes
    // the edge of the square with its surroundings, where black from the clear pixels would show.
    fine.resolution = 300;
    ASSERT_TRUE(print(fine, {[&](HDC dc) {
                          const HDC source = CreateCompatibleDC(dc);
                          SelectObject(source, bitmap);
                          AlphaBlend(dc, 50, 50, 40, 40, source, 0, 0, 40, 40, 255);
                          DeleteDC(source);
                      }}));
    DeleteObject(bitmap);
    const auto viewer = Process::start("/usr/bin/pdftoppm", {"-r", "100", "-singlefile", file, picture});
    if (!viewer) GTEST_SKIP() << "no viewer for comparison";
    viewer->wait();
    std::ifstream in(picture + ".ppm", std::ios::binary);
    std::string kind;
    int wide = 0, high = 0, most = 0;
    in >> kind >> wide >> high >> most;
    in.get();
    int darkest = 255, leastGreen = 255;
    for (int i = 0; i < wide * high; ++i) {
        // This is the red channel. It is 255 both in red and in white, so a lower value comes from
        // another colour mixed in.
        darkest = std::min(darkest, in.get());
        leastGreen = std::min(leastGreen, in.get());
        in.get();
    }
    // White has a green value of 255, so 0 proves that the square was drawn at all.
    EXPECT_EQ(leastGreen, 0);
    EXPECT_GT(darkest, 250) << "between red and white nothing is grey";
}

// Texts copied from PDF files have U+FFFE in place of hyphens, and old names aren't UTF-8.
TEST(Printing, AFileHoldsAllCopies) {
    const TestFolder folder;
    const std::string text = "good\uFFFElooking caf\xE9s \u0159";
    PrinterSettings settings = smallPage(folder.path + "/page.pdf");
    settings.copies = 3;
    settings.pdf = {.author = text, .subject = text, .keywords = text};
    const auto write = [&](HDC dc) {
        TextOut(dc, 10, 10, text);
        // A text that consists of nothing but the special character mustn't spoil the page: the
        // next line still has to appear.
        TextOut(dc, 10, 40, "\uFFFE");
        TextOut(dc, 10, 70, "below");
    };
    ASSERT_TRUE(print(settings, {drawPage, write}, text));
    // Two pages in three copies.
    EXPECT_NE(readTextFile(settings.outputFile).valueOr({}).find("/Count 6"), std::string::npos);
    // grep counts the lines that match, not the matches, and the second grep accepts only exactly
    // this count.
    const auto holds = [&](const std::string& line, const std::string& count, const std::string& command) {
        return std::system(("cd " + folder.path + " && " + command + " | grep -c '" + line + "' | grep -qx " + count)
                               .c_str()) == 0;
    };
    // In the text of a page, a space is expected for U+FFFE and for the stray byte 0xE9. In the
    // properties of the document, both are expected to vanish.
    EXPECT_TRUE(holds("good looking caf s \u0159", "3", "pdftotext page.pdf -"));
    EXPECT_TRUE(holds("below", "3", "pdftotext page.pdf -"));
    EXPECT_TRUE(holds("goodlooking cafs \u0159", "4", "pdfinfo page.pdf")) << "title, subject, keywords and author";
}

TEST(Printing, DashesOfGeometricPensKeepTheirLengths) {
    const TestFolder folder;
    PrinterSettings fine = smallPage(folder.path + "/page.pdf");
    fine.resolution = 300;
    // A dash and a gap take 60 pixels together, so the line of 600 has ten dashes. Flat ends keep
    // the caps from lengthening them.
    const auto drawLine = [](HDC dc) {
        const DWORD dashes[] = {30, 30};
        const HPEN pen = ExtCreatePen(PS_GEOMETRIC | PS_USERSTYLE | PS_ENDCAP_FLAT, 1, 0, dashes);
        SelectObject(dc, pen);
        const POINT line[] = {{0, 100}, {600, 100}};
        Polyline(dc, line);
        // Another pen is selected first because a selected pen shouldn't be deleted.
        SelectObject(dc, GetStockPen(StockPen::Black));
        DeleteObject(pen);
    };
    ASSERT_TRUE(print(fine, {drawLine}));
    const auto viewer = Process::start("/usr/bin/pdftoppm",
                                       {"-r", "300", "-gray", "-singlefile", fine.outputFile, folder.path + "/page"});
    if (!viewer) GTEST_SKIP() << "no viewer for comparison";
    viewer->wait();
    std::ifstream in(folder.path + "/page.pgm", std::ios::binary);
    std::string kind;
    int wide = 0, high = 0, most = 0;
    in >> kind >> wide >> high >> most;
    ASSERT_GT(high, 101);
    std::vector<char> row(size_t(wide), 0);
    // Skips the white space after the header and rows 0 to 99, at one byte per grey pixel. The row
    // read next is the one with the line.
    in.ignore(1 + 100 * wide);
    in.read(row.data(), wide);
    int dashes = 0;
    // Counts the changes from light to dark. The first dash begins at the left edge without such a
    // change, so nine of the ten are expected. Without the conversion to uint8_t, white could be
    // negative where char is signed, and count as dark.
    for (int x = 1; x < std::min(wide, 600); ++x)
        dashes += uint8_t(row[size_t(x)]) < 200 && uint8_t(row[size_t(x) - 1]) >= 200;
    EXPECT_NEAR(dashes, 9, 1);
}

TEST(Printing, TellsWhatWentWrongAndKeepsOldFiles) {
    const TestFolder folder;
    const std::string file = folder.path + "/kept.pdf";
    std::ofstream(file) << "old";
    const HDC dc = CreatePrinterDC(smallPage(file));
    ASSERT_TRUE(dc);
    // Neither a page nor the end is possible before StartDoc(), and the refusals mustn't prevent
    // the proper start below.
    EXPECT_FALSE(StartPage(dc));
    EXPECT_FALSE(EndDoc(dc));
    EXPECT_TRUE(StartDoc(dc, "Test"));
    EXPECT_FALSE(EndPage(dc));
    EXPECT_TRUE(StartPage(dc));
    drawPage(dc);
    // Aborts with a page still open. The old content must survive, since nothing was committed.
    AbortDoc(dc);
    EXPECT_EQ(readTextFile(file).valueOr(""), "old");
    DeleteDC(dc);

    ASSERT_TRUE(print(smallPage(file), {drawPage, drawPage}));
    const std::string written = readTextFile(file).valueOr("");
    EXPECT_TRUE(written.starts_with("%PDF"));
    EXPECT_NE(written.find("/Count 2"), std::string::npos);
    // The folder doesn't exist, so the file can't be opened and StartDoc() already fails.
    EXPECT_FALSE(print(smallPage(folder.path + "/missing/page.pdf"), {drawPage}));

    PrinterSettings banner = smallPage(file);
    // The limit itself is still allowed; a tenth of a millimetre more is refused.
    banner.paperHeight = longestPaper;
    EXPECT_TRUE(print(banner, {drawPage}));
    ++banner.paperHeight;
    EXPECT_EQ(CreatePrinterDC(banner), nullptr);

    const Pixels dot = createPixels({1, 1, 32, true});
    // The three corners are left at the same point, so the picture has no extent. One bad page
    // must keep the whole document from replacing the file.
    const auto lay = [&](HDC dc) { PrintPicture(dc, {.pixels = dot}); }; // cairo refuses pictures without a size
    const std::string before = readTextFile(file).valueOr("");
    EXPECT_FALSE(print(smallPage(file), {lay, drawPage}));
    EXPECT_EQ(readTextFile(file).valueOr(""), before);

    PrinterSettings unknown;
    unknown.printer = "no such printer";
    EXPECT_EQ(CreatePrinterDC(unknown), nullptr);
}

// The photograph has a thumbnail in its JFIF header, several scans, texts, damaged pixels, and a film behind it.
TEST(Printing, PhotographsGiveNothingAwayButTheirPicture) {
    const TestFolder folder;
    const auto run = [&](const std::string& commands) {
        return std::system(("cd " + folder.path + " && " + commands).c_str());
    };
    // convert makes a progressive JPEG file, jpegtran adds restart markers, and exiftool adds the
    // texts, a colour profile and a thumbnail. The profile and the resolution have to survive, the
    // texts must not.
    ASSERT_EQ(run("convert -size 640x480 -density 300 plasma:red-blue -interlace plane plain.jpg && "
                  "jpegtran -copy all -restart 1 -outfile a.jpg plain.jpg && exiftool -q -overwrite_original "
                  "-Artist=Secret -XMP:Title=Secret -Keywords=Secret "
                  "-Comment=Secret '-ICC_Profile<=/usr/share/color/icc/ghostscript/a98.icc' "
                  "'-ThumbnailImage<=plain.jpg' a.jpg"),
              0);
    std::string photograph = *readTextFile(folder.path + "/a.jpg");
    // The bytes after the last restart marker of this kind are overwritten. Searching from the end
    // hits the scans of the photograph and not those of the thumbnail in the header. A 0xFF
    // without a following zero looks like a marker inside the scan data.
    photograph.replace(photograph.rfind("\xFF\xD3") + 2, 4, "\xFF\x41\x70\x70");
    // The file on disk gets the damaged pixels but not the changes below, so it can serve for the
    // comparison at the end.
    ASSERT_TRUE(replaceFile(folder.path + "/a.jpg", photograph));
    // The marker and the length, two bytes each, stand before the letters "JFIF".
    const size_t header = photograph.find("JFIF") - 4;
    // The new length of the segment is 0x22 = 34: the usual 16 bytes and a thumbnail of 2 x 3
    // pixels with 3 bytes each, 18 in total. Its size is at offset 16 from the marker, and the 18
    // letters are its pixels.
    photograph.replace(header + 2, 2, std::string("\0\x22", 2));
    photograph.replace(header + 16, 2, "\2\3SecretSecretSecret");
    photograph += "Secret film";
    // Each call makes its own vector, so the two pages share the photograph only if equal contents
    // are recognized.
    const auto place = [&](HDC dc) {
        const PrintedPicture printed{
            .photograph = std::make_shared<const std::vector<uint8_t>>(photograph.begin(), photograph.end()),
            .size = {640, 480},
            .upperLeft = {10, 10},
            .upperRight = {170, 10},
            .lowerLeft = {10, 130}};
        EXPECT_TRUE(PrintPicture(dc, printed));
    };
    const std::string file = folder.path + "/page.pdf";
    ASSERT_TRUE(print(smallPage(file), {place, place}));
    const std::string page = *readTextFile(file);
    EXPECT_EQ(page.find("Secret"), std::string::npos);
    EXPECT_LT(page.size(), 2 * readTextFile(folder.path + "/plain.jpg")->size()) << "it is in the file once";
    // The extracted picture must decode to the same pixels as the file, damage included, and keep
    // its colour profile and resolution.
    EXPECT_EQ(run("pdfimages -j -f 1 -l 1 page.pdf b && { djpeg a.jpg > a.ppm; djpeg b-000.jpg > b.ppm; "
                  "cmp a.ppm b.ppm; } && exiftool -icc_profile -b a.jpg > a.icc && exiftool -icc_profile -b b-000.jpg "
                  "| cmp - a.icc && exiftool -s3 -XResolution b-000.jpg | grep -qx 300"),
              0);
}

// Fonts that forbid embedding: their letters are written as outlines.
TEST(Printing, KeepsToTheRightsOfFonts) {
    const TestFolder folder;
    const std::string path = folder.path + "/font.ttf";
    const auto font = readFile("/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf");
    if (!font) GTEST_SKIP() << "no font";
    // Numbers in font files are big-endian: the bytes 1 and 2 give 258.
    const auto number = [&](size_t at, int bytes) {
        size_t value = 0;
        for (int i = 0; i < bytes; ++i)
            value = value << 8 | (*font)[at + size_t(i)];
        return value;
    };
    size_t classification = 0;
    // The table directory starts at byte 12 and has entries of 16 bytes, with the tag first and
    // the position of the table at offset 8. The number of tables is at byte 4.
    for (size_t table = 12; table < 12 + 16 * number(4, 2); table += 16)
        if (std::equal(&(*font)[table], &(*font)[table] + 4, "OS/2")) classification = number(table + 8, 4);
    ASSERT_NE(classification, 0u);
    const auto module = loadModule("PrintService");
    ASSERT_TRUE(module);
    PrintService* const service = procAddress<GetPrintService>(*module, "printService")();
    constexpr int restricted = 2, previewAndPrint = 4;
    for (const int rights : {0, restricted, previewAndPrint}) {
        std::vector<uint8_t> changed = *font;
        // The embedding rights are a number of two bytes at offset 8 of the table, and this is its
        // low byte.
        changed[classification + 9] = uint8_t(rights);
        const std::string name = path + std::to_string(rights);
        std::ofstream(name, std::ios::binary)
            .write(reinterpret_cast<const char*>(changed.data()), long(changed.size()));
        const auto expected = rights == restricted        ? FontEmbedding::Forbidden
                              : rights == previewAndPrint ? FontEmbedding::PreviewAndPrint
                                                          : FontEmbedding::Allowed;
        EXPECT_EQ(FontFace::open(name, 0)->embedding(), expected);

        std::string pdf;
        const auto document = service->createDocument({.pixels = {200, 100}}, [&](const uint8_t* bytes, size_t count) {
            pdf.append(reinterpret_cast<const char*>(bytes), count);
            return true;
        });
        document->startPage();
        document->text({.fontFile = name, .letter = {40, 0, 0, -40}, .text = "A", .letters = {{36, {10, 60}, 1}}});
        document->endPage();
        ASSERT_TRUE(document->finish());
        // Checks both directions: a restricted font must not be in the file, and the others must
        // be.
        EXPECT_EQ(pdf.find("/FontFile") == std::string::npos, rights == restricted);
    }
}
} // namespace
