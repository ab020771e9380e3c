#include "photo_browser/shell/open_service.h"

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <functional>
#include <utility>
#include <vector>

#include "interface/own_messages.h"
#include "photo_browser/shell/main_frame.h"
#include "platform/base/message_queue.h"
#include "platform/base/path.h"
#include "platform/base/time.h"
#include "platform/windows/host.h"

namespace {
constexpr const char *serviceName = "KPX", *greeting = "System", *accepted = "ok";
constexpr std::string_view startVerb = "[Start]";
// Milliseconds. The sender opens the files itself if they aren't accepted in time, so the main thread mustn't accept
// them later. The sender waits a little longer, until the answer has arrived.
constexpr int patience = 1500, forTheAnswer = 200;

// File names can contain any byte except this one.
constexpr char separator = '\0';

struct HandedOver {
    uint64_t until = 0; // deadline in ticks of GetTickCount64(), which are the same in all processes
    CommandLine line;
};

std::string pack(const HandedOver& handed) {
    std::string text(startVerb);
    text += std::to_string(handed.until) + separator + std::to_string(int(handed.line.wish)) + separator;
    text += handed.line.path;
    for (const std::string& file : handed.line.files)
        text += separator + file;
    return text;
}

std::optional<HandedOver> unpack(std::string_view text) {
    if (!text.starts_with(startVerb)) return {};
    std::vector<std::string> parts(1);
    for (const char c : text.substr(startVerb.size()))
        c == separator ? void(parts.emplace_back()) : parts.back().push_back(c);
    if (parts.size() < 3 || parts[2].empty()) return {};
    HandedOver handed{.until = std::strtoull(parts[0].c_str(), nullptr, 10)};
    handed.line.wish = parts[1] == std::to_string(int(CommandLine::Edit)) ? CommandLine::Edit : CommandLine::Browse;
    handed.line.path = parts[2];
    handed.line.files.assign(parts.begin() + 3, parts.end());
    return handed;
}

// A request that the service's thread passes to the main thread.
struct Question {
    std::string text;
    uint64_t until = 0;
    std::atomic<bool> isTaken = false;
    Event decided{Event::manualReset};
};
using SharedQuestion = std::shared_ptr<Question>;
} // namespace

struct OpenService::State {
    const ThreadId mainThread = GetCurrentThreadId();
    std::atomic<bool> isEnding = false;

    // Used only by the main thread.
    CMainFrame* frame = nullptr;
    std::vector<SharedQuestion> early; // requests received before Serve()

    // Answers the sender before opening anything, since that may show dialogs.
    void decide(Question& question) const {
        const auto handed = unpack(question.text);
        const auto request = Parse(question.text);
        const bool isPossible = IsWindow(*frame) && (handed ? frame->CanOpen(handed->line) : request.has_value());
        question.isTaken = isPossible && GetTickCount64() < question.until;
        question.decided.set();
        if (!question.isTaken) return;
        // The user's last click was in the program that sent it. Posted, so that a message about a damaged file comes
        // to the front as well.
        post([] { host().takeFront(surfaceOf(GetActiveWindow())); });
        if (handed)
            frame->Open(handed->line);
        else
            SendMessage(*frame, request->message, WPARAM(std::make_unique<std::string>(request->path).release()));
    }

    // Messages are only handled by the main thread's message loops, calls also while it waits within other code.
    void post(std::function<void()> work) const {
        auto later = std::make_unique<std::function<void()>>(std::move(work));
        if (PostMessage(*frame, MSG_LATER_START, WPARAM(later.get()))) later.release(); // the frame owns it now
    }

    void ask(const std::shared_ptr<State>& self, const SharedQuestion& question) {
        if (isEnding) return;
        if (!frame) return early.push_back(question);
        post([self, question] { self->decide(*question); });
    }

    // Called on the service's thread.
    static std::string receive(const std::shared_ptr<State>& state, const std::string& text) {
        if (text == greeting) return accepted;
        const auto question = std::make_shared<Question>();
        question->text = text;
        question->until = GetTickCount64() + patience;
        if (const auto handed = unpack(text)) question->until = std::min(question->until, handed->until);
        const auto queue = MessageQueue::ofThread(state->mainThread);
        if (!queue || !queue->postCall([state, question] { state->ask(state, question); })) return {};
        constexpr int lookEvery = 50; // interval for checking isEnding
        while (!question->decided.wait(lookEvery) && !state->isEnding &&
               GetTickCount64() < question->until + forTheAnswer) {
        }
        return question->isTaken ? accepted : "";
    }
};

OpenService::OpenService()
    : state(std::make_shared<State>()) {}

void OpenService::Start() {
    auto opened = LocalService::open(serviceName,
                                     [state = state](const std::string& text) { return State::receive(state, text); });
    if (opened) service = std::move(opened).value();
}

void OpenService::Serve(CMainFrame& frame) {
    state->frame = &frame;
    for (const SharedQuestion& question : std::exchange(state->early, {}))
        state->decide(*question);
}

void OpenService::Stop() {
    state->isEnding = true;
    service.reset();
}

bool OpenService::HandOver(const CommandLine& line) {
    return LocalService::send(serviceName, pack({GetTickCount64() + patience, line})).valueOr({}) == accepted;
}

std::optional<OpenService::Request> OpenService::Parse(const std::string& command) {
    const size_t start = command.find('"');
    const size_t end = start == std::string::npos ? start : command.rfind('"');
    if (end == std::string::npos || end <= start + 1) return {};
    const std::string path = command.substr(start + 1, end - start - 1);
    const std::string verbs = command.substr(0, start);
    if (verbs.find("[Open]") != std::string::npos) return Request{MSG_OPEN_PATH, path};
    if (verbs.find("[Browse]") != std::string::npos) return Request{MSG_BROWSE_PATH, path::withSeparator(path)};
    if (verbs.find("[BrowseNew]") != std::string::npos)
        return Request{MSG_BROWSE_PATH_IN_NEW, path::withSeparator(path)};
    return {};
}
