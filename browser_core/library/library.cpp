#include "browser_core/library.h"

#include "browser_core/folders/folder.h"
#include "browser_core/thumbnails/drawings.h"
#include "browser_core/thumbnails/file_sync_lock.h"
#include "browser_core/thumbnails/format_table.h"
#include "browser_core/thumbnails/loader.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "common/components/component_calls.h"
#include "imaging/core/file_sync.h"
#include "platform/base/time.h"

namespace {
int starts = 0;
bool pumping = false;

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
} // namespace

int KpxInit() {
    if (++starts > 1) return starts;
    setFileSync(true);
    KceInitialize();
    KceAttachThread();
    Drawings::shared().bind();
    return loader().start();
}

void KpxDone() {
    if (starts == 0 || --starts > 0) return;
    scanner().stop(); // workers first: they use all of the rest
    stopLoader();
    KceDetachThread();
    RecentPreviews::shared().clear();
    FormatTable::forget();
    Drawings::shared().unbind();
    KceUninitialize();
    setFileSync(false);
}

int KpxCheckForEvents(int milliseconds) {
    if (std::exchange(pumping, true)) return 1;
    const uint64_t deadline = milliseconds > 0 ? GetTickCount64() + uint64_t(milliseconds) : 0;
    const auto isOver = [&] { return deadline != 0 && GetTickCount64() > deadline; };
    pollFolders(deadline);
    if (!isOver()) KceProcessCalls(0);
    if (!isOver()) scanner().deliver(deadline);
    if (!isOver()) loader().deliver(deadline);
    pumping = false;
    return isOver();
}

// The parts of the suite have one version together.
uint32_t KpxGetDllVersion(const char*) { return 0; }
uint32_t KpxGetCOMCTL32Version() { return 0; }
