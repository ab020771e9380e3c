// Opens one of the dialogs for pictures:
//   picture_dialogs properties|texts|parts|correct FILE... [--picture FILE] [--page N] [--scale 1.5] [--light]
// "correct" saves an accepted correction beside the file as NAME.corrected.png. --picture runs without a display and
// saves a picture of the dialog.
#include <algorithm>
#include <thread>

#include <fmt/format.h>

#include "imaging/core/formats.h"
#include "imaging/core/keywords.h"
#include "imaging/core/loading.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "imaging/effects/previews.h"
#include "imaging/metadata/imaging_dialogs.h"
#include "imaging/metadata/marker_backup.h"
#include "platform/base/path.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/tab_control.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/dialogs/property_sheet.h"
#include "platform/windows/theme.h"

namespace {
// What the command line asks for, passed whole to whichever dialog is chosen. Each object creates
// its own keyword set, which main fills before the dialog opens.
struct Wishes {
    std::vector<std::string> files;
    std::string picture;
    int page = 0, keywords = KblCreateKeywordSet();

    // The pointers lead into the strings of files, so they hold only while that vector stays
    // unchanged. The callers use the returned vector as a temporary, which lives until the dialog
    // call around it has returned.
    std::vector<const char*> pointers() const {
        std::vector<const char*> all;
        for (const std::string& file : files)
            all.push_back(file.c_str());
        return all;
    }
};

// Previews are loaded in the order of the files, so an index means the same file in both arrays.
int properties(const Wishes& wishes) {
    std::vector<HIMAGE> previews;
    for (const std::string& file : wishes.files)
        previews.push_back(KBLLoadImagePreviewOffset(nullptr, file.c_str(), 0, 160, 120, nullptr));
    return KxlImageProperties(nullptr, int(wishes.files.size()), wishes.pointers().data(), previews.data(), "",
                              wishes.keywords, 0);
}

int texts(const Wishes& wishes) {
    return KblImageAssignText(nullptr, wishes.pointers().data(), int(wishes.files.size()), wishes.keywords, nullptr);
}

// wishes.files[1] is the backup.
int parts(const Wishes& wishes) {
    // With fewer than two files nothing opens and the result is 0.
    return wishes.files.size() < 2 ? 0 : KxlJPGMarkerRestore(wishes.files[0].c_str(), wishes.files[1].c_str(), false);
}

// Works on the first file alone. A result of 0 from the correction ends the function before
// anything is saved; otherwise the same image object, held until the function returns, is written
// under the new name.
int correct(const Wishes& wishes) {
    if (wishes.files.empty()) return 0;
    const std::string& file = wishes.files.front();
    const OwnedImage picture(KBLLoadImage(nullptr, file.c_str(), nullptr));
    if (!KblAutoCorrectImage(nullptr, picture.get())) return 0;
    const tagKxlFormatInfo format{.format = pngFormat};
    return KblSaveImageToFile(path::withExtension(file, ".corrected.png").c_str(), picture.get(), &format, nullptr,
                              nullptr, nullptr);
}

// Links the words of the command line to functions of one signature, so that main can keep its
// choice in a single pointer.
constexpr std::pair<std::string_view, int (*)(const Wishes&)> dialogs[] = {
    {"properties", properties}, {"texts", texts}, {"parts", parts}, {"correct", correct}};

// Asks each direct child for its tab control and sends the page to those that answer with one, so
// other windows are passed over. Pages count from 0.
void openPage(HWND window, int page) {
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        if (SendMessage(child, PSM_GETTABCONTROL)) SendMessage(child, PSM_SETCURSEL, WPARAM(page));
}
} // namespace

int main(int count, char** arguments) {
    int (*show)(const Wishes&) = properties;
    Wishes wishes;
    // Names of dialogs are compared first, so a file called "texts" has to be given with a path
    // such as ./texts. Words with "--" other than --light also use up the next argument: for
    // "--page 2" at i = 3, argument 4 is the value and the loop goes on at 5.
    for (int i = 1; i < count; ++i) {
        const std::string word = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        const auto* dialog =
            std::ranges::find(dialogs, word, &std::pair<std::string_view, int (*)(const Wishes&)>::first);
        if (dialog != std::end(dialogs))
            show = dialog->second;
        else if (word == "--light")
            setTheme(lightTheme());
        else if (!word.starts_with("--"))
            wishes.files.push_back(path::normalized(word));
        else if (++i; word == "--picture")
            wishes.picture = value;
        else if (word == "--scale")
            setScreenScale(std::atof(value.c_str()));
        else if (word == "--page")
            wishes.page = std::atoi(value.c_str());
    }
    for (const char* keyword : {"autumn", "Family", "flowers", "Friends", "Holiday", "lake", "mountains", "Nature"})
        KblAddKeyword(wishes.keywords, keyword);
    // These steps are queued before show() is called, because the dialog runs inside that call.
    // All arguments have been read by now, so px() follows --scale.
    if (!wishes.picture.empty()) {
        MemoryHost& desktop = memoryHost();
        desktop.screens.screen = desktop.screens.workArea = {0, 0, px(1280), px(800)};
        desktop.later([&] { openPage(GetActiveWindow(), wishes.page); });
        // Twenty sleeps of 20 ms make at least 400 ms, queued between the change of page and the
        // saving.
        for (int i = 0; i < 20; ++i) // waits for the preview, which is loaded in the background
            desktop.later([] { std::this_thread::sleep_for(std::chrono::milliseconds(20)); });
        // Escape comes after the picture is saved, to close the dialog and let show() return.
        desktop.later([&] {
            desktop.saveScreen(wishes.picture);
            desktop.press(VK_ESCAPE);
        });
    }
    fmt::print("{}\n", show(wishes));
}
