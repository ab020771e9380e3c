// Opens the dialogs for printing and exporting the pages of a drawing, or for converting them to a picture:
//   page_dialogs print|pdf|picture FILE [--picture FILE] [--page N] [--click ID]... [--scale 1.5] [--light]
// --picture runs without a display and saves a picture of the dialog after the clicks.
#include <algorithm>
#include <cstdio>
#include <thread>

#include "common/components/drawing_library.h"
#include "common/drawing/document.h"
#include "common/drawing/views.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/editor_views/page_output.h"
#include "platform/base/path.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/win_app.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"

namespace {
// Collects the options, opens a drawing with a view and shows the dialog chosen by the first plain
// word. For a picture, plan() first queues key presses, clicks and pauses on the desktop in
// memory, to be played once the dialog is open. The last of these steps saves the picture and ends
// the process, so run() returns its exit code only if the dialog ends before that.
struct Wishes {
    std::string dialog, file, picture, skin = defaultSkinName;
    int page = 0;
    std::vector<int> clicks;

    void take(const std::string& word, const std::string& value) {
        if (word == "--picture") picture = value;
        // Takes effect at once. As main() reads all options before it creates anything, the later
        // calls of px() use this scale.
        if (word == "--scale") setScreenScale(std::atof(value.c_str()));
        if (word == "--page") page = std::atoi(value.c_str());
        if (word == "--click") clicks.push_back(std::atoi(value.c_str()));
    }
};

// Searches the window that is active at the time of the call, so it must be called when a step
// runs and not when it is queued. Returning false ends the search at the first match; without a
// match the result is null.
HWND controlWith(int id) {
    HWND found = nullptr;
    EnumChildWindows(GetActiveWindow(), [&](HWND window) {
        if (GetDlgCtrlID(window) == id) found = window;
        return !found;
    });
    return found;
}

void plan(const Wishes& wishes) {
    MemoryHost& desktop = memoryHost();
    desktop.screens.screen = desktop.screens.workArea = {0, 0, px(1280), px(800)};
    if (wishes.dialog == "pdf") desktop.later([&] { desktop.press(VK_RETURN); }); // accepts the file name
    // Each step presses Ctrl+Tab once, so "--page 2" moves on twice and 0 keeps the first page.
    for (int i = 0; i < wishes.page; ++i)
        desktop.later([&] { desktop.press(VK_TAB, MK_CONTROL); });
    // The id is copied, since the loop variable is gone when the step runs.
    for (const int id : wishes.clicks)
        desktop.later([&, id] { desktop.click(controlWith(id), {px(8), px(8)}); });
    // These are 20 short steps, 400 ms in all, and not a single long one, so that the desktop gets
    // control between them.
    for (int i = 0; i < 20; ++i) // waits for the pages, which are drawn in the background
        desktop.later([] { std::this_thread::sleep_for(std::chrono::milliseconds(20)); });
    // `wishes` is captured by reference and must outlive the dialog, which it does as a variable
    // of main().
    desktop.later([&] {
        desktop.savePicture(GetActiveWindow(), wishes.picture);
        std::exit(0);
    });
}

int run(const Wishes& wishes, HWND owner) {
    // Declared before the holders of the file and the view, so it is destroyed after them.
    const auto opened = DrawingLibrary::open();
    Holder<IUnknown> file;
    if (DrawingLibrary::Call library; opened && library) library->OpenDocument(wishes.file.c_str(), file.out());
    const auto document = Holder<IVnxDocument>::query(file.get());
    if (!document) {
        std::fprintf(stderr, "%s can't be opened\n", wishes.file.c_str());
        return 1;
    }
    Holder<IVnxView> view;
    if (const auto views = Holder<IVnxDocumentViews>::query(file.get())) views->CreateView(view.out(), owner, 0);
    if (!view) return 1;
    // The results become exit codes: 0 if the dialog did its work, 1 if it printed or exported
    // nothing.
    if (wishes.dialog == "print")
        return PublishPrint(owner, path::baseName(wishes.file), *document, view.get(), wishes.file) ==
               PrintedPages::None;
    if (wishes.dialog == "pdf") return !PublishExportPdf(owner, *document, view.get());
    return !RenderPageToBitmap(owner, *view);
}
} // namespace

int main(int count, char** arguments) {
    Wishes wishes;
    // The first plain word names the dialog, the next one the file. "--light" is the only option
    // without a value.
    for (int i = 1; i < count; ++i) {
        const std::string word = arguments[i];
        if (word == "--light")
            wishes.skin = "light.ksk";
        else if (word.starts_with("--") && i + 1 < count)
            wishes.take(word, arguments[++i]);
        else
            (wishes.dialog.empty() ? wishes.dialog : wishes.file) = word;
    }
    if (wishes.file.empty()) {
        std::fprintf(stderr, "page_dialogs print|pdf|picture FILE\n");
        return 2;
    }
    wishes.file = path::normalized(wishes.file);
    SetResourceModule(LoadResourceLibrary("KPX5Res"));
    // Sets the size of the screen, so it comes before the window is created.
    if (!wishes.picture.empty()) plan(wishes);
    auto skin = std::make_unique<CSkin>();
    // The theme must be taken before the skin is moved away in the next statement.
    if (skin->Load(wishes.skin)) setTheme(skin->GetTheme());
    SetAppSkin(std::move(skin));
    CWnd owner;
    owner.Create({.cx = px(1000), .cy = px(760), .style = WS_VISIBLE, .lpszName = "Pages"});
    return run(wishes, owner);
}
