// What the native objects of a script share: files, dialogs, and the workshop for pictures.
#pragma once

#include <chrono>

#include "photo_browser/publishing/script/photo_shelf.h"
#include "photo_browser/publishing/script/picture_workshop.h"
#include "photo_browser/publishing/script/script_dialogs.h"
#include "photo_browser/publishing/script/script_engine.h"
#include "photo_browser/publishing/script/script_files.h"

constexpr int DLG_SHOW_DIALOG = 1; // flag: the user chooses the file

struct ScriptWorld {
    // `pulse` throws an exception if the script has to end.
    ScriptWorld(ScriptDialogs dialogs, const std::function<void()>& pulse)
        : dialogs(std::move(dialogs))
        , pulse(pulse)
        , workshop(pulse) {}

    // These return the real path when the file is complete, or "" if the script mustn't access it or the user has
    // cancelled.
    std::string file(const std::string& path, FileUse use);
    std::string chosenFile(const std::string& path, int flags, FileUse use, const std::string& filter,
                           const std::string& extension = {});
    int ask(const std::string& text, const std::string& caption, UINT type);
    // Returns whether the file was written. Templates rarely check that, so errors of the disk make the whole gallery
    // fail.
    bool isWritten(const std::string& file, const Result<void>& written);
    void hold(size_t before, size_t now); // changes the memory that the script's pictures use
    void checkLimits(); // to be called repeatedly in long functions; throws an exception if the script has to end
    bool mayGoOn();     // the same, but returns false instead

    ScriptDialogs dialogs;
    const std::function<void()> pulse;
    ScriptFiles files;
    PictureWorkshop workshop;
    PhotoShelf photos{workshop};
    ScriptEngine* engine = nullptr; // null until it is created
    int questions = 0;              // in this run
    std::chrono::steady_clock::time_point checked;
    size_t heldBytes = 0, mostHeldBytes = SIZE_MAX;
};

std::vector<ScriptClass> scriptClasses(ScriptWorld& world); // the class of the global object is the first one
