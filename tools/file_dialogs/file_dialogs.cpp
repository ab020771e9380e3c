// Opens one of the file dialogs and prints what the user has chosen:
//   file_dialogs open|save|picture|metafile [PATH] [--picture FILE] [--page N] [--scale 1.5] [--light]
// --picture runs without a display and saves a picture of the dialog.
#include <algorithm>
#include <thread>

#include <fmt/format.h>

#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "file_dialogs/file_dialogs.h"
#include "imaging/core/formats.h"
#include "platform/base/path.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/theme.h"

namespace {
// What the command line asks for. The dialog functions get it by reference, because path is both
// the suggestion that goes in and the answer that main prints after IDOK.
struct Wishes {
    std::string path, picture;
    int page = 0;
};

int open(Wishes& wishes) {
    path::setCurrentFolder(path::parent(wishes.path));
    return OsdDoOpenDialog(OsdBitmapFormats | OsdVectorFormats, nullptr, nullptr, nullptr, 0, nullptr, wishes.path);
}

int save(Wishes& wishes) {
    return OsdDoSaveDialog(OsdBitmapFormats | OsdTypeOfName | OsdAskSelected | OsdAskPassword, nullptr, nullptr,
                           nullptr, 0, nullptr, nullptr, wishes.path);
}

// The format to start with follows from the name of the wished file. The dialog works on the
// record, so the path has to be copied back from there, and the size and resolution are printed
// from it as well.
int savePicture(Wishes& wishes) {
    tagBMPEXPORTOPTIONS record{.path = wishes.path, .format = KBLGetFormatFileNDA(wishes.path.c_str())};
    record.box = {0, 0, 21000, 29700};
    record.posTab = wishes.page;
    record.bpp = 8;
    const int answer = DoDlgExportBmp(nullptr, &record, nullptr);
    fmt::print("{} x {} x {}, {} dpi, compression {:#x}\n", record.sizeX, record.sizeY, record.bpp, record.sizeDPI,
               record.compress);
    wishes.path = record.path;
    return answer;
}

int saveMetafile(Wishes& wishes) {
    tagWMFEXPORTOPTIONS record{.path = wishes.path, .posTab = wishes.page};
    const int answer = DoDlgExportWmf(nullptr, &record);
    // The plate number counts only when colours are separated; otherwise 0 is printed.
    fmt::print("header {}, plate {}\n", record.isPlaceableHeader, record.isSeparateColor ? record.colorSeparate : 0);
    return answer;
}

// The words of the command line that choose a dialog. Without one of them main shows the open
// dialog, and with several the last one wins.
constexpr std::pair<std::string_view, int (*)(Wishes&)> dialogs[] = {
    {"open", open}, {"save", save}, {"picture", savePicture}, {"metafile", saveMetafile}};
} // namespace

int main(int count, char** arguments) {
    int (*show)(Wishes&) = open;
    Wishes wishes;
    for (int i = 1; i < count; ++i) {
        // Looks one word ahead without moving on. Only the branch for words with a value advances
        // i, so `--page 3` takes two words and `--light` one. An unknown word with two dashes also
        // swallows its successor. At the end of the line the value is empty, which atoi reads as
        // page 0.
        const std::string word = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        const auto* dialog = std::ranges::find(dialogs, word, &std::pair<std::string_view, int (*)(Wishes&)>::first);
        if (dialog != std::end(dialogs))
            show = dialog->second;
        else if (word == "--light")
            setTheme(lightTheme());
        else if (!word.starts_with("--"))
            wishes.path = path::normalized(word);
        else if (++i; word == "--picture")
            wishes.picture = value;
        else if (word == "--scale")
            setScreenScale(std::atof(value.c_str()));
        else if (word == "--page")
            wishes.page = std::atoi(value.c_str());
    }
    KpxInit();
    const KpxPreviewParams params{.width = 214, .height = 160};
    const KpxContext context = KpxContextCreate_V5(nullptr, &params);
    // The dialogs use this context for their previews, so it is set before one is shown. The end
    // of main goes back in the opposite order: unset, close, done.
    OsdSetKpxContext(context);
    if (!wishes.picture.empty()) {
        MemoryHost& desktop = memoryHost();
        // px gives the right size only here, after the loop has read --scale.
        desktop.screens.screen = desktop.screens.workArea = {0, 0, px(1280), px(800)};
        // The tasks are queued before show, which does not return until the dialog is closed.
        // Twenty pauses of 20 ms give the preview about 0.4 seconds.
        for (int i = 0; i < 20; ++i) // waits for the preview, which is loaded in the background
            desktop.later([] {
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
                KpxCheckForEvents(0);
            });
        // Comes last in the queue, so the picture shows the loaded preview. Escape then closes the
        // dialog, for which there is no user here.
        desktop.later([&] {
            desktop.saveScreen(wishes.picture);
            desktop.press(VK_ESCAPE);
        });
    }
    const int answer = show(wishes);
    fmt::print("{}\n", answer == IDOK ? wishes.path : "cancelled");
    OsdSetKpxContext(nullptr);
    KpxContextClose(context);
    KpxDone();
    return answer == IDOK ? EXIT_SUCCESS : EXIT_FAILURE;
}
