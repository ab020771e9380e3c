#include "browser_core/library.h"

#include "browser_core/folders/folder.h"
#include "browser_core/library/volume_listener.h"
#include "browser_core/thumbnails/drawings.h"
#include "browser_core/thumbnails/file_sync_lock.h"
#include "browser_core/thumbnails/format_table.h"
#include "browser_core/thumbnails/loader.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "common/components/component_calls.h"
#include "imaging/core/file_sync.h"
#include "platform/base/exported.h"
#include "platform/base/message_queue.h"
#include "platform/base/time.h"

namespace {
int starts = 0;
bool pumping = false;
VolumeListener& volumes() {
    static auto* listener = new VolumeListener; // never freed: its window is destroyed before static objects are
    return *listener;
}

void setFileSync(bool on) {
    if (on)
        KblSetFileSyncHandlers([] { FileSyncLock::shared().readStart(); }, [] { FileSyncLock::shared().writeStart(); },
                               [] { FileSyncLock::shared().accessEnd(); });
    else
        KblSetFileSyncHandlers(nullptr, nullptr, nullptr);
}
void pollFolders(uint64_t deadline) {
    Folder::all().forEach([&](const std::shared_ptr<Folder>& folder) {
        const bool isOver = deadline != 0 && GetTickCount64() > deadline;
        if (!isOver && folder->context()->suspensions == 0) folder->poll();
    });
}

// Returns true if the time ran out and there may be more to do.
bool pump(int milliseconds) {
    const uint64_t deadline = milliseconds > 0 ? GetTickCount64() + uint64_t(milliseconds) : 0;
    const auto isOver = [&] { return deadline != 0 && GetTickCount64() > deadline; };
    volumes().startWithDesktop();
    scanner().deliver(deadline); // before pollFolders(), which starts again at once what a folder had to drop
    if (!isOver()) pollFolders(deadline);
    if (!isOver()) KceProcessCalls(0);
    if (!isOver()) deliverLoaded(deadline);
    if (!isOver()) return false;
    // Wakes the message loop, so that its idle work calls KpxCheckForEvents() again.
    MessageQueue::current().postCall([] {});
    return true;
}
} // namespace

int KpxInit() {
    return exported([&]() -> int {
        if (++starts > 1) return starts;
        setFileSync(true);
        KceInitialize();
        KceAttachThread();
        Drawings::shared().bind();
        return loader().start();
    });
}

void KpxDone() {
    exported([&] {
        if (starts == 0 || --starts > 0) return;
        scanner().stop(); // must be first, since the workers use everything that is stopped below
        stopLoader();
        volumes().stop();
        KceDetachThread();
        RecentPreviews::shared().clear();
        FormatTable::forget();
        Drawings::shared().unbind();
        KceUninitialize();
        setFileSync(false);
    });
}

int KpxCheckForEvents(int milliseconds) {
    if (std::exchange(pumping, true)) return 1;
    const bool hasMore = exported([&] { return pump(milliseconds); }, true);
    pumping = false;
    return hasMore;
}
