// Shows every control, menu and dialog of the platform in one window, to check them.
//   control_gallery [--views] [--picture FILE] [--scale 1.5] [--light]
// --views shows the second page: trees, lists and bars. --open with the ID of one of its buttons shows what that opens.
// --picture runs without a display and saves a picture with the dialogs and the menu open.
#include <algorithm>
#include <cstdlib>
#include <functional>
#include <string>
#include <vector>

#include "Gallery_dialogs_ids.h"
#include "platform/base/message_queue.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"
#include "platform/windows/theme.h"
#include "tools/control_gallery/specimens.h"

// Builds a window full of sample controls, then either runs it for the user or drives it without a
// display and saves a picture. Arguments are read first, because the theme and the scale must be
// set before sizes and brushes are worked out. Buttons and shortcut keys arrive as WM_COMMAND in
// the window procedure, which passes them to one switch. Picture mode sends itself the same
// commands, and queues its steps before it opens something modal. The resources are loaded at the
// first use and shared by all parts of the gallery.
HMODULE galleryResources() {
    static HMODULE module = LoadResourceLibrary("Gallery");
    return module;
}

namespace {
// Serves both template dialogs. Only OK and Cancel close them, and the ID becomes the result. The
// ID is meaningful only for WM_COMMAND, hence the check of the message beside it.
intptr_t sheet(HWND dialog, UINT message, WPARAM wParam, LPARAM) {
    if (message == WM_INITDIALOG) return true;
    int id = LOWORD(wParam);
    if (message != WM_COMMAND || (id != IDOK && id != IDCANCEL)) return false;
    EndDialog(dialog, id);
    return true;
}

// Takes a place within the window and converts it, as menus are placed on the screen. The chosen
// item is returned instead of sent, and isn't used, so a choice just closes the menu.
void showMenu(HWND window, POINT place) {
    ClientToScreen(window, &place);
    HMENU menu = LoadMenu(galleryResources(), Gallery_ids::SampleMenu);
    TrackPopupMenu(menu, TPM_RETURNCMD, place.x, place.y, window);
    DestroyMenu(menu);
}

void question(HWND window) {
    MessageBox(window, "Prints already has a file named DSC_2041.jpg.\nReplace it?", "Convert",
               MB_YESNO | MB_ICONQUESTION);
}
void failure(HWND window) {
    MessageBox(window, "DSC_2044.jpg couldn't be saved: the disk is full.\nThe picture on disk is unchanged.",
               "Convert", MB_OK | MB_ICONERROR);
}

// The control is the window that sent the command. It is null for a shortcut key, and only the
// drag needs it.
void command(HWND window, int id, HWND control) {
    static bool light = false;
    switch (id) {
    case ShowQuestion: question(window); break;
    case ShowError: failure(window); break;
    case ShowMenu: showMenu(window, {px(208), px(502)}); break;
    case PictureMenu: showMenu(window, {px(856), px(44)}); break;
    case ShowSearch: DialogBoxParam(galleryResources(), Gallery_ids::SearchDialog, window, sheet, 0); break;
    case ShowThumbnails: DialogBoxParam(galleryResources(), Gallery_ids::ThumbnailsDialog, window, sheet, 0); break;
    case DragSource: startDrag(control); break;
    case ShowPreferences:
    case ShowSearchSheet: showSheet(window, id == ShowSearchSheet); break;
    case ShowOpenFile:
    case ShowSaveFile:
    case ShowFolder:
    case ShowColor:
    case ShowFont: showCommonDialog(window, id); break;
    case OtherTheme:
    case Gallery_ids::SwitchTheme:
        light = !light;
        setTheme(light ? lightTheme() : darkTheme());
        break;
    }
}

LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND) command(window, LOWORD(wParam), HWND(lParam));
    // Loaded icons keep the colours they were loaded with, so they are loaded again.
    if (message == WM_SYSCOLORCHANGE) recolorIcons(window);
    // Only this one remark gets the error colour. The brush returned paints the background behind
    // its text.
    if (message == WM_CTLCOLORSTATIC && GetDlgCtrlID(HWND(lParam)) == ErrorRemark) {
        SetTextColor(HDC(wParam), themeColor(Color::Error));
        return LRESULT(themeBrush(Color::Face));
    }
    if (message == WM_DESTROY) PostQuitMessage(0);
    // Commands and colour changes also go on to the default handling.
    return DefWindowProc(window, message, wParam, lParam);
}

HWND createGallery(bool views) {
    registerSamples();
    WNDCLASS windowClass;
    windowClass.lpfnWndProc = procedure;
    windowClass.hbrBackground = themeBrush(Color::Face);
    windowClass.hCursor = LoadCursor(StockCursor::Arrow);
    windowClass.lpszClassName = "ControlGallery";
    RegisterClass(windowClass);
    // Created without WS_VISIBLE and shown only after its controls have been added, so it doesn't
    // appear half built.
    HWND window = CreateWindowEx(WS_EX_CONTROLPARENT, "ControlGallery", "Control gallery", WS_CLIPCHILDREN, 0, 0,
                                 px(1280), px(800), nullptr, 0, nullptr);
    if (views) {
        addViews(window);
        ShowWindow(window, SW_SHOW);
        return window;
    }
    // The order of creation is also the order in which Tab visits the controls.
    for (auto part : {addButtons, addFields, addBars, addLists, addDrags, addIcons})
        part(window);
    addHeading(window, "Menu", 856, 20);
    addHeading(window, "Question", 856, 220);
    addHeading(window, "Error", 856, 408);
    ShowWindow(window, SW_SHOW);
    return window;
}

// Each step opens a modal dialog or menu within the previous one. The last step saves the picture with all of them.
int savePicture(const std::string& file, bool views, int command) {
    MemoryHost& desktop = memoryHost();
    // The screen is made exactly as large as the window, so the picture shows the gallery and
    // nothing around it.
    desktop.screens.screen = desktop.screens.workArea = {0, 0, px(1280), px(800)};
    HWND window = createGallery(views);
    if (views) {
        // Lets the window paint itself before the first picture is taken.
        desktop.pump();
        bool saved = command || desktop.saveScreen(file);
        // Queued before the command is sent, because a modal dialog keeps SendMessage from
        // returning. The dialog's own loop takes the picture first and then closes the dialog with
        // Escape.
        desktop.later([&] { saved = desktop.saveScreen(file); });
        desktop.later([&] { desktop.press(VK_ESCAPE); });
        if (command) SendMessage(window, WM_COMMAND, WPARAM(command));
        return saved ? EXIT_SUCCESS : EXIT_FAILURE;
    }
    // Moves whatever was opened last, since that is the active window. The flags leave its size,
    // order and activation alone.
    auto moveFront = [](int x, int y) {
        SetWindowPos(GetActiveWindow(), nullptr, px(x), px(y), 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    };
    bool saved = false;
    const std::function<void()> steps[] = {
        [&] {
            moveFront(856, 244);
            // Posted, not sent: sending would return only after the error box had closed, and this
            // step would never finish before the next one.
            PostMessage(window, WM_COMMAND, ShowError);
        },
        [&] {
            moveFront(856, 432);
            PostMessage(window, WM_COMMAND, PictureMenu);
        },
        [&] {
            for (int i = 0; i < 3; ++i)
                desktop.press(VK_DOWN);
        },
        [&] { saved = desktop.saveScreen(file); },
    };
    for (const auto& step : steps)
        desktop.later(step);
    // One Escape for each open level, from the inside out: the menu, the error and the question.
    for (int open = 0; open < 3; ++open)
        desktop.later([&] { desktop.press(VK_ESCAPE); });
    // Blocks while all queued steps run within it. They refer to local variables such as saved, so
    // those must live until this returns.
    question(window);
    return saved ? EXIT_SUCCESS : EXIT_FAILURE;
}
} // namespace

int main(int count, char** arguments) {
    std::vector<std::string> words(arguments + 1, arguments + count);
    std::string picture;
    int command = 0;
    bool views = std::find(words.begin(), words.end(), "--views") != words.end();
    for (size_t i = 0; i < words.size(); ++i) {
        if (words[i] == "--light") setTheme(lightTheme());
        // The value is the next word. An option at the very end without one is ignored, and if an
        // option is repeated, the last one counts.
        if (i + 1 < words.size() && words[i] == "--scale") setScreenScale(std::atof(words[i + 1].c_str()));
        // A word that is no number gives 0, which stands for no command.
        if (i + 1 < words.size() && words[i] == "--open") command = std::atoi(words[i + 1].c_str());
        if (i + 1 < words.size() && words[i] == "--picture") picture = words[i + 1];
    }
    if (!picture.empty()) return savePicture(picture, views, command);
    HWND window = createGallery(views);
    HACCEL keys = LoadAccelerators(galleryResources(), Gallery_ids::GalleryKeys);
    MSG message;
    while (GetMessage(&message)) {
        // Shortcut keys come first, then keys such as Tab that move between controls. A message
        // used up by either must not be dispatched again.
        if (TranslateAccelerator(window, keys, message) || IsDialogMessage(window, message)) continue;
        TranslateMessage(message);
        DispatchMessage(message);
    }
    return EXIT_SUCCESS;
}
