// Tries the browser core by hand and in scripts, through its exported functions only. Each command is one row in the
// table at the end.
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "browser_core/previews.h"
#include "imaging/core/images.h"
#include "platform/base/message_queue.h"
#include "platform/base/places.h"

namespace {
using Arguments = std::vector<std::string>;

// Sleeps until something arrives, as a program's message loop does.
void pumpWhile(const std::function<bool()>& condition) {
    while (condition()) {
        MessageQueue::current().waitForCalls(200);
        KpxCheckForEvents(100);
    }
}

struct PreviewRun {
    std::map<KpxRequest, std::string> waiting;
    int missing = 0;

    static int32_t take(void* user, KpxContext, int32_t, uintptr_t request, uintptr_t image) {
        auto& run = *static_cast<PreviewRun*>(user);
        const std::string name = run.waiting[KpxRequest(request)];
        run.waiting.erase(KpxRequest(request));
        fmt::print("{:3} x {:3}  {}\n", KBLWidth(HIMAGE(image)), KBLHeight(HIMAGE(image)), name);
        run.missing += image == 0;
        KBLDeleteImage(HIMAGE(image));
        return 0;
    }
};

int previews(KpxContext context, const Arguments& arguments) {
    PreviewRun run;
    const KpxNotify notify = KpxNotifyCreateFromCallback(context, PreviewRun::take, &run);
    const auto start = std::chrono::steady_clock::now();
    for (const auto& entry : std::filesystem::directory_iterator(arguments[0]))
        if (entry.is_regular_file())
            run.waiting[KpxGetFilePreviewAsync(context, entry.path().c_str(), notify)] = entry.path().filename();
    const size_t count = run.waiting.size();
    pumpWhile([&] { return !run.waiting.empty(); });
    KpxNotifyClose(notify);
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    fmt::print(stderr, "{} files, {} without a preview, {:.1f} ms\n", count, run.missing, time.count());
    return 0;
}

struct Command {
    const char* name;
    const char* arguments;
    const char* help;
    int (*run)(KpxContext, const Arguments&);
};
constexpr Command commands[] = {
    {"previews", "FOLDER", "makes previews of its files; a second time they come from the cache file", previews},
};
} // namespace

int main(int count, char** words) {
    const Arguments arguments(words + 1, words + count);
    for (const Command& command : commands) {
        if (arguments.size() != 2 || arguments[0] != command.name) continue;
        if (!KpxInit()) return 1;
        const KpxContext context = KpxContextCreate((cacheFolder() + "/kpx.dat").c_str(), 4096);
        const int result = command.run(context, {arguments.begin() + 1, arguments.end()});
        KpxContextClose(context);
        KpxDone();
        return result;
    }
    for (const Command& command : commands)
        fmt::print(stderr, "kpx {} {}\n    {}\n", command.name, command.arguments, command.help);
    return 2;
}
