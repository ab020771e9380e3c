// Exports and prints pages with a photograph through the dialogs. Other programs check the files.
#include "photo_browser/editor_views/page_output.h"

#include <filesystem>

#include "KPX5Res_page_dialogs_ids.h"
#include "Platform_common_dialogs_ids.h"
#include "common/drawing/paper.h"
#include "common/drawing/selection.h"
#include "drawing/geometry/matrix.h"
#include "file_dialogs/file_dialogs.h"
#include "imaging/metadata/test_commands.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/layouts/test_pages.h"
#include "photo_browser/page_dialogs/test_dialogs.h"
#include "platform/base/file.h"
#include "platform/base/settings_store.h"
#include "platform/classes/print_dialog.h"

using namespace KPX5Res_ids;

namespace {
// Prepares an album page with one photograph and a second page after it. Dialogs are answered by
// steps that are planned before the call that opens them, in the order in which they will be
// needed.
struct PageOutput : testing::Test, TestPages {
    PageOutput() {
        const std::string photograph = folder.path + "/a.jpg";
        outputOf("convert -size 1500x1000 plasma:red-blue -quality 90 " + photograph);
        // These are EXPECT since ASSERT can't be used in a constructor. A failure here therefore
        // doesn't keep the test from running.
        EXPECT_TRUE(composer->OpenTemplate(templateFile("Album page")));
        EXPECT_TRUE(composer->PlaceImage(0, photograph, {}));
        EXPECT_TRUE(composer->InsertPageAfter(1));
    }
    // `steps` begin after the dialog for the file's name.
    bool exportPdf(const std::vector<Step>& steps) const {
        // The first steps answer the dialog for the name, the given ones the settings that follow
        // it.
        plan({types(0, pdf), presses(VK_RETURN)});
        plan(steps);
        return PublishExportPdf(ground, *composer->GetDocument());
    }
    // The dialog for the file's name opens at the end.
    bool print(const std::vector<Step>& steps, const std::vector<Step>& last = {}) const {
        // Without this, a print that writes nothing would leave the file of the one before to be
        // checked.
        std::filesystem::remove(pdf);
        plan(steps);
        plan({clicks(IDOK), types(0, pdf), presses(VK_RETURN)});
        // Answers questions that come after the name is chosen, such as whether to turn the paper.
        plan(last);
        const bool isDone = PublishPrint(ground, "Lake", *composer->GetDocument(), nullptr) != PrintedPages::None;
        // A step that is left over means that an expected dialog or question never came.
        EXPECT_FALSE(memoryHost().stepsLeft());
        return isDone;
    }
    // Takes what follows "Pages:" in the output. A missing file gives no text and so 0.
    int sheetCount() const { return std::atoi(outputOf("pdfinfo " + pdf + " | sed -n 's/Pages://p'").c_str()); }
    std::string factsOf(const std::string& program) const { return outputOf(program + " " + pdf); }

    const WidgetGround ground{1000, 700};
    // Built from the folder of the base class, which exists before the members do. The
    // constructor's body runs after both.
    const std::string pdf = folder.path + "/out.pdf";
};

TEST_F(PageOutput, PdfFilesHaveWhatIsChosen) {
    ASSERT_TRUE(exportPdf({types(PdfTitle, "Mountain week"), types(PdfKeywords, "lake, June"), presses(VK_RETURN)}));
    const std::string facts = factsOf("pdfinfo");
    EXPECT_NE(facts.find("Mountain week"), std::string::npos) << facts;
    EXPECT_NE(facts.find("lake, June"), std::string::npos);
    EXPECT_NE(facts.find("Pages:           2"), std::string::npos);
    const auto pictures = [this] { // format and resolution of the largest picture
        // Skips the two heading lines and sorts by width, so the first line reads like "1200 jpeg
        // 150": width, encoding and dots per inch.
        return outputOf("pdfimages -list " + pdf + " | awk 'NR > 2 {print $4, $9, $13}' | sort -rn | head -1");
    };
    EXPECT_NE(pictures().find("jpeg 150"), std::string::npos) << pictures();
    EXPECT_NE(factsOf("pdffonts").find("Inter"), std::string::npos);

    // Written between the exports, as the second dialog reads them when it opens: letters become
    // curves, pictures lose their JPEG compression and get 96 dots per inch.
    for (const auto& [name, item] : {std::pair("TextExportMethod", 1), {"BMPCompress24b", 1}, {"ResampleDPI", 1}})
        SettingsWriteInt("Dialogs\\PDFConfig", name, item);
    std::filesystem::remove(pdf);
    // The title typed for the first export is proposed again.
    ASSERT_TRUE(exportPdf({shows(PdfTitle, "Mountain week"), presses(VK_RETURN)}));
    EXPECT_NE(pictures().find("image 96"), std::string::npos) << pictures();
    EXPECT_EQ(factsOf("pdffonts").find("Inter"), std::string::npos) << "its letters are curves";
}

TEST_F(PageOutput, ExportsBeginWithPdfWhateverWasChosenLast) {
    constexpr const char* root = "Software\\Test\\Pages";
    // Must come before the dialogs, which then read the filter and folder that the test stores
    // below this key.
    OsdSetRegistryRoot(root);
    (void)SettingsStore::shared().setNumber(SettingsRoot::user, std::string(root) + "\\OpenSaveDlgs\\PublishExportPDF",
                                            "SaveFilter", 5); // the file type of metafiles
    const Holder<IVnxView> view = composer->CreatePreviewView(ground);
    // The first Return closes the dialog for the name, the second the PDF settings. Those open
    // only if the format is PDF, so the second one also shows which format was taken.
    plan({[] { EXPECT_EQ(GetWindowText(GetFocus()), "Lake"); }, types(0, folder.path + "/out.png"), presses(VK_RETURN),
          presses(VK_RETURN)});
    EXPECT_TRUE(PublishExportPdf(ground, *composer->GetDocument(), view.get(), "Lake.kmp"));
    EXPECT_TRUE(std::filesystem::exists(folder.path + "/out.png.pdf")) << "no other format has been chosen";

    const std::string last = folder.path + "/last";
    ASSERT_TRUE(createFolder(last));
    (void)SettingsStore::shared().setText(SettingsRoot::user, std::string(root) + "\\OpenSaveDlgs\\PublishExportPDF",
                                          "InitPath", last);
    // Their order matters. Without a drawing, the stored last folder is used. The second case
    // saves beside its drawing, which makes that folder the last one, and there the rescued
    // drawing of the third case ends up.
    const std::pair<std::string, std::string> proposals[] = {
        {"", last + "/New pages.pdf"},
        {folder.path + "/Lake.kmp", folder.path + "/Lake.pdf"},
        {GetAppDataFolder() + "Pond.kmp", folder.path + "/Pond.pdf"}, // rescued when the session ended
    };
    for (const auto& [drawing, proposed] : proposals) {
        plan({presses(VK_RETURN), presses(VK_RETURN)});
        EXPECT_TRUE(PublishExportPdf(ground, *composer->GetDocument(), view.get(), drawing));
        EXPECT_TRUE(std::filesystem::exists(proposed)) << proposed;
    }
    // Printing to a file proposes a name by the same rules: the click accepts the print dialog,
    // Return the proposed path.
    plan({clicks(IDOK), presses(VK_RETURN)});
    PublishPrint(ground, "Print.kmp", *composer->GetDocument(), view.get(), folder.path + "/Print.kmp");
    EXPECT_TRUE(std::filesystem::exists(folder.path + "/Print.pdf"));
}

const Step nextTab = [] { memoryHost().press(VK_TAB, MK_CONTROL); };

TEST_F(PageOutput, PaperIsAFileWherePrintersAreMissing) {
    ASSERT_TRUE(print({}));
    EXPECT_EQ(sheetCount(), 2);
    // Clicking the yellow plate takes it out, so one page makes 3 sheets instead of one for each
    // of the four inks.
    ASSERT_TRUE(print({clicks(PageRange), nextTab, nextTab, nextTab, clicks(SeparateInks), clicks(YellowPlate)}));
    EXPECT_EQ(sheetCount(), 3) << "of one page";
    Holder<IVnxSelection> selection;
    composer->GetDocument()->GetSelection(selection.out());
    // Selects the objects of the second page only, so the first page has nothing to print.
    selection->SelectAll(2);
    ASSERT_TRUE(print({clicks(SelectedObjects)}));
    EXPECT_EQ(sheetCount(), 1) << "the only one with selected objects, and no longer a sheet for each ink";
    ASSERT_TRUE(print({}));
    EXPECT_EQ(sheetCount(), 2) << "each print begins with all pages";
}

TEST_F(PageOutput, ANumberIsReplacedByWhatIsTypedAfterCtrlTab) {
    // The field must have the focus with its whole number marked, or "50" would be added to the
    // old digits. Escape cancels, so this can't use print(), which accepts the dialog.
    plan({nextTab, [] { memoryHost().type("50"); }, shows(PrintScale, "50"), presses(VK_ESCAPE)});
    EXPECT_EQ(PublishPrint(ground, "Lake", *composer->GetDocument(), nullptr), PrintedPages::None);
}

TEST_F(PageOutput, EachPrintBeginsWithThePageAsItIs) {
    // Returns the box around everything that isn't nearly white on the first sheet, as text like
    // "315x228+10+12": width, height, left and top in millimetres.
    const auto inkAfter = [this](const std::vector<Step>& steps) {
        EXPECT_TRUE(print(steps));
        const std::string page = folder.path + "/page";
        outputOf("pdftoppm -r 25.4 -gray -png -singlefile " + pdf + " " + page);
        return outputOf("convert " + page + ".png -threshold 90% -format %@ info:");
    };
    // Taken before any choice is made, as the measure for the prints below.
    const std::string own = inkAfter({});
    for (const int choice : {FitToSheet, CenterOnSheet}) {
        // The choice has to change the print, or the next line would prove nothing by finding the
        // usual place again.
        EXPECT_NE(inkAfter({nextTab, clicks(choice)}), own) << choice;
        EXPECT_EQ(inkAfter({}), own) << choice;
    }
}

// The paper has half the size of the page, so the page needs two by two sheets.
TEST_F(PageOutput, SheetsArePrintedAsTheyAreChosen) {
    // Aims at the middle of a cell in a grid of two by two: column 0 is clicked at 1/4 of the
    // width, column 1 at 3/4.
    const auto clickSheet = [](int column, int row) {
        return [=] {
            // Looked up when the step runs, as the window doesn't exist yet while the steps are
            // planned.
            const HWND grid = GetDlgItem(GetActiveWindow(), SheetGridView);
            const RECT area = GetClientRect(grid);
            memoryHost().click(grid, {area.right * (1 + 2 * column) / 4, area.bottom * (1 + 2 * row) / 4});
        };
    };
    // All four sheets are chosen at first. A click takes one out and leaves 3, NoSheets leaves 0,
    // and accepting that only brings a message. Then the upper right sheet is clicked, and the
    // arrow and the space bar add the one below it: 2 sheets for each page.
    ASSERT_TRUE(print({clicks(PrinterSetup),
                       presses(VK_DOWN),
                       presses(VK_RETURN),
                       nextTab,
                       nextTab,
                       clicks(SpreadPage),
                       shows(SheetCount, "4"),
                       clicks(ChooseSheets),
                       clickSheet(0, 0),
                       shows(ChosenSheets, "3"),
                       clicks(NoSheets),
                       shows(ChosenSheets, "0"),
                       clicks(IDOK),
                       shows(SheetCount, "0"),
                       clicks(IDOK),
                       presses(VK_RETURN), // closes the message that no sheet is chosen
                       clicks(ChooseSheets),
                       clickSheet(1, 0),
                       presses(VK_DOWN),
                       presses(VK_SPACE),
                       clicks(IDOK),
                       shows(SheetCount, "2")}));
    EXPECT_EQ(sheetCount(), 4) << "of two pages";
    const std::string texts = factsOf("pdftotext -layout") + outputOf("pdftotext " + pdf + " -");
    // Sheets are labelled by column and row, counted from one. Only the right column was chosen,
    // so 2/1 and 2/2 must be there and 1/1 must not.
    EXPECT_NE(texts.find("2/1"), std::string::npos);
    EXPECT_NE(texts.find("2/2"), std::string::npos);
    EXPECT_EQ(texts.find("1/1"), std::string::npos);
}

TEST_F(PageOutput, PaperIsTurnedOnlyWhenTheUserWantsIt) {
    // The page lies on its side, so upright paper doesn't suit it and leads to a question after
    // the file is named.
    const auto turnPaper = std::vector<Step>{clicks(PrinterSetup), clicks(Platform_ids::Portrait), presses(VK_RETURN)};
    // Upright A4 measures 595 by 841 points. grep counts the lines that match, so one such line
    // gives "1".
    const auto isUpright = [this] { return outputOf("pdfinfo " + pdf + " | grep -c '595.* x 841'") == "1\n"; };
    // Return agrees to turn the paper; Escape below gives up the whole print.
    ASSERT_TRUE(print(turnPaper, {presses(VK_RETURN)}));
    EXPECT_FALSE(isUpright());
    EXPECT_FALSE(print(turnPaper, {presses(VK_ESCAPE)}));
}

TEST_F(PageOutput, FilesHaveRoomForThePrintersMarks) {
    ASSERT_TRUE(print({nextTab, nextTab, nextTab, clicks(PrinterMarks), clicks(CropMarks)}));
    const std::string page = folder.path + "/page";
    outputOf("pdftoppm -r 25.4 -gray -png -singlefile " + pdf + " " + page); // one pixel per millimetre
    // The album page has the size of A4 and lies on its side. Its marks end 9 millimetres from it.
    const std::string ink = outputOf("convert " + page + ".png -threshold 90% -format %@ info:");
    int width = 0, height = 0, left = 0, top = 0;
    ASSERT_EQ(std::sscanf(ink.c_str(), "%dx%d+%d+%d", &width, &height, &left, &top), 4) << ink;
    // The marks reach 9 millimetres beyond both sides, so 297 becomes 315 and 210 becomes 228.
    EXPECT_NEAR(width, 297 + 18, 2) << ink;
    EXPECT_NEAR(height, 210 + 18, 2) << ink;
    // Ink that began at 0 would mean that the sheet cuts off the marks.
    EXPECT_GT(left, 0);
    EXPECT_GT(top, 0);
}

TEST_F(PageOutput, ThePaperOfAllPrintsIsForPagesToo) {
    // The short side of A5, 148 millimetres, is 419.5 points.
    const auto isSmall = [this] { return factsOf("pdfinfo").find(" 419.") != std::string::npos; };
    // In tenths of a millimetre: 148 by 210, which is A5.
    usualPrinter().paperWidth = 1480;
    usualPrinter().paperHeight = 2100;
    ASSERT_TRUE(print({}));
    EXPECT_FALSE(isSmall()) << "of photographs, perhaps";
    usualPrinter().isPaperForPages = true;
    ASSERT_TRUE(print({}, {presses(VK_RETURN), presses(VK_RETURN)})); // turns the paper, and reduces the page
    EXPECT_TRUE(isSmall()) << factsOf("pdfinfo");
}

TEST_F(PageOutput, PostersAreNotCutOffUnasked) {
    // Begins with the defaults, whatever paper another test has set.
    usualPrinter() = {};
    ASSERT_TRUE(composer->OpenTemplate(templateFile("Prints 40 x 60")));
    ASSERT_TRUE(composer->PlaceImage(0, folder.path + "/a.jpg", {}));
    // Shows the scale of the print: the same pixels lie closer together when the poster is
    // reduced.
    const auto dotsPerInch = [this] {
        return std::atoi(outputOf("pdfimages -list " + pdf + " | awk 'NR == 3 {print $13}'").c_str());
    };
    ASSERT_TRUE(print({}, {presses(VK_RETURN)}));
    EXPECT_EQ(sheetCount(), 1);
    EXPECT_GT(dotsPerInch(), 80) << "all of it on one sheet";
    // Tab moves from the proposed answer to the next one, which keeps the size. Even without
    // margins, 40 x 60 cm take 2 by 3 sheets of A4, hence more than 5.
    ASSERT_TRUE(print({}, {presses(VK_TAB), presses(VK_RETURN)}));
    EXPECT_GT(sheetCount(), 5);
    EXPECT_LT(dotsPerInch(), 50) << "in its own size";
    EXPECT_FALSE(print({}, {presses(VK_ESCAPE)}));

    Holder<IVnxSelection> selection;
    composer->GetDocument()->GetSelection(selection.out());
    selection->SelectAll(1);
    const tagSELECTIONINFO* selected = nullptr;
    ASSERT_EQ(selection->GetInfo(&selected), S_OK);
    RECT page;
    composer->GetDocument()->GetPageRect(&page);
    tagTRANSFORMMATRIX2D toCorner; // of the page, as a photograph of 10 x 15 cm
    // Pages are in micrometres, so this is a box of 10 by 15 cm in the lower right corner. Printed
    // where it stands on the poster, it would miss the middle of a sheet.
    mtMakeRectTrnMatrix(&toCorner, nullptr, selected->bounds,
                        {page.right - 100000, page.bottom - 150000, page.right, page.bottom});
    ASSERT_EQ(selection->Transform(&toCorner), S_OK);
    // Prints it, and compares its size and place on the sheet, in millimetres.
    const auto expectInk = [&](const std::vector<Step>& steps, const std::vector<Step>& last, const RECT& expected) {
        // A failed ASSERT leaves only this lambda, so the calls after it still run.
        ASSERT_TRUE(print(steps, last));
        const std::string sheet = folder.path + "/sheet";
        outputOf("pdftoppm -r 25.4 -gray -png -singlefile " + pdf + " " + sheet);
        const std::string ink = outputOf("convert " + sheet + ".png -threshold 90% -format %@ info:");
        int width = 0, height = 0, left = 0, top = 0;
        ASSERT_EQ(std::sscanf(ink.c_str(), "%dx%d+%d+%d", &width, &height, &left, &top), 4) << ink;
        EXPECT_NEAR(left, expected.left, 2) << ink;
        EXPECT_NEAR(top, expected.top, 2) << ink;
        EXPECT_NEAR(left + width, expected.right, 2) << ink;
        EXPECT_NEAR(top + height, expected.bottom, 2) << ink;
    };
    // On A4 the margins are (210 - 100) / 2 = 55 and (297 - 150) / 2 = 73.5, which the tolerance
    // of 2 covers.
    expectInk({clicks(SelectedObjects)}, {}, {55, 73, 155, 223}); // in the middle, without a question
    // At 300 % the photograph would be 300 by 450 millimetres. Return has it reduced to the sheet:
    // 297 high, 198 wide, and so 6 from either side.
    expectInk({clicks(SelectedObjects), nextTab, types(PrintScale, "300")}, {presses(VK_RETURN)}, {6, 0, 204, 297});
    expectInk({clicks(SelectedObjects), nextTab, clicks(PageEdge)}, {presses(VK_RETURN)}, {6, 0, 204, 297});
}

TEST_F(PageOutput, APageBecomesAPicture) {
    const Holder<IVnxView> view = composer->CreatePreviewView(ground);
    plan({presses(VK_ESCAPE)});
    EXPECT_FALSE(RenderPageToBitmap(ground, *view));
    // Only the width is typed; the height must follow from the shape of the page.
    plan({clicks(RasterInPixels), types(RasterWidth, "600"), presses(VK_RETURN)});
    const OwnedImage picture = RenderPageToBitmap(ground, *view);
    ASSERT_TRUE(picture);
    EXPECT_EQ(KBLWidth(picture.get()), 600);
    RECT paper;
    composer->GetDocument()->GetPageRect(&paper);
    const std::string png = folder.path + "/page.png";
    // Saved so that another program can read the resolution. PNG stores it in whole pixels per
    // metre, which is why a small difference is allowed below.
    KBLSaveImage(picture.get(), png.c_str(), pngFormat, 0, 0, nullptr);
    EXPECT_NEAR(std::atof(outputOf("identify -units PixelsPerInch -format %x " + png).c_str()),
                600 * 25400.0 / paper.width(), 0.1);
    EXPECT_NEAR(KBLHeight(picture.get()), 600.0 * paper.height() / paper.width(), 1) << "with its margins";
    // Places are given as parts of the width and height, so they don't depend on the size of the
    // picture.
    EXPECT_NE(colorAt(picture.get(), 0.3, 0.5), RGB(255, 255, 255)) << "the photograph";
    EXPECT_EQ(colorAt(picture.get(), 0.9, 0.5), RGB(255, 255, 255)) << "empty places";

    const tagCOLORDATALITE blue = {0, RGB(0, 0, 200), 0};
    const int id = IVnxVirtualLayers::paperColor;
    // The property is passed as an address, so `blue` must still exist when the layers are
    // accessed.
    intptr_t color = reinterpret_cast<intptr_t>(&blue);
    Holder<IVnxVirtualLayers> layers;
    composer->GetDocument()->GetVirtualLayers(layers.out());
    layers->AccessLayerProperties(true, IVnxVirtualLayers::documentGeometry, &id, &color, 1);
    // Accepts whatever size the dialog proposes, as only a color is compared.
    plan({presses(VK_RETURN)});
    EXPECT_EQ(colorAt(RenderPageToBitmap(ground, *view).get(), 0.9, 0.5), blue.color) << "its paper";
}
} // namespace
