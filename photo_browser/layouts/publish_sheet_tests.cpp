/*
 * Plays scripts of user actions against the wizard and checks what its windows, messages and pages
 * show in between. A test passes a list of steps to run, which builds a new CPublishSheet, opens
 * it as a dialog and lets the steps act in order while it is open. Steps click, type and choose,
 * or compare, mainly through shows, which reads the places from the composer. A script must also
 * close the wizard, including any question that this brings up, or the dialog would not return.
 */
#include "photo_browser/layouts/publish_sheet.h"

#include <fstream>

#include "KPX5Res_page_dialogs_ids.h"
#include "KPX5Res_page_wizard_ids.h"
#include "imaging/metadata/test_commands.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/unsaved_work.h"
#include "photo_browser/layouts/test_pages.h"
#include "photo_browser/publishing/test_wizard.h"
#include "platform/base/file.h"
#include "platform/base/memory_use.h"
#include "platform/base/path.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/controls/list_view.h"

using namespace KPX5Res_ids;

namespace {
struct PageWizard : testing::Test, WizardSteps, TestPages {
    WidgetGround ground{1200, 780};
    CAppContext context;
    std::vector<std::string> files;
    std::unique_ptr<CPublishSheet> sheet;

    void SetUp() override {
        for (const char* name : {"a.png", "b.png", "c.png"})
            savePicture(files.emplace_back(folder.path + "/" + name), RGB(10, 20, 30));
        // The wizard writes its choices to the settings when it closes, so without these lines a
        // test would begin with what the one before it has left.
        SettingsWriteInt(CPublishSheet::section, "PlaceMethod", CPublishSheet::inOrder);
        SettingsWriteInt(CPublishSheet::section, "TemplateCategory", 3); // shows the templates of all categories
        SettingsWriteDword(CPublishSheet::section, "SkipImageSelectPage", 0);
    }
    int run(std::deque<Step> script) {
        // DoModal is called directly and not through Run, so the composer has to be initialized
        // here. The sheet exists only while the script plays, and steps must not use it
        // afterwards.
        sheet = std::make_unique<CPublishSheet>(ground, files, context, core.cache);
        EXPECT_TRUE(sheet->composer.Initialize());
        sheet->leftOut = {"film.avi"};
        const int result = play(std::move(script), [this] { return sheet->DoModal(); });
        sheet.reset();
        return result;
    }

    static Step chooses(const std::string& name) { // selects a template
        return [name] {
            const HWND list = control(PageTemplates);
            LVFINDINFO wanted;
            wanted.flags = LVFI_STRING;
            wanted.psz = name;
            // The search begins before the first item and returns -1 if no template has this name.
            const auto found = SendMessage(list, LVM_FINDITEM, WPARAM(-1), LPARAM(&wanted));
            ASSERT_GE(found, 0) << name;
            LVITEM item;
            item.state = item.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
            SendMessage(list, LVM_SETITEMSTATE, WPARAM(found), LPARAM(&item));
        };
    }
    // Compares all places: first letter of the picture, its fit, and "t" if it is turned.
    Step shows(const std::string& expected) {
        // "a2 b2t - - " means that a and b are trimmed, b is also turned, and two places are
        // empty. The digit is the value of the fit, where 2 is trimmed, the usual one.
        return [this, expected] {
            std::string found;
            for (int place = 0; place < sheet->composer.GetPlaceCount(); ++place) {
                const auto* slot = sheet->composer.GetSlot(place);
                found += slot ? path::fileName(slot->path).substr(0, 1) + std::to_string(slot->fit.size) +
                                    (slot->fit.turn ? "t " : " ")
                              : "- ";
            }
            EXPECT_EQ(found, expected);
        };
    }
    static POINT middleOf(HWND window, double x, double y) {
        const RECT client = GetClientRect(window);
        return {LONG(client.right * x), LONG(client.bottom * y)};
    }
    const Step next = clicks(PageWizardNext), back = clicks(PageWizardBack);
    static void agree() { memoryHost().press(VK_RETURN); }
    static void refuse() { memoryHost().press(VK_ESCAPE); }
};

TEST_F(PageWizard, LeadsFromPicturesToAFile) {
    std::ofstream(files.emplace_back(folder.path + "/broken.jpg")) << "\xFF\xD8 and no more";
    const std::string saved = folder.path + "/pages.kmp";
    // Two places a page make two pages for three pictures, since the broken file is reported and
    // left out. Finishing without having saved brings up a question, also after the file dialog
    // was cancelled. Going back and forth clears the note "Saved.", so the pages are saved a
    // second time before the last step closes the wizard.
    const int result = run({
        [] { EXPECT_NE(GetWindowText(control(PageStepDescription)).find("film.avi"), std::string::npos); },
        next,
        chooses("10 x 15 cm"),
        [] { EXPECT_FALSE(control(HeaderText)) << "this one has no texts"; },
        next,
        [] { EXPECT_NE(message().find("\nbroken.jpg"), std::string::npos) << message(); },
        agree,
        shows("a2 b2 c2 - "),
        [] { EXPECT_EQ(GetWindowText(control(CurrentPlacePage)), "Page 1 of 2"); },
        next,
        next,
        [] { EXPECT_NE(message().find("printed in full"), std::string::npos) << message(); },
        refuse,
        clicks(SavePages),
        refuse, // cancels the file dialog, so the pages aren't saved
        next,
        [] { EXPECT_FALSE(message().empty()); },
        refuse,
        clicks(SavePages),
        [saved] { memoryHost().type(saved); },
        agree,
        [] { EXPECT_EQ(GetWindowText(control(AboutSavingPages)), "Saved."); },
        back,
        next,
        [] { EXPECT_NE(GetWindowText(control(AboutSavingPages)), "Saved.") << "the pages may have changed"; },
        clicks(SavePages),
        [this] { memoryHost().type(folder.path + "/again.kmp"); },
        agree,
        next,
    });
    EXPECT_EQ(result, IDOK);
    EXPECT_TRUE(fileExists(saved));
}

TEST_F(PageWizard, DoesntCopyMoreThanTheDiskHolds) {
    auto huge = File::open(files.emplace_back(folder.path + "/huge.jpg"), FileMode::create);
    // More than the free disk space and the whole memory together, so the file can't fit, however
    // much memory could help out.
    ASSERT_TRUE(huge->setSize(diskSpace(cacheFolder())->free + machineMemory())); // sparse, so it takes no room itself
    // Placing in order fails because of the huge file, but placing by hand goes on with a. When
    // the user then asks for new pages in order, this fails again, and the page made by hand must
    // survive it: new pages may replace the old only once the pictures can be read.
    run({
        next,
        chooses("10 x 15 cm"),
        next,
        [] { EXPECT_NE(message().find("free on the disk"), std::string::npos) << message(); },
        agree,
        [] { SendMessage(control(PlaceMethod), CB_SETCURSEL, CPublishSheet::byHand); },
        next,
        clicks(PlacePicture),
        back,
        [] { SendMessage(control(PlaceMethod), CB_SETCURSEL, CPublishSheet::inOrder); },
        next,
        clicks(IDNO), // wants new pages
        agree,
        shows("a2 - "), // the pages arranged by hand are still there
        next,
        agree, // keeps them
        clicks(IDCANCEL),
        clicks(IDNO),
    });
}

TEST_F(PageWizard, DropsTheEmptyPageThatPlacingHasAdded) {
    // The second picture fills the only page, so placing adds another one for the next picture.
    // Leaving the step removes that page if it is still empty, but not one that came from the
    // button.
    run({
        next,
        chooses("10 x 15 cm"),
        [] { SendMessage(control(PlaceMethod), CB_SETCURSEL, CPublishSheet::byHand); },
        next,
        clicks(PlacePicture),
        clicks(PlacePicture),
        shows("a2 b2 - - "),
        next,
        shows("a2 b2 "),
        back,
        clicks(AddPlacePage),
        next,
        shows("a2 b2 - - "), // an empty page that the user has added is kept
        refuse,
        clicks(IDNO),
    });
}

TEST_F(PageWizard, KeepsWorkDoneByHandUntilAllOfItIsSomewhere) {
    std::string kept;
    // Printing a range doesn't count as keeping the pages, so finishing and cancelling both ask,
    // and the end of the session stores a copy. Printing all pages does count, until the next
    // picture is placed. Returning to the template step and going on then asks whether the pages
    // made by hand should stay.
    const int result = run({
        next,
        chooses("10 x 15 cm"),
        [] { SendMessage(control(PlaceMethod), CB_SETCURSEL, CPublishSheet::byHand); },
        next,
        clicks(PlacePicture),
        clicks(PlacePicture),
        clicks(PlacePicture),
        next,
        clicks(PrintPages),
        clicks(PageRange),
        clicks(IDOK),
        [this] { memoryHost().type(folder.path + "/test.pdf"); },
        agree,
        [] { EXPECT_EQ(GetWindowText(control(AboutPrinting)), "Done. Only saved pages can be changed later."); },
        next,
        [] { EXPECT_NE(message().find("printed in full"), std::string::npos) << message(); },
        refuse,
        clicks(IDCANCEL),
        [] { EXPECT_NE(message().find("printed in full"), std::string::npos) << message(); },
        refuse,
        [&] {
            // Sent directly, so the handler has finished when the notice is fetched, and the
            // wizard stays open for the remaining steps.
            SendMessage(*sheet, WM_ENDSESSION, true); // the session ends
            kept = TakeUnsavedNotice();
        },
        clicks(PrintPages),
        clicks(AllPages),
        clicks(IDOK),
        [this] { memoryHost().type(folder.path + "/all.pdf"); },
        agree,
        back,
        clicks(PlacePicture),
        clicks(IDCANCEL),
        [] { EXPECT_NE(message().find("printed in full"), std::string::npos) << "it came after printing"; },
        refuse,
        back,
        next, // the user has corrected a title, and wants to print the same pages again
        [] { EXPECT_NE(message().find("by hand"), std::string::npos) << message(); },
        agree,
        next,
        next,
        clicks(IDNO),
    });
    EXPECT_EQ(result, IDOK);
    EXPECT_NE(kept.find(".kmp"), std::string::npos) << "the next start tells where they are";
}

TEST_F(PageWizard, KeepsTheTextsOfPagesThatStay) {
    const auto writes = [](const char* header) -> Step {
        return [header] { SetDlgItemText(GetParent(control(HeaderText)), HeaderText, header); };
    };
    const auto says = [this](const char* expected) -> Step {
        return [this, expected] {
            const std::string pdf = folder.path + "/a.pdf";
            Holder<IVnxDocumentFile>::query(sheet->composer.GetDocument())->ExportPdf(pdf.c_str(), {});
            EXPECT_EQ(outputOf("pdftotext -nopgbrk " + pdf + " - | head -1"), expected);
        };
    };
    // Emptying a place is handwork, so the wizard asks before it replaces the pages. If they stay,
    // they take the texts written last, although the template chosen meanwhile has no fields for
    // texts.
    run({
        next,
        chooses("Album page"),
        [] {
            // The click opens a menu and doesn't return before it closes, so the keys that choose
            // its first entry have to be scheduled beforehand.
            memoryHost().later([] {
                memoryHost().press(VK_HOME);
                memoryHost().press(VK_RETURN);
            });
            clicks(FooterNames)();
        },
        [] { EXPECT_EQ(GetWindowText(control(FooterText)), "{DATE}, {PAGE}/{PAGES}{PAGE}"); },
        writes("Summer"),
        next,
        [] { memoryHost().click(control(PlacementView), middleOf(control(PlacementView), 0.4, 0.4)); },
        clicks(EmptyPlace),
        back,
        writes("Autumn"),
        chooses("10 x 15 cm"),
        next,
        agree, // keeps the pages
        says("Autumn\n"),
        back,
        chooses("Album page"),
        [] { EXPECT_EQ(GetDlgItemText(GetParent(control(HeaderText)), HeaderText), "Autumn"); },
        writes("Winter"),
        next,
        agree,
        says("Winter\n"),
        clicks(IDCANCEL),
        clicks(IDNO),
    });
}

TEST_F(PageWizard, HearsTheUserWhileADrawingIsRead) {
    std::ofstream(files.emplace_back(folder.path + "/endless.ps")) << "%!PS\n{} loop\n";
    // Schedules itself again until the progress window is active, and only then presses Escape;
    // earlier the key would reach the wizard. It refers to itself, so it must live until the
    // script has ended.
    const std::function<void()> giveUp = [&] {
        const bool isWaiting = GetClassName(GetActiveWindow()) == "WND_KPXPUBLISHPROGRESS";
        isWaiting ? memoryHost().press(VK_ESCAPE) : memoryHost().later(giveUp);
    };
    run({
        next,
        chooses("10 x 15 cm"),
        [&] {
            // Must come before next, which returns only when the waiting is over.
            memoryHost().later(giveUp);
            next();
        },
        [] { EXPECT_TRUE(control(PageTemplates)) << "without that drawing it would go on"; },
        refuse,
    });
}

TEST_F(PageWizard, GivesPicturesTheTurnThatTheFieldsShow) {
    const auto chooses = [](int list, int item) -> Step {
        return [=] {
            SendMessage(control(list), CB_SETCURSEL, WPARAM(item));
            // CB_SETCURSEL sends no notification, so the one that a user's choice would cause is
            // sent by hand.
            SendMessage(GetParent(control(list)), WM_COMMAND, MAKEWPARAM(list, CBN_SELCHANGE), LPARAM(control(list)));
        };
    };
    const auto goesTo = [](double y) -> Step {
        return [y] { memoryHost().click(control(PlacementView), middleOf(control(PlacementView), 0.5, y)); };
    };
    // The local lambda hides the fixture's function of the same name, hence the qualified call.
    const Step opens = PageWizard::chooses("10 x 15 cm");
    // Turning b changes the field for the next pictures too. Selecting the place of a sets the
    // field back, and therefore c, which replaces a, isn't turned.
    run({
        next,
        opens,
        [] { SendMessage(control(PlaceMethod), CB_SETCURSEL, CPublishSheet::byHand); },
        next,
        clicks(PlacePicture),
        chooses(PictureTurn, 1),
        clicks(PlacePicture),
        shows("a2 b2t - - "),
        clicks(PreviousPlacePage),
        goesTo(0.3), // shows that a isn't turned
        clicks(PlacePicture),
        shows("c2 b2t - - "),
        clicks(IDCANCEL),
        clicks(IDNO),
    });
    savePicture(files.emplace_back(folder.path + "/upright.png"), RGB(10, 20, 30), 40, 60);
    // Only the new picture is higher than wide, so it alone is turned. Another fit leaves its turn
    // as it is. When a replaces it, a takes over the fit from the field but not the turn, and as
    // the last place is filled, an empty page follows.
    run({
        next,
        opens,
        [] { SendMessage(control(PlaceMethod), CB_SETCURSEL, CPublishSheet::turnedToFit); },
        next,
        shows("a2 b2 c2 u2t "),
        clicks(NextPlacePage),
        goesTo(0.7),
        chooses(KPX5Res_ids::PictureFit, 1),
        shows("a2 b2 c2 u1t "),
        clicks(PlacePicture),
        shows("a2 b2 c2 a1 - - "),
        clicks(IDCANCEL),
        clicks(IDNO),
    });
}

TEST_F(PageWizard, PlacesByHand) {
    const auto picture = [](int index) {
        RECT item;
        // The message reads this field as input, the part of the item that is wanted, before it
        // overwrites the rectangle.
        item.left = LVIR_ICON;
        SendMessage(control(PlacedImages), LVM_GETITEMRECT, WPARAM(index), LPARAM(&item));
        return POINT{item.left + 20, item.top + 20};
    };
    const auto drags = [&](int index, double x, double y) -> Step {
        return [=] {
            POINT from = picture(index), to = middleOf(control(PlacementView), x, y);
            // List and page view are different windows, so both points are converted to screen
            // coordinates.
            ClientToScreen(control(PlacedImages), &from);
            ClientToScreen(control(PlacementView), &to);
            memoryHost().drag(nullptr, from, to);
        };
    };
    // A drag fills the place under the pointer, while the button fills the selected place and
    // moves on to the next; c is the last picture, so a second click places it again, over b. Left
    // returns to the place just filled, so that it can be emptied. New pages made at the end count
    // as unchanged, which is why the last cancel closes the wizard at once.
    run({
        next,
        chooses("10 x 15 cm"),
        [] {
            SendMessage(control(PlaceMethod), CB_SETCURSEL, CPublishSheet::byHand);
            SendMessage(control(TemplateFit), CB_SETCURSEL, 1);
        },
        next,
        shows("- - "),
        drags(1, 0.5, 0.7),
        shows("- b1 "),
        drags(2, 0.02, 0.5), // drops the picture beside the page
        shows("- b1 "),
        [] { memoryHost().click(control(PlacementView), middleOf(control(PlacementView), 0.5, 0.3)); },
        clicks(PlacePicture), // places the picture that was dragged last, and selects the next place
        shows("c1 b1 "),
        clicks(PlacePicture),
        shows("c1 c1 - - "), // a page was added
        clicks(PreviousPlacePage),
        clicks(DeletePlacePage),
        agree,
        shows("- - "),
        clicks(PlacePicture),
        shows("c1 - "),
        [] {
            SetFocus(control(PlacementView));
            memoryHost().press(VK_LEFT);
        },
        clicks(EmptyPlace),
        shows("- - "),
        clicks(PlacePicture),
        shows("c1 - "),
        clicks(IDCANCEL),
        [] { EXPECT_NE(message().find("printed in full"), std::string::npos) << message(); },
        refuse, // closes the question with Escape
        back,
        next,
        [] { EXPECT_NE(message().find("placed pictures by hand"), std::string::npos) << message(); },
        agree,
        shows("c1 - "),
        back,
        next,
        clicks(IDNO), // makes new pages
        shows("- - "),
        clicks(IDCANCEL), // doesn't ask, since the pages are unchanged
    });
}
} // namespace
