// Runs the script of a gallery template. Templates come from anywhere, so time, memory and access to files are limited.
//
//     CScriptHost host(scriptDialogs(*this));
//     if (!host.Setup(folder)) tell(host.GetError());
//     const std::string startPage = host.CallGenerateAlbum(files, "var bShadow = true;", outputFolder);
//
// A thread can have one host at a time. It is blocked while scripts run, so the function passed to SetProgress() has to
// handle messages of its windows.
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
    double scriptSeconds = 20;   // time spent in the script itself, without native functions
    double secondsForStart = 60; // limit of the whole call; secondsForEach is added for each loaded photograph
    double secondsForEach = 20;
    size_t pictureBytes = size_t(2) << 30; // memory of all pictures that the script holds
};

class CScriptHost {
public:
    // `done` is the number of photographs that the script has loaded. Called often, also if that hasn't changed.
    // Returning false cancels the script.
    using Progress = std::function<bool(int done, int total)>;
    struct Problem {
        std::string text;      // for the user; empty if there is no error
        std::string file;      // "main", "vars" or "": the part of the script with the error
        int line = -1;         // starting from 0; -1: unknown
        bool wasShown = false; // whether the user has seen it, which is the case for errors in "main"
    };

    explicit CScriptHost(ScriptDialogs dialogs, ScriptLimits limits = {});
    ~CScriptHost();
    CScriptHost(const CScriptHost&) = delete;

    // Starts a new engine and runs "main.js" of an unpacked template. Returns false if that fails; see GetError().
    bool Setup(const std::string& templateFolder);
    void Shutdown(); // does nothing while a script runs

    // Returns the path of the gallery's first page, or "" if it fails. `parameters` contains declarations like "var a =
    // 1;". Global variables are kept for the next call, except for the list of files.
    std::string CallGenerateAlbum(const std::vector<std::string>& files, const std::string& parameters,
                                  const std::string& outputFolder);
    bool PrepareInput(const std::vector<std::string>& files, const std::string& parameters);
    // Calls any other function of the script. Returns its result as a text, or nothing if it fails.
    std::optional<std::string> Call(const std::string& function, const std::vector<std::string>& arguments);

    // Scripts can only read the template, the output folder and the chosen files. This adds a file or folder that the
    // user has chosen in the options; paths proposed by a template must not be added. Valid until the next Setup().
    void AllowReading(const std::string& path);
    void SetProgress(Progress newProgress) { progress = std::move(newProgress); }
    void Cancel() { cancelled = true; } // cancels the running call; can be called on any thread

    bool IsRunning() const { return running; }
    bool WasCancelled() const { return cancelled; }                 // whether the last call was cancelled
    const Problem& GetError() const { return problem; }             // of the last call
    const std::string& GetTemplateFolder() const { return folder; } // ends with "/"

private:
    class Running;
    std::string pulse();
    bool accept(const ScriptOutcome& outcome); // returns false for an error, which is stored and maybe shown
    bool fail(unsigned textId);
    void tellOfOptions(const std::string& parameters, const ScriptError& error);
    std::string generate(const std::vector<std::string>& files, const std::string& parameters,
                         const std::string& output);

    const ScriptLimits limits;
    ScriptDialogs ask; // they add their time to `asking`
    std::string folder;
    std::vector<std::string> granted;
    Progress progress;
    Problem problem;
    std::atomic<bool> cancelled = false;
    bool running = false;
    int total = 0;
    std::chrono::steady_clock::time_point began;
    std::chrono::steady_clock::duration asking{}; // time spent in dialogs, which doesn't count for the script
    std::unique_ptr<ScriptWorld> world;
    std::unique_ptr<ScriptEngine> engine; // destroyed first, with all native objects
};
