/*
 * Feeds a PdfDriver with lists of operations and checks the bytes of the resulting file, either
 * whole or by searching for telling pieces. Most tests go through written(), which takes one list
 * for each page and a few lines of settings. Inquiries and page sizes drive the object directly,
 * as they need answers in between or an extent of their own. Pages from written() map 1000 units
 * to 720, so a coordinate of 100 is expected as 72.000. The last test also needs qpdf on the
 * search path.
 */
#include <gtest/gtest.h>

#include "graphic_filters/driver_support/cell_picture.h"
#include "graphic_filters/export/pdfexport/pdf_driver.h"
#include "graphic_filters/framework/test_pages.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"

using namespace std::string_literals;

namespace {
// The settings become the body of one ini section, so several can be joined as long as each ends
// its own line. Without any, the profile's defaults apply.
Written written(const std::vector<std::vector<Operation>>& pages, const std::string& settings = {}) {
    auto output = *OutputFile::create({});
    PdfDriver driver;
    return writePages(driver, {"", output, Profile(IniText("[p]\n" + settings), "p")}, pages, {});
}
// The page's content between the outer "q" and "Q", with bars instead of line ends.
std::string contentOf(const std::string& file) {
    // This suits a page with a single, uncompressed stream. If nothing was drawn, Q follows q
    // directly, both positions are equal and the result is empty.
    const std::string start = "stream\r\nq\r\n", end = "Q\r\nendstream";
    const size_t first = file.find(start) + start.size(), last = file.find(end, first);
    std::string lines = file.substr(first, last - first);
    // The search may go on from the same position, because the bar put there can't begin another
    // line end.
    for (size_t at = 0; (at = lines.find("\r\n", at)) != lines.npos;)
        lines.replace(at, 2, "|");
    return lines;
}
} // namespace

TEST(PdfFile, isExactForAnEmptyPage) {
    // The suffix s applies to the whole joined literal and keeps its zero bytes; a plain C string
    // would end at the first. Objects are numbered in the order of reservation but written in
    // another, so the table's positions don't rise: object 5 comes first at 20, right after the
    // header, while object 1 is at 335. The length in object 6 counts q, Q and their line ends, 6
    // bytes.
    const std::string expected =
        "%PDF-1.1\r\n%\xE2\xE3\xCF\xD3\0\0\0\r\n"s
        "5 0 obj\r\n<<\r\n/Length 6 0 R\r\n>>\r\nstream\r\nq\r\nQ\r\nendstream\r\nendobj\r\n"
        "6 0 obj\r\n6\r\nendobj\r\n"
        "3 0 obj\r\n<<\r\n/Type /Page\r\n/Parent 4 0 R\r\n/MediaBox [ 0 0 720 720 ]\r\n/Resources\r\n<<\r\n"
        "/ProcSet [/PDF /Text /ImageB /ImageC /ImageI]\r\n>>\r\n/Contents 5 0 R\r\n>>\r\nendobj\r\n"
        "4 0 obj\r\n<<\r\n/Type /Pages\r\n/Kids [ 3 0 R ]\r\n/Count 1\r\n>>\r\nendobj\r\n"
        "1 0 obj\r\n<<\r\n/Type /Catalog\r\n/Pages 4 0 R\r\n>>\r\nendobj\r\n"
        "2 0 obj\r\n<<\r\n/Producer (Quillon Export PDF filter)\r\n>>\r\nendobj\r\n"
        "xref\r0 7\r0000000000 65535 f\r\n0000000335 00000 n\r\n0000000390 00000 n\r\n0000000105 00000 n\r\n"
        "0000000269 00000 n\r\n0000000020 00000 n\r\n0000000085 00000 n\r\n"
        "trailer\r\n<<\r\n/Size 7\r/Info 2 0 R\r\n/Root 1 0 R\r\n>>\r\nstartxref\r454\r%%EOF\r";
    const Written file = written({{}});
    EXPECT_EQ(file.result, 0);
    EXPECT_EQ(file.text.size(), 674u);
    EXPECT_EQ(file.text, expected);
}

// A node of the tree takes up to six children. Seven pages need two nodes and a root above them,
// which makes 3. For 43 pages there are 8 nodes, 2 above these and the root. The full count of
// pages may appear once, in the root.
TEST(PdfFile, pagesHangInATree) {
    const std::string six = written(std::vector<std::vector<Operation>>(6)).text;
    EXPECT_EQ(countOf(six, "/Type /Pages"), 1u);
    const std::string seven = written(std::vector<std::vector<Operation>>(7)).text;
    EXPECT_EQ(countOf(seven, "/Type /Pages"), 3u);
    EXPECT_EQ(countOf(seven, "/Count 7"), 1u);
    const std::string many = written(std::vector<std::vector<Operation>>(43)).text;
    EXPECT_EQ(countOf(many, "/Type /Pages"), 8u + 2 + 1);
    EXPECT_EQ(countOf(many, "/Count 43"), 1u);
    // A document without a page is refused.
    EXPECT_EQ(written({}).result, badPage);
}

TEST(PdfDriver, writesShapes) {
    // These are the line settings when no operation has changed them. They precede every shape
    // below that is drawn, even one that is only filled. In PDF a width of 0 means the thinnest
    // line the device can show.
    const std::string edge = "0.000 0.000 0.000 RG|0.000 w|[ ] 0 d|0 J|0 j|";
    // The path isn't closed here, because the operators s and b close it themselves and filling
    // does so implicitly. In a figure each area needs its own h before the next one begins.
    const std::string corners = "0.000 0.000 m|72.000 0.000 l|0.000 72.000 l|";
    const ColorValue red = ColorValue::rgb(RGB(255, 0, 0));
    struct Case {
        const char* name;
        std::vector<Operation> operations;
        std::string content;
    };
    // A width of 1 unit becomes 0.720. Three points don't make pairs, so that case expects nothing
    // at all, not even line settings or the first pair. The escape switches to nonzero winding,
    // hence b instead of b*. Ink stays in its four parts: 51 / 255 is 0.200. The polygon inside
    // the protection region isn't painted but becomes the path for W* n once the region is
    // switched on; switching it off writes Q.
    for (const Case& each : {
             Case{"a line",
                  {{Element::LineWidth, 1.0},
                   {Element::LineCap, 3},
                   {Element::LineType, 2},
                   {Element::Polyline, Points{{0, 0}, {100, 0}}}},
                  "0.000 0.000 0.000 RG|0.720 w|[ 5 3 ] 0 d|2 J|0 j|0.000 0.000 m|72.000 0.000 l|S|"},
             Case{"a limit for corners",
                  {{Element::MiterLimit, 2.5}, {Element::Polyline, Points{{0, 0}, {100, 0}}}},
                  edge + "2.500 M|0.000 0.000 m|72.000 0.000 l|S|"},
             // One point is missing.
             Case{"pairs", {{Element::DisjointPolyline, Points{{0, 0}, {100, 0}, {0, 100}}}}, ""},
             Case{"an edge", {visible, polygon(triangle)}, "0.000 0.000 0.000 rg|" + edge + corners + "s|"},
             Case{"an area",
                  {solid, {Element::FillColor, red}, polygon(triangle)},
                  "1.000 0.000 0.000 rg|" + edge + corners + "f*|"},
             Case{"both, with the other rule",
                  {solid, visible, {Element::Escape, Numbers{-47, 1}}, polygon(triangle)},
                  "0.000 0.000 0.000 rg|" + edge + corners + "b|"},
             Case{"ink",
                  {solid, {Element::FillColor, ColorValue{ColorValue::Cmyk, {255, 0, 51, 0}}}, polygon(triangle)},
                  "1.000 0.000 0.200 0.000 k|" + edge + corners + "f*|"},
             Case{"a figure of two areas",
                  {solid, {Element::BeginFigure}, polygon(triangle), polygon(triangle), {Element::EndFigure}},
                  "0.000 0.000 0.000 rg|" + edge + corners + "h|" + corners + "h|f*|"},
             Case{"a clip, and its end",
                  {solid,
                   {Element::BeginProtectionRegion, 1},
                   polygon(triangle),
                   {Element::EndProtectionRegion},
                   {Element::RegionIndicator, RegionSwitch{1, 2}},
                   polygon(triangle),
                   {Element::RegionIndicator, RegionSwitch{1, 1}}},
                  "q|" + corners + "W* n|0.000 0.000 0.000 rg|" + edge + corners + "f*|Q|"},
         }) {
        const Written file = written({each.operations});
        EXPECT_EQ(file.result, 0) << each.name;
        EXPECT_EQ(contentOf(file.text), each.content) << each.name;
    }
}

// Neither page switches its region off, so the end of the page must do it. Each page has one q
// around everything and one for the clip, which makes 4 on two pages, and every one needs its Q.
TEST(PdfDriver, leavesNoClipToTheNextPage) {
    const std::vector<Operation> page{{Element::BeginProtectionRegion, 1},
                                      polygon(triangle),
                                      {Element::EndProtectionRegion},
                                      {Element::RegionIndicator, RegionSwitch{1, 2}}};
    const std::string text = written({page, page}).text;
    EXPECT_EQ(countOf(text, "q\r\n"), 4u);
    EXPECT_EQ(countOf(text, "Q\r\n"), 4u);
}

// The first point is a move and the other 6999 are lines. Splitting the area into several paths
// would add moves and lower this number.
TEST(PdfDriver, writesLargeAreasWhole) {
    Points points;
    for (int i = 0; i < 7000; ++i)
        points.push_back({double(i % 1000), double(i)});
    EXPECT_EQ(countOf(written({{solid, polygon(points)}}).text, " l\r\n"), 6999u);
}

TEST(PdfDriver, writesTexts) {
    const std::vector<Operation> usual{{Element::CharacterHeight, 10.0}, {Element::TextAlignment, Alignment{1, 4}}};
    const auto contentFor = [&](std::vector<Operation> operations, const TextPiece& piece) {
        // The usual settings go first, so that a case can override them.
        operations.insert(operations.begin(), usual.begin(), usual.end());
        operations.push_back({Element::Text, piece});
        return contentOf(written({operations}).text);
    };
    // The position is 100 * 0.72 and 200 * 0.72. The character height of 10 units is 7.2 on the
    // page but needs a font size of 9.904, as the height covers only a part of the font's full
    // size.
    EXPECT_EQ(contentFor({}, {.at = {100, 200}, .text = "Hi"}),
              "BT|1.000 0.000 0.000 1.000 72.000 144.000 Tm|/F1 9.904 Tf|0 Tr|0.000 0.000 0.000 rg|0.000 Tc|"
              "100.000 Tz|(Hi)Tj|ET|");
    // Parentheses and backslashes have a meaning inside PDF strings and get a backslash. The two
    // UTF-8 bytes of the accented letter become one byte, written in octal as 351.
    EXPECT_NE(contentFor({}, {.text = "(\xC3\xA9\\"}).find("(\\(\\351\\\\)Tj"), std::string::npos);
    // Long strings are broken with a backslash at the line's end, which a PDF reader drops
    // together with the line end. Here 199 letters fit before the break and 2 follow.
    EXPECT_NE(contentFor({}, {.text = std::string(201, 'a')}).find(std::string(199, 'a') + "\\|aa)Tj"),
              std::string::npos);
    // The shadow ends up one unit to the right and one down: 101 * 0.72 is 72.720 and 199 * 0.72
    // is 143.280.
    const Operation shadow{Element::TextShadow, Setting{1, 10, -10, ColorValue::rgb(RGB(255, 0, 0))}};
    const std::string shadowed = contentFor({shadow}, {.at = {100, 200}, .text = "Hi"});
    EXPECT_NE(shadowed.find("72.720 143.280 Tm|/F1 9.904 Tf|0 Tr|1.000 0.000 0.000 rg"), std::string::npos);
    // Shadow and text are separate text objects.
    EXPECT_EQ(countOf(shadowed, "BT|"), 2u);
    // For a path to the left the letters are written in reverse, in the shadow as well as in the
    // text.
    const std::string toTheLeft = contentFor({shadow, {Element::TextPath, 1}}, {.text = "abc"});
    EXPECT_EQ(countOf(toTheLeft, "(cba)Tj"), 2u);
    // Going down, each letter needs its own position, hence three matrices for three letters.
    const std::string down = contentFor({{Element::TextPath, 3}}, {.text = "abc"});
    EXPECT_EQ(countOf(down, "Tm|"), 3u);
}

// Six texts on three pages share one font object, but the resources of each page must name it
// again.
TEST(PdfDriver, namesEachFontOnce) {
    const std::vector<Operation> page{{Element::Text, TextPiece{.text = "a"}}, {Element::Text, TextPiece{.text = "b"}}};
    const std::string text = written({page, page, page}).text;
    EXPECT_EQ(countOf(text, "/Type /Font\r\n"), 1u);
    EXPECT_EQ(countOf(text, "/BaseFont /Helvetica\r\n"), 1u);
    EXPECT_EQ(countOf(text, "/Font\r\n<<\r\n/F1 "), 3u);
}

TEST(PdfDriver, picturesSplitThePage) {
    // The picture spans 200 by 100 units, which gives 144 and 72 in the matrix of the next check.
    const RealPoint first{0, 100}, last{200, 0}, rowEnd{200, 100};
    // One pixel of 24 bits takes 3 bytes, and rows are padded to 4. The padding must not reach the
    // file, so the expected data is 1 to 6 without the zeros.
    const std::string direct =
        written({{{Element::CellArray, Cells{first, last, rowEnd, 1, 2, 24, false, {1, 2, 3, 0, 4, 5, 6, 0}}}}}).text;
    EXPECT_NE(direct.find("q\r\n144.000 0.000 0.000 72.000 0.000 0.000 cm\r\n/Image1 Do\r\nendstream"), direct.npos);
    EXPECT_NE(direct.find("stream\r\n\1\2\3\4\5\6\r\nendstream"), direct.npos);
    // The stream after the picture ends two saved states, that of the picture and that of the
    // page. This works because PDF reads the streams of a page as one.
    EXPECT_NE(direct.find("stream\r\nQ\r\nQ\r\nendstream"), direct.npos);
    EXPECT_NE(direct.find("/Contents [\r\n5 0 R\r\n"), direct.npos);
    // A picture with a colour table, in several bands.
    const Operation begin{
        Element::Primitive,
        Shape{.kind = Shape::BeginBands, .points = {first, last, rowEnd}, .columns = 2, .rows = 2, .bits = 8}};
    // The same band is sent twice and fills both rows. Of its 4 bytes the last two are padding, so
    // the joined picture is 0 1 0 1.
    const Operation band{Element::CellArray, Cells{first, last, rowEnd, 2, 1, 8, false, {0, 1, 0, 0}}};
    // The table is set from entry 1 on, so entry 0 stays black. A COLORREF holds red in its lowest
    // byte, so 0x030201 is written as 1, 2, 3.
    const std::string indexed = written({{{Element::ColorTable, Colors{1, {ColorValue::rgb(0x030201)}}},
                                          begin,
                                          band,
                                          band,
                                          {Element::Primitive, Shape{.kind = Shape::EndBands}}}})
                                    .text;
    EXPECT_NE(indexed.find("stream\r\n\0\1\0\1\r\nendstream"s), indexed.npos);
    EXPECT_NE(indexed.find("stream\r\n\0\0\0\1\2\3\0"s), indexed.npos);
    // The number is the highest index, so the table has 256 entries although the picture uses two.
    EXPECT_NE(indexed.find("[\r\n/Indexed /DeviceRGB 255 "), indexed.npos);
}

TEST(PdfDriver, settingsChangeColors) {
    const std::vector<Operation> page{{Element::InteriorStyle, Interior::Solid},
                                      {Element::FillColor, ColorValue::rgb(RGB(255, 0, 0))},
                                      polygon(triangle)};
    // Red turns into a grey of the same brightness: 0.299 * 255 is rounded to 76, and 76 / 255 is
    // 0.298.
    EXPECT_EQ(contentOf(written({page}, "Color Mode=106\n").text).substr(0, 20), "0.298 0.298 0.298 rg");
}

TEST(PdfDriver, answersInquiries) {
    auto output = *OutputFile::create({});
    PdfDriver driver;
    driver.open({"", output, Profile()});
    // The answer is fetched at once, since the next inquiry replaces it. std::get throws if the
    // driver left an answer of another kind.
    const auto ask = [&](int code) {
        driver.perform({Element::Escape, Numbers{0, code, -3}});
        return std::get<int>(driver.answer());
    };
    EXPECT_EQ(ask(0x40c), 0);
    EXPECT_EQ(ask(0x401), 2);
    EXPECT_EQ(ask(0x40a), 1);
    EXPECT_EQ(ask(0x601), 2);
    EXPECT_EQ(ask(0x52b), 2);

    const Points page{{0, 0}, {1000, 500}};
    // The order is that of a metafile: the extent comes before the body of the picture, and the
    // text inquiry needs the font list and the height.
    for (const Operation& operation :
         {Operation{Element::BeginMetafile}, Operation{Element::FontList, Names{"Swiss:Helvetica"}},
          Operation{Element::BeginPicture}, Operation{Element::VdcExtent, page}, Operation{Element::BeginPictureBody},
          Operation{Element::CharacterHeight, 100.0}})
        driver.perform(operation);
    driver.perform({Element::ViewportInquiry});
    EXPECT_EQ(std::get<Points>(driver.answer()), page);
    driver.perform({Element::TextExtentInquiry, TextPiece{.at = {10, 20}, .text = "Hamburg"}});
    const auto box = std::get<Points>(driver.answer());
    ASSERT_EQ(box.size(), 5u); // the end of the text, then its corners
    EXPECT_EQ(box[1], (RealPoint{10, 20}));
    EXPECT_EQ(box[0], box[2]);
    // This is only a lower bound, because the exact width depends on the font's metrics.
    EXPECT_GT(box[2].x, 400);
    driver.perform({Element::FontMetricsInquiry});
    EXPECT_EQ(std::get<Numbers>(driver.answer()).size(), 11u);
}

// Without a unit the longer side becomes 720, ten inches. With one, the second number is the
// millimetres per unit: at 25.4 / 7200, 7200 units are an inch, or 72. A side of 5000 is too long
// and shrinks to 3240, which takes the other from 100 to 64.8, cut to 64. A side of 10 is too
// short and grows to 72, which takes 500 to 3600.
TEST(PdfDriver, pagesHaveSensibleSizes) {
    struct Case {
        Points extent;
        ViewportUnit unit;
        const char* box;
    };
    for (const Case& each : {Case{{{0, 0}, {100000, 50000}}, {0, 0}, "[ 0 0 720 360 ]"},
                             Case{{{0, 0}, {7200, 14400}}, {1, 25.4 / 7200}, "[ 0 0 72 144 ]"},
                             Case{{{0, 0}, {5000, 100}}, {1, 25.4 / 72}, "[ 0 0 3240 64 ]"}, // too long
                             Case{{{0, 0}, {500, 10}}, {1, 25.4 / 72}, "[ 0 0 3600 72 ]"},   // too short
                             Case{{{0, 0}, {5, 2.5}}, {0, 0}, "[ 0 0 720 360 ]"}}) { // less than a unit to the inch
        auto output = *OutputFile::create({});
        PdfDriver driver;
        driver.open({"", output, Profile()});
        for (const Operation& operation :
             {Operation{Element::BeginMetafile}, Operation{Element::BeginPicture},
              Operation{Element::VdcExtent, each.extent}, Operation{Element::ViewportMode, each.unit},
              Operation{Element::BeginPictureBody}, Operation{Element::EndPicture}, Operation{Element::EndMetafile}})
            driver.perform(operation);
        EXPECT_EQ(driver.close(), 0);
        // The file is read after close(), when its last parts have been written.
        const std::string text(output.memory().begin(), output.memory().end());
        EXPECT_NE(text.find(std::string("/MediaBox ") + each.box), text.npos) << each.box;
    }
}

TEST(PdfDriver, packsDataAsWanted) {
    const auto cells = [](int columns, int rows, int bits) {
        Cells all{{0, 100}, {200, 0}, {200, 100}, columns, rows, bits};
        // Rows include their padding, as the driver expects. All bytes are equal, so the data
        // packs well.
        all.data.resize(cellRowBytes(columns, bits) * size_t(rows), 0x40);
        return all;
    };
    const std::string mediumJpeg = "Color Bitmap Compression=795\n", highJpeg = "Color Bitmap Compression=793\n",
                      group3 = "Monochrome Bitmap Compression=808\n", group4 = "Monochrome Bitmap Compression=809\n",
                      ascii = "Ascii Encoding=1\n", lzw = "Graphics and Text Compression=801\n";
    struct Case {
        std::string settings;
        Cells cells;
        std::string_view lines; // of the picture
    };
    const TestFolder folder;
    // A picture of 2 by 2 stays unpacked in spite of the JPEG setting. With 8 bits the data are
    // indexes into a colour table, which a lossy method would spoil, so LZW takes its place.
    // Filters are listed in the order of decoding, hence ASCII85 before the fax method, with null
    // as it has no parameters. The last setting concerns graphics and text, so the picture gets no
    // LZW.
    for (const Case& each : {
             Case{mediumJpeg, cells(10, 10, 24), "/Image1\r\n/Filter /DCTDecode\r\n/Width 10\r\n"},
             Case{mediumJpeg, cells(2, 2, 24), "/Image1\r\n/Width 2\r\n"},
             Case{highJpeg, cells(50, 60, 8), "/Image1\r\n/Filter /LZWDecode\r\n/Width"},
             Case{group3, cells(640, 10, 1),
                  "/Filter /CCITTFaxDecode\r\n/DecodeParms << /K 0 /Columns 640 >>\r\n/Width"},
             Case{group4 + ascii, cells(640, 10, 1),
                  "/Filter [ /ASCII85Decode /CCITTFaxDecode ]\r\n"
                  "/DecodeParms [ null << /K -1 /Columns 640 >> ]\r\n/Width"},
             Case{lzw + ascii, cells(10, 10, 24), "/Filter /ASCII85Decode\r\n/Width"},
         }) {
        const std::string text = written({{{Element::CellArray, each.cells}}}, each.settings).text;
        EXPECT_NE(text.find(each.lines), text.npos) << each.lines;
        // Another program must be able to decompress the file.
        const std::string file = folder.path + "/a.pdf", plain = folder.path + "/plain.pdf";
        ASSERT_TRUE(replaceFile(file, text));
        // The second command runs only if the check succeeds, and the log is shown on failure. The
        // decode level "all" includes JPEG, which qpdf otherwise leaves packed.
        const std::string unpack = "qpdf --check " + file + " > " + folder.path +
                                   "/log && qpdf --stream-data=uncompress " + "--decode-level=all " + file + " " +
                                   plain;
        ASSERT_EQ(std::system(unpack.c_str()), 0) << readTextFile(folder.path + "/log").valueOr("");
        // The page's content must be readable again, even where the settings had packed it.
        EXPECT_NE(readTextFile(plain).valueOr("").find("/Image1 Do\r\n"), std::string::npos);
    }
}
