/*
 * Runs a template's script in an engine from a separately loaded module and turns whatever ends it
 * into a Problem. Setup() creates the world of native objects and the engine on top of it; both
 * are kept for later calls, with the script's global variables. While a script runs, pulse() is
 * asked whether to go on, and it answers with a reason to stop or "". Calls that run the
 * template's functions hold a Running object, which resets the shared state and makes nested calls
 * return at once.
 */
#include "photo_browser/publishing/script/script_host.h"

#include "KPX5Res_galleries_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/file_helpers.h"
#include "photo_browser/publishing/script/script_world.h"
#include "photo_browser/publishing/script/strings.h"
#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/base/text.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/format_text.h"

namespace {
using Clock = std::chrono::steady_clock;

// File names for error messages; only errors in the first one are shown to the user at once.
constexpr char mainText[] = "main", startText[] = "init", parameterText[] = "vars";
constexpr char startScript[] = "KPXApp = new CKPX(); KPXApp.InitKPXApp(); INIT_OK = true;";

// Limits texts of scripts, so that messages fit on the screen.
std::string shortened(const std::string& text) {
    constexpr size_t longest = 1'000, mostLines = 20;
    size_t end = 0;
    // Finds the end of the 20th line, or npos if there are fewer. For "a\nb", `end` is 1, then
    // npos, which becomes 1000 below; that is beyond the text, so it's returned whole.
    for (size_t line = 0; line < mostLines && end < std::string::npos; ++line)
        end = text.find('\n', line ? end + 1 : 0);
    end = std::min(end, longest);
    return end < text.size() ? std::string(cutText(text, end)) + "..." : text;
}

std::unique_ptr<ScriptEngine> openEngine(ScriptSetting setting) {
    // Loaded once for the whole process. A failure is kept as well, so later calls don't try
    // again.
    static const Result<HMODULE> module = loadModule("ScriptEngine");
    auto* open = module ? procAddress<OpenScriptEngine>(*module, "openScriptEngine") : nullptr;
    return std::unique_ptr<ScriptEngine>(open ? open(std::move(setting)) : nullptr);
}
} // namespace

// Marks the host as busy for as long as it exists. The destructor clears the mark, so early
// returns and exceptions free the host, too.
class CScriptHost::Running {
public:
    Running(CScriptHost& host, int total)
        : host(host) {
        host.running = true;
        host.cancelled = false;
        host.problem = {};
        host.total = total;
        host.asking = {};
        host.began = Clock::now();
    }
    ~Running() { host.running = false; }
    Running(const Running&) = delete;

private:
    CScriptHost& host;
};

CScriptHost::CScriptHost(ScriptDialogs dialogs, ScriptLimits limits)
    : limits(limits) {
    // Wraps a dialog function so that its duration is added to `asking`. A user who thinks for a
    // minute doesn't use up the script's time. The function is captured by value, since `dialogs`
    // is gone after the constructor.
    const auto timed = [this](const auto& question) {
        return [this, question](const auto&... about) {
            const Clock::time_point start = Clock::now();
            auto answer = question(about...);
            asking += Clock::now() - start;
            return answer;
        };
    };
    const auto answer = [this, ask = timed(dialogs.ask)](const std::string& text, const std::string& caption,
                                                         UINT type) {
        const int chosen = ask(shortened(text), shortened(caption), type);
        // Just sets the flag; the script ends when pulse() is asked the next time.
        if (chosen == endScript) cancelled = true;
        return chosen;
    };
    ask = {answer, timed(dialogs.chooseFile)};
}

CScriptHost::~CScriptHost() { Shutdown(); }

void CScriptHost::Shutdown() {
    // Functions called by a running script, such as the one for progress, may get here while the
    // engine is still in use.
    if (running) return;
    engine.reset();
    world.reset();
    granted.clear();
}

// Returns why the script has to stop, or "" to go on. Progress comes before the check of
// `cancelled`, so its refusal takes effect at once. With the default limits and three loaded
// photographs, the whole call may take 60 + 3 * 20 = 120 seconds, dialogs not counted.
std::string CScriptHost::pulse() {
    const double seconds = std::chrono::duration<double>(Clock::now() - began - asking).count();
    if (progress && !progress(world->photos.loadedCount(), total)) cancelled = true;
    if (cancelled) return GetAppText(KPX5Res_ids::TemplateCancelled);
    if (engine && (engine->seconds() > limits.scriptSeconds ||
                   seconds > limits.secondsForStart + world->photos.loadedCount() * limits.secondsForEach))
        return GetAppText(KPX5Res_ids::TemplateTooSlow);
    return world->workshop.failure();
}

// Keeps a more exact text that was stored before. The result is false in any case, so callers can
// return it directly.
bool CScriptHost::fail(unsigned textId) {
    if (problem.text.empty()) problem.text = GetAppText(textId);
    return false;
}

bool CScriptHost::accept(const ScriptOutcome& outcome) {
    if (!outcome.error) return true;
    const ScriptError& error = *outcome.error;
    problem = {shortened(error.text), error.file, error.line};
    // Only exceptions thrown in "main" are shown here. Errors in options are told by
    // tellOfOptions(), and a script that was stopped just leaves its text in `problem`.
    if (!error.wasThrown || error.file != mainText) return false;
    problem.text = formatText(GetAppText(KPX5Res_ids::TemplateErrorAtLine), {error.line, problem.text});
    problem.wasShown = true;
    ask.ask(problem.text, "", MB_OK | MB_ICONWARNING);
    return false;
}

bool CScriptHost::Setup(const std::string& templateFolder) {
    if (running) return false;
    // Has to come before Running is created, because Shutdown() does nothing while `running` is
    // set.
    Shutdown();
    problem = {};
    if (templateFolder.empty()) return fail(KPX5Res_ids::TemplateWithoutScript);
    folder = path::withSeparator(path::normalized(templateFolder));
    CreatePath(folder + "temp_out");
    const Running call(*this, 0);
    // Native functions are left by an exception, while the engine takes the reason as a returned
    // text. Both come from the same pulse().
    world = std::make_unique<ScriptWorld>(ask, [this] {
        if (std::string reason = pulse(); !reason.empty()) throw ScriptStop{std::move(reason), true};
    });
    world->mostHeldBytes = limits.pictureBytes;
    world->files.setHome(folder);
    world->files.allow(folder, FileUse::write);
    engine = openEngine({.classes = scriptClasses(*world),
                         .pulse = [this] { return pulse(); },
                         .tooMuchMemory = GetAppText(KPX5Res_ids::TemplateTooLarge)});
    if (!engine) return fail(KPX5Res_ids::TemplateEngineMissing);
    // World and engine need each other: the classes are made from the world, so it can learn of
    // its engine only now.
    world->engine = engine.get();
    if (!accept(engine->evaluate(startScript, startText))) return false;
    const std::string script = path::findInFolder(folder, "main.js");
    // A file that is missing or can't be read counts as an empty script. Its value isn't true, so
    // the template is refused below.
    const ScriptOutcome started = engine->evaluate(loadScriptText(script).valueOr({}), mainText);
    return accept(started) && (started.isTrue || fail(KPX5Res_ids::TemplateWithoutScript));
}

void CScriptHost::AllowReading(const std::string& path) { granted.push_back(path); }

// Shows the declaration with the error. For example, an option named like a keyword makes all declarations fail.
void CScriptHost::tellOfOptions(const std::string& parameters, const ScriptError& error) {
    size_t start = 0;
    for (int line = 0; line < error.line && start != std::string::npos; ++line)
        start = parameters.find('\n', start + 1);
    const std::string from = parameters.substr(std::min(start, parameters.size()));
    const std::string declaration(trimText(from.substr(0, from.find('\n', 1))));
    ask.ask(formatText(GetAppText(KPX5Res_ids::OptionsNotUsed), {shortened(declaration), error.text}), "",
            MB_OK | MB_ICONWARNING);
}

// The list is defined even if the options fail. generate() ignores the result, so the gallery is
// then made with the former values of the variables.
bool CScriptHost::PrepareInput(const std::vector<std::string>& files, const std::string& parameters) {
    if (!engine) return false;
    const auto error = parameters.empty() ? std::nullopt : engine->evaluate(parameters, parameterText).error;
    if (error && error->wasThrown) tellOfOptions(parameters, *error);
    auto list = std::make_unique<CScriptStrings>();
    for (const std::string& file : files)
        list->AddTail(toScriptPath(file));
    return engine->define("lSelectedFiles", std::move(list), false) && !error;
}

std::string CScriptHost::generate(const std::vector<std::string>& files, const std::string& parameters,
                                  const std::string& output) {
    world->questions = 0;
    world->photos.setFiles(files);
    PrepareInput(files, parameters);
    std::vector<ScriptValue> arguments;
    arguments.emplace_back(toScriptPath(folder));
    arguments.emplace_back(toScriptPath(output));
    const ScriptOutcome made = engine->call("GenerateAlbum", std::move(arguments));
    if (!accept(made)) return "";
    world->workshop.finish();
    // A page that couldn't be saved makes the whole gallery fail, even if the script ended
    // normally. The exception takes the same way as a stopped script.
    if (std::string failure = world->workshop.failure(); !failure.empty()) throw ScriptStop{std::move(failure)};
    // The page will be opened by another program, so it must be in the output folder.
    const std::string page = path::normalized(path::join(output, toNativePath(made.text)));
    // Opening other files might start a program.
    const bool isPage = path::hasExtension(page, ".htm") || path::hasExtension(page, ".html");
    // The page was normalized before, so "page.html/../a.desktop" is judged as "a.desktop". Links
    // are resolved on both sides, so a link in the output folder can't lead out of it.
    const bool isOwn = isPage && path::isWithin(realPath(page), realPath(output));
    if (isOwn && fileExists(page)) return page;
    // Set before fail(), which then keeps this text instead of the general one.
    if (isOwn && !fileInfo(page)) // for example, because the disk is full
        problem.text = formatText(GetAppText(KPX5Res_ids::GalleryFileNotSaved), {path::fileName(page)});
    fail(KPX5Res_ids::GalleryWithoutPage);
    return "";
}

std::string CScriptHost::CallGenerateAlbum(const std::vector<std::string>& files, const std::string& parameters,
                                           const std::string& outputFolder) {
    if (running || !engine) return "";
    const Running call(*this, int(files.size()));
    world->questions = 0;
    ScriptFiles& allowed = world->files;
    // Rights are built anew for each gallery, so files chosen for an earlier one can't be read any
    // longer.
    allowed.allowNothing();
    for (const std::string& place : {folder, outputFolder})
        allowed.allow(place, FileUse::write);
    for (const std::string& file : files)
        allowed.allow(file, FileUse::read);
    for (const std::string& file : granted)
        allowed.allow(file, FileUse::read);
    std::string page;
    try {
        page = generate(files, parameters, outputFolder);
    } catch (const ScriptStop& stop) {
        // Replaces the whole problem, so no file or line of an earlier error is left.
        problem = {.text = stop.reason};
    }
    // Reached after success and failure alike, so pictures and unfinished work don't stay until
    // the next call.
    world->workshop.drop();
    world->photos.setFiles({});
    return page;
}

// Leaves the access rights as they are: those of Setup() or of the latest gallery.
std::optional<std::string> CScriptHost::Call(const std::string& function, const std::vector<std::string>& arguments) {
    if (running || !engine) return {};
    const Running call(*this, 0);
    const ScriptOutcome outcome = engine->call(function, {arguments.begin(), arguments.end()});
    return accept(outcome) ? std::optional(outcome.text) : std::nullopt;
}
