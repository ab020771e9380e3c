// Opens one of the dialogs about pictures:
//   imaging_dialogs correct|properties PICTURE... [--picture FILE] [--scale 1.5] [--light]
// "correct" saves what the user has agreed to beside the picture, as NAME.corrected.png. With the name of a picture it
// runs on a desktop in memory and saves how the dialog looks.
#include <algorithm>
#include <thread>

#include <fmt/format.h>

#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "imaging/metadata/imaging_dialogs.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/scale.h"
#include "platform/windows/theme.h"

namespace {
int correct(const std::vector<std::string>& files) {
    // Only the first file counts here; main has made sure that there is one.
    const OwnedImage picture(KBLLoadImage(nullptr, files.front().c_str(), nullptr));
    // The dialog sits in a module that is loaded at run time, so its entry point is looked up by
    // name. Without the module the pointer stays null.
    const Result<HMODULE> module = loadModule("KXLDlgs");
    auto* const getInterface =
        module ? procAddress<KxlDlgsGetInterfaceFunction>(*module, "KxlDlgsGetInterface") : nullptr;
    KxlDlgsInterface dialogs;
    // The order matters: the interface is filled in before Filter1 is called through it. A failure
    // at any step returns 0 before anything is saved.
    if (!picture || !getInterface || !getInterface(&dialogs) || !dialogs.Filter1(picture.get())) return 0;
    const std::string target = path::withExtension(files.front(), ".corrected.png");
    const tagKxlFormatInfo format{.format = pngFormat};
    return KblSaveImageToFile(target.c_str(), picture.get(), &format, nullptr, nullptr, nullptr);
}

int properties(const std::vector<std::string>& files) {
    // The three lists run in parallel. A file is entered in all of them even if loading it gives
    // no picture, so that the indexes still match. The names point into the strings of files, and
    // owned keeps the pictures until the dialog has returned.
    std::vector<const char*> names;
    std::vector<OwnedImage> owned;
    std::vector<HIMAGE> images;
    for (const std::string& file : files) {
        names.push_back(file.c_str());
        owned.emplace_back(KBLLoadImage(nullptr, file.c_str(), nullptr));
        images.push_back(owned.back().get());
    }
    return KxlImageProperties(nullptr, int(names.size()), names.data(), images.data(), "", 0, 0);
}
} // namespace

int main(int count, char** arguments) {
    int (*show)(const std::vector<std::string>&) = properties;
    std::vector<std::string> files;
    std::string picture;
    for (int i = 1; i < count; ++i) {
        // An option with a value moves i past that value, so in "--scale 1.5" the number isn't
        // taken for a file. For "properties" and unknown options the last branch moves i back.
        const std::string word = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        if (word == "correct")
            show = correct;
        else if (word == "--light")
            setTheme(lightTheme());
        else if (!word.starts_with("--") && word != "properties")
            files.push_back(path::normalized(word));
        else if (++i; word == "--picture")
            picture = value;
        else if (word == "--scale")
            setScreenScale(std::atof(value.c_str()));
        else
            --i;
    }
    if (files.empty()) return EXIT_FAILURE;
    if (!picture.empty()) {
        MemoryHost& desktop = memoryHost();
        // This comes after the loop, so a scale is set by now wherever it stood among the
        // arguments.
        desktop.screens.screen = desktop.screens.workArea = {0, 0, px(1280), px(800)};
        for (int i = 0; i < 20; ++i) // some of it is made in the background
            desktop.later([] { std::this_thread::sleep_for(std::chrono::milliseconds(20)); });
        // Everything is queued before show, which doesn't return until the dialog is finished.
        // Escape comes after the saving, because it ends the dialog.
        desktop.later([&] {
            desktop.saveScreen(picture);
            desktop.press(VK_ESCAPE);
        });
    }
    const int answer = show(files);
    fmt::print("{}\n", answer);
    // The functions return nonzero for success, the reverse of an exit code.
    return answer ? EXIT_SUCCESS : EXIT_FAILURE;
}
