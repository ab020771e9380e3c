#include <algorithm>

#include "KPX5Res_command_bars_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/widgets/browser_rebar.h"
#include "photo_browser/widgets/editor_rebar.h"
#include "photo_browser/widgets/test_widgets.h"
#include "platform/base/places.h"

namespace {

// ---- the editor's ---------------------------------------------------------------------------------------------------

struct Editor : WidgetGround {
    Editor()
        : WidgetGround(1200, 300) {
        EXPECT_EQ(bar.Create({0, 0, 1200, 28}, *this, 25042), 1);
        memoryHost().pump();
    }
    HWND find(int id) const {
        HWND found = nullptr;
        EnumChildWindows(bar, [&](HWND child) {
            // Returning false ends the enumeration at the first match; without a match the result
            // is null.
            if (GetDlgCtrlID(child) == id) found = child;
            return !found;
        });
        return found;
    }
    // Returns "kind first second:width x height" with the texts of the two fields.
    std::string choose(int shape, bool keep = false) {
        // CB_SETCURSEL sends no notification to the parent, so the new shape takes effect in
        // GetCropSpec(). The fields are therefore read after that call.
        if (shape >= 0) SendMessage(find(KPX5Res_ids::CropShape), CB_SETCURSEL, WPARAM(shape));
        CropSpec spec;
        bar.GetCropSpec(spec, keep);
        return std::to_string(spec.kind) + " " + std::to_string(spec.first) + " " + std::to_string(spec.second) + ":" +
               GetWindowText(find(KPX5Res_ids::CropWidth)) + "x" + GetWindowText(find(KPX5Res_ids::CropHeight));
    }
    CEditorReBar bar;
};

TEST(EditorReBar, TurnsTheShapeIntoNumbers) {
    Editor editor;
    // The steps build on each other. Kind 1 counts in tenths, so 130 is shown as 13.0. Shape 2
    // first gives 640 x 480, but after shape 7 has set 800 x 600, that size survives shape 0 and
    // is what shape 2 gives at the end.
    const std::pair<int, const char*> steps[] = {
        {0, "0 1 1: 1024.0 x 768.0 "},  {4, "1 130 90: 13.0 x  9.0 "},  {1, "1 10 10:  1.0 x  1.0 "},
        {2, "2 640 480:  640 x  480 "}, {7, "2 800 600:  800 x  600 "}, {0, "0 1 1: 800.0 x 600.0 "},
        {2, "2 800 600:  800 x  600 "},
    };
    for (const auto& [shape, expected] : steps)
        EXPECT_EQ(editor.choose(shape), expected) << shape;

    SetWindowText(editor.find(KPX5Res_ids::CropWidth), "1000");
    // Shape -1 leaves the selection alone, and keep stops the call from putting the shape's own
    // size over the typed 1000.
    EXPECT_EQ(editor.choose(-1, true), "2 1000 600:1000x  600 ") << "what was typed holds";
    editor.bar.SwapCropSize();
    EXPECT_EQ(editor.choose(-1, true), "2 600 1000:  600 x 1000 ");

    editor.bar.EnableCropSize(true);
    EXPECT_TRUE(IsWindowEnabled(editor.find(KPX5Res_ids::CropWidth)));
    // The same call enables the fields for shape 2 but must leave them disabled for shape 0.
    editor.choose(0);
    editor.bar.EnableCropSize(true);
    EXPECT_FALSE(IsWindowEnabled(editor.find(KPX5Res_ids::CropWidth)));
}

TEST(EditorReBar, ShowsWhatTheToolCanBeTold) {
    using namespace KPX5Res_ids;
    // Must come before the bar is created, or settings saved earlier would hide the defaults
    // checked below.
    SettingsDeleteKeyTree("Rebars\\EditorRebar");
    const std::vector<int> options{CropShape,         CropWidth, CropHeight,    CropToSelection,
                                   CropAutomatically, ApplyTool, RedEyeStrength};
    const std::pair<int, std::vector<int>> modes[] = {{3, {CropShape, CropWidth, CropHeight, CropToSelection}},
                                                      {4, {CropAutomatically, ApplyTool}},
                                                      {6, {RedEyeStrength}},
                                                      {1, {}}};
    Editor editor;
    // One bar goes through the modes in turn, so each step also checks that the controls of the
    // mode before are hidden. Mode 1 shows none of them.
    for (const auto& [mode, shown] : modes) {
        editor.bar.SetToolMode(mode);
        for (const int option : options)
            EXPECT_EQ(IsWindowVisible(editor.find(option)), std::ranges::count(shown, option) > 0) << mode << option;
    }
    EXPECT_EQ(editor.bar.GetAutoCrop().GetCheck(), BST_CHECKED) << "at the first start";
    EXPECT_EQ(editor.bar.GetValueEdit().GetValue(), 5);
    editor.bar.GetAutoCrop().SetCheck(BST_UNCHECKED);
    // Destroying the bar saves its settings. The fallback values 7 and 0 differ from the expected
    // ones, so a missing entry fails the test.
    DestroyWindow(editor.bar);
    EXPECT_EQ(SettingsReadDword("Rebars\\EditorRebar", "AutoCrop", 7), 0U);
    EXPECT_EQ(SettingsReadInt("Rebars\\EditorRebar", "BandCount", 0), 4);
}

TEST(EditorReBar, NothingOfTheToolBeforeIsLeft) {
    Editor editor;
    const auto shown = [&](int mode) {
        editor.bar.SetToolMode(mode);
        // Lets pending painting finish, so that the picture shows the new mode.
        memoryHost().pump();
        const Pixels picture = memoryHost().picture(editor.bar);
        return std::vector(picture->bits, picture->bits + picture->byteCount());
    };
    // Taken before another mode was shown, as the reference: after modes 3 and 4, the bar must
    // look the same byte for byte.
    const auto redEyes = shown(6);
    for (const int before : {3, 4}) {
        shown(before);
        EXPECT_TRUE(shown(6) == redEyes) << before;
    }
}

// ---- the browser's --------------------------------------------------------------------------------------------------

struct Browser : BrowserPane {
    // Puts a library context into the global application state, where the destructor has to clear
    // it again.
    explicit Browser(const std::string& path) {
        KpxInit();
        const KpxPreviewParams params;
        GetApplicationState().cache = KpxContextCreate_V5(nullptr, &params);
        folder = KpxFolderOpenFromPath(GetApplicationState().cache, path.c_str());
    }
    ~Browser() override {
        // Undoes the constructor in reverse: the folder goes before its context and the library
        // last. The exchange leaves no dangling context in the application state.
        KpxFolderClose(folder, false);
        KpxContextClose(std::exchange(GetApplicationState().cache, nullptr));
        KpxDone();
    }
    HWND PaneWindow() const override { return window; }
    KpxFolder GetFolder() const override { return folder; }
    std::string GetFolderPath() const override { return {}; }
    std::string GetFolderDisplayName() const override { return {}; }
    bool OpenPath(const std::string& path, const std::string&, bool) override {
        hear(path);
        return true;
    }
    bool OpenDuplicate(KpxFolder other, const std::string&, bool) override {
        KpxItemInfo info;
        KpxFolderGetItemInfo(other, nullptr, &info, KpxSkipIcons);
        // The prefix tells this apart from OpenPath(), which reports the bare path.
        hear(std::string("folder ") + info.path);
        return true;
    }
    bool FocusFile(const std::string&) override { return false; }
    void CopyViewFrom(BrowserPane*, KpxFolder) override {}
    bool IsEditingLabel() const override { return false; }
    void PrintFolder() override {}
    KpxFolder folder = nullptr;
    HWND window = nullptr;
};

struct Address : WidgetGround {
    Address()
        : WidgetGround(1200, 300)
        , browser("/usr/share/fonts") {
        EXPECT_TRUE(bar.Create({0, 0, 1200, 28}, *this, 25041));
        // The ground itself plays the browser's window, so a test can see the focus return to it.
        browser.window = *this;
        combo().Fill(&browser, nullptr);
        memoryHost().pump();
    }
    // Answers commands without recording them, so that takeHeard() yields just the browser's
    // reports.
    Answer OnCommand(UINT, int, HWND) override { return 0; }
    CFolderCombo& combo() { return bar.GetFolderCombo(); }
    void type(const std::string& text, int end) {
        memoryHost().click(combo(), {60, 10});
        EXPECT_TRUE(combo().IsEditing());
        const HWND edit = GetFocus();
        SetWindowText(edit, text);
        MSG key{edit, WM_KEYDOWN, WPARAM(end)};
        // Hands the key straight to the field, as a message loop would before dispatching it.
        CWnd::FromHandle(edit)->PreTranslateMessage(key);
        EXPECT_FALSE(combo().IsEditing());
    }
    // Declared before the bar, and so destroyed after it, since the combo was filled with a
    // pointer to it.
    Browser browser;
    CBrowserReBar bar;
};

TEST(FolderCombo, ShowsTheWayDownAndOpensWhatIsTyped) {
    Address address;
    const int shown = address.combo().GetCurSel();
    // Stops the test here, as the lines below would otherwise use negative indexes.
    ASSERT_GE(shown, 2);
    EXPECT_EQ(address.combo().GetItemPath(shown), "/usr/share/fonts");
    EXPECT_EQ(address.combo().GetItemPath(shown - 1), "/usr/share");
    EXPECT_EQ(address.combo().GetItemPath(shown - 2), "/usr");

    address.type("/tmp", VK_RETURN);
    EXPECT_EQ(takeHeard(), "/tmp");
    EXPECT_EQ(GetFocus(), address.browser.PaneWindow()) << "the next keys are for the pictures";
    address.type("/tmp", VK_ESCAPE);
    EXPECT_EQ(takeHeard(), "");
    address.type("~", VK_RETURN);
    EXPECT_EQ(takeHeard(), homeFolder());
    // Has to be queued first, because type() doesn't return until the message is closed. That no
    // step is left afterwards proves that the message appeared.
    memoryHost().later([] { memoryHost().press(VK_RETURN); }); // closes the message that tells what is wrong
    address.type("/tmp/nobody has made this", VK_RETURN);
    EXPECT_FALSE(memoryHost().stepsLeft());
    EXPECT_EQ(takeHeard(), "");
    // Typing the name of a listed place opens its folder by handle, whereas a typed path goes
    // through OpenPath().
    const std::string home = address.combo().GetText(0);
    address.type(home, VK_RETURN);
    EXPECT_TRUE(takeHeard().starts_with("folder /")) << "places in the list go by their names";

    address.combo().FillSearchRoots(nullptr);
    EXPECT_FALSE(address.combo().GetSelectedFolders().empty());
    EXPECT_EQ(address.combo().GetText(address.combo().GetCount() - 1), GetAppText(KPX5Res_ids::OtherFolderText));
}
} // namespace
