// What the natives of one script share: its host's files, dialogs and workers.
#pragma once

#include <chrono>

#include "photo_browser/publishing/script/photo_shelf.h"
#include "photo_browser/publishing/script/picture_workshop.h"
#include "photo_browser/publishing/script/script_dialogs.h"
#include "photo_browser/publishing/script/script_engine.h"
#include "photo_browser/publishing/script/script_files.h"

constexpr int DLG_SHOW_DIALOG = 1; // in the flags of what takes a file

struct ScriptWorld {
    // The pulse throws when the script is to end.
    ScriptWorld(ScriptDialogs dialogs, const std::function<void()>& pulse)
        : dialogs(std::move(dialogs))
        , pulse(pulse)
        , workshop(pulse) {}

    // Native paths of files that are complete; "" where the script may not use them, or the user chose none.
    std::string file(const std::string& path, FileUse use);
    std::string chosenFile(const std::string& path, int flags, FileUse use, const std::string& filter,
                           const std::string& extension = {});
    int ask(const std::string& text, const std::string& caption, UINT type);
    // Templates seldom look whether a file was written, so what the disk refuses ends the gallery.
    bool isWritten(const std::string& file, const Result<void>& written);
    void hold(size_t before, size_t now); // bytes of a picture that the script keeps
    void checkLimits(); // for natives that take long, again and again; throws when the script is to end
    bool mayGoOn();     // the same as an answer

    ScriptDialogs dialogs;
    const std::function<void()> pulse;
    ScriptFiles files;
    PictureWorkshop workshop;
    PhotoShelf photos{workshop};
    ScriptEngine* engine = nullptr; // while there is one
    int questions = 0;              // in this run
    std::chrono::steady_clock::time_point checked;
    size_t heldBytes = 0, mostHeldBytes = SIZE_MAX;
};

std::vector<ScriptClass> scriptClasses(ScriptWorld& world); // that of the global object first
