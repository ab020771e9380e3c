/*
 * Tests the driver in two ways: by comparing the text it writes, and by letting Ghostscript draw
 * the document and looking at single pixels. Most cases pass a list of operations to written(),
 * which runs a PsDriver into memory on a page of 100 x 100 points; bodyOf() or drawn() then
 * prepares the result. The tests that draw need the program `gs`, and the one for the preview
 * needs `convert`, both started through a shell.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include <fmt/format.h>

#include "graphic_filters/export/psexport/line_ends.h"
#include "graphic_filters/export/psexport/previewed_driver.h"
#include "graphic_filters/framework/test_pages.h"
#include "platform/base/reader.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
// A page of 1000 x 1000 units. Each has a tenth of a point.
struct Target {
    // The settings are appended to the section as they are, so each one needs its own line end.
    std::string settings = "AI=0\n", name = "a.eps";
    // The same operations are repeated on each page.
    int pages = 1;
    std::string driver = "psexport.1";
    std::string font = "Swiss:Helvetica";
};

// Runs the whole export without a file on disk. A unit of 25.4 / 720 mm is a tenth of a point,
// which is why coordinates in the expected texts are ten times smaller than in the operations.
Written written(const std::vector<Operation>& operations, const Target& target = {}) {
    auto output = *OutputFile::create({});
    PsDriver driver;
    const std::string settings = "[p]\nDriver=" + target.driver + "\nBackground Rect=0\n" + target.settings;
    return writePages(driver, {target.name, output, Profile(IniText(settings), "p")},
                      std::vector(size_t(target.pages), operations), {1, 25.4 / 720}, {target.font});
}

// The page's own lines, joined by bars and without indentation.
std::string bodyOf(const std::string& file) {
    // Both marks have to be in the file, as the positions aren't checked.
    const std::string start = "%%EndSetup\r\n\r\n", end = "%%PageTrailer";
    const size_t first = file.find(start) + start.size();
    std::string lines;
    for (const char letter : file.substr(first, file.find(end, first) - first))
        if (letter == '\n')
            lines += '|';
        else if (letter != '\r' && (letter != ' ' || !(lines.empty() || lines.back() == '|')))
            lines += letter;
    return lines;
}

const ColorValue red = ColorValue::rgb(RGB(255, 0, 0)), blue = ColorValue::rgb(RGB(0, 0, 255));

// The page as drawn by Ghostscript, with three bytes for each point.
std::string drawn(const std::string& file) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.eps", picture = folder.path + "/a.ppm";
    if (!replaceFile(path, file)) return {};
    // At 72 dots per inch a point is a pixel. -dEPSCrop takes the size from the bounding box, so a
    // page of 100 x 100 points gives 100 * 100 * 3 = 30,000 bytes.
    const std::string command = fmt::format(
        "gs -q -dNOPAUSE -dBATCH -dSAFER -dEPSCrop -sDEVICE=ppmraw -r72 -sOutputFile={} {} > /dev/null", picture, path);
    if (std::system(command.c_str()) != 0) return {};
    const auto pixels = readFile(picture);
    if (!pixels || pixels->size() < 30'000) return {};
    // Taking the bytes from the end skips the header of the PPM file, whatever its length.
    return {pixels->end() - 30'000, pixels->end()};
}
// Counts y from the bottom, like PostScript, while the rows in the file start at the top: y = 25
// is row 74. If nothing could be drawn, the result is a colour that no test expects, so the test
// fails instead of reading outside the text.
COLORREF pixelAt(const std::string& picture, int x, int y) {
    constexpr int size = 100;
    const size_t at = (size_t(size - 1 - y) * size + size_t(x)) * 3;
    return picture.empty() ? 0x123456 : RGB(uint8_t(picture[at]), uint8_t(picture[at + 1]), uint8_t(picture[at + 2]));
}
} // namespace

TEST(PsDriver, writesShapes) {
    // What the default line and a red area write the first time. Red has no cyan, full magenta and
    // yellow, and no black.
    const std::string edge = "0.0000 w|0.000 0.000 0.000 1.000 K|0 J|0 j|", fill = "1 XR||0.000 1.000 1.000 0.000 k|";
    // The first point comes again at the end, as the outline is closed.
    const std::string corners = "0.0000 0.0000 m|10.0000 0.0000 L|0.0000 10.0000 L|0.0000 0.0000 L|";
    const Operation reddish{Element::FillColor, red};
    struct Case {
        const char* name;
        std::vector<Operation> operations;
        std::string body;
    };
    // The expected texts also fix the order of the attributes: dashes, width, colour, cap, join,
    // limit. In the first case 10 units are a width of 1 point, hence dashes of 16 and gaps of 8.
    // Dashes of its own aren't scaled by the width: 30 and 15 units are 3 and 1.5 points. The last
    // case expects a rectangle to be followed by its centre, at 20, 10 for 40 x 20 points.
    for (const Case& each : {
             Case{"a line",
                  {{Element::LineWidth, 10.0}, {Element::LineType, 2}, {Element::Polyline, Points{{0, 0}, {100, 0}}}},
                  "u|[16 8 ] 0 d|1.0000 w|0.000 0.000 0.000 1.000 K|0 J|0 j|0.0000 0.0000 m|10.0000 0.0000 L|S|U|"},
             Case{"its own dashes",
                  {{Element::LineTypeDefinition, Dashes{-1, {30, 15}}},
                   {Element::LineType, -1},
                   {Element::DisjointPolyline, Points{{0, 0}, {100, 0}}}},
                  "[3 1.5 ] 0 d|" + edge + "0.0000 0.0000 m|10.0000 0.0000 L|S|"},
             Case{"a limit for corners",
                  {{Element::MiterLimit, 2.5}, {Element::Polyline, Points{{0, 0}, {100, 0}}}},
                  "u|" + edge + "2.5 M|0.0000 0.0000 m|10.0000 0.0000 L|S|U|"},
             Case{"a dot",
                  {{Element::Polyline, Points{{100, 0}, {100, 0}}}},
                  "u|" + edge + "10.0000 0.0000 m|10.0000 0.0000 L|S|U|"},
             Case{"an area", {solid, reddish, polygon(triangle)}, "u|" + fill + corners + "F|U|"},
             Case{"with an edge", {solid, visible, reddish, polygon(triangle)}, "u|" + fill + edge + corners + "B|U|"},
             Case{"a figure of two areas",
                  {solid, reddish, {Element::BeginFigure}, polygon(triangle), polygon(triangle), {Element::EndFigure}},
                  fill + "*u|" + corners + "F|u|" + corners + "F|U|*U|"},
             Case{"a clip, and its end",
                  {solid,
                   reddish,
                   {Element::BeginProtectionRegion, 1},
                   polygon(triangle),
                   {Element::EndProtectionRegion},
                   {Element::RegionIndicator, RegionSwitch{1, 2}},
                   polygon(triangle),
                   {Element::RegionIndicator, RegionSwitch{1, 1}}},
                  "q|1 XR||*u|" + corners + "h W|n|*U|u|0.000 1.000 1.000 0.000 k|" + corners + "F|U|Q|"},
             Case{"a rectangle with its middle",
                  {solid, reddish, {Element::Rectangle, Points{{0, 0}, {400, 200}}}},
                  "u|" + fill +
                      "0.0000 0.0000 m|40.0000 0.0000 L|40.0000 20.0000 L|0.0000 20.0000 L|0.0000 0.0000 L|F|"
                      "20.0000 10.0000 m|F|U|"},
         }) {
        const Written file = written(each.operations);
        EXPECT_EQ(file.result, 0) << each.name;
        EXPECT_EQ(bodyOf(file.text), each.body) << each.name;
    }
}

TEST(PsDriver, documentsSuitTheirFormat) {
    EXPECT_TRUE(written({}).text.starts_with("%!PS-Adobe-3.0 EPSF-3.0\r\n"));
    // The name ends in ".eps", so the second page is an error; with ".ps" below it is allowed.
    EXPECT_EQ(written({}, {.pages = 2}).result, onePageOnly);
    const Written pages = written({}, {.name = "a.ps", .pages = 2});
    EXPECT_EQ(pages.result, 0);
    EXPECT_EQ(countOf(pages.text, "showpage\r\n"), 2u);
    // The box covers the page of 1000 units, not what was drawn on it, as these pages are empty.
    EXPECT_NE(pages.text.find("%%BoundingBox: 0 0 100 100\r\n%%Pages: 2\r\n"), pages.text.npos);
    EXPECT_EQ(written({}, {.driver = "psexport"}).result, noDriver);
}

// Texts from outside must not be able to end a string or comment and run as a program.
TEST(PsDriver, namesAreNoPrograms) {
    // Has both parentheses and a backslash, the characters with a meaning inside a PostScript
    // string.
    const std::string evil = ") showpage (\\";
    const Layer layer{1, evil};
    // The text gets into the file in four ways: as the layer's name, as a text, as a font's name
    // and as the title, which comes from the file's name.
    const Written file = written({{Element::BeginLayer, layer},
                                  {Element::CharacterHeight, 100.0},
                                  {Element::Text, TextPiece{.text = evil}},
                                  {Element::EndLayer}},
                                 {"AI=7\nFont[001]=\"Bad) quit (\\x\", \"Swiss:Helvetica\"\n", evil + "\nquit\n.ai"});
    // In the title the line ends become \012, because a real one would end the comment and let
    // "quit" run as a command.
    EXPECT_NE(file.text.find("%%Title: (\\) showpage \\(\\\\\\012quit\\012.ai)\r\n"), file.text.npos);
    EXPECT_NE(file.text.find("(\\) showpage \\(\\\\) Ln\r\n"), file.text.npos);
    EXPECT_NE(file.text.find("(\\) showpage \\(\\\\\\r) Tx\r\n"), file.text.npos);
    // A name can't be quoted like a string, so the characters that would end it, spaces and
    // parentheses, are left out.
    EXPECT_NE(file.text.find("/_Badquit\\x "), file.text.npos);
    EXPECT_EQ(file.text.find("\nquit"), file.text.npos);
}

TEST(PsDriver, layersTellWhetherTheyAreSeen) {
    // The attributes arrive after the layer has ended. Its line is in the body already, so the
    // digits have to be changed there, at the positions kept in WrittenLayer.
    const std::vector<Operation> operations{{Element::BeginLayer, Layer{7, "one"}},
                                            {Element::EndLayer},
                                            {Element::LayerAttributes, Layer{7, "", false, true}}};
    EXPECT_EQ(bodyOf(written(operations, {"AI=5\n"}).text),
              "%AI5_BeginLayer|0 1 0 1 0 0 0 79 128 255 Lb|(one) Ln|LB|%AI5_EndLayer--|");
    // Layers exist from version 5 on; below it nothing about them may be written.
    EXPECT_EQ(bodyOf(written(operations, {"AI=3\n"}).text), "");
}

TEST(PsDriver, linesHaveHeads) {
    const LineAttributes line{.endArrow = {2, 2, 1.5}};
    // arrowheads() also shortens the line itself, so the points can't be const.
    Points points{{0, 0}, {100, 0}};
    const std::vector<EndShape> heads = arrowheads(points, 5, line);
    // Stops the test here if there is no head, since heads[0] is used below.
    ASSERT_EQ(heads.size(), 1u);
    const RealBox box = boxOf(heads[0].points);
    EXPECT_NEAR(box.lower.x, 85, 1e-9);
    EXPECT_NEAR(box.upper.x, 100, 1e-9);
    EXPECT_NEAR(box.height(), 10, 1e-9);
    // The head is 15 long, from 85 to 100, and the line now ends in its middle: 100 - 15 / 2 =
    // 92.5.
    EXPECT_NEAR(points.back().x, 92.5, 1e-9) << "the line doesn't show beside the tip";
}

TEST(PsDriver, passesItsSourceOn) {
    // Has plain line feeds, so a conversion of line ends would be noticed.
    const std::string source = "%!PS\nshowpage\n";
    // The first triangle has to be discarded and the last one ignored. The comparison with the
    // whole file shows that no header or trailer is added either.
    const Written file = written({polygon(triangle),
                                  {Element::BeginSource, int(SourceKind::PostScript)},
                                  {Element::SourceData, Bytes(source.begin(), source.end())},
                                  {Element::EndSource},
                                  polygon(triangle)});
    EXPECT_EQ(file.result, 0);
    EXPECT_EQ(file.text, source);
}

// Draws the document with an interpreter, for each version with its own procedures.
TEST(PsDriver, interpretersDrawAllVersions) {
    // The picture has 2 x 2 cells of 10 x 10 points, from x = 10 to 30 and from y = 20 to 40.
    const RealPoint first{100, 400}, last{300, 200}, rowEnd{300, 400};
    // A row has two cells of three bytes and two bytes of padding. The first row is red and blue,
    // the second green and yellow.
    const Cells photograph{first, last, rowEnd, 2,
                           2,     24,   false,  {255, 0, 0, 0, 0, 255, 0, 0, 0, 255, 0, 255, 255, 0, 0, 0}};
    // One bit for each cell, with rows of four bytes: 0x40 is 0, 1 and 0x80 is 1, 0. With the
    // colours below, the upper row is white, black. It is moved by 300 units, so it starts at x =
    // 40 points.
    Cells fax{first, last, rowEnd, 2, 2, 1, false, {0x40, 0, 0, 0, 0x80, 0, 0, 0}};
    for (RealPoint* corner : {&fax.first, &fax.last, &fax.rowEnd})
        corner->x += 300;
    const Operation faxColors{Element::ColorTable, Colors{0, {ColorValue::rgb(0xFFFFFF), ColorValue::rgb(0)}}};
    const auto square = [](double x, double y, double size) {
        return polygon({{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}});
    };
    // The shapes lie apart, so that each check looks at one of them. The blue square is far larger
    // than the clip, which lets it through in two places only.
    const std::vector<Operation> shapes{
        solid,
        {Element::FillColor, red},
        {Element::BeginFigure}, // a hole
        square(500, 500, 400),
        square(600, 600, 200),
        {Element::EndFigure},
        {Element::BeginProtectionRegion, 1}, // a clip of two areas
        square(0, 0, 100),
        square(200, 0, 100),
        {Element::EndProtectionRegion},
        {Element::RegionIndicator, RegionSwitch{1, 2}},
        {Element::FillColor, blue},
        square(0, 0, 900),
        {Element::RegionIndicator, RegionSwitch{1, 1}},
        {Element::InteriorStyle, Interior::Hatch}, // the background must be visible between the lines
        {Element::HatchIndex, -21},
        square(0, 500, 400),
    };
    // 0 has the operators of version 3 in plain PostScript, while 6 and 7 use the same procedure
    // sets.
    for (const int version : {0, 3, 5, 6, 7}) {
        std::vector<Operation> operations = shapes;
        // Version 3 can't have pictures and would fail as a whole; the last line of the test
        // checks that.
        if (version != 3)
            operations.insert(operations.end(),
                              {{Element::CellArray, photograph}, faxColors, {Element::CellArray, fax}});
        const Written file = written(operations, {fmt::format("AI={}\n", version)});
        ASSERT_EQ(file.result, 0) << version;
        const std::string picture = drawn(file.text);
        const auto expect = [&](const char* what, int x, int y, COLORREF color) {
            EXPECT_EQ(pixelAt(picture, x, y), color) << what << " in version " << version;
        };
        // The points are in the ring between the two squares and then in the inner one, which must
        // stay empty.
        expect("the figure", 55, 55, RGB(255, 0, 0));
        expect("its hole", 70, 70, RGB(255, 255, 255));
        expect("the clip's first area", 5, 5, RGB(0, 0, 255));
        expect("its second one", 25, 5, RGB(0, 0, 255));
        // Blue here would mean that the clip joined its two areas into one.
        expect("between them", 15, 5, RGB(255, 255, 255));
        expect("beside the hatch", 20, 60, RGB(255, 255, 255));
        if (version == 3) continue;
        expect("the picture's first cell", 15, 35, RGB(255, 0, 0));
        expect("its last one", 25, 25, RGB(255, 255, 0));
        expect("the fax's white", 45, 35, RGB(255, 255, 255));
        expect("its black", 55, 35, RGB(0, 0, 0));
    }
    EXPECT_EQ(written({{Element::CellArray, photograph}}, {"AI=3\n"}).result, noPictures);
}

TEST(PsDriver, textsKeepTheirLettersWhereTheirFontIsMissing) {
    const std::vector<Operation> operations{
        {Element::TextFontIndex, 1}, {Element::CharacterHeight, 727.0}, {Element::Text, TextPiece{.text = " I"}}};
    // Plain PostScript carries the outlines of the letters used, which have to take over when the
    // interpreter lacks the font.
    std::string text = written(operations, {.font = "Roman:DejaVu Serif"}).text;
    const std::string name = "DejaVuSerif", missing = "NoSuchSerif";
    // Pretends that the font is missing by renaming it throughout. The new name has the same
    // length, so nothing in the file moves, and doesn't contain the old one, so the loop ends.
    for (size_t at = 0; (at = text.find(name, at)) != text.npos;)
        text.replace(at, name.size(), missing);
    const std::string picture = drawn(text);
    // The two points have the same x: one is in the serif, the other higher up beside the stem. A
    // substitute without serifs would leave both white.
    EXPECT_EQ(pixelAt(picture, 42, 2), RGB(0, 0, 0)) << "the foot of the letter";
    EXPECT_EQ(pixelAt(picture, 42, 30), RGB(255, 255, 255));
    EXPECT_EQ(written(operations, {.settings = "AI=7\n", .font = "Roman:DejaVu Serif"}).text.find(" supply\r\n"),
              text.npos)
        << "Illustrator can't read them";
}

TEST(PsDriver, gradientsStaySuch) {
    // Two rectangles of different size with the same gradient, from red to blue.
    std::vector<Operation> operations{
        {Element::GradientKind, Setting{.value = 1, .x = 1}}, {Element::GradientAngle, 2700},
        {Element::GradientStops, Stops{0, {1}, {red, blue}}}, {Element::InteriorStyle, Interior::Gradient},
        {Element::Rectangle, Points{{0, 0}, {1000, 500}}},    {Element::Rectangle, Points{{0, 500}, {500, 1000}}}};
    const std::string text = written(operations, {"AI=7\n"}).text;
    EXPECT_EQ(countOf(text, "%AI5_BeginGradient"), 1u) << "equal ones are one";
    // The gradient runs over 100 points, the width of the first rectangle.
    EXPECT_NE(text.find("0 (Gradient0) 0.0000 0.0000 0.0000 100.0000 1 0 0 1 0 0 Bg\r\n"), text.npos);
    const std::string picture = drawn(text);
    // The interpreter may draw the gradient in steps, so the colours are compared with a
    // tolerance. At x = 50 red and blue are both near 127.5.
    constexpr double steps = 5;
    for (const int x : {0, 50, 99}) {
        EXPECT_NEAR(GetRValue(pixelAt(picture, x, 10)), 255 - x * 2.55, steps) << x;
        EXPECT_NEAR(GetBValue(pixelAt(picture, x, 10)), x * 2.55, steps) << x;
    }
}

TEST(PsDriver, largePicturesComeInBands) {
    // One column of 10 points, with rows of 10 points downwards from `top`. The bands for 300 and
    // 200 adjoin without a gap.
    const auto cells = [](int top, int rows) {
        return Cells{{0, double(top)}, {100, top - rows * 100.0}, {100, double(top)}, 1, rows, 24};
    };
    Cells upper = cells(300, 1), lower = cells(200, 2);
    // Each row is one pixel of three bytes and one byte of padding: red, then green and blue.
    upper.data = {255, 0, 0, 0};
    lower.data = {0, 255, 0, 0, 0, 0, 255, 0};
    const Cells whole = cells(300, 3);
    // Announces the whole picture of one column and three rows before its bands arrive.
    const Shape begin{Shape::BeginBands, {whole.first, whole.last, whole.rowEnd}, 3, 1, 0, 0, 1, 3, 24};
    // With and without bands in the file, the drawn picture must be the same.
    for (const char* settings :
         {"AI=0\n", "AI=5\n", "AI=5\nBand Raster Data=1\n", "AI=7\n", "AI=7\nBand Raster Data=1\n"}) {
        const Written file = written({{Element::Primitive, begin},
                                      {Element::CellArray, upper},
                                      {Element::CellArray, lower},
                                      {Element::Primitive, Shape{.kind = Shape::EndBands}}},
                                     {settings});
        const std::string picture = drawn(file.text);
        EXPECT_EQ(pixelAt(picture, 5, 25), RGB(255, 0, 0)) << settings;
        EXPECT_EQ(pixelAt(picture, 5, 15), RGB(0, 255, 0)) << settings;
        EXPECT_EQ(pixelAt(picture, 5, 5), RGB(0, 0, 255)) << settings;
    }
}

TEST(PsDriver, pictureFilesReplaceNothing) {
    const TestFolder folder;
    // Occupies the first name the export would choose: four letters of the document's name and a
    // number.
    ASSERT_TRUE(replaceFile(folder.path + "/phot0001.EPS", "mine"));
    const Cells cells{{0, 10}, {10, 0}, {10, 10}, 1, 1, 24, false, {1, 2, 3, 0}};
    const Target target{"AI=5\nCreate PS Raster Files=1\n", folder.path + "/photographs.ai"};
    // The document has to name the file that was really made, and without its folder.
    EXPECT_NE(written({{Element::CellArray, cells}}, target).text.find("(phot0002.EPS)`"), std::string::npos);
    EXPECT_EQ(readTextFile(folder.path + "/phot0001.EPS").value(), "mine");
    const auto made = readTextFile(folder.path + "/phot0002.EPS");
    ASSERT_TRUE(made);
    EXPECT_TRUE(made->starts_with("%!PS-Adobe-3.0 EPSF-3.0"));
    // The first page already contains a picture; the run fails later, as an ".ai" file can't have
    // a second page.
    EXPECT_EQ(written({{Element::CellArray, cells}, {Element::BeginPicture}, {Element::EndPicture}},
                      {target.settings, target.name, 2})
                  .result,
              onePageOnly);
    // The number 3 would be next, since 1 and 2 are taken by now.
    EXPECT_FALSE(fileExists(folder.path + "/phot0003.EPS")) << "a run that fails leaves nothing";
}

TEST(PreviewedDriver, programsWithoutPostScriptSeeAPicture) {
    for (const char* name : {"a.eps", "a.ps"}) { // printers refuse files that begin with the binary header
        // The calls are made by hand here, because written() uses a PsDriver without the preview.
        auto output = *OutputFile::create({});
        PreviewedDriver driver;
        const IniText settings("[p]\nDriver=psexport.1\nAI=0\nBackground Rect=1\nBitmap Mode=222\n");
        ASSERT_EQ(driver.open({name, output, Profile(settings, "p")}), 0);
        // Half as high as the other pages, so that exchanged sides of the preview would be
        // noticed.
        const Points extent{{0, 0}, {1000, 500}};
        for (const Operation& operation :
             {Operation{Element::BeginMetafile}, Operation{Element::BeginPicture, "Page"},
              Operation{Element::ColorSelectionMode, 1}, Operation{Element::VdcExtent, extent},
              Operation{Element::ViewportMode, ViewportUnit{1, 25.4 / 720}}, Operation{Element::DeviceViewport, extent},
              Operation{Element::BackgroundColor, blue}, Operation{Element::BeginPictureBody}, solid, polygon(triangle),
              Operation{Element::EndPicture}, Operation{Element::EndMetafile}})
            ASSERT_EQ(driver.perform(operation), 0);
        ASSERT_EQ(driver.close(), 0);
        ByteReader in(output.memory());
        if (std::string_view(name) == "a.ps") {
            EXPECT_EQ(in.text(4), "%!PS");
            continue;
        }
        // The header for EPS files with a preview, in little-endian order: a signature, then
        // position and length of the PostScript part, of a Windows metafile and of a TIFF picture,
        // and a checksum.
        EXPECT_EQ(in.u32(), 0xC6D3D0C5);
        const uint32_t start = in.u32(), length = in.u32();
        // Skips the position and length of the Windows metafile.
        in.skip(8);
        const uint32_t tiff = in.u32(), tiffLength = in.u32();
        EXPECT_EQ(in.u16(), 0xFFFF);
        // The preview is the last part and reaches exactly to the end of the file.
        EXPECT_EQ(tiff + tiffLength, output.memory().size());
        in.seek(start);
        EXPECT_EQ(in.text(4), "%!PS");
        // The length must end right behind the last comment, without a line end.
        in.seek(start + length - 5);
        EXPECT_EQ(in.text(5), "%%EOF");
        in.seek(tiff);
        const std::string_view preview = in.text(tiffLength);
        const TestFolder folder;
        ASSERT_TRUE(replaceFile(folder.path + "/a.tif", preview));
        // Turns the preview into bare bytes, three for each pixel, so that they can be compared
        // without reading TIFF.
        ASSERT_EQ(std::system(("convert " + folder.path + "/a.tif -depth 8 " + folder.path + "/a.rgb").c_str()), 0);
        const std::string pixels = readTextFile(folder.path + "/a.rgb").valueOr("");
        // One pixel for each point of a page of 100 x 50.
        ASSERT_EQ(pixels.size(), 100 * 50 * 3u);
        // The upper left pixel isn't covered by the triangle, so it shows the blue background. The
        // length is given because the text begins with zero bytes.
        EXPECT_EQ(pixels.substr(0, 3), std::string("\0\0\xFF", 3)) << "in the colour of the page";
    }
}
