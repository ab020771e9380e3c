// Shows the photo browser's bars and controls in one window, to check them.
//   widget_gallery [--picture FILE] [--scale 1.5] [--light] [--previews FOLDER]
// --picture runs without a display and saves a picture. --previews shows the preview controls of dialogs with the
// pictures of a folder.
#include <cstdlib>

#include "KPX5Res_command_bars_ids.h"
#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "interface/own_messages.h"
#include "interface/status_bar_ex.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/widgets/browser_rebar.h"
#include "photo_browser/widgets/editor_rebar.h"
#include "platform/base/time.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/win_app.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"
#include "tools/widget_gallery/gallery_browser.h"
#include "tools/widget_gallery/previews_page.h"
#include "tools/widget_gallery/specimens.h"

namespace {
constexpr int otherSkin = 100, nextTool = 101;
constexpr uint64_t loadingTime = 3000; // time before a picture with previews is saved, in milliseconds

// If the skin cannot be loaded, the current skin and theme stay in use. The theme is taken before
// the move, since the pointer is null afterwards.
void loadSkin(const char* name) {
    auto skin = std::make_unique<CSkin>();
    if (!skin->Load(name)) return;
    setTheme(skin->GetTheme());
    SetAppSkin(std::move(skin));
}

// The main window when no folder of previews is given. Its controls report through OnCommand,
// which writes what they tell into the status bar.
class Gallery : public CWnd {
public:
    bool open() {
        if (!Create({.cx = px(1280), .cy = px(800), .lpszName = "Widget gallery"})) return false;
        browserBar.Create({0, 0, px(1280), 0}, *this, 25041);
        editorBar.Create({0, px(28), px(1280), px(28)}, *this, 25042);
        editorBar.ShowBands(false, true);
        editorBar.SetToolMode(toolMode);
        // The callback passes browser.get() to the folder combo, so the object must be stored in
        // the member before OpenPath is called, which runs the callback when the folder opens.
        browser = std::make_unique<GalleryBrowser>(GetApplicationState().cache, [this] { fillFolders(); });
        browser->OpenPath("/usr/share/icons", {}, true);

        const int top = 130;
        skinButton.Create(*this, otherSkin, placeAt(16, top, 110, 26), WS_CHILD | WS_VISIBLE | WS_TABSTOP,
                          "Other skin");
        toolButton.Create(*this, nextTool, placeAt(134, top, 110, 26), WS_CHILD | WS_VISIBLE | WS_TABSTOP, "Next tool");
        buttons.create(*this, 16, top + 44);
        colorParts.create(*this, 16, top + 200);
        fields.create(*this, 360, top);
        lists.create(*this, 700, top);
        sheet.create(*this, 700, top + 300);

        status.Create(*this, 59393, {}, WS_CHILD | WS_VISIBLE);
        status.SetPanes({{.text = "Use the controls: what they tell is written here"},
                         {.width = px(80), .text = "50 items"},
                         {.width = px(170), .text = "3 selected (26.8 MB)"}});
        ShowWindow(*this, SW_SHOW);
        return true;
    }

private:
    // Built once, at the first call. Messages without an entry here are left to the map of CWnd.
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{CWnd::GetMessageMap(), on<WM_PAINT>(&Gallery::OnPaint),
                                    on<WM_SIZE>(&Gallery::OnSize), on<WM_DESTROY>(&Gallery::OnDestroy)};
        return map;
    }

    // Enables all commands, so that the bars show their pictures in colour.
    bool HandleCommand(const CommandRequest& request) override {
        // Commands are only answered when a bar asks about them; a request with another purpose
        // gets false. GoForward is refused, so one command stays unavailable beside the others.
        return request.purpose == CommandRequest::Ask && request.id != KPX5Res_ids::GoForward;
    }

    void OnPaint() {
        const CPaintDC dc(*this);
        FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_3DFACE));
    }

    // Stacks the bars over the full width: the editor bar begins where the current height of the
    // browser bar ends.
    void OnSize() {
        RECT client;
        GetClientRect(*this, &client);
        SetWindowPos(browserBar, nullptr, 0, 0, client.right, browserBar.GetBarHeight(), SWP_NOZORDER);
        SetWindowPos(editorBar, nullptr, 0, browserBar.GetBarHeight(), client.right, editorBar.GetBarHeight(),
                     SWP_NOZORDER);
        // The window can get a size before open() has created the status bar, hence the test. A
        // status bar finds its own place when it receives WM_SIZE.
        if (status) SendMessage(status, WM_SIZE);
    }

    void OnDestroy() { PostQuitMessage(0); }

    // Handles the gallery's own buttons, then writes the command into the first pane and passes it
    // on to CWnd. A click on the skin button shows "Command 100, notice 0: Other skin".
    Answer OnCommand(UINT id, int code, HWND control) override {
        if (id == otherSkin) {
            light = !light;
            loadSkin(light ? "light.ksk" : defaultSkinName);
            // The controls are told after the new skin is in place, so that they read its values
            // and not the old ones; the redraw comes last for the same reason.
            SendMessageToDescendants(*this, MSG_SKIN_CHANGED);
            RedrawWindow(*this, nullptr, true, true);
        } else if (id == nextTool) {
            // Goes through 1 to 6 in a circle: 3 becomes 4, and 6 becomes 1 because 6 % 6 is 0.
            toolMode = toolMode % 6 + 1;
            editorBar.SetToolMode(toolMode);
        } else if (id == KPX5Res_ids::CropShape && code == CBN_SELCHANGE) {
            CropSpec spec;
            editorBar.GetCropSpec(spec, false);
            editorBar.EnableCropSize(true);
        }
        if (status) {
            const std::string text = control ? GetWindowText(control) : std::string();
            status.SetPaneText(0, "Command " + std::to_string(id) + ", notice " + std::to_string(code) +
                                      (text.empty() ? "" : ": " + text));
        }
        return CWnd::OnCommand(id, code, control);
    }

    // Runs from the browser's callback each time a folder has been opened.
    void fillFolders() { browserBar.GetFolderCombo().Fill(browser.get(), nullptr); }

    CBrowserReBar browserBar;
    CEditorReBar editorBar;
    // Holds a folder opened in the shared cache context, so the gallery has to be destroyed before
    // that context is closed.
    std::unique_ptr<GalleryBrowser> browser;
    CButton skinButton, toolButton;
    Buttons buttons;
    ColorParts colorParts;
    Fields fields;
    Lists lists;
    Sheet sheet;
    CStatusBarEx status;
    int toolMode = 3;
    bool light = false;
};

// InitInstance prepares the libraries and opens one of the two windows, Run handles messages or
// saves the picture, and ExitInstance takes everything down again.
struct App : CWinApp {
    bool InitInstance() override {
        std::string skin = defaultSkinName;
        for (size_t i = 0; i < arguments.size(); ++i) {
            if (arguments[i] == "--light") skin = "light.ksk";
            // Applied while the arguments are read, since the sizes of the screen and the windows
            // go through px() later.
            if (i + 1 < arguments.size() && arguments[i] == "--scale")
                setScreenScale(std::atof(arguments[i + 1].c_str()));
            if (i + 1 < arguments.size() && arguments[i] == "--picture") picture = arguments[i + 1];
            if (i + 1 < arguments.size() && arguments[i] == "--previews") folder = arguments[i + 1];
        }
        // The screen in memory gets its size before a window is created on it.
        if (!picture.empty()) memoryHost().screens.screen = memoryHost().screens.workArea = {0, 0, px(1280), px(800)};
        SetResourceModule(LoadResourceLibrary("KPX5Res"));
        loadSkin(skin.c_str());
        KpxInit();
        const KpxPreviewParams noCache;
        // Both windows read this context from the application state while they open, so it must be
        // there first.
        GetApplicationState().cache = KpxContextCreate_V5(nullptr, &noCache);
        // A folder selects the page of previews instead of the gallery. Just one of the two
        // pointers is set, and Run tells by previews which window is open.
        if (!folder.empty()) {
            previews = std::make_unique<PreviewsPage>();
            mainWindow = previews.get();
            return previews->open(folder);
        }
        gallery = std::make_unique<Gallery>();
        mainWindow = gallery.get();
        return gallery->open();
    }
    // Without --picture this is the usual message loop. Otherwise the loop body runs at least
    // once, which is all the gallery gets; with previews it repeats for 3000 ms so that pictures
    // loaded in the background can arrive.
    int Run() override {
        if (picture.empty()) return CWinApp::Run();
        const uint64_t end = GetTickCount64() + (previews ? loadingTime : 0);
        do {
            KpxCheckForEvents(0);
            memoryHost().pump();
        } while (GetTickCount64() < end);
        const bool saved = memoryHost().saveScreen(picture);
        // The exit code tells a calling script whether the picture was written.
        return saved ? EXIT_SUCCESS : EXIT_FAILURE;
    }
    // Delivers the library's events while the window is in normal use; the loop in Run does the
    // same when a picture is saved.
    bool OnIdle(int count) override {
        KpxCheckForEvents(0);
        return CWinApp::OnIdle(count);
    }
    // The order matters: the windows use the cache context, so they go first, then the context,
    // then the library. The exchange leaves null in the application state, so that no closed
    // context can be found there.
    int ExitInstance() override {
        gallery.reset();
        previews.reset();
        KpxContextClose(std::exchange(GetApplicationState().cache, nullptr));
        KpxDone();
        SetAppSkin(nullptr);
        return exitCode;
    }

    std::string picture, folder;
    std::unique_ptr<Gallery> gallery;
    std::unique_ptr<PreviewsPage> previews;
};
} // namespace

int main(int count, char** arguments) { return App().Main(count, arguments); }
