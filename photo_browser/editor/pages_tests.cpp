// Pages of drawings in an editor.
#include <bit>
#include <fstream>
#include <gmock/gmock.h>

#include "KPX5Res_editor_ids.h"
#include "KPX5Res_page_wizard_ids.h"
#include "browser_core/load_progress.h"
#include "common/components/component_calls.h"
#include "common/drawing/files.h"
#include "common/drawing/mapper.h"
#include "common/drawing/printing.h"
#include "common/drawing/selection.h"
#include "drawing/document/object_records.h"
#include "drawing/document/text_and_table_data.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/object_cells.h"
#include "drawing/services/class_ids.h"
#include "drawing_tools/texts/text_commands.h"
#include "imaging/core/image_sources.h"
#include "imaging/metadata/test_commands.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/editor/test_editor_wnd.h"
#include "photo_browser/editor_views/page_view.h"
#include "photo_browser/layouts/publish_sheet.h"
#include "photo_browser/publishing/test_wizard.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/windows/controls/text_clipboard.h"

namespace ids = KPX5Res_ids;

namespace {
// Gives tests an editor with pages made by the composer, and a way to look at their document
// directly. Positions are given in millimetres on the page, so tests needn't know the zoom or the
// size of the window.
struct PagesTest : EditorTest {
    // Reads a file through the library without any editor, so tests can check what has really
    // reached the disk.
    static Holder<IVnxDocument> open(const std::string& path) {
        Holder<IVnxLibraryServices> library;
        Holder<IUnknown> opened;
        KceCreateInstance(CLSID_VnxLibraryServices, nullptr, 1, IVnxLibraryServices::iid, library.outVoid());
        if (library) library->OpenDocument(path.c_str(), opened.out());
        return Holder<IVnxDocument>::query(opened.get());
    }
    static std::string albumPage() { return CPublishSheet::GetTemplateFolder() + "/Album page.KPT/page.kmp"; }
    // Saved pages are exported as PDF, and the program pdftotext reads the letters back. So this
    // finds texts as they were written to the file, not as the editor holds them.
    std::string textsIn(const std::string& pages) const {
        const std::string pdf = disk.path + "/texts.pdf";
        Holder<IVnxDocumentFile>::query(open(pages).get())->ExportPdf(pdf.c_str(), {});
        return outputOf("pdftotext -layout " + pdf + " -");
    }

    // Edits pages like those of the wizard, with a title and a photograph.
    void editAlbum(const std::function<void(CEditorWnd&)>& steps) {
        start([&](CMainFrame& frame) {
            CPublishComposer composer(GetApplicationState().cache);
            ASSERT_TRUE(composer.Initialize());
            ASSERT_TRUE(composer.OpenTemplate(albumPage()));
            composer.SetTexts({.header = "Mountain week"});
            ASSERT_TRUE(composer.PlaceImage(0, picture("lake.jpg"), {}));
            composer.UpdatePageTexts();
            // A reference of the test's own. It lets the steps inspect the document after the
            // composer has handed it to the editor.
            pages = Holder<IVnxDocument>(composer.GetDocument());
            ASSERT_TRUE(composer.OpenInEditor(frame.GetContext()));
            // New pages have no file yet, so their editor is found under an empty path.
            auto* const editor = dynamic_cast<CEditorWnd*>(frame.FindGallery({}, nullptr));
            ASSERT_TRUE(editor);
            desktop.pump();
            context = &frame.GetContext();
            steps(*editor);
            // Released before the editor closes, so that the test doesn't keep the document alive.
            pages.reset();
            // The answer is prepared only if the editor still shows something with a title, since
            // other steps may have left a file open that raises no question.
            if (editor->GetView() && !editor->GetTitle().empty()) answer(IDNO); // discards the changes
        });
    }

    static std::string saidBy(const CEditorWnd& editor) { // in its status bar
        std::string text;
        EnumChildWindows(editor, [&](HWND control) {
            // Child windows of all levels are visited, and returning true keeps the search going.
            // Pane 2 is the one that takes hints and measures.
            if (const auto* bar = objectOf<CStatusBar>(control)) text = bar->GetPanes().at(2).text;
            return true;
        });
        return text;
    }
    // Returns a point in client coordinates of the editor, from millimetres on the page.
    POINT at(int x, int y) const {
        // The document counts thousandths of a millimetre: at(60, 20) lies 60000 units right of
        // the page's corner and 20000 below it. The mapper of the first view then turns this into
        // pixels at the present zoom, so the same position gives another point after zooming.
        constexpr int unitsPerMillimetre = 1000;
        RECT page;
        pages->GetPageRect(&page);
        POINT point{page.left + x * unitsPerMillimetre, page.top + y * unitsPerMillimetre};
        Holder<IVnxView> view;
        Holder<IVnxMapper> mapper;
        uint32_t position = 0;
        Holder<IVnxDocumentViews>::query(pages.get())->GetFirstView(&position, view.out());
        view->GetDefaultMapper(mapper.out());
        mapper->TransformPoints(&point, &point, 1);
        return point;
    }
    int objects() const {
        tagVNXDOCSTATISTICS all;
        pages->GetStatistics(&all);
        // The statistics count each kind of object separately. Tests compare the sum with an
        // earlier one and don't rely on its absolute value.
        int count = 0;
        for (const int each : all.objects)
            count += each;
        return count;
    }

    Holder<IVnxDocument> pages;
    // Set by editAlbum(), and null in tests that start the program themselves.
    CAppContext* context = nullptr;
};

// Pages keep their path only while they equal their file. Changing either the pages or the file
// after saving makes them new pages without a path, marked as unsaved by an asterisk in the title.
TEST_F(PagesTest, KeepTheirFileIfTheyWereJustSaved) {
    start([&](CMainFrame& frame) {
        const std::string file = disk.path + "/album.kmp";
        enum Change { Nothing, Pages, File };
        for (const Change change : {Nothing, Pages, File}) {
            CPublishComposer composer(GetApplicationState().cache);
            ASSERT_TRUE(composer.Initialize());
            ASSERT_TRUE(composer.OpenTemplate(albumPage()));
            ASSERT_EQ(Holder<IVnxDocumentFile>::query(composer.GetDocument())->SaveFile(file.c_str(), true), S_OK);
            // Tells the composer which file holds its pages. What happens to either of them from
            // here on decides whether the editor takes over the path.
            composer.NoteSaved(file);
            if (change == Pages) composer.InsertPageAfter(1);
            if (change == File) {
                ASSERT_TRUE(replaceFile(file, "other pages"));
                // The second round has left unsaved pages in the editor, which asks about them
                // before it shows the third ones.
                answer(IDNO); // discards those that are open
            }
            ASSERT_TRUE(composer.OpenInEditor(frame.GetContext()));
            const auto* const editor = dynamic_cast<CEditorWnd*>(frame.FindGallery({}, nullptr));
            ASSERT_TRUE(editor);
            desktop.pump();
            EXPECT_EQ(editor->GetPath(), change == Nothing ? file : "");
            EXPECT_EQ(GetWindowText(GetParent(*editor)).find(" *") != std::string::npos, change != Nothing);
        }
        answer(IDNO); // discards the changes
    });
}

TEST_F(PagesTest, AreUnsavedIfThePreviousOnesHaveReplacedTheirFile) {
    start([&](CMainFrame& frame) {
        const std::string file = disk.path + "/album.kmp";
        // Writes the same file at each call. The second call therefore replaces it while the
        // editor still holds changed pages from the first.
        const auto openSaved = [&] {
            CPublishComposer composer(GetApplicationState().cache);
            EXPECT_TRUE(composer.Initialize());
            EXPECT_TRUE(composer.OpenTemplate(albumPage()));
            EXPECT_EQ(Holder<IVnxDocumentFile>::query(composer.GetDocument())->SaveFile(file.c_str(), true), S_OK);
            composer.NoteSaved(file);
            pages = Holder<IVnxDocument>(composer.GetDocument());
            EXPECT_TRUE(composer.OpenInEditor(frame.GetContext()));
            desktop.pump();
        };
        openSaved();
        const auto* const editor = dynamic_cast<CEditorWnd*>(frame.FindGallery({}, nullptr));
        ASSERT_TRUE(editor);
        pages->AddPage(1);
        // Both questions come up during the second openSaved(), and the answers are used in this
        // order.
        answer(IDYES); // saves the changes
        answer(IDYES); // replaces the file
        openSaved();
        pages.reset();
        EXPECT_EQ(questions, 2) << asked;
        // The file holds the first pages with the one that was added, while the editor shows the
        // second ones. These no longer match any file, so they have no path and count as unsaved.
        EXPECT_EQ(open(file)->GetPageCount(), 2);
        EXPECT_EQ(editor->GetView()->GetPageCount(), 1);
        EXPECT_EQ(editor->GetPath(), "");
        EXPECT_NE(GetWindowText(GetParent(*editor)).find(" *"), std::string::npos);
        answer(IDNO); // discards the new pages
    });
}

TEST_F(PagesTest, LeavePicturesTheirFormat) {
    constexpr const char* section = "OpenSaveDlgs\\EditorSave";
    // A format chosen for pictures. Saving pages through the same dialog mustn't replace it.
    SettingsWriteInt(section, "SaveFilter", 8);
    editAlbum([&](CEditorWnd& editor) {
        // SaveAs() returns only when its dialog has closed, so the typing must be arranged
        // beforehand.
        desktop.later([&] {
            desktop.type(disk.path + "/week");
            desktop.press(VK_RETURN);
        });
        EXPECT_TRUE(editor.SaveAs(false));
        EXPECT_TRUE(fileExists(disk.path + "/week.kmp"));
        EXPECT_EQ(SettingsReadInt(section, "SaveFilter", 0), 8);

        desktop.later([&] {
            // The file changes while the dialog is open. Agreeing to replace the name therefore
            // isn't enough: a second question follows, and its refusal must leave the newer file
            // alone.
            ASSERT_TRUE(replaceFile(disk.path + "/week.kmp", "newer"));
            desktop.press(VK_RETURN);
        });
        answer(IDYES); // to replace the file of this name
        answer(IDNO);
        EXPECT_FALSE(editor.SaveAs(false)) << "another program has written it";
        EXPECT_EQ(readTextFile(disk.path + "/week.kmp").valueOr({}), "newer");

        // Saving is refused for the ending of a PDF file. The message must name the file, and
        // nothing may be left on the disk.
        SaveRequest other{.path = disk.path + "/week.pdf"};
        answer(IDOK);
        EXPECT_FALSE(editor.GetView()->SaveFile(other));
        EXPECT_THAT(asked, testing::HasSubstr("week.pdf couldn't be saved."));
        EXPECT_FALSE(fileExists(other.path));
        editor.SetModified(true);
    });
}

TEST_F(PagesTest, TheFirstPdfFileGoesToThePictures) {
    editAlbum([&](CEditorWnd& editor) {
        // The dialog must suggest the folder of the pictures even though the current folder is
        // another one.
        path::setCurrentFolder(disk.path); // as left behind by another dialog
        answer(IDCANCEL);
        SendMessage(editor, WM_COMMAND, ids::ExportPagesPdf);
        EXPECT_THAT(asked, testing::HasSubstr(pictures.path));
    });
}

// When the wizard ends, the browser gets the focus back and would cover the editor.
struct PagesFromWizard : PagesTest, WizardSteps {};
TEST_F(PagesFromWizard, ComeToTheFront) {
    const std::vector<std::string> files{picture("lake.jpg")};
    // Leaves out the wizard's page for selecting pictures, so two clicks on Next lead to the
    // button that opens the editor.
    SettingsWriteDword(CPublishSheet::section, "SkipImageSelectPage", 1);
    start([&](CMainFrame& frame) {
        auto* const editor = dynamic_cast<CEditorWnd*>(frame.OpenGallery(picture("a.jpg"), nullptr, false));
        ASSERT_TRUE(editor);
        // An unsaved change, so the editor has to ask before the pages can take the picture's
        // place.
        turn(*editor);
        SetForegroundWindow(frame);
        CPublishSheet wizard(frame, files, frame.GetContext(), GetApplicationState().cache);
        // The first attempt is cancelled at the question about the turned picture, and the wizard
        // must stay active. The second discards the turn and lets the pages in.
        play({clicks(ids::PageWizardNext), clicks(ids::PageWizardNext), clicks(ids::EditPages), clicks(IDCANCEL),
              [&] { EXPECT_EQ(GetActiveWindow(), HWND(wizard)) << "without a word"; }, clicks(ids::EditPages),
              clicks(IDNO)},
             [&] { return wizard.Run(), IDOK; });
        EXPECT_TRUE(editor->GetPages());
        EXPECT_EQ(GetForegroundWindow(), GetTopLevel(*editor));
        answer(IDNO); // discards the changes
    });
}

// While a text is edited, letters belong to it and mustn't choose tools. The test then follows the
// same text through the bar, undo, saving and reopening.
TEST_F(PagesTest, KeysWriteTextsWhileOneIsEdited) {
    editAlbum([&](CEditorWnd& editor) {
        EXPECT_EQ(editor.GetTitle(), "New pages");
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool);
        SendMessage(editor, WM_COMMAND, ids::EditTextTool);
        desktop.click(*editor.GetView(), at(60, 20));
        EXPECT_EQ(editor.GetSelectedTool(), EditTextsTool);
        // The title "Mountain week" gets " hasp 1!x" at its end, loses the x again, and its M is
        // replaced by F. This gives "Fountain week hasp 1!", which is checked below.
        desktop.press(VK_END);
        desktop.type(" hasp 1!x");
        desktop.press(VK_BACK);
        desktop.press(VK_HOME);
        desktop.press(VK_DELETE);
        desktop.type("F");
        EXPECT_EQ(editor.GetSelectedTool(), EditTextsTool) << "no letter was a shortcut";
        EXPECT_TRUE(context->IsEditingText());
        // Editing a text counts only while the editor has the focus.
        SetFocus(context->GetActiveBrowser()->PaneWindow());
        EXPECT_FALSE(context->IsEditingText()) << "the browser needs its shortcuts";
        SetFocus(*editor.GetView());
        // With a picture on the clipboard, pasting is disabled as long as the cursor is in a text.
        const OwnedImage photograph(KBLCreateImage(40, 30, 24));
        ASSERT_TRUE(KBLCopyImageToClipboard(editor, photograph.get(), CF_DIB, true));
        EXPECT_FALSE(IsCommandEnabled(editor, ids::EditorPaste)) << "it would take the place of the pages";
        EXPECT_FALSE(IsCommandEnabled(editor, ids::EditorCopy)) << "no letters are marked";
        desktop.press('A', MK_CONTROL);
        desktop.press('X', MK_CONTROL);
        EXPECT_EQ(clipboardText(), "Fountain week hasp 1!");
        desktop.press('V', MK_CONTROL);

        EXPECT_THAT(GetWindowText(GetParent(editor)), testing::HasSubstr(" *"));
        desktop.press(VK_ESCAPE);
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool);

        // Now the text is selected as an object, and its look changes at once.
        const HostState& look = editor.GetPages()->GetEditing()->OfDocument();
        const int size = look.number(ObjectCell::fontSize);
        desktop.press(VK_ESCAPE);
        // Puts a wrong size into the state without applying it to an object. Selecting the text
        // must replace it with the text's real size.
        look.put(ObjectCell::fontSize, std::bit_cast<int32_t>(99.F));
        desktop.click(*editor.GetView(), at(30, 20));
        EXPECT_EQ(look.number(ObjectCell::fontSize), size) << "the bar shows the selected text's";
        SendMessage(editor, WM_COMMAND, ids::TextBold);
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool);
        CComboEx& sizes = editor.GetBar().GetFontSizeCombo();
        SetFocus(sizes);
        // The comma is typed as the decimal sign, and moving the focus out of the field applies
        // the size.
        desktop.type("31,5");
        SetFocus(editor);
        SendMessage(editor, WM_COMMAND, ids::EditTextTool);
        EXPECT_EQ(std::bit_cast<float>(look.number(ObjectCell::fontSize)), 31.5F);
        EXPECT_TRUE(look.value(TextCommands::bold) & 1);

        // Choosing another font is a single undo step, and then the text has the focus again.
        const int face = look.number(ObjectCell::fontFace);
        const CFontCombo& fonts = editor.GetBar().GetFontCombo();
        desktop.press('A', MK_CONTROL);
        SetFocus(fonts);
        desktop.press(VK_F4);
        // Moves to a neighbour in the list, upwards unless the first font is selected, so that the
        // choice is another one.
        desktop.press(fonts.GetCurSel() > 0 ? VK_UP : VK_DOWN);
        desktop.press(VK_RETURN);
        EXPECT_NE(look.number(ObjectCell::fontFace), face);
        EXPECT_EQ(GetFocus(), HWND(editor));
        desktop.press('Z', MK_CONTROL);
        EXPECT_EQ(look.number(ObjectCell::fontFace), face);
        // Sets the field without typing, so that the list opens at 36 and one step down reaches
        // 48.
        SetWindowText(sizes, "36");
        SetFocus(sizes);
        for (const int key : {VK_F4, VK_DOWN, VK_RETURN})
            desktop.press(key);
        EXPECT_EQ(std::bit_cast<float>(look.number(ObjectCell::fontSize)), 48) << "the next in the list";
        EXPECT_EQ(GetFocus(), HWND(editor));
        desktop.press('Z', MK_CONTROL);

        SaveRequest request{.path = disk.path + "/album.kmp"};
        ASSERT_TRUE(editor.GetView()->SaveFile(request));
        EXPECT_THAT(textsIn(request.path), testing::HasSubstr("Fountain week hasp 1!"));
        // The origin is the path the pages came from. If it is the link itself, saving writes
        // through the link; if it is another file, the link is replaced by a file of its own.
        SaveRequest linked{.path = disk.path + "/link.kmp", .origin = disk.path + "/link.kmp"};
        std::filesystem::create_symlink("album.kmp", linked.path);
        ASSERT_TRUE(editor.GetView()->SaveFile(linked));
        EXPECT_TRUE(std::filesystem::is_symlink(linked.path)) << "its own file";
        linked.origin = request.path;
        ASSERT_TRUE(editor.GetView()->SaveFile(linked));
        EXPECT_FALSE(std::filesystem::is_symlink(linked.path)) << "another one's";
        ASSERT_TRUE(editor.OpenFile(request.path, nullptr));
        // Pages are read in the background, so their state can be checked only after this.
        waitForPages(editor);
        EXPECT_TRUE(editor.GetPages()->GetEditing());
        EXPECT_EQ(GetWindowText(GetParent(editor)).find(" *"), std::string::npos);
    });
}

// A number typed into the bar must be applied before any command runs, be it from a menu, from a
// key or from closing the window.
TEST_F(PagesTest, CommandsWaitForWhatIsTypedInTheBar) {
    editAlbum([&](CEditorWnd& editor) {
        const HostState& look = editor.GetPages()->GetEditing()->OfDocument();
        CEditorReBar& bar = editor.GetBar();
        const HWND sizes = bar.GetFontSizeCombo(), spacing = bar.GetLineSpacingEdit();
        desktop.click(*editor.GetView(), at(30, 20));
        const std::pair<const char*, std::function<void()>> commands[] = {
            {"31", [&] { SendMessage(editor, WM_COMMAND, ids::TextBold); }},
            {"32", [&] { desktop.press('I', MK_CONTROL); }},
            {"33",
             [&] {
                 // Cancels the question about saving, so that the window stays open for the next
                 // checks.
                 answer(IDCANCEL);
                 SendMessage(GetParent(editor), WM_CLOSE);
             }},
        };
        for (const auto& [number, command] : commands) {
            SetFocus(spacing);
            desktop.press('A', MK_CONTROL);
            // Typing "310" means 310 percent, which the text stores as 3.1. That is why a tenth of
            // the number is expected below.
            desktop.type(std::string(number) + "0");
            command();
            SetFocus(sizes);
            desktop.type(number);
            command();
            EXPECT_EQ(GetFocus(), HWND(editor)) << number;
            EXPECT_EQ(std::bit_cast<float>(look.number(ObjectCell::fontSize)), std::stof(number));
            EXPECT_EQ(std::bit_cast<float>(look.number(ObjectCell::lineSpacing)), std::stof(number) / 10);
        }
        // Closing runs twice, once after each field.
        EXPECT_EQ(questions, 2);

        // The fields show 17.3 and 121%.
        const std::pair<int, float> exact[] = {{ObjectCell::fontSize, 17.33F}, {ObjectCell::lineSpacing, 1.2075F}};
        for (const auto& [item, number] : exact)
            editor.GetPages()->GetEditing()->Apply(item, std::bit_cast<int32_t>(number));
        for (const HWND field : {sizes, spacing}) {
            SetFocus(field);
            desktop.press('I', MK_CONTROL);
        }
        for (const auto& [item, number] : exact)
            EXPECT_EQ(std::bit_cast<float>(look.number(item)), number) << "nobody has typed another one";

        SetFocus(sizes);
        desktop.press(VK_F4);
        desktop.press('I', MK_CONTROL);
        EXPECT_TRUE(bar.HasOpenList()) << "it has the keys";
        desktop.press(VK_ESCAPE);

        // Escape throws away the typed 55, with the list open or closed, and gives the focus back
        // to the editor.
        for (const bool isListOpen : {false, true}) {
            SetFocus(sizes);
            desktop.type("55");
            if (isListOpen) desktop.press(VK_F4);
            desktop.press(VK_ESCAPE);
            EXPECT_EQ(GetFocus(), HWND(editor));
            EXPECT_FALSE(bar.HasOpenList());
            EXPECT_EQ(std::bit_cast<float>(look.number(ObjectCell::fontSize)), 17.33F) << isListOpen;
        }
    });
}

TEST_F(PagesTest, TheStatusBarMeasuresThem) {
    editAlbum([&](CEditorWnd& editor) {
        const HWND view = *editor.GetView();
        const auto said = [&] { return saidBy(editor); };
        // Leaves the button pressed, so that the status bar can be read in the middle of the drag.
        const auto drag = [&](POINT from, POINT to) {
            desktop.moveTo(view, from);
            desktop.buttonDown();
            desktop.moveTo(view, to, MK_LBUTTON);
        };
        // The frame is drawn from (20, 60) to (55, 105), so it measures 35 x 45 mm. Moving it by
        // (50, 30) takes its corner to (70, 90). Whole pixels don't meet millimetres exactly, so
        // values slightly below are accepted too.
        const testing::Matcher<std::string> size = testing::MatchesRegex(" 3[45]\\.[0-9]+ x 4[45]\\.[0-9]+ mm"),
                                            place = testing::MatchesRegex(" (69|70)\\.[0-9]+, (89|90)\\.[0-9]+ mm");
        SendMessage(editor, WM_COMMAND, ids::TextFrameTool);
        desktop.moveTo(view, at(20, 60));
        EXPECT_EQ(said(), " " + GetAppText(ids::DragTextFrame));
        drag(at(20, 60), at(55, 105));
        EXPECT_THAT(said(), size) << "it is drawn";
        desktop.buttonUp();
        desktop.press(VK_ESCAPE);
        EXPECT_THAT(said(), size) << "it is selected";
        drag(at(30, 70), at(80, 100));
        EXPECT_THAT(said(), place) << "it is moved";
        // Escape during the drag puts the frame back, so its size is shown again although the
        // button is still down.
        desktop.press(VK_ESCAPE);
        EXPECT_THAT(said(), size) << "it isn't moved any more";
        desktop.buttonUp();

        desktop.click(view, at(30, 70)); // for the handles that turn it
        // The handle for turning lies just outside the upper right corner. Pulling it 60 pixels
        // down turns the frame clockwise by less than a right angle.
        const POINT corner = at(55, 60), handle = {corner.x + 8, corner.y - 8};
        drag(handle, {handle.x, handle.y + 60});
        EXPECT_THAT(said(), testing::MatchesRegex(" [0-9][0-9]\\.[0-9]°")) << "a bit to the right, not nearly around";
        desktop.press(VK_ESCAPE);
        EXPECT_THAT(said(), size);
        desktop.buttonUp();

        // A double click on the photograph starts distorting it, for which the bar gives advice
        // instead of measures.
        desktop.doubleClick(view, at(80, 100));
        EXPECT_EQ(said(), " " + GetAppText(ids::CornersDistort));
        desktop.press(VK_ESCAPE);
        EXPECT_THAT(said(), testing::HasSubstr(" x "));
    });
}

TEST_F(PagesTest, LettersOfSeveralSizesGetTheShownOne) {
    editAlbum([&](CEditorWnd& editor) {
        const HostState& look = editor.GetPages()->GetEditing()->OfDocument();
        const HWND sizes = editor.GetBar().GetFontSizeCombo();
        // Moving the cursor to one end unmarks the text and makes the state describe the letter
        // there.
        const auto sizeAt = [&](int end) {
            desktop.press(end);
            return std::bit_cast<float>(look.number(ObjectCell::fontSize));
        };
        SendMessage(editor, WM_COMMAND, ids::EditTextTool);
        desktop.click(*editor.GetView(), at(60, 20));
        const float first = sizeAt(VK_HOME);
        // Marks the first word, so the end of the title must keep its size when 12 is chosen.
        desktop.press(VK_RIGHT, MK_SHIFT | MK_CONTROL);
        const auto choose = [&](const std::string& size) {
            SetFocus(sizes);
            desktop.type(size);
            desktop.press(VK_RETURN);
        };
        choose("12");
        EXPECT_EQ(sizeAt(VK_END), first);
        desktop.press('A', MK_CONTROL);
        // The field shows 12 already because of the first word. Typing it again must still count,
        // since the other letters have another size.
        choose("12");
        EXPECT_EQ(sizeAt(VK_END), 12);
    });
}

// With several objects selected, none of the text controls may change anything or show something
// else afterwards.
TEST_F(PagesTest, SeveralObjectsHaveNoCommonLook) {
    editAlbum([&](CEditorWnd& editor) {
        const HostState& look = editor.GetPages()->GetEditing()->OfDocument();
        CEditorReBar& bar = editor.GetBar();
        // Everything the bar shows about a text, gathered in one value, so that a single
        // comparison covers all the attempts below.
        const auto shown = [&] {
            return std::tuple(bar.GetFontCombo().GetCurSel(), GetWindowText(bar.GetFontSizeCombo()),
                              bar.GetLineSpacingEdit().GetValue(), look.value(TextCommands::bold) & 1);
        };
        desktop.click(*editor.GetView(), at(30, 20));
        EXPECT_TRUE(IsCommandEnabled(editor, ids::TextBold));
        // Selects all objects, not just the title.
        SendMessage(editor, WM_COMMAND, ids::SelectWholePicture);
        EXPECT_FALSE(IsCommandEnabled(editor, ids::TextBold));
        const auto before = shown();
        desktop.press('B', MK_CONTROL);
        SetFocus(bar.GetFontCombo());
        desktop.press(std::get<0>(before) > 0 ? VK_UP : VK_DOWN);
        SetFocus(bar.GetFontSizeCombo());
        desktop.type("77");
        SetFocus(bar.GetLineSpacingEdit());
        desktop.press(VK_UP);
        SetFocus(editor);
        EXPECT_EQ(shown(), before);
        desktop.press(VK_ESCAPE);
        EXPECT_TRUE(IsCommandEnabled(editor, ids::TextBold)) << "for the next text";
    });
}

TEST_F(PagesTest, EscapeLeavesACellBeforeItsTable) {
    editAlbum([&](CEditorWnd& editor) {
        RECT page;
        pages->GetPageRect(&page);
        // The table spans 30 to 180 mm across and 60 to 150 mm down. Its centre is (105, 105), so
        // the double click below hits the middle one of its nine cells.
        const ObjectFrame frame =
            frameAround({page.left + 30000, page.top + 60000, page.left + 180000, page.top + 150000});
        // The block is allocated with room for a 3 x 3 table, and the next line fills that room in
        // place.
        RecordBlock record = makeObjectRecord(recordTable, frame, tableSizeOfTableData(3, 3), StyleReferences());
        tableAlloc_Init(static_cast<tagTABLEDATA*>(bodyOf(*record.header())), 3, 3);
        Holder<IVnxDrawObject> table;
        KceCreateInstance(CLSID_VnxTable, nullptr, 1, IVnxDrawObject::iid, table.outVoid());
        // The object is given its document before it reads the record and is inserted.
        table->Init(pages.get());
        ASSERT_EQ(table->WriteData(record.header()), S_OK);
        ASSERT_EQ(pages->InsertCustomObject(table.get(), 1, LayoutLayer::above, nullptr), S_OK);
        desktop.doubleClick(*editor.GetView(), at(105, 105));
        desktop.type("Two");
        // The first Escape ends the text in the cell but stays in the table, where letters are
        // still written. Two more leave the table altogether.
        desktop.press(VK_ESCAPE);
        EXPECT_EQ(editor.GetSelectedTool(), EditTextsTool);
        desktop.type("paper");
        desktop.press(VK_ESCAPE);
        desktop.press(VK_ESCAPE);
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool);
        SaveRequest request{.path = disk.path + "/table.kmp"};
        ASSERT_TRUE(editor.GetView()->SaveFile(request));
        EXPECT_THAT(textsIn(request.path), testing::HasSubstr("paper")) << "no letter was a shortcut";
    });
}

TEST_F(PagesTest, PicturesAreTakenAwayAndComeBack) {
    editAlbum([&](CEditorWnd& editor) {
        // Later counts are relative to this one, so the test doesn't depend on what the template
        // contains.
        const int all = objects();
        EXPECT_EQ(dropFiles(editor, {disk.path + "/lake.jpg"}), unsigned(DropNone)) << "it would replace the pages";
        desktop.press('P');
        desktop.press(VK_HOME);
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool) << "letters are no shortcuts";
        EXPECT_FALSE(IsCommandEnabled(editor, ids::DuplicateObjects));
        desktop.click(*editor.GetView(), at(80, 100));
        EXPECT_TRUE(IsCommandEnabled(editor, ids::DuplicateObjects));
        pages->AddPage(1);
        // The photograph stays selected on page 1, but commands for it must be disabled while
        // another page is shown.
        editor.GetView()->SetCurrentPage(2);
        EXPECT_FALSE(IsCommandEnabled(editor, ids::DuplicateObjects)) << "it is out of sight";
        editor.GetView()->SetCurrentPage(1);
        SendMessage(editor, WM_COMMAND, ids::EditTextTool);
        desktop.click(*editor.GetView(), at(60, 20));
        EXPECT_EQ(editor.GetSelectedTool(), EditTextsTool);
        editor.GetView()->SetCurrentPage(2);
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool) << "nobody writes where he sees nothing";
        editor.GetView()->SetCurrentPage(1);
        desktop.click(*editor.GetView(), at(80, 100));
        desktop.press('D', MK_CONTROL);
        EXPECT_EQ(objects(), all + 1);
        // The undone step belongs to page 1, so the view must go back there by itself.
        editor.GetView()->SetCurrentPage(2);
        desktop.press('Z', MK_CONTROL);
        EXPECT_EQ(objects(), all);
        EXPECT_EQ(editor.GetView()->GetCurrentPage(), 1) << "the user sees what has gone";
        desktop.click(*editor.GetView(), at(80, 100));
        desktop.press(VK_DELETE);
        EXPECT_EQ(objects(), all - 1);
        // Undoing the deletion also selects the object again: the copy below needs no click.
        desktop.press('Z', MK_CONTROL);
        EXPECT_EQ(objects(), all);

        // A pasted copy replaces the deleted object.
        desktop.press('C', MK_CONTROL);
        desktop.press(VK_DELETE);
        desktop.press('V', MK_CONTROL);
        EXPECT_EQ(objects(), all);
        // Text takes the place of the copied object on the clipboard. Pasting can then work only
        // if Shift+Delete has really put the object there.
        setClipboardText("no picture");
        desktop.press(VK_DELETE, MK_SHIFT);
        EXPECT_EQ(objects(), all - 1);
        ASSERT_TRUE(IsCommandEnabled(editor, ids::EditorPaste)) << "it was cut";
        desktop.press('V', MK_CONTROL);
        EXPECT_EQ(objects(), all);

        // A curve goes as a whole, also while its points are shown.
        Path path;
        RECT page;
        pages->GetPageRect(&page);
        // A triangle. The double click at (40, 120) hits the middle of its line from (20, 60) to
        // (60, 180), and the click that follows picks the corner at (60, 180).
        for (const SIZE millimetres : {SIZE{20, 60}, SIZE{60, 180}, SIZE{20, 180}})
            path.add({page.left + millimetres.cx * 1000, page.top + millimetres.cy * 1000}, nodeLine);
        auto record = makeCurveRecord(*toOutline(path), ShapeStyles{.pen = thinPen}.references());
        Holder<IVnxDrawObject> curve;
        KceCreateInstance(CLSID_VnxCurve, nullptr, 1, IVnxDrawObject::iid, curve.outVoid());
        curve->Init(pages.get());
        ASSERT_EQ(curve->WriteData(record->header()), S_OK);
        ASSERT_EQ(pages->InsertCustomObject(curve.get(), 1, LayoutLayer::above, nullptr), S_OK);
        desktop.doubleClick(*editor.GetView(), at(40, 120));
        EXPECT_EQ(editor.GetSelectedTool(), EditTextsTool);
        desktop.click(*editor.GetView(), at(60, 180));
        // A corner is picked, yet the whole curve must be cut, and one undo must bring it back.
        desktop.press('X', MK_CONTROL);
        EXPECT_EQ(objects(), all);
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool);
        desktop.press('Z', MK_CONTROL);
        EXPECT_EQ(objects(), all + 1) << "in one step";
        // Takes the curve away again, so that the number of objects is back to the first count.
        desktop.press(VK_DELETE);

        // A photograph from another program is added only when the user chooses its position.
        const OwnedImage photograph(KBLCreateImage(40, 30, 24));
        ASSERT_TRUE(KBLCopyImageToClipboard(editor, photograph.get(), CF_DIB, true));
        desktop.press('V', MK_CONTROL);
        EXPECT_EQ(objects(), all);
        EXPECT_EQ(editor.GetSelectedTool(), PicturePlaceTool) << "the status bar tells how it is placed";
        desktop.drag(*editor.GetView(), at(230, 160), at(270, 190));
        EXPECT_EQ(objects(), all + 1);
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool);

        // Undo takes back only what has just begun.
        const std::pair<const char*, std::function<void()>> beginnings[] = {
            {"paste", [&] { desktop.press('V', MK_CONTROL); }},
            {"new text", [&] { SendMessage(editor, WM_COMMAND, ids::TextFrameTool); }},
            {"drag",
             [&] {
                 desktop.moveTo(*editor.GetView(), at(250, 175));
                 desktop.buttonDown();
                 desktop.moveTo(*editor.GetView(), at(200, 150), MK_LBUTTON);
             }},
        };
        for (const auto& [name, begin] : beginnings) {
            begin();
            // The first two are recognised by their tool. The drag keeps the selection tool, but
            // its view holds the mouse.
            EXPECT_TRUE(editor.GetSelectedTool() != SelectionTool || GetCapture() == *editor.GetView()) << name;
            desktop.press('Z', MK_CONTROL);
            EXPECT_EQ(editor.GetSelectedTool(), SelectionTool) << name;
            EXPECT_EQ(objects(), all + 1) << name;
        }
        // Letting go after the cancelled drag mustn't record a move. The next undo therefore
        // removes the placed photograph.
        desktop.buttonUp();
        desktop.press('Z', MK_CONTROL);
        EXPECT_EQ(objects(), all) << "the drag wasn't a step";
        desktop.press(VK_TAB);
        EXPECT_EQ(editor.GetSelectedTool(), ZoomTool);
    });
}

TEST_F(PagesTest, MenusNameTheKeysThatWork) {
    editAlbum([&](CEditorWnd& editor) {
        // Opening a popup deletes items and cuts key names from it, so each question gets a
        // freshly loaded menu. The result begins with the tab, or is empty if no key is named.
        const auto keyOf = [&](UINT command) {
            const CMenu all = LoadMenu(GetResourceModule(), ids::EditorMenu);
            SendMessage(editor, WM_INITMENUPOPUP, WPARAM(GetSubMenu(all, 0)));
            const std::string text = GetMenuString(all, command, MF_BYCOMMAND);
            return text.substr(std::min(text.find('\t'), text.size()));
        };
        EXPECT_EQ(keyOf(ids::ZoomTool), "") << "letters are no shortcuts";
        EXPECT_EQ(keyOf(ids::EditorSave), "\tCtrl+S");
        EXPECT_EQ(keyOf(ids::ZoomCloser), "\tNum +");
        // The position of a fixed spot on the page reveals the zoom: it moves when the key zooms
        // in, and returns when the whole page is shown.
        const POINT whole = at(10, 10);
        desktop.press(VK_ADD);
        EXPECT_NE(at(10, 10), whole);
        desktop.press(VK_NUMPAD0);
        EXPECT_EQ(at(10, 10), whole);
        EXPECT_EQ(keyOf(ids::ReturnToBrowser), "\tEnter");
        answer(IDCANCEL); // to the question whether to save the pages
        // Enter returns to the browser, which raises the question about the unsaved pages.
        desktop.press(VK_RETURN);
        EXPECT_EQ(questions, 1);

        SendMessage(editor, WM_COMMAND, ids::EditTextTool);
        desktop.click(*editor.GetView(), at(60, 20));
        EXPECT_EQ(keyOf(ids::ReturnToBrowser), "") << "it begins a line";
        // Outside a text and without the selection tool, letters are shortcuts again.
        SendMessage(editor, WM_COMMAND, ids::ZoomTool);
        EXPECT_EQ(keyOf(ids::ZoomTool), "\tZ");
    });
}

TEST_F(PagesTest, GrowWithTheWindowUntilEscape) {
    editAlbum([&](CEditorWnd& editor) {
        // The width of 200 mm in pixels, as a measure of the zoom.
        const auto width = [&] { return at(200, 0).x - at(0, 0).x; };
        const int before = width();
        desktop.click(*editor.GetView(), at(80, 100));
        editor.ToggleFullScreen();
        EXPECT_GT(width(), before);
        // Escape undoes one thing at a time: first the selection or the text, then the full
        // screen.
        desktop.press(VK_ESCAPE);
        EXPECT_TRUE(editor.IsFullScreen()) << "it only deselects";
        EXPECT_FALSE(editor.IsCommandEnabled(ViewCommand::HasSelection));
        desktop.press(VK_ESCAPE);
        EXPECT_FALSE(editor.IsFullScreen());
        EXPECT_EQ(width(), before);

        SendMessage(editor, WM_COMMAND, ids::EditTextTool);
        desktop.click(*editor.GetView(), at(60, 20));
        editor.ToggleFullScreen();
        EXPECT_EQ(editor.GetSelectedTool(), EditTextsTool);
        desktop.press(VK_ESCAPE);
        EXPECT_TRUE(editor.IsFullScreen()) << "it only ends the text";
        // A zoom that the user has chosen must outlast the full screen, whereas the fitted one
        // above goes back to its former size.
        editor.GetView()->ZoomIn(nullptr);
        const int zoomed = width();
        editor.ToggleFullScreen();
        EXPECT_EQ(width(), zoomed);
    });
}

TEST_F(PagesTest, AreFreedWhenTheyAreClosed) {
    editAlbum([&](CEditorWnd& editor) {
        // Leaves a duplicate, steps to undo and an unfinished text behind, each of which could
        // keep the document alive.
        desktop.click(*editor.GetView(), at(80, 100));
        desktop.press('D', MK_CONTROL);
        SendMessage(editor, WM_COMMAND, ids::EditTextTool);
        desktop.click(*editor.GetView(), at(60, 20));
        desktop.type("x");
        answer(IDNO);
        ASSERT_TRUE(editor.OpenFile(picture("a.jpg"), nullptr));
        // Release() returns the number of references left. After the matching AddRef() a result of
        // 1 means that just the test's own holder remains; the composer still exists here, so it
        // must have given up its reference too.
        pages->AddRef();
        EXPECT_EQ(pages->Release(), 1U) << "only this test holds them";
    });
}

TEST_F(PagesTest, OtherDrawingsAreOnlyShown) {
    // The names from b to e fix the order in which stepping to the next file visits them.
    const std::string drawing = disk.path + "/b.kmf", damaged = disk.path + "/c.kmf";
    picture("d.jpg");
    ASSERT_TRUE(copyFile(albumPage(), disk.path + "/e.kmp"));
    start([&](CMainFrame&) {
        const auto made = open(albumPage());
        ASSERT_TRUE(made);
        // The template has one page, so the drawing ends up with three.
        made->AddPage(1);
        made->AddPage(2);
        ASSERT_EQ(Holder<IVnxDocumentFile>::query(made.get())->SaveFile(drawing.c_str(), true), S_OK);
    });
    // Cuts the drawing off after 3000 bytes, so that it can't be read.
    outputOf("head -c 3000 " + drawing + " > " + damaged);
    edit(drawing, [&](CEditorWnd& editor) {
        // Three groups: what pages allow when they are only shown, what needs pages that can be
        // changed, and what works on pictures alone.
        const UINT shown[] = {ids::EditorPrint, ids::EditorCopy, ids::NextPage, ids::PageAsPicture, ids::ZoomCloser},
                   edited[] = {ids::EditorSave, ids::PageSelectTool, ids::EditTextTool, ids::ExportPagesPdf},
                   ofPictures[] = {ids::EditorRotateLeft, ids::ShowHistogram, ids::EditorCrop, ids::ActualSize};
        const auto expect = [&](std::span<const UINT> commands, bool isEnabled) {
            for (const UINT id : commands)
                EXPECT_EQ(IsCommandEnabled(editor, id), isEnabled) << id;
        };
        expect(shown, true);
        expect(edited, false);
        expect(ofPictures, false);
        SendMessage(editor, WM_COMMAND, ids::EditorCopy);
        desktop.press(VK_F12);
        desktop.press(VK_F12);
        EXPECT_EQ(editor.GetView()->GetCurrentPage(), 3);
        EXPECT_FALSE(IsCommandEnabled(editor, ids::NextPage));

        // From here on the drawing can be changed. Undo must still be disabled, which shows that
        // neither the copying nor this step was recorded.
        desktop.press(VK_F12, MK_CONTROL | MK_SHIFT | MK_ALT);
        EXPECT_FALSE(IsCommandEnabled(editor, ids::EditorUndo)) << "copying changes nothing";
        SendMessage(editor, WM_COMMAND, ids::EditorPaste);
        EXPECT_TRUE(editor.GetPages()->GetEditing()->CanApply()) << "a drawing is pasted as one object";
        SendMessage(editor, WM_COMMAND, ids::EditorUndo);
        expect(edited, true);
        expect(ofPictures, false);
        EXPECT_FALSE(editor.GetView()->CanReplace(drawing)) << "it is written as pages, under another name";

        answer(IDNO); // undoing counts as a change
        editor.GoTo(PictureStep::Next);
        waitForPages(editor);
        // When stepping through a folder, an unreadable file shows its message in the view, and no
        // dialog interrupts the user.
        EXPECT_EQ(GetWindowText(*editor.GetView()), "c.kmf couldn't be opened.");
        editor.GoTo(PictureStep::Next);
        EXPECT_EQ(name(editor), "d.jpg");
        expect(ofPictures, true);
        EXPECT_EQ(editor.GetSelectedTool(), ZoomTool);

        editor.GoTo(PictureStep::Next);
        waitForPages(editor);
        // A .kmp file can be changed as soon as it is open, unlike the .kmf file above.
        expect(edited, true);
        EXPECT_EQ(editor.GetSelectedTool(), ZoomTool) << "the keys go on stepping";
        EXPECT_FALSE(editor.CanOpenAgain()) << "nothing was changed";
        desktop.press('A', MK_CONTROL);
        desktop.press(VK_DELETE);
        EXPECT_TRUE(editor.CanOpenAgain()) << "the objects were deleted";
    });
}

TEST_F(PagesTest, MissingFontsAreToldOnce) {
    const std::string page = disk.path + "/b.kmp", copy = disk.path + "/c.kmp", font = "Inter";
    std::string bytes = readTextFile(albumPage()).value();
    // The wrong name is as long as the right one, so the positions of all other data in the file
    // stay the same. It no longer contains the sought name, so the search moves on.
    for (size_t at = bytes.find(font); at != bytes.npos; at = bytes.find(font, at))
        bytes.replace(at, font.size(), "Intex");
    ASSERT_TRUE(replaceFile(page, bytes) && replaceFile(copy, bytes));
    edit(albumPage(), [&](CEditorWnd& editor) {
        EXPECT_EQ(saidBy(editor).find("fonts"), std::string::npos) << "it has all";
        ASSERT_TRUE(editor.OpenFile(page, nullptr));
        // The first missing font is told in a message, which is answered with OK.
        waitForPages(editor, IDOK);
        EXPECT_THAT(asked, testing::HasSubstr("aren't installed. Others are used instead: Intex"));
        // Neither another file with the same missing font nor the first one opened again may bring
        // up the message. The status bar still names the font.
        for (const std::string& file : {copy, page}) {
            ASSERT_TRUE(editor.OpenFile(file, nullptr));
            waitForPages(editor);
            EXPECT_THAT(saidBy(editor), testing::HasSubstr("Intex"));
        }
        EXPECT_EQ(questions, 1);
    });
}

// Uses small PostScript programs as files, since their reading can be made to last, to fail or to
// succeed at will.
struct ReadingTest : PagesTest {
    std::string program(const std::string& name, const std::string& text) const {
        const std::string path = disk.path + "/" + name;
        std::ofstream(path) << "%!PS-Adobe-3.0\n%%BoundingBox: 0 0 90 90\n%%EndComments\n" << text << "\n";
        return path;
    }
    // A negative progress means that the file isn't being read.
    bool isRunning() const { return KpxGetLoadProgress(endless) >= 0; }
    // The loop never ends, so its reading stops only if the editor gives it up. The sound program
    // draws two pages. The files are written while the members are initialised, after the base
    // class has made its folder.
    const std::string endless = program("b.ps", "{} loop"), damaged = program("c.ps", "nonsense"),
                      sound = program("d.ps", "0 0 9 9 rectfill showpage 9 9 9 9 rectfill showpage");
};

TEST_F(ReadingTest, TheWindowAnswersMeanwhile) {
    edit(picture("a.jpg"), [&](CEditorWnd& editor) {
        // Waits until the reading has really begun. Without this, the checks that it stops could
        // pass before it had started.
        const auto read = [&] {
            ASSERT_TRUE(editor.GetPages() && editor.GetPages()->IsReading());
            ASSERT_TRUE(pumpUntil([&] { return isRunning(); }));
        };
        ASSERT_TRUE(editor.OpenFile(endless, nullptr));
        read();
        // The file changes while it is being read. The clock then moves on by 5 seconds, long
        // enough for a question to turn up if it didn't wait.
        ASSERT_TRUE(replaceFile(endless, *readTextFile(endless) + "\n"));
        answer(IDNO);
        desktop.advance(5000);
        EXPECT_EQ(questions, 0) << "whether to open it again can wait until it has been read";
        EXPECT_THAT(GetWindowText(*editor.GetView()), testing::HasSubstr("%"));
        EXPECT_EQ(GetWindowText(GetParent(editor)), "b.ps - Editor");
        for (const UINT id : {ids::EditorPrint, ids::EditorCopy, ids::PageAsPicture, ids::ChangeDrawing, ids::NextPage})
            EXPECT_FALSE(IsCommandEnabled(editor, id)) << id;
        SetFocus(editor);
        desktop.press(VK_F12, MK_CONTROL | MK_SHIFT | MK_ALT); // ignored, since there are no pages yet
        // Escape gives up reading and goes back to the picture that was shown before.
        desktop.press(VK_ESCAPE);
        EXPECT_EQ(name(editor), "a.jpg") << "it is there again";
        EXPECT_TRUE(pumpUntil([&] { return !isRunning(); })) << "nobody wants it any more";

        editor.GoTo(PictureStep::Next);
        read();
        // Steps on while the endless file is still being read, so this works only if the editor
        // lets go of it.
        editor.GoTo(PictureStep::Next); // doesn't wait for the previous file
        waitForPages(editor);
        EXPECT_THAT(GetWindowText(*editor.GetView()), testing::MatchesRegex("c.ps couldn't be opened. .+"));
        EXPECT_FALSE(IsCommandEnabled(editor, ids::EditorPrint));
        editor.GoTo(PictureStep::Next);
        waitForPages(editor);
        EXPECT_EQ(editor.GetView()->GetPageCount(), 2);
        EXPECT_TRUE(IsCommandEnabled(editor, ids::EditorPrint));

        // Opened directly, a damaged file raises a message and leaves the former pages in place.
        // When stepping, the message stood in the view instead.
        ASSERT_TRUE(editor.OpenFile(damaged, nullptr));
        waitForPages(editor, IDOK);
        EXPECT_THAT(asked, testing::MatchesRegex("c.ps couldn't be opened. .+"));
        EXPECT_EQ(name(editor), "d.ps") << "what can't be opened leaves it alone";
        waitForPages(editor);
        SendMessage(editor, WM_COMMAND, ids::ChangeDrawing);
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool);

        ASSERT_TRUE(replaceFile(sound, "%!PS\nnonsense"));
        // The file can't be read any more, so the pages shown before come back. They now differ
        // from their file and count as unsaved, which is why the next opening asks.
        editor.OpenAgain();
        waitForPages(editor, IDOK);
        ASSERT_TRUE(editor.GetView());
        EXPECT_EQ(editor.GetView()->GetPageCount(), 2) << "what was shown comes back";
        EXPECT_TRUE(editor.CanOpenAgain()) << "and is in no file";
        answer(IDNO);

        // Two pages are finished before the error, so these are kept and the message speaks of a
        // part.
        ASSERT_TRUE(replaceFile(sound, "%!PS\nshowpage showpage nonsense"));
        ASSERT_TRUE(editor.OpenFile(sound, nullptr));
        waitForPages(editor, IDOK);
        EXPECT_THAT(asked, testing::MatchesRegex(".+Only a part of d.ps could be opened. .+"));
        EXPECT_EQ(editor.GetView()->GetPageCount(), 2);

        ASSERT_TRUE(editor.OpenFile(endless, nullptr));
        read();
        // Closing the window must stop the reading as well.
        SendMessage(GetParent(editor), WM_CLOSE);
        EXPECT_TRUE(pumpUntil([&] { return !isRunning(); })) << "nobody sees it any more";
    });
}

// An editor that was opened for a file is closed if the file can't be read.
TEST_F(ReadingTest, WithoutAFileThereIsNoEditor) {
    // One file for each way to fail: a program with an error, pages that were cut off, and a
    // picture without content.
    const std::string pages = disk.path + "/e.kmp", photograph = disk.path + "/f.jpg";
    ASSERT_TRUE(replaceFile(pages, readTextFile(albumPage())->substr(0, 3000)));
    ASSERT_TRUE(replaceFile(photograph, "\xFF\xD8\xFF\xE0 and nothing more"));
    start([&](CMainFrame& frame) {
        CAppContext& context = frame.GetContext();
        for (const std::string& file : {damaged, pages, photograph}) {
            // The message for a picture appears inside OpenFileInEditor(), so its answer must be
            // ready before the call. For the others it comes later, while waitForPages() runs.
            if (file == photograph) answer(IDOK); // pictures are read at once and show a message
            if (context.OpenFileInEditor(file, true, 0))
                waitForPages(dynamic_cast<CEditorWnd&>(*context.GetLastEditor()), IDOK);
            desktop.pump();
            EXPECT_FALSE(context.GetLastEditor()) << file;
            // The text is emptied as it is checked, so each file must bring its own message.
            EXPECT_THAT(std::exchange(asked, {}), testing::HasSubstr(path::fileName(file) + " couldn't be opened."));
        }
        context.OpenFileInEditor(endless, true, 0);
        ASSERT_TRUE(pumpUntil([&] { return isRunning(); }));
        // The editor was opened just for this file, so giving up the reading closes it too.
        desktop.press(VK_ESCAPE);
        EXPECT_FALSE(context.GetLastEditor());
        EXPECT_TRUE(pumpUntil([&] { return !isRunning(); }));
        // One message for each of the three files. Giving up the endless one asks nothing.
        EXPECT_EQ(questions, 3);

        frame.NewEmptyEditor();
        // The file goes into the empty editor that is already there. Escape must then leave that
        // editor open and empty, as it was.
        context.OpenFileInEditor(endless, true, 0);
        desktop.press(VK_ESCAPE);
        ASSERT_TRUE(context.GetLastEditor()) << "this one was there before";
        EXPECT_EQ(context.GetLastEditor()->GetFileName(), "");
    });
}
} // namespace
