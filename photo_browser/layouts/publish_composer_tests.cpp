/*
 * Fills templates with pictures through a CPublishComposer, exports the pages as PDF, and judges
 * them by what command line tools find there. pdftoppm turns pages into pixels, whose colours
 * letterOf reduces to letters, while pdftotext and pdfimages give back texts and resolutions. Some
 * tests only ask the composer what its places hold. A template has to be open before a picture can
 * be placed; places are numbered from 0 over all pages, pages from 1.
 */
#include "photo_browser/layouts/publish_composer.h"

#include <fstream>

#include <fmt/format.h>

#include "common/components/component_calls.h"
#include "drawing/document/object_records.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/services/class_ids.h"
#include "imaging/core/loading.h"
#include "imaging/metadata/test_commands.h"
#include "photo_browser/layouts/test_pages.h"
#include "platform/base/file.h"

namespace {
using Fit = PictureFit;

struct Pages : testing::Test, TestPages {
    // A picture half as wide as high, with a black frame and another colour in each corner. It is stored rotated, like
    // photographs taken with the camera held upright.
    std::string photograph() const {
        // Each colour has 42 x 84 pixels, so the four make 84 x 168, and with the border 100 x
        // 200. The frame is thus 8 % of the picture in both directions. The file holds it lying,
        // as 200 x 100, and orientation 6 tells readers to turn it clockwise by 90 degrees.
        const std::string path = folder.path + "/upright.jpg";
        outputOf("convert -size 42x84 \\( xc:red xc:lime +append \\) \\( xc:blue xc:yellow +append \\) -append "
                 "-bordercolor black -border 8x16 -rotate -90 -quality 95 " +
                 path + " && exiftool -q -overwrite_original -n -Orientation=6 " + path);
        return path;
    }
    std::string otherPicture(const std::string& name) const {
        const std::string path = folder.path + "/" + name;
        savePicture(path, RGB(10, 20, 30));
        return path;
    }
};

// Reduces a colour to one of eight letters, so that small errors from JPEG compression and scaling
// don't matter. Red counts 4, green 2 and blue 1 if above 128, and the sum is the index: yellow
// gives 4 + 2 = 6, which is 'y'.
char letterOf(COLORREF color) {
    const bool r = GetRValue(color) > 128, g = GetGValue(color) > 128, b = GetBValue(color) > 128;
    return "kbgcrmyw"[r * 4 + g * 2 + b];
}

TEST_F(Pages, ShowPhotographsInEachFitAndTurn) {
    const std::string path = photograph();
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Four to a page")));
    struct Turned {
        Fit::Turn turn;
        const char* corners; // clockwise from the top left
        bool lies;
    };
    // Upright, the corners are red, green, yellow and blue. A turn to the left brings the right
    // side to the top, so green comes first: "gybr". Mirroring sideways swaps left and right:
    // "grby". Turns that make the picture wider than high have lies set.
    constexpr Turned turns[] = {{Fit::upright, "rgyb", false},          {Fit::turnedLeft, "gybr", true},
                                {Fit::upsideDown, "ybrg", false},       {Fit::turnedRight, "brgy", true},
                                {Fit::mirroredSideways, "grby", false}, {Fit::mirroredUpright, "bygr", false}};
    int place = 0;
    for (const Fit::Size size : {Fit::stretched, Fit::whole, Fit::trimmed})
        for (const Turned& each : turns) {
            if (place == composer->GetPlaceCount()) composer->InsertPageAfter(composer->GetPageCount());
            ASSERT_TRUE(composer->PlaceImage(place++, path, {size, each.turn}));
        }

    const std::string pages = folder.path + "/page";
    outputOf("pdftoppm -r 25.4 -png " + exportPdf() + " " + pages); // one pixel per millimetre
    place = 0;
    for (const Fit::Size size : {Fit::stretched, Fit::whole, Fit::trimmed})
        for (const Turned& each : turns) {
            // The 18 places need five pages, so pdftoppm writes one digit. From ten pages on it
            // would pad the numbers, and this name would not be found.
            const std::string file = pages + "-" + std::to_string(place / 4 + 1) + ".png";
            const OwnedImage page(KBLLoadImage(nullptr, file.c_str(), nullptr));
            ASSERT_TRUE(page);
            // The place in millimetres on an A4 page with two columns and two rows. Place 6, for
            // example, is in column 0 and row 1 of the second page and begins at 15 and 26 + 127 =
            // 153.
            const double left = 15 + place % 2 * 92.5, top = 26 + place / 2 % 2 * 127, width = 87.5, height = 122;
            const auto at = [&](double x, double y) {
                return letterOf(colorAt(page.get(), (left + x * width) / 210, (top + y * height) / 297));
            };
            // The samples stay near the middle because a whole picture that lies is only 87.5 / 2
            // = 43.75 mm high, which is about 0.32 to 0.68 of the place.
            const std::string corners = {at(0.4, 0.4), at(0.6, 0.4), at(0.6, 0.6), at(0.4, 0.6)};
            EXPECT_EQ(corners, each.corners) << "place " << place;
            // The black frame is visible at the sides that fit exactly. At the others there is either paper, or the
            // frame is cut off.
            const char atLeft = at(0.03, 0.45), atTop = at(0.45, 0.03), fits = each.lies ? atLeft : atTop,
                       other = each.lies ? atTop : atLeft;
            // Trimmed, an upright picture is 87.5 x 175 mm and loses 26.5 mm at the top, more than
            // the 14 mm of its frame, so a colour shows there. Whole, it is 61 mm wide and leaves
            // 13 mm of paper at the left, where the other sample is white.
            const bool isCut = fits != 'k' && fits != 'w';
            EXPECT_EQ(isCut, size == Fit::trimmed) << "place " << place;
            EXPECT_EQ(other, size == Fit::whole ? 'w' : 'k') << "place " << place;
            ++place;
        }
}

TEST_F(Pages, ShowOtherPagesAsSharpAsPhotographs) {
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Photo paper 10 x 15")));
    ASSERT_TRUE(composer->PlaceImage(0, photograph(), {}));
    const std::string album = folder.path + "/album.kmp";
    ASSERT_EQ(Holder<IVnxDocumentFile>::query(composer->GetDocument())->SaveFile(album.c_str(), true), S_OK);
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Photo paper 10 x 15")));
    ASSERT_TRUE(composer->PlaceImage(0, album, {}));
    // After two heading lines the third line is the first image, and column 13 is its horizontal
    // resolution. The photograph is only 100 pixels wide, far too few for 150 per inch on this
    // paper, so the album page must have been drawn finely.
    const std::string resolution = outputOf("pdfimages -list " + exportPdf() + " | awk 'NR == 3 { print $13 }'");
    EXPECT_GE(atoi(resolution.c_str()), 150) << resolution;
}

TEST_F(Pages, KeepTheirMarginsOnOtherPages) {
    const std::string picture = otherPicture("a.jpg"), leaflet = folder.path + "/leaflet.kmp",
                      clip = folder.path + "/clip.kmf", poster = folder.path + "/poster";
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Four to a page")));
    for (int place = 0; place < 4; ++place)
        ASSERT_TRUE(composer->PlaceImage(place, picture, {Fit::stretched}));
    for (const std::string& file : {leaflet, clip})
        ASSERT_EQ(Holder<IVnxDocumentFile>::query(composer->GetDocument())->SaveFile(file.c_str(), true), S_OK);
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Four to a page")));
    ASSERT_TRUE(composer->PlaceImage(0, leaflet, {Fit::stretched}));
    ASSERT_TRUE(composer->PlaceImage(1, clip, {Fit::stretched}));
    outputOf("pdftoppm -r 25.4 -png -singlefile " + exportPdf() + " " + poster);
    const OwnedImage image(KBLLoadImage(nullptr, (poster + ".png").c_str(), nullptr));
    const auto at = [&](double x, double y) { return letterOf(colorAt(image.get(), x / 210, y / 297)); };
    // The leaflet shrinks from 210 to 87.5 mm, so its margin of 15 mm becomes 6.25 mm: there is
    // paper 3 mm into the place and a picture at 20 mm. The clip comes without margins and is dark
    // at 3 mm already.
    EXPECT_EQ(at(15 + 3, 26 + 30), 'w');
    EXPECT_EQ(at(15 + 20, 26 + 30), 'k');
    EXPECT_EQ(at(107.5 + 3, 26 + 30), 'k') << "of a clip only the objects are meant";
}

TEST_F(Pages, BecomePostersOfTwelveSheets) {
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Prints 60 x 90")));
    const HDC printer = CreatePrinterDC({.outputFile = folder.path + "/sheets.pdf"});
    SheetGrid grid;
    EXPECT_EQ(composer->GetDocument()->GetSheetGrid(printer, &grid), S_OK);
    DeleteDC(printer);
    EXPECT_EQ(grid.columns, 3) << "what is left over is thinner than a line";
    EXPECT_EQ(grid.rows, 4);
}

// The pointed corners of its lines extend beyond the page.
TEST_F(Pages, ShowPagesOfOtherProgramsUpToTheirEdges) {
    const std::string logo = folder.path + "/logo.eps", page = folder.path + "/page";
    // The stream is a temporary, so the file is written and closed at the end of this statement,
    // before the composer reads it.
    std::ofstream(logo)
        << "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 150 100\n0 0 1 setrgbcolor 0 0 150 100 rectfill\n"
           "1 0 0 setrgbcolor 8 setlinewidth 10 10 130 80 rectstroke showpage\n";
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Four to a page")));
    ASSERT_TRUE(composer->PlaceImage(0, logo, {Fit::stretched}));
    outputOf("pdftoppm -r 25.4 -png -singlefile " + exportPdf() + " " + page);
    const OwnedImage image(KBLLoadImage(nullptr, (page + ".png").c_str(), nullptr));
    const auto at = [&](double x, double y) { return letterOf(colorAt(image.get(), x / 210, y / 297)); };
    // This point and the next are about 2 mm inside two opposite corners of the place, in the blue
    // strip 6 units wide around the red line. Paper here would mean that the page doesn't fill its
    // place.
    EXPECT_EQ(at(17, 28), 'b');
    EXPECT_EQ(at(100, 146), 'b');
    EXPECT_EQ(at(15 + 87.5 / 15, 26 + 61), 'r') << "the line is where the page has it";
}

TEST_F(Pages, SayWhatIsKnownOfThemAndTheirPictures) {
    const std::string titled = otherPicture("lake.jpg");
    outputOf("exiftool -q -overwrite_original '-ImageDescription=Over the lake' " + titled);
    // The texts are header, footer, title and description. A name without a meaning in its text
    // vanishes: the header belongs to no single picture, so {IMGNR} is empty there, and {PAGE} is
    // empty in a title.
    composer->SetTexts({"Summer {PAGE}{IMGNR}", "{PAGE}/{PAGES}", "{IMGNR}. {NAME}{PAGE}", "{W} x {H}"});
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Album page")));
    for (int place = 0; place < 5; ++place)
        ASSERT_TRUE(
            composer->PlaceAutomatically(place, place == 4 ? titled : otherPicture("a.jpg"), Fit::trimmed, true));
    composer->UpdatePageTexts();
    // The second call finds the place empty and returns false. The other pictures keep their
    // numbers, so page 1 has 1, 3 and 4 below.
    EXPECT_TRUE(composer->ClearPlaceholder(1));
    EXPECT_FALSE(composer->ClearPlaceholder(1));
    std::string pdf = exportPdf();
    // Captures pdf by reference, so that it reads the new file after the second export. Sorting by
    // bytes makes the result independent of the order of texts in the PDF and of the language
    // settings.
    const auto words = [&](int page) {
        const std::string number = std::to_string(page);
        return outputOf("pdftotext -nopgbrk -f " + number + " -l " + number + " " + pdf +
                        " - | grep . | LC_ALL=C sort | paste -sd '|'");
    };
    EXPECT_EQ(words(1), "1. a|1/2|3. a|320 x 200|320 x 200|320 x 200|4. a|Summer 1\n");
    EXPECT_EQ(words(2), "2/2|320 x 200|5. lake|Summer 2\n") << "empty places say nothing";
    EXPECT_TRUE(composer->DeletePage(1));
    pdf = exportPdf();
    EXPECT_EQ(words(1).substr(0, 7), "1. lake") << "pictures are counted anew";
}

TEST_F(Pages, ShortenTextsThatAreTooLongForTheirPlace) {
    const std::string picture = otherPicture("a.jpg"), fourLines = "One\nTwo\nThree\nFour";
    std::string words;
    for (int i = 0; i < 200; ++i)
        words += fmt::format("word{} ", i);
    composer->SetTexts({words, "Footer", words, fourLines + "\nFive"});
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Album page")));
    for (int place = 0; place < 4; ++place)
        ASSERT_TRUE(composer->PlaceImage(place, picture, {}));
    composer->UpdatePageTexts();
    const std::string texts = outputOf("pdftotext -raw -nopgbrk " + exportPdf() + " -");
    const auto count = [&](std::string_view part) {
        int found = 0;
        for (size_t at = 0; (at = texts.find(part, at)) != texts.npos; ++at)
            ++found;
        return found;
    };
    // A description has five lines but room for four, so its fourth line ends with the ellipsis,
    // once for each of four pictures. The header and four titles add five more, which makes nine.
    EXPECT_EQ(count(fourLines + "…"), 4) << texts;
    EXPECT_EQ(count("…"), 9) << "with header and titles: " << texts;
    EXPECT_EQ(count("word0 word1"), 5);
    // Titles are shortened in the middle and keep their last word, while the header loses its end.
    // That makes 4 here and not 5.
    EXPECT_EQ(count("word199"), 4) << "names of pictures often end with a number or time";

    composer->SetTexts({"", "", "Short", fourLines});
    composer->UpdatePictureTexts();
    EXPECT_EQ(outputOf("pdftotext -raw -nopgbrk " + exportPdf() + " - | grep -c 'Short\\|Four$'"), "8\n");
}

TEST_F(Pages, HaveWhatTheTemplateHas) {
    const std::string own = folder.path + "/own.kmp";
    // Opens the album template, lets the caller change it, saves it as own.kmp and opens that in
    // the composer. Each call begins with the original template, so changes don't add up. The
    // library is declared before the document and therefore outlives it.
    const auto changed = [&](const std::function<void(IVnxDocument&)>& change) {
        const DrawingLibrary::Call library;
        Holder<IUnknown> opened;
        library->OpenDocument(templateFile("Album page").c_str(), opened.out());
        change(*Holder<IVnxDocument>::query(opened.get()));
        EXPECT_EQ(Holder<IVnxDocumentFile>::query(opened.get())->SaveFile(own.c_str(), true), S_OK);
        return composer->OpenTemplate(own);
    };
    const auto drop = [](IVnxDocument& document, int layer, size_t count) {
        const auto objects = ObjectsOn(document, 1, layer);
        EXPECT_EQ(document.DeleteObjects(objects.data(), uint32_t(std::min(count, objects.size()))), S_OK);
    };

    // A black strip at the left edge appears on all pages. If the template has fewer titles than pictures, no titles
    // are written.
    composer->SetTexts({"Header", "", "Title", "Description"});
    ASSERT_TRUE(changed([&](IVnxDocument& document) {
        Holder<IVnxDrawObject> strip;
        RECT page;
        document.GetPageRect(&page);
        KceCreateInstance(CLSID_VnxRectangle, nullptr, 1, IVnxDrawObject::iid, strip.outVoid());
        strip->Init(&document);
        strip->SetFrame(frameAround({page.left, page.top, page.left + 10000, page.bottom}).data());
        strip->SetStyle(fillRole, blackFill);
        EXPECT_EQ(document.InsertCustomObject(strip.get(), 1, LayoutLayer::between, nullptr), S_OK);
        drop(document, LayoutLayer::titles, 1);
    }));
    ASSERT_TRUE(composer->InsertPageAfter(1));
    ASSERT_TRUE(composer->PlaceImage(0, otherPicture("a.jpg"), {}));
    composer->UpdatePageTexts();
    const std::string pdf = exportPdf();
    EXPECT_EQ(outputOf("pdftotext -nopgbrk " + pdf + " - | grep . | paste -sd '|'"), "Header|Description|Header\n");
    for (const char* page : {"1", "2"}) {
        const std::string picture = folder.path + "/" + page;
        outputOf("pdftoppm -r 25.4 -png -singlefile -f " + std::string(page) + " " + pdf + " " + picture);
        const OwnedImage image(KBLLoadImage(nullptr, (picture + ".png").c_str(), nullptr));
        EXPECT_EQ(letterOf(colorAt(image.get(), 5. / 297, 0.9)), 'k');
        EXPECT_EQ(letterOf(colorAt(image.get(), 12. / 297, 0.9)), 'w');
    }

    const auto refused = changed([&](IVnxDocument& document) { drop(document, LayoutLayer::pictures, 100); });
    ASSERT_FALSE(refused);
    EXPECT_EQ(refused.error().text, "The template own.kmp has no places for pictures.");
}

TEST_F(Pages, ComeAndGoWithTheirPictures) {
    const std::string a = otherPicture("a.jpg"), b = otherPicture("b.jpg");
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Prints 10 x 15")));
    EXPECT_EQ(composer->GetPlacesPerPage(), 2);
    // Only places 0 and 1 exist at first. PlaceAutomatically adds the missing pages, whereas
    // PlaceImage refuses such places.
    for (int place = 0; place < 6; ++place)
        ASSERT_TRUE(composer->PlaceAutomatically(place, place < 2 ? a : b, Fit::whole, false));
    const auto content = [&] {
        std::string found;
        for (int place = 0; place < composer->GetPlaceCount(); ++place)
            found += composer->GetSlot(place) ? composer->GetSlot(place)->path == a ? 'a' : 'b' : '-';
        return found;
    };
    EXPECT_EQ(content(), "aabbbb");
    ASSERT_TRUE(composer->InsertPageAfter(1));
    EXPECT_EQ(content(), "aa--bbbb");
    ASSERT_TRUE(composer->DeletePage(1));
    EXPECT_EQ(content(), "--bbbb");
    EXPECT_TRUE(composer->ClearPlaceholder(3)) << "it is still the object that stands there";
    // The places are now "--b-bb". The first deletion takes "--" and the second "b-", which leaves
    // a single page with "bb".
    EXPECT_TRUE(composer->DeletePage(1) && composer->DeletePage(1));
    EXPECT_FALSE(composer->DeletePage(1)) << "one is left";
    EXPECT_EQ(content(), "bb");
}

TEST_F(Pages, KeepWhatTheyHaveWhenSomethingCannotBeRead) {
    const std::string good = otherPicture("good.jpg"), bad = folder.path + "/bad.jpg";
    std::ofstream(bad) << readTextFile(good)->substr(0, 300) << "and no more";
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Prints 10 x 15")));
    ASSERT_TRUE(composer->PlaceImage(0, good, {}));
    const auto refused = composer->PlaceImage(0, bad, {});
    ASSERT_FALSE(refused);
    EXPECT_EQ(refused.error().text, "bad.jpg can't be read.");
    ASSERT_TRUE(composer->GetSlot(0));
    EXPECT_EQ(composer->GetSlot(0)->path, good);
    EXPECT_FALSE(composer->PlaceImage(2, good, {})) << "there is no such place";

    const auto missing = composer->OpenTemplate(folder.path + "/none.kmp");
    ASSERT_FALSE(missing);
    EXPECT_NE(missing.error().text.find("none.kmp"), std::string::npos);
    // A picture that can't be read leaves the pages as they were, but a template that can't be
    // opened leaves none, so nothing can be placed until another one is opened.
    EXPECT_EQ(composer->GetPageCount(), 0);
    EXPECT_FALSE(composer->PlaceImage(0, good, {}));
}
} // namespace
