/*
 * Checks the export from the settings to the finished file, and the row filters on their own. The
 * driver tests write into a temporary folder, either by sending operations through write() or by
 * passing metafiles to exportPages(). ImageMagick's commands then turn the files into plain bytes
 * of red, green and blue, so that an independent reader judges the result; they must be installed.
 * The filter tests use small sources whose colours follow from the position, and the last test
 * checks the calculation of sizes alone.
 */
#include "graphic_filters/export/tiffexport/tiff_driver.h"

#include <gtest/gtest.h>

#include <fmt/format.h>

#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/export/tiffexport/reduced_rows.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/metafiles/metafile.h"

namespace {
// 530 isn't a multiple of 8, so a row with one bit per pixel ends in a partly used byte: 66 full
// bytes and 2 bits.
constexpr int width = 530, height = 130, unitsPerPixel = 10;

COLORREF colorAt(int x, int y) { // Eight colours that all palettes contain.
    // Fields of 20 x 7 pixels run through the colours; the bits of the index switch red, green and
    // blue. At (20, 7) the index is 2, which is green.
    const int index = (x / 20 + y / 7) % 8;
    return RGB(index & 1 ? 255 : 0, index & 2 ? 255 : 0, index & 4 ? 255 : 0);
}

Cells picture() {
    // The corners are the start of the first row, the end of the last row and the end of the first
    // row. Row 0 thus lies at the top and the picture fills the extent set in write(), as
    // isWholePicture() demands.
    Cells cells{{0, height * unitsPerPixel},
                {width * unitsPerPixel, 0},
                {width * unitsPerPixel, height * unitsPerPixel},
                width,
                height};
    cells.data.resize(cellRowBytes(width, 24) * height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int part = 0; part < 3; ++part)
                cells.data[cellRowBytes(width, 24) * size_t(y) + size_t(x * 3 + part)] =
                    uint8_t(colorAt(x, y) >> 8 * part);
    return cells;
}

// Returns the driver's result. The file exists only if that is 0.
int write(const std::string& path, const TiffSettings& settings, const std::vector<std::vector<Operation>>& pages) {
    auto output = OutputFile::create(path);
    TiffDriver driver;
    driver.open({path, *output, profileOf(settings)});
    for (const auto& operations : pages) {
        const Points corners{{0, 0}, {width * unitsPerPixel, height * unitsPerPixel}};
        driver.perform({Element::VdcExtent, corners});
        // One unit is a tenth of a pixel, so 1000 units make an inch and the picture is 5.3 inches
        // wide. With its 530 columns, it comes out pixel for pixel.
        driver.perform({Element::ViewportMode, ViewportUnit{1, 25.4 / 100 / unitsPerPixel}}); // at 100 dpi
        driver.perform({Element::BeginPictureBody});
        for (const Operation& operation : operations)
            driver.perform(operation);
        // A failed page leaves before commit().
        if (const int error = driver.perform({Element::EndPicture})) return error;
    }
    const int error = driver.close();
    return error ? error : output->commit();
}

// A file that can't be read gives an empty vector, which the comparisons of sizes or contents then
// reveal.
std::vector<uint8_t> pixelsOf(const std::string& path) { return readFile(path).valueOr({}); }
} // namespace

TEST(TiffDriver, writesAllFormatsInAllCompressions) {
    const TestFolder folder;
    const auto nameOf = [&](PixelFormat format, RasterCompression compression, ImagePartition partition) {
        return fmt::format("{}/{}-{}-{}", folder.path, int(format), int(compression), int(partition));
    };
    using enum RasterCompression;
    using enum PixelFormat;
    constexpr PixelFormat formats[] = {BiLevel, Gray16, Gray256, Colors8, Colors16, Colors256, TrueColor};
    constexpr RasterCompression compressions[] = {None, PackBits, ModifiedHuffman, Lzw, Group3, Group4};
    constexpr ImagePartition partitions[] = {ImagePartition::Strips, ImagePartition::Tiles};
    const Operation cells{Element::CellArray, picture()};
    // 7 formats, 6 compressions and 2 partitions make 84 files, converted together below because
    // starting the tool for each would be slow.
    for (const PixelFormat format : formats)
        for (const RasterCompression compression : compressions)
            for (const ImagePartition partition : partitions)
                ASSERT_EQ(write(nameOf(format, compression, partition) + ".tif",
                                {.pixels = format, .compression = compression, .partition = partition}, {{cells}}),
                          0);
    ASSERT_EQ(
        std::system(("mogrify -depth 8 -format rgb " + folder.path + "/*.tif 2> " + folder.path + "/log").c_str()), 0);
    // Warnings of the reader fail the test too, even if it still delivers pixels.
    EXPECT_EQ(readTextFile(folder.path + "/log").valueOr(""), "");
    for (const PixelFormat format : formats) {
        // The uncompressed strips serve as the reference. They are checked against the drawn
        // colours first; the other files of the format must then match them byte for byte.
        const auto plain = pixelsOf(nameOf(format, None, ImagePartition::Strips) + ".rgb");
        ASSERT_EQ(plain.size(), size_t(width * height * 3));
        // Two and 16 greys are dithered, so their single pixels can't be predicted. For them, only
        // the comparison between the files remains.
        for (int i = 0; i < width * height && format != BiLevel && format != Gray16; ++i) {
            const COLORREF color = colorAt(i % width, i / width);
            const int red = color & 0xFF, green = color >> 8 & 0xFF, blue = color >> 16 & 0xFF;
            // The same weights and the same truncation as in ReducedRows::row(), or the exact
            // comparison would fail: red gives 76, green 150 and blue 28.
            const int gray = (30 * red + 59 * green + 11 * blue) / 100;
            const auto* found = &plain[size_t(i) * 3];
            ASSERT_EQ(RGB(found[0], found[1], found[2]), format == Gray256 ? RGB(gray, gray, gray) : color)
                << int(format) << ", pixel " << i;
        }
        for (const RasterCompression compression : compressions)
            for (const ImagePartition partition : partitions)
                EXPECT_EQ(pixelsOf(nameOf(format, compression, partition) + ".rgb"), plain)
                    << int(format) << ' ' << int(compression) << ' ' << int(partition);
    }
}

TEST(TiffDriver, paintsPagesOneAfterTheOther) {
    const TestFolder folder;
    const std::string file = folder.path + "/pages.tif";
    // The rectangle covers the left half over the full height. Nothing is drawn on the rest, which
    // must appear as white paper before the inversion.
    const Points left{{0, 0}, {width / 2 * unitsPerPixel, height * unitsPerPixel}};
    const std::vector<Operation> halfRed{{Element::InteriorStyle, Interior::Solid},
                                         {Element::EdgeVisibility, 0},
                                         {Element::FillColor, ColorValue::rgb(RGB(255, 0, 0))},
                                         {Element::Rectangle, left}};
    const TiffSettings settings{.colors = ColorTranslation::Inverse,
                                .pixels = PixelFormat::TrueColor,
                                .resolution = ResolutionMode::Own,
                                .dotsPerInchX = 100,
                                .dotsPerInchY = 100,
                                .compression = RasterCompression::Lzw};
    // The first page is empty. It must still become an image, and nothing of it may show up on the
    // second.
    ASSERT_EQ(write(file, settings, {{}, halfRed}), 0);
    // The pages are joined side by side, so each row of the result is 1060 pixels long, with the
    // second page starting at 530.
    ASSERT_EQ(std::system(("convert " + file + " -depth 8 +append " + folder.path + "/pages.rgb").c_str()), 0);
    const auto pixels = pixelsOf(folder.path + "/pages.rgb");
    ASSERT_EQ(pixels.size(), size_t(2 * width * height * 3));
    const auto at = [&](int x) {
        return RGB(pixels[size_t(x) * 3], pixels[size_t(x) * 3 + 1], pixels[size_t(x) * 3 + 2]);
    };
    // Inverted paper is black and inverted red is cyan. The three places are the right edge of the
    // empty page, the red half and the blank half, all in the first row.
    EXPECT_EQ(at(width - 1), RGB(0, 0, 0));
    EXPECT_EQ(at(width + 10), RGB(0, 255, 255));
    EXPECT_EQ(at(2 * width - 10), RGB(0, 0, 0));
}

TEST(PixelRows, changeTheirSize) {
    struct Numbered : PixelRows { // the colour of each pixel depends on its position
        SIZE shape;
        std::vector<uint8_t> pixels;
        explicit Numbered(SIZE shape)
            : shape(shape)
            , pixels(size_t(shape.cx) * 3) {}
        SIZE size() const override { return shape; }
        const uint8_t* row(int y) override {
            // Row y begins with 10 * y, so the first byte of a scaled row tells which source row
            // it came from. The buffer is reused for each row, as PixelRows allows.
            for (int x = 0; x < shape.cx; ++x)
                std::fill_n(&pixels[size_t(x) * 3], 3, uint8_t(10 * y + x));
            return pixels.data();
        }
    };
    const auto column = [](PixelRows& rows) {
        std::vector<int> values;
        for (int y = 0; y < rows.size().cy; ++y)
            values.push_back(rows.row(y)[0]);
        return values;
    };
    Numbered three({1, 3}), seven({1, 7}), square({4, 4});
    ScaledRows grown(three, {2, 7}), shrunk(seven, {1, 3});
    // Enlarging repeats the last row three times and the others twice; reducing takes the rows 0,
    // 2 and 4.
    EXPECT_EQ(column(grown), (std::vector{0, 0, 10, 10, 20, 20, 20}));
    EXPECT_EQ(column(shrunk), (std::vector{0, 20, 40}));
    AveragedRows averaged(square, {2, 2});
    // The first block holds 0, 1, 10 and 11, with a mean of 5.5; the one below it has 25.5.
    EXPECT_EQ(column(averaged), (std::vector{6, 26})); // means are rounded up
    // Index 3 is the red part of the second pixel, the mean of 2, 3, 12 and 13, which is 7.5.
    EXPECT_EQ(averaged.row(0)[3], 8);
}

// From a distance, a picture with thousands of colours must look the same in all formats.
TEST(ReducedRows, keepTheLightness) {
    struct Colorful : PixelRows {
        std::vector<uint8_t> pixels;
        SIZE size() const override { return {64, 64}; }
        const uint8_t* row(int y) override {
            pixels.clear();
            // The largest values are 252, and blue falls to 3, so nothing overflows. All 4096
            // pixels differ, which is more than any palette can hold.
            for (int x = 0; x < 64; ++x)
                pixels.insert(pixels.end(), {uint8_t(x * 4), uint8_t(y * 4), uint8_t(255 - (x + y) * 2)});
            return pixels.data();
        }
    };
    using enum PixelFormat;
    for (const PixelFormat format : {BiLevel, Gray16, Gray256, Colors8, Colors16, Colors256}) {
        Colorful source;
        ReducedRows reduced(source, format);
        double wanted = 0, found = 0;
        for (int y = 0; y < 64; ++y) {
            // Reading the row also fills source.pixels with the same row, so the indices and the
            // original colours below belong together.
            const uint8_t* indices = reduced.row(y);
            for (int x = 0; x < 64; ++x) {
                const uint8_t* color = &source.pixels[size_t(x) * 3];
                const COLORREF taken = reduced.colors()[indices[x]];
                wanted += 0.3 * color[0] + 0.59 * color[1] + 0.11 * color[2];
                found += 0.3 * (taken & 0xFF) + 0.59 * (taken >> 8 & 0xFF) + 0.11 * (taken >> 16 & 0xFF);
                // Without dithering, each pixel must come close to its original by itself. The
                // dithered formats are right only on average, so they are judged by the sum.
                if (format != Colors256) continue;
                for (int part = 0; part < 3; ++part)
                    ASSERT_NEAR(int(taken >> 8 * part & 0xFF), color[part], 40) << x << ", " << y;
            }
        }
        // The mean lightness over 64 x 64 pixels may differ by 4 of 255 steps.
        EXPECT_NEAR(found / 64 / 64, wanted / 64 / 64, 4) << int(format);
    }
}

TEST(TiffDriver, drawsPagesOfAnyKind) {
    struct Listener : HostSession {
        int last = 0, end = 101;
        // Remembers the highest percentage and agrees until it reaches `end`. The initial 101 lies
        // beyond 100, so nothing is cancelled at first.
        bool progress(int percent) override { return (last = std::max(last, percent)) < end; }
        bool message(Severity, int, const std::string&) override { return true; }
    };
    const TestFolder folder;
    const std::string file = folder.path + "/page.tif";
    std::vector<GraphicPage> pages;
    for (int i = 0; i < 2; ++i) {
        const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
        // The upper half is blue and the lower half white, with a slanted blue line on the white.
        // At 96 units per inch the page is one inch wide, which makes 96 pixels at the screen's
        // resolution.
        FillSolidRect(dc, {0, 0, 96, 48}, RGB(0, 0, 255));
        FillSolidRect(dc, {0, 48, 96, 96}, RGB(255, 255, 255));
        const CPen slanted = CreatePen(PS_SOLID, 3, RGB(0, 0, 255));
        SelectObject(dc, HPEN(slanted));
        MoveToEx(dc, 30, 60);
        LineTo(dc, 80, 80);
        // Takes the own pen out of the context before it is deleted at the end of the loop.
        SelectObject(dc, GetStockPen(StockPen::Black));
        pages.push_back({CloseEnhMetaFile(dc), {0, 0, 96, 96}, 96, {}});
    }
    Listener session;
    for (const ColorTranslation colors : {ColorTranslation::Normal, ColorTranslation::InverseGraysOnly}) {
        TiffDriver driver;
        const Profile profile = profileOf(
            TiffSettings{.colors = colors, .pixels = PixelFormat::TrueColor, .resolution = ResolutionMode::Screen});
        ASSERT_EQ(exportPages({.fileName = file, .session = &session}, pages, driver, profile), 0);
        ASSERT_EQ(std::system(("convert " + file + " -depth 8 -append " + folder.path + "/page.rgb").c_str()), 0);
        const auto pixels = pixelsOf(folder.path + "/page.rgb");
        ASSERT_EQ(pixels.size(), 2 * 96 * 96 * 3u);
        const auto at = [&](int y) {
            return std::vector(&pixels[size_t(y * 96 * 3)], &pixels[size_t(y * 96 * 3)] + 3);
        };
        // Inverting only greys turns white paper black but leaves blue as it is.
        const uint8_t paper = colors == ColorTranslation::Normal ? 255 : 0;
        // The pages are stacked here, so the rows from 96 on belong to the second page: row 20
        // lies in the blue half and row 70 on the paper.
        EXPECT_EQ(at(96 + 20), (std::vector<uint8_t>{0, 0, 255}));
        EXPECT_EQ(at(96 + 70), std::vector<uint8_t>(3, paper));
        int mostRed = 0;
        // Looks at the lower half of the first page. Pure blue and black have no red, so with
        // black paper any red would come from line edges that were mixed with white before the
        // inversion.
        for (size_t i = 48 * 96 * 3; i < 96 * 96 * 3; i += 3)
            mostRed = std::max<int>(mostRed, pixels[i]);
        EXPECT_EQ(mostRed, paper) << "beside the line";
    }
    // The second of two pages starts at 50 percent.
    EXPECT_GE(session.last, 50);
    const auto before = readFile(file);
    // Clears the highest percentage of the runs before, which would otherwise cancel at once.
    session = {};
    session.end = 50; // cancels within the second page
    TiffDriver driver;
    EXPECT_EQ(exportPages({.fileName = file, .session = &session}, pages, driver, profileOf(TiffSettings())),
              cancelledByUser);
    // A cancelled export must leave the existing file as it was.
    EXPECT_EQ(*readFile(file), *before);
}

TEST(TiffDriver, drawsHatchesAsWideAsOnScreens) {
    const TestFolder folder;
    const std::string file = folder.path + "/hatch.tif";
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
    // Hatch lines are 8 pixels apart on a screen with 96 dpi, so the square of one inch should
    // show 12. If the pattern weren't enlarged at 288 dpi, there would be 36.
    FillRect(dc, {0, 0, 96, 96}, CBrush(CreateHatchBrush(HS_HORIZONTAL, RGB(0, 0, 0))));
    const GraphicPage page{CloseEnhMetaFile(dc), {0, 0, 96, 96}, 96, {}};
    constexpr int fine = 288;
    const TiffSettings settings{.pixels = PixelFormat::TrueColor,
                                .resolution = ResolutionMode::Own,
                                .dotsPerInchX = fine,
                                .dotsPerInchY = fine};
    TiffDriver driver;
    ASSERT_EQ(exportPages({.fileName = file}, {&page, 1}, driver, profileOf(settings)), 0);
    ASSERT_EQ(std::system(("convert " + file + " -depth 8 " + folder.path + "/hatch.rgb").c_str()), 0);
    const auto pixels = pixelsOf(folder.path + "/hatch.rgb");
    ASSERT_EQ(pixels.size(), size_t(fine * fine * 3));
    int lines = 0;
    // Counts the changes from light to dark down the first column, so a line several pixels thick
    // counts once. The resolution is above the limit for smooth edges, which could add further
    // steps.
    for (int y = 1; y < fine; ++y)
        lines += pixels[size_t(y * fine * 3)] < pixels[size_t((y - 1) * fine * 3)];
    EXPECT_EQ(lines, 96 / 8);
}

TEST(TiffDriver, drawingsTakeTheResolutionBesideSource) {
    const TestFolder folder;
    const std::string page = folder.path + "/page.tif", operations = folder.path + "/operations.tif";
    const TiffSettings settings{.pixels = PixelFormat::TrueColor, .dotsPerInchX = 50, .dotsPerInchY = 100};
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
    FillSolidRect(dc, {0, 0, 50, 50}, RGB(0, 0, 255));
    // 2 x 1 inches at 50 x 100 dpi give 100 x 100 pixels, which shows that the two directions are
    // treated separately.
    const GraphicPage inHundredths{CloseEnhMetaFile(dc), {0, 0, 2 * 2540, 2540}, 2540, {}};
    TiffDriver driver;
    ASSERT_EQ(exportPages({.fileName = page}, {&inHundredths, 1}, driver, profileOf(settings)), 0);
    // The line doesn't fill the page, yet the whole extent of 5.3 x 1.3 inches counts: 265 x 130
    // pixels.
    ASSERT_EQ(write(operations, settings, {{{Element::Polyline, Points{{0, 0}, {width, height}}}}}), 0);
    const std::string sizes = folder.path + "/sizes";
    ASSERT_EQ(std::system(("identify -format '%w %h ' " + page + " " + operations + " > " + sizes).c_str()), 0);
    EXPECT_EQ(readTextFile(sizes).valueOr(""), "100 100 265 130 ");
}

TEST(TiffDriver, refusesWhatNoFileCanHold) {
    const TestFolder folder;
    TiffSettings settings{.pixels = PixelFormat::TrueColor, .resolution = ResolutionMode::Own};
    // The page would have 106,000 x 26,000 pixels, about 8 GB in true colour, while the 32-bit
    // offsets of a TIFF file end at 4 GB.
    settings.dotsPerInchX = settings.dotsPerInchY = 20'000;
    EXPECT_EQ(write(folder.path + "/a.tif", settings, {{}}), pictureTooLarge);
    // Without pages, the error comes from close() and not from a page.
    EXPECT_EQ(write(folder.path + "/a.tif", settings, {}), badPage);
    EXPECT_FALSE(readFile(folder.path + "/a.tif"));
}

TEST(OutputSize, followsTheSettings) {
    // The known source is 8 x 4 inches at 600 dpi. The other one has no resolution, so its numbers
    // give only the proportions.
    const SourceSize known{8, 4, 600, 600}, unknown{800, 400};
    using enum ResolutionMode;
    struct Case {
        const char* name;
        SourceSize source;
        TiffSettings settings;
        int width, height, dotsPerInch;
    };
    // A box keeps the proportions: 8 x 4 inches fitted into 2 x 2 become 2 x 1, or 1200 x 600
    // pixels. The unknown source is fitted in the same way, from 800 x 400 to 640 x 320.
    for (const Case& each : {
             Case{"as it is", known, {}, 4800, 2400, 600},
             Case{"another resolution",
                  known,
                  {.resolution = Own, .dotsPerInchX = 72, .dotsPerInchY = 72},
                  576,
                  288,
                  72},
             Case{"fitted into a box", known, {.size = SizeMode::Own, .width = 2, .height = 2}, 1200, 600, 600},
             Case{"unknown, into the usual box", unknown, {}, 640, 320, 96},
             Case{"of the screen", known, {.resolution = Screen}, 768, 384, 96},
         }) {
        const OutputSize size = outputSize(each.source, each.settings);
        EXPECT_EQ(size.width, each.width) << each.name;
        EXPECT_EQ(size.height, each.height) << each.name;
        EXPECT_EQ(size.dotsPerInchX, each.dotsPerInch) << each.name;
    }
}
