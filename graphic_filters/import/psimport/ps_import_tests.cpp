/*
 * Runs small PostScript and PDF programs through the import filter and checks what comes out:
 * pictures, page sizes and names, result codes, and bytes inside the recorded metafiles. Many
 * tests share one path: import() wraps a program in a request with a recording session and calls
 * ImportGR, and where the picture matters, drawn() plays a page onto a small canvas whose pixels
 * are compared as characters. Others call the page list, the PDF conversion, the page recorder or
 * the interpreter directly. The seam test also needs a gs command on the machine, because it
 * renders the converted program outside the import.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <set>

#include "graphic_filters/framework/filter_interface.h"
#include "graphic_filters/import/psimport/interpreter.h"
#include "graphic_filters/import/psimport/page_recorder.h"
#include "graphic_filters/import/psimport/ps_page_list.h"
#include "platform/base/bytes.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/base/test_threads.h"
#include "platform/graphics/test_canvas.h"

namespace {
// Plays the host during an import: it checks that progress doesn't run backwards, gathers message
// codes with their repetitions, and can cancel after a given number of calls.
class Session : public HostSession {
public:
    bool progress(int percent) override {
        EXPECT_GE(percent, last);
        last = percent;
        // With a patience of 5, four calls return true and the fifth returns false, so a test can
        // cancel without depending on the clock.
        return ++asked < patience;
    }
    bool message(Severity, int code, const std::string&) override {
        codes.push_back(code);
        return true;
    }
    int last = 0, asked = 0, patience = 1 << 30;
    std::vector<int> codes;
};

struct Imported {
    int result = 0;
    GR pages;
    std::vector<int> codes;
};

Imported import(std::string_view program, std::vector<int> pages = {}, int patience = 1 << 30,
                const ReadLimits& limits = {}) {
    Session session;
    session.patience = patience;
    const FilterRequest request{
        .memory = asBytes(program), .pages = std::move(pages), .limits = limits, .session = &session};
    Imported imported;
    imported.result = ImportGR(request, imported.pages);
    // Kept beside the result because an import can succeed and still have reported a problem.
    imported.codes = session.codes;
    return imported;
}

// At 72 dpi.
std::string drawn(const GraphicPage& page) {
    // Adding half of the divisor rounds to the nearest pixel instead of down. With 1440 units per
    // inch, 150 units would give (10800 + 720) / 1440 = 8 pixels rather than 7.
    const auto pixels = [&](int units) { return (units * 72 + page.unitsPerInch / 2) / page.unitsPerInch; };
    // The canvas runs from 0 to the right and bottom edges, so the box is taken to begin at the
    // origin.
    const TestCanvas canvas(pixels(page.box.right), pixels(page.box.bottom));
    PlayEnhMetaFile(canvas.dc, page.picture, {0, 0, canvas.pixels->width, canvas.pixels->height});
    return canvas.picture();
}

// A page of 8 by 6 points becomes six rows of eight characters. The final line break matters
// because tests append their program directly.
constexpr char small[] = "%!PS\n%%BoundingBox: 0 0 8 6\n";
constexpr char red[] = "1 0 0 setrgbcolor ";

struct Case {
    const char* name;
    std::string program;
    std::string picture;
};
// A font whose glyphs are one point wide and high and have a distance of one point.
const std::string dotFont =
    "/F << /FontType 3 /FontMatrix [1 0 0 1 0 0] /FontBBox [0 0 1 1] /Encoding [256 {/a} repeat] "
    "/BuildGlyph {pop pop 1 0 0 0 1 1 setcachedevice 0 0 1 1 rectfill} >> definefont pop ";
// Rows go from the top down and are parted by |, whereas PostScript measures y from the bottom; #
// is black and o is red. The first rectangle covers x 1 to 4 and y 1 to 3, hence the marks in the
// fourth and fifth row. In the dashes case the offset leaves a gap of 2, and the dash from 2 to 3
// grows by 1 at both ends through its square caps, so it covers x 1 to 4.
const Case cases[] = {
    {"an area without a page end", "1 1 3 2 rectfill", "........|........|........|.###....|.###....|........"},
    {"a hole",
     std::string(red) +
         "1 1 6 5 rectfill 3 2 moveto 5 2 lineto 5 4 lineto 3 4 lineto closepath 1 setgray fill showpage",
     ".oooooo.|.oooooo.|.oo..oo.|.oo..oo.|.oooooo.|........"},
    {"clips in clips, and what comes back after them",
     "gsave 0 0 4 6 rectclip 2 0 moveto 8 0 lineto 8 6 lineto 2 6 lineto closepath 2 1 moveto 3 1 lineto 3 2 lineto 2 "
     "2 "
     "lineto closepath eoclip newpath 0 1 8 2 rectfill grestore 0 4 8 1 rectfill",
     "........|########|........|..##....|...#....|........"},
    {"a clip of flat rows, one for each unit of another program",
     "1 0.0625 4 { 2 1 index moveto 6 1 index lineto 6 1 index lineto 2 1 index lineto 2 exch lineto } for eoclip "
     "newpath 0 0 8 6 rectfill",
     "........|........|..####..|..####..|..####..|........"},
    {"dashes with wide ends, which begin in a gap",
     "2 setlinewidth 2 setlinecap [1 3] 2 setdash 0 3 moveto 8 3 lineto stroke",
     "........|........|.###.###|.###.###|........|........"},
    {"a corner beyond the miter limit", "3.6 setlinewidth 1 setmiterlimit -2 2 moveto 6 2 lineto 6 9 lineto stroke",
     "....####|....####|########|########|########|#######."},
    {"a picture, its first row on top",
     "gsave 1 1 translate 4 2 scale 2 2 8 [2 0 0 -2 0 2] {<ff0000 000000 ffffff ff0000>} false 3 colorimage grestore",
     "........|........|........|.oo##...|...oo...|........"},
    {"a mask in the colour, from the bottom",
     std::string(red) + "gsave 1 1 translate 2 2 scale 2 2 true [2 0 0 2 0 0] {<80 c0>} imagemask grestore",
     "........|........|........|.oo.....|.o......|........"},
    {"data that its procedure finds on the stack",
     "gsave 1 1 translate 2 2 scale [(80) (c0>)] 0 << /ImageType 1 /Width 2 /Height 2 /ImageMatrix [2 0 0 2 0 0] "
     "/BitsPerComponent 1 /Decode [1 0] /DataSource {2 copy get exch 1 add exch} /ASCIIHexDecode filter >> imagemask "
     "pop "
     "pop grestore",
     "........|........|........|.##.....|.#......|........"},
    {"a pattern",
     "<< /PatternType 1 /PaintType 2 /TilingType 1 /BBox [0 0 2 2] /XStep 2 /YStep 2 /PaintProc {pop 0 0 1 1 rectfill} "
     ">> matrix makepattern [/Pattern /DeviceRGB] setcolorspace 1 0 0 4 -1 roll setcolor 0 0 6 4 rectfill",
     "........|........|........|o.o.o...|........|o.o.o..."},
    {"a gradient, past its end",
     "<< /ShadingType 2 /ColorSpace /DeviceRGB /Coords [0 0 4 0] /Extend [false true] /Function << /FunctionType 2 "
     "/Domain "
     "[0 1] /C0 [1 0 0] /C1 [1 0 0] /N 1 >> >> shfill",
     "oooooooo|oooooooo|oooooooo|oooooooo|oooooooo|oooooooo"},
    {"slanting gradients within rectangles, as a clip and as a filled area",
     "/G << /ShadingType 2 /ColorSpace /DeviceRGB /Coords [0 0 2 2] /Extend [true true] /Function << /FunctionType 2 "
     "/Domain [0 1] /C0 [1 0 0] /C1 [1 0 0] /N 1 >> >> def gsave 1 1 2 2 rectclip G shfill grestore "
     "<< /PatternType 2 /Shading G >> matrix makepattern setpattern 5 3 2 2 rectfill",
     "........|.....oo.|.....oo.|.oo.....|.oo.....|........"},
    {"glyphs that are dots",
     "/F << /FontType 3 /FontMatrix [1 0 0 1 0 0] /FontBBox [0 0 2 2] /Encoding [256 {/a} repeat] /BuildGlyph {pop pop "
     "3 0 0 "
     "0 2 2 setcachedevice 2 2 true [1 0 0 1 0 0] {<80 c0>} imagemask} >> definefont pop /F 1 selectfont 1 1 moveto " +
         std::string(red) + "(ab) show",
     "........|........|........|.oo.oo..|.o..o...|........"},
    {"glyphs that leave things on the stack, by name and in a text",
     "/F << /FontType 3 /FontMatrix [1 0 0 1 0 0] /FontBBox [0 0 1 1] /Encoding [256 {/a} repeat] "
     "/BuildGlyph {pop pop true 1 0 0 0 1 1 setcachedevice 0 0 1 1 rectfill} >> definefont pop /F 1 selectfont "
     "1 1 moveto /a glyphshow 3 1 moveto (aa) show 0 3 8 1 rectfill",
     "........|........|########|........|.#.##...|........"},
    {"spacing of all kinds",
     dotFont + "/F 1 selectfont 0 0 moveto (ab) [4 2] xshow 0 3 moveto 2 0 97 0 0 (aba) awidthshow",
     "........|........|#..##...|........|........|#...#..."},
    {"pictures that leave parts out, by a mask and by a colour",
     "gsave 0 0 translate 4 1 scale /DeviceGray setcolorspace << /ImageType 3 /InterleaveType 3 /DataDict << "
     "/ImageType 1 "
     "/Width 4 /Height 1 /BitsPerComponent 8 /Decode [0 1] /ImageMatrix [4 0 0 1 0 0] /DataSource <00000000> >> "
     "/MaskDict << "
     "/ImageType 1 /Width 4 /Height 1 /BitsPerComponent 1 /Decode [0 1] /ImageMatrix [4 0 0 1 0 0] /DataSource <50> >> "
     ">> "
     "image 0 2 translate [/Indexed /DeviceRGB 1 <ff0000000000>] setcolorspace << /ImageType 4 /MaskColor [1 1] /Width "
     "4 "
     "/Height 1 /BitsPerComponent 1 /Decode [0 1] /ImageMatrix [4 0 0 1 0 0] /DataSource <30> >> image grestore",
     "........|........|........|oo......|........|#.#....."},
    {"Illustrator's own files, which leave out their procedures",
     "%%IncludeResource: procset Adobe_typography_AI5 1.0 0\n%%IncludeResource: procset Adobe_Illustrator_AI5 1.3 0\n"
     "Adobe_Illustrator_AI5_vars Adobe_Illustrator_AI5 Adobe_typography_AI5 /initialize get exec\n"
     "Adobe_Illustrator_AI5 /initialize get exec\n%%EndSetup\n"
     "1 1 1 1 0 0 1 0 79 128 255 0 50 Lb (seen) Ln 800 Ar 0 A 0 1 1 0 (Red) 0 x 0 XR\n"
     "1 1 m 3 1 L 3 3 L 1 3 L 1 1 L f\n0 g *u 4 1 m 8 1 L 8 5 L 4 5 L 4 1 L f 5 2 m 5 4 L 7 4 L 7 2 L 5 2 L f *U LB\n"
     "0 1 1 1 0 0 1 0 79 128 255 0 50 Lb (hidden) Ln 0 0 m 8 0 L 8 6 L 0 6 L f LB\n",
     "........|....####|....#..#|.oo.#..#|.oo.####|........"},
    {"colours of documents that ask for them first",
     "statusdict begin processcolors end 3 eq {1 0 0 setrgbcolor} if 0 0 4 6 rectfill 0 setgray "
     "<< /PageSize [80 60] >> setpagedevice currentpagedevice /ProcessColorModel get /DeviceRGB eq "
     "{1 0 0 setrgbcolor} if 4 0 4 6 rectfill",
     "oooooooo|oooooooo|oooooooo|oooooooo|oooooooo|oooooooo"},
    {"transfer functions, for areas, pictures and patterns, up to where they end",
     "gsave {1 exch sub} settransfer 1 setgray 0 0 2 2 rectfill 0 1 1 setrgbcolor 3 0 2 2 rectfill initclip "
     "6 0 translate 2 2 scale 2 1 8 [2 0 0 1 0 0] {<00ff>} image grestore 0 4 2 2 rectfill gsave {1 exch sub} "
     "settransfer << /PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 2 2] /XStep 2 /YStep 2 /PaintProc {pop "
     "1 setgray 0 0 1 1 rectfill} >> matrix makepattern setpattern 4 4 4 2 rectfill grestore",
     "##......|##..#.#.|........|........|##.oo..#|##.oo..#"},
    {"a pen that is wider one way than the other, and its dashes",
     "gsave 1 3 scale 0 .5 moveto 5 .5 lineto stroke 6.5 0 moveto 6.5 2 lineto [.6667 .6667] 0 setdash stroke grestore",
     "......#.|......#.|........|#####...|#####.#.|#####.#."},
    {"a pattern of 400,000 tiles",
     "<< /PatternType 1 /PaintType 2 /TilingType 1 /BBox [0 0 1 1] /XStep 1 /YStep 1 /PaintProc {pop 0 0 1 1 rectfill} "
     ">> [1 128 div 0 0 1 128 div 0 0] makepattern [/Pattern /DeviceRGB] setcolorspace 1 0 0 4 -1 roll setcolor 1 1 6 "
     "4 rectfill",
     "........|.oooooo.|.oooooo.|.oooooo.|.oooooo.|........"},
    {"a procedure of the document's own for the page's end", "/showpage {} bind def 0 0 8 1 rectfill showpage",
     "........|........|........|........|........|########"},
};
} // namespace

TEST(PostScriptImport, DrawsWhatTheProgramPaints) {
    for (const Case& each : cases) {
        const Imported imported = import(small + each.program);
        // Leaves the whole test when the page count is wrong, since pages[0] may not exist then. A
        // wrong picture is only noted, and the remaining cases still run.
        ASSERT_EQ(imported.pages.size(), 1u) << each.name << ": " << imported.result;
        EXPECT_EQ(drawn(imported.pages[0]), each.picture) << each.name;
    }
}

// The third showpage follows no painting and still makes a page. Page 2 keeps its name when it is
// imported alone, so names follow the position in the document and not in the result.
TEST(PostScriptImport, MakesAPageOfEach) {
    const std::string program = "%!PS\n0 0 9 9 rectfill showpage 20 10 30 40 rectfill showpage showpage";
    Imported all = import(program);
    ASSERT_EQ(all.pages.size(), 3u);
    EXPECT_EQ(all.pages[1].name, "Page 2");
    const Imported second = import(program, {2});
    ASSERT_EQ(second.pages.size(), 1u);
    EXPECT_EQ(second.pages[0].name, "Page 2");
}

TEST(PostScriptImport, PagesWithoutABoxHaveTheirPaper) {
    const auto sizes = [](const std::string& program) {
        std::vector<std::string> found;
        for (const GraphicPage& page : import(program).pages) {
            const auto points = [&](int units) { return std::lround(units * 72.0 / page.unitsPerInch); };
            found.push_back(std::to_string(points(page.box.width())) + "x" + std::to_string(points(page.box.height())));
        }
        return found;
    };
    using Sizes = std::vector<std::string>;
    const std::string paints = "20 10 30 40 rectfill ", turned = "<< /PageSize [400 300] >> setpagedevice ";
    // The last showpage has nothing painted before it, but still gives a page with the paper set
    // last.
    EXPECT_EQ(sizes("%!PS\na4 " + paints + "showpage " + turned + paints + "showpage showpage"),
              (Sizes{"595x842", "400x300", "400x300"}));
    // restore brings back the paper from before save, so the second page is A4 again. It has no
    // showpage; what is painted on it is enough to make it a page.
    EXPECT_EQ(sizes("%!PS\na4 save " + turned + paints + "showpage restore " + paints), (Sizes{"400x300", "595x842"}));
    // A width of 40000 points isn't accepted as paper, and the A4 size set before stays in force.
    EXPECT_EQ(sizes("%!PS\na4 << /PageSize [40000 100] >> setpagedevice " + paints), Sizes{"595x842"}) << "no paper";
    EXPECT_EQ(sizes("%!PS-Adobe-3.0 EPSF-3.0\n" + paints), Sizes{"30x40"}) << "a picture fits what is painted";
    const std::string box = "%%BoundingBox: 0 0 100 80\n";
    // The bounding box comment wins over the paper that the program sets.
    EXPECT_EQ(sizes("%!PS\n" + box + turned + paints), Sizes{"100x80"});
}

// The default paper ends at 792 points, but such files aren't drawn for it.
TEST(PostScriptImport, PicturesWithoutABoxReachBeyondAnyPaper) {
    // Each program paints in red alone, so gaps can be counted. The mesh is a triangle from -99
    // and 99 on the x axis up to y 2000; at y 900 it still reaches 99 * (1 - 900 / 2000) = 54
    // points to either side, enough for the 8 that are drawn.
    const std::string
        gradient = "/G << /ShadingType 2 /ColorSpace /DeviceRGB /Coords [0 0 0 900] /Extend [true true] "
                   "/Function << /FunctionType 2 /Domain [0 1] /C0 [1 0 0] /C1 [1 0 0] /N 1 >> >> def ",
        mesh = "/G << /ShadingType 4 /ColorSpace /DeviceRGB /DataSource [0 -99 0 1 0 0 0 99 0 1 0 0 0 0 "
               "2000 1 0 0] >> def ",
        clipped = "0 0 8 900 rectclip G shfill",
        filled = "<< /PatternType 2 /Shading G >> matrix makepattern setpattern 0 0 8 900 rectfill",
        tiles = "<< /PatternType 1 /PaintType 1 /TilingType 1 /BBox [-1 -1 10 10] /XStep 9 /YStep 9 /PaintProc "
                "{pop 1 0 0 setrgbcolor -1 -1 11 11 rectfill} >> [SIZE 0 0 SIZE 0 0] makepattern setpattern "
                "0 0 8 900 rectfill";
    // Replaces both SIZE marks in the matrix and ends when none is left. The tiles are 11 units
    // wide on steps of 9, so neighbours overlap; a factor of 0.01 makes the steps 0.09 points.
    const auto tilesOf = [&](const std::string& size) {
        std::string program = tiles;
        for (size_t at; (at = program.find("SIZE")) != program.npos;)
            program.replace(at, 4, size);
        return program;
    };
    for (const std::string& program :
         {gradient + clipped, gradient + filled, mesh + clipped, mesh + filled, tilesOf("1"), tilesOf("0.01")}) {
        const Imported imported = import("%!PS-Adobe-3.0 EPSF-3.0\n" + program);
        ASSERT_EQ(imported.pages.size(), 1u) << program;
        const std::string picture = drawn(imported.pages[0]);
        // The last row has no separator after it, so 899 of them mean 900 rows. Painting that
        // stopped at 792 points would leave 108 * 8 = 864 red pixels missing.
        EXPECT_EQ(std::ranges::count(picture, '|'), 899) << program;
        EXPECT_EQ(std::ranges::count(picture, 'o'), 8 * 900) << program;
    }
}

TEST(PostScriptImport, KeepsTextsThatTheSystemCanSet) {
    const auto textsIn = [](const std::string& program) {
        const Imported imported = import(program);
        const std::vector<uint8_t> bits = GetEnhMetaFileBits(imported.pages.at(0).picture);
        // The metafile holds text as UTF-16 with the low byte first, so a zero byte follows each
        // letter. The length is given because the constructor would otherwise stop at the first
        // zero.
        const std::string letters("a\0b\0c\0", 6);
        return asText(bits).find(letters) != std::string::npos;
    };
    EXPECT_TRUE(textsIn("/Helvetica 12 selectfont 10 10 moveto (abc) show"));
    // The second font is named in a %%+ line, which continues the comment above it; reading the
    // first line alone would miss it.
    const std::string installed = "%!PS\n%%DocumentFonts: Symbol\n%%+Inter\n";
    EXPECT_TRUE(textsIn(installed + "/Inter 12 selectfont 10 10 moveto (abc) show"));
    EXPECT_TRUE(
        textsIn("%!PS\n%%DocumentFonts: Inter-Italic-Bold\n/Inter-Italic-Bold 9 selectfont 9 9 moveto (abc) show"));
    // In Symbol the codes of a, b and c show alpha, beta and chi, so keeping them as Latin letters
    // would change the text.
    EXPECT_FALSE(textsIn("/Symbol 12 selectfont 10 10 moveto (abc) show"));
    EXPECT_FALSE(textsIn("/Helvetica [12 0 6 12 0 0] selectfont 10 10 moveto (abc) show")); // a slanted matrix
}

// The program never ends, so the count has to come from the %%Pages comment. The list has one
// entry more than the returned number, because the name for the whole file comes first.
TEST(PostScriptImport, ListsPagesWithoutRunningTheProgram) {
    const std::string program = "%!PS\n%%Pages: 2\n{} loop";
    std::vector<std::string> list;
    EXPECT_EQ(GetPageList({.memory = asBytes(program)}, list), 2);
    EXPECT_EQ(list, (std::vector<std::string>{"PostScript File", "Page 1", "Page 2"}));
}

TEST(PostScriptImport, TakesItsProgramAlongWhenAsked) {
    const std::string program = std::string(small) + "0 0 9 9 rectfill";
    // Searches for program even where whole has lines before it, so the last expectation depends
    // on the page count and not on the added beginning.
    const auto has = [&](bool isAsked, const std::string& whole) {
        const FilterRequest request{.memory = asBytes(whole), .keepsSource = isAsked};
        GR pages;
        EXPECT_EQ(ImportGR(request, pages), 0);
        const std::vector<uint8_t> bits = GetEnhMetaFileBits(pages.at(0).picture);
        return std::ranges::search(bits, program).size() > 0;
    };
    EXPECT_TRUE(has(true, program));
    EXPECT_FALSE(has(false, program));
    EXPECT_FALSE(has(true, "%!PS\n%%Pages: 2\n" + program)); // the source can't replace a single page
}

// Where edges are smoothed, the background must not shine through between the colours.
TEST(PostScriptImport, GradientsOfPdfFilesHaveNoSeams) {
    const TestFolder folder;
    const std::string path = folder.path + "/a.ps", picture = folder.path + "/a.ppm";
    for (const char* shading : {"/ShadingType 2 /Coords [0 0 90 70]", "/ShadingType 3 /Coords [45 35 0 45 35 90]"}) {
        // The gradient runs from black to red and is extended at both ends, so it covers the page
        // and no pixel of it should contain green or blue.
        const auto program = interpreter::programFromPdf(
            std::string("%PDF-1.4\n1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj\n"
                        "2 0 obj << /Type /Pages /Kids [3 0 R] /Count 1 >> endobj\n3 0 obj << /Type /Page /Parent 2 0 "
                        "R /MediaBox [0 0 90 70] /Contents 4 0 R /Resources << /Shading << /S << ") +
                shading +
                " /ColorSpace /DeviceRGB /Extend [true true] /Function << /FunctionType 2 /Domain [0 1] /C0 [0 0 0] "
                "/C1 [1 0 0] /N 1 >> >> >> >> >> endobj\n4 0 obj << /Length 5 >> stream\n/S sh\nendstream endobj\n"
                "trailer << /Size 5 /Root 1 0 R >>\n%%EOF\n",
            [](int) { return true; });
        ASSERT_TRUE(program && replaceFile(path, asText(*program)));
        // GraphicsAlphaBits=4 smooths the edges, without which seams wouldn't show. At 72 dpi each
        // point is one pixel.
        const std::string draw = "gs -q -dNOPAUSE -dBATCH -dSAFER -sDEVICE=ppmraw -r72 -dGraphicsAlphaBits=4 -o ";
        ASSERT_EQ(std::system((draw + picture + " " + path).c_str()), 0);
        const auto pixels = readFile(picture);
        // Raw PPM has three bytes per pixel, so a row of 90 takes 270. Counting rows from the end
        // of the file avoids reading the header, whose length can vary.
        constexpr size_t row = 3 * 90, inner = 60 * row;
        ASSERT_TRUE(pixels && pixels->size() > 70 * row);
        int light = 0;
        // Starts 65 rows before the end and stops 5 rows before it, which leaves out five rows at
        // the top and at the bottom. The + 2 picks the blue byte, which is 0 in black and red but
        // not in white paper that shines through.
        for (size_t at = pixels->size() - 5 * row - inner + 2; at < pixels->size() - 5 * row; at += 3)
            light += (*pixels)[at] > 0;
        EXPECT_EQ(light, 0) << shading;
    }
}

TEST(PostScriptImport, TellsWhatWentWrong) {
    // The unknown name comes after one finished page, so the error arrives as a message and the
    // unfinished second page is dropped. Without a finished page the same error becomes the
    // result, as the next import shows.
    const Imported broken = import("%!PS\n0 0 9 9 rectfill showpage 1 1 5 5 rectfill nonsense");
    EXPECT_EQ(broken.result, 0); // the first page is complete
    EXPECT_EQ(broken.pages.size(), 1u);
    EXPECT_EQ(broken.codes, std::vector<int>{missingData});
    EXPECT_EQ(import("%!PS\nnonsense").result, missingData);
    EXPECT_EQ(import("%PDF-1.4 and nothing else").result, interpreterFailed);
    // The fifth progress call cancels. It has to come although the program paints nothing, or the
    // import would go on until another limit ended it.
    EXPECT_EQ(import("%!PS\n{} loop", {}, 5).result, cancelledByUser);
    EXPECT_EQ(import("%!PS\n{} loop", {}, 1 << 30, {.seconds = 1}).result, outOfTime);
}

TEST(PostScriptImport, KeepsToItsMemory) {
    const ReadLimits limits{.memory = 256 << 20};
    // Empty pages use memory too. The limit ends the loop, but the pages finished by then are
    // kept.
    const Imported pages = import("%!PS\n{ showpage } loop", {}, 1 << 30, limits);
    EXPECT_GT(pages.pages.size(), 500u);
    // Repeated codes count once in a set; the check fails if tooLarge is absent or another code
    // turns up.
    EXPECT_EQ(std::set(pages.codes.begin(), pages.codes.end()), std::set<int>{tooLarge});
    // A row of 1000 pixels with one bit each takes 125 bytes, so an image has 125,000 bytes, and
    // about 2147 of them would fill 256 MiB if stored as they are. The first brace is left open
    // for the text that is appended.
    const std::string picture = "/row 125 string def { 1000 1000 1 [1 0 0 1 0 0] { row } image ";
    EXPECT_EQ(import("%!PS\n" + picture + "} loop", {}, 1 << 30, limits).result, tooLarge);
    // Limits the interpreter's memory.
    EXPECT_EQ(import("%!PS\n[ {65535 string} loop", {}, 1 << 30, limits).result, tooLarge);
    // Memory for patterns that are drawn repeatedly, and for objects that are only kept for later.
    const std::string pattern = "<< /PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 9 9] /XStep 9 /YStep 9 "
                                "/PaintProc { pop " +
                                picture + " exit } loop } >> matrix makepattern setpattern ";
    // 900 by 900 points need 100 * 100 = 10,000 tiles. exit leaves the inner loop after one image,
    // so the repetition uses up the memory and not the single tile.
    EXPECT_EQ(import("%!PS\n" + pattern + "0 0 900 900 rectfill", {}, 1 << 30, limits).result, tooLarge);
    // Each round makes a new pattern and paints one point with it, so the memory has to be counted
    // across patterns.
    EXPECT_EQ(import("%!PS\n{" + pattern + "0 0 1 1 rectfill } loop", {}, 1 << 30, limits).result, tooLarge);
}

// Earlier, each patch consisted of 12 visible stripes.
TEST(PostScriptImport, PaintsMeshesSmoothly) {
    // The data is a flag, twelve points around a rectangle of 180 by 90, and the grey of its four
    // corners. The left corners are black and the right ones white, so the grey should rise with x
    // alone.
    const Imported imported = import("%!PS\n%%BoundingBox: 0 0 200 100\n<< /ShadingType 6 /ColorSpace /DeviceGray "
                                     "/DataSource [0 0 0 0 30 0 60 0 90 60 90 120 90 180 90 180 60 180 30 180 0 120 0 "
                                     "60 0 0 0 1 1] >> shfill");
    ASSERT_EQ(imported.pages.size(), 1u);
    const TestCanvas canvas(200, 100);
    PlayEnhMetaFile(canvas.dc, imported.pages[0].picture, {0, 0, 200, 100});
    // At x 90 the grey should be 90 * 255 / 180 = 127, give or take 4. Twelve flat stripes would
    // be about 21 levels apart and miss by up to 10.
    for (int x = 1; x < 179; ++x)
        EXPECT_NEAR(GetRValue(GetPixel(canvas.dc, x, 50)), x * 255 / 180, 4) << x;
    EXPECT_EQ(GetPixel(canvas.dc, 190, 50), GetPixel(canvas.dc, 190, 5)) << "clear beside it";
}

TEST(PageRecorder, FailsWhereNoThreadCanBeStarted) {
    const FilterRequest request;
    const Profile profile;
    ImportRun run(request, profile);
    PageRecorder pages(run, {}, PageRecorder::Box::Document);
    // Declared after the recorder, so that the failure falls into endPage and not into the
    // constructor. It also goes out of scope first, before the recorder is destroyed.
    const NoNewThreads none;
    EXPECT_THROW(pages.endPage(), std::bad_alloc);
}

TEST(Interpreter, EndsProgramsThatDont) {
    const auto ignore = [](std::string_view) { return true; };
    const auto waits = [](int) { return true; };
    // run returns false when the time or output limit ends a program; the output limit in the next
    // line is 1 MiB.
    EXPECT_FALSE(interpreter::Ghostscript({.seconds = 1}).run("%!PS\n{} loop", ignore, waits));
    EXPECT_FALSE(interpreter::Ghostscript({.output = 1 << 20}).run("%!PS\n{0 0 9 9 rectfill} loop", ignore, waits));
    std::string events;
    const auto keep = [&](std::string_view bytes) {
        events += bytes;
        return true;
    };
    // Running out of memory is an error inside the program, so run still returns true and the
    // error arrives among the events. Callers have to read those as well as the result.
    EXPECT_TRUE(interpreter::Ghostscript({.memory = 256 << 20}).run("%!PS\n[ {65535 string} loop", keep, waits));
    EXPECT_NE(events.find("! VMerror"), std::string::npos) << events;
}

TEST(Interpreter, KeepsProgramsFromFiles) {
    const TestFolder folder;
    const std::string file = folder.path + "/file";
    ASSERT_TRUE(File::open(file, FileMode::create)->write("secret"));
    for (const std::string& wish :
         {"(" + file + ") (r) file", "(" + file + ") (w) file", "(" + folder.path + "/new) (w) file",
          "(" + file + ") deletefile", "(" + file + ") (" + file + "2) renamefile", std::string("(%pipe%ls) (r) file"),
          std::string("null (w) .tempfile"), std::string("(/tmp/suite-new) (w) file"),
          "(" + folder.path + "/*) {} 100 string filenameforall 0 0 9 9 rectfill stop"}) {
        std::string events;
        (void)interpreter::Ghostscript().run(
            "%!PS\n" + wish,
            [&](std::string_view bytes) {
                events += bytes;
                return true;
            },
            [](int) { return true; });
        // A refused operation shows up as an error in the events, which is why the result of run
        // is ignored above.
        EXPECT_NE(events.find("! "), std::string::npos) << wish << events;
    }
    // Looks at the disk as well as the events: the content is unchanged, and a single entry means
    // that no file was added to the folder.
    EXPECT_EQ(readTextFile(file).valueOr(""), "secret");
    EXPECT_EQ(listFolder(folder.path)->size(), 1u);
}
