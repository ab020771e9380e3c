// Runs the script of a gallery's template: a program from outside, within limits of time, memory and files.
//
//     CScriptHost host(scriptDialogs(*this));
//     if (!host.Setup(folder)) tell(host.GetError());
//     const std::string startPage = host.CallGenerateAlbum(files, "var bShadow = true;", outputFolder);
//
// One host at a time on a thread, which waits while scripts run; SetProgress() keeps its windows alive.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "photo_browser/publishing/script/script_dialogs.h"

class ScriptEngine;
struct ScriptError;
struct ScriptOutcome;
struct ScriptWorld;

struct ScriptLimits {
    double scriptSeconds = 20;   // of the script's own work, without what it lets natives do
    double secondsForStart = 60; // all together: this, and more with each photograph that is loaded
    double secondsForEach = 20;
    size_t pictureBytes = size_t(2) << 30; // of all that the script holds
};

class CScriptHost {
public:
    // How many photographs the script has loaded. Called often, also when nothing has changed; false cancels.
    using Progress = std::function<bool(int done, int total)>;
    struct Problem {
        std::string text;      // for users; empty: none
        std::string file;      // "main", "vars" or nothing: where the script stopped
        int line = -1;         // from 0; -1: unknown
        bool wasShown = false; // errors in "main" are shown at once
    };

    explicit CScriptHost(ScriptDialogs dialogs, ScriptLimits limits = {});
    ~CScriptHost();
    CScriptHost(const CScriptHost&) = delete;

    // Starts a new engine with "main.js" of an unpacked template. False: there is none that works, see GetError().
    bool Setup(const std::string& templateFolder);
    void Shutdown(); // not while a script runs

    // The path of the gallery's first page, or "" for a failure. Parameters are declarations, as "var a = 1;". Global
    // variables stay from one call to the next; the list of the chosen files is new each time.
    std::string CallGenerateAlbum(const std::vector<std::string>& files, const std::string& parameters,
                                  const std::string& outputFolder);
    bool PrepareInput(const std::vector<std::string>& files, const std::string& parameters);
    // Any other function of the script; its result as a text, or nothing when it failed.
    std::optional<std::string> Call(const std::string& function, const std::vector<std::string>& arguments);

    // Scripts read only the template, the output and the chosen files. Here come files and folders that the user named
    // himself in the options: never a template's own proposals. Stays until the next Setup().
    void AllowReading(const std::string& path);
    void SetProgress(Progress newProgress) { progress = std::move(newProgress); }
    void Cancel() { cancelled = true; } // the running call, from any thread

    bool IsRunning() const { return running; }
    bool WasCancelled() const { return cancelled; }                 // the last call
    const Problem& GetError() const { return problem; }             // of the last call
    const std::string& GetTemplateFolder() const { return folder; } // ends with "/"

private:
    class Running;
    std::string pulse();
    bool accept(const ScriptOutcome& outcome); // false: it was an error, which is kept and perhaps shown
    bool fail(unsigned textId);
    void tellOfOptions(const std::string& parameters, const ScriptError& error);
    std::string generate(const std::vector<std::string>& files, const std::string& parameters,
                         const std::string& output);

    const ScriptLimits limits;
    ScriptDialogs ask; // without the time that it takes
    std::string folder;
    std::vector<std::string> granted;
    Progress progress;
    Problem problem;
    std::atomic<bool> cancelled = false;
    bool running = false;
    int total = 0;
    std::chrono::steady_clock::time_point began;
    std::chrono::steady_clock::duration asking{}; // time of the user, not of the script
    std::unique_ptr<ScriptWorld> world;
    std::unique_ptr<ScriptEngine> engine; // goes first, with all natives
};
