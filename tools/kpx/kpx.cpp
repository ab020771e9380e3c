// Calls the exported functions of the browser core by hand and in scripts. Each command is a row in the table at the
// end.
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "browser_core/contexts.h"
#include "browser_core/folders.h"
#include "browser_core/library.h"
#include "browser_core/previews.h"
#include "imaging/core/images.h"
#include "platform/base/locale.h"
#include "platform/base/message_queue.h"
#include "platform/base/places.h"
#include "platform/base/time.h"

namespace {
using Arguments = std::vector<std::string>;

// Sleeps while there is nothing to do, like the message loop of a program.
void pumpWhile(const std::function<bool()>& condition) {
    // Events that are already there are handled before the condition is asked for the first time,
    // so the function can return without sleeping. Afterwards the condition is asked again only
    // when a call has woken the thread, so what it depends on has to change through such calls.
    KpxCheckForEvents(100);
    while (condition()) {
        MessageQueue::current().waitForCalls();
        KpxCheckForEvents(100);
    }
}

// What the previews still to come have in common. A request stays in waiting until its answer
// arrives, so an empty map means that all are done. The callback holds a plain pointer to this
// object, which therefore has to outlive the notification.
struct PreviewRun {
    std::map<KpxRequest, std::string> waiting;
    int missing = 0;

    // Receives one finished preview. The request number leads back to the file name, and erasing
    // it brings the loop in previews closer to its end. An image of 0 stands for a file without a
    // preview and is counted as missing. The callback owns the image and deletes it.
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

// Asks for the previews of all files in the folder at once and then waits for the answers, which
// may come in a different order. A file without a preview doesn't change the exit code; only a
// folder that can't be opened gives 1.
int previews(KpxContext context, const Arguments& arguments) {
    PreviewRun run;
    const KpxNotify notify = KpxNotifyCreateFromCallback(context, PreviewRun::take, &run);
    const auto start = std::chrono::steady_clock::now();
    std::error_code error;
    const std::filesystem::directory_iterator files(arguments[0], error);
    if (error) {
        fmt::print(stderr, "{}: {}\n", arguments[0], error.message());
        return 1;
    }
    // An entry that can't be examined is reported and passed over, and the run goes on. Subfolders
    // are left out without a message.
    for (const auto& entry : files)
        if (const bool isFile = entry.is_regular_file(error); error)
            // For example, links that form a circle.
            fmt::print(stderr, "{}: {}\n", entry.path().c_str(), error.message());
        else if (isFile)
            run.waiting[KpxGetFilePreviewAsync(context, entry.path().c_str(), notify)] = entry.path().filename();
    // Taken before the wait, because take empties the map.
    const size_t count = run.waiting.size();
    pumpWhile([&] { return !run.waiting.empty(); });
    // Closed only after the last answer, while run still exists.
    KpxNotifyClose(notify);
    const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
    fmt::print(stderr, "{} files, {} without a preview, {:.1f} ms\n", count, run.missing, time.count());
    return 0;
}

// ---- folders ----------------------------------------------------------------------------------------------------

void printItem(KpxFolder folder, KpxItem item) {
    KpxItemInfo info;
    KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons);
    const SYSTEMTIME written = FileTimeToSystemTime(FileTimeToLocalFileTime(info.written));
    // A time of zero ticks is printed as blanks. The column is 16 wide, as long as a time in this
    // form, so the sizes stay aligned.
    const std::string time = info.written.ticks ? formatDate(written, "yyyy-MM-dd HH:mm") : "";
    // A shortcut is tested for first, so one that counts as a folder shows its target and no
    // slash.
    fmt::print("{:16}  {:>12}  {}  {}{}\n", time, info.size, KpxFolderGetImageType(folder, item), info.displayName,
               info.isShortcut                    ? fmt::format(" -> {}", info.targetPath)
               : info.kind == KpxItemInfo::folder ? "/"
                                                  : "");
}

// A folder that can't be opened is reported here, but the null handle is still returned. list
// turns it into exit code 1.
KpxFolder openSorted(KpxContext context, const std::string& path) {
    const KpxFolder folder = KpxFolderOpenFromPath(context, path.c_str());
    const int keys[] = {KpxSortNatural};
    if (!folder) fmt::print(stderr, "{}: no such folder\n", path);
    KpxFolderSetSortOrder(folder, keys, 1);
    return folder;
}

int list(KpxContext context, const Arguments& arguments) {
    const KpxFolder folder = openSorted(context, arguments[0]);
    KpxFolderRescan(folder);
    // A null item asks for the first one, and a null answer ends the walk. The items come in the
    // order that openSorted has set.
    for (KpxItem item = KpxFolderGetNextItem(folder, nullptr); item; item = KpxFolderGetNextItem(folder, item))
        printItem(folder, item);
    KpxFolderClose(folder, 0);
    return folder ? 0 : 1;
}

int32_t printEvent(void*, KpxContext, int32_t code, uintptr_t, uintptr_t second) {
    // The codes have to follow each other from KpxItemAdded in the order of these names:
    // KpxItemAdded + 1 prints "removed". A new code needs its name at the same place.
    constexpr const char* names[] = {"added",          "removed",   "changed",  "preview",
                                     "folder changed", "rescanned", "reordered"};
    fmt::print("{} {}", code, names[code - KpxItemAdded]);
    // Only the codes up to KpxItemPreview carry an item event in the second value; for the later
    // ones it mustn't be read as a pointer.
    if (code <= KpxItemPreview) {
        const auto& event = *reinterpret_cast<const KpxItemEvent*>(second);
        KpxItemInfo info;
        KpxFolderGetItemInfo(event.folder, event.item, &info, KpxSkipIcons);
        fmt::print(" {}{}", info.displayName, event.flags & KpxRenamed ? " (renamed)" : "");
    }
    fmt::print("\n");
    // Output to a pipe or a file is buffered, and lines still in the buffer would be lost when the
    // user interrupts the program.
    std::fflush(stdout);
    return 0;
}

int watch(KpxContext context, const Arguments& arguments) {
    const KpxFolder folder = openSorted(context, arguments[0]);
    const KpxNotify notify = KpxNotifyCreateFromCallback(context, printEvent, nullptr);
    // The notification is attached before the scanning is set, so that the changes it finds have a
    // receiver.
    KpxFolderAdvise(folder, notify);
    KpxFolderSetChangeScanning(folder, KpxScanRescan);
    pumpWhile([&] { return KpxFolderGetItemCount(folder) >= 0; }); // until the user interrupts the program
    return 1;
}

struct Command {
    const char* name;
    const char* arguments;
    const char* help;
    int (*run)(KpxContext, const Arguments&);
};
constexpr Command commands[] = {
    {"list", "FOLDER", "its items in natural order: time, size, kind of picture, name", list},
    {"watch", "FOLDER", "tells what changes in it, until you interrupt it", watch},
    {"previews", "FOLDER", "makes previews of its files; a second time they come from the cache file", previews},
};
} // namespace

int main(int count, char** words) {
    const Arguments arguments(words + 1, words + count);
    for (const Command& command : commands) {
        // The command must be followed by exactly one argument. Anything else falls through to the
        // help and exit code 2.
        if (arguments.size() != 2 || arguments[0] != command.name) continue;
        if (!KpxInit()) return 1;
        const KpxContext context = KpxContextCreate((cacheFolder() + "/kpx.dat").c_str(), 4096);
        // The command's own name is cut off, so the folder is arguments[0] in the functions above.
        const int result = command.run(context, {arguments.begin() + 1, arguments.end()});
        // The context is closed before KpxDone, the reverse of the order in which they were set
        // up.
        KpxContextClose(context);
        KpxDone();
        return result;
    }
    for (const Command& command : commands)
        fmt::print(stderr, "kpx {} {}\n    {}\n", command.name, command.arguments, command.help);
    return 2;
}
