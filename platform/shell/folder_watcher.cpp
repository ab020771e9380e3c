/*
 * Turns inotify events into signals of the watches in this process. The watches share one
 * background thread, which sleeps until the kernel reports a change or wake() is called, and
 * `listeners` maps each kernel number to the watches interested in it. Opening a watch listens to
 * its own folder at once and queues it, and the thread then adds the sub-folders. `lock` protects
 * the shared state; the thread holds it while it hands out events, but not while it reads folders.
 */
#include "platform/shell/folder_watcher.h"

#include <dirent.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "platform/base/file_attributes.h"
#include "platform/base/message_queue.h"
#include "platform/base/path.h"
#include "platform/base/silent_disks.h"
#include "platform/base/time.h"
#include "platform/shell/file_kinds.h"
#include "platform/shell/volumes.h"

namespace {
constexpr uint32_t nameEvents = IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO;
constexpr uint32_t heardOfAll = nameEvents | IN_DELETE_SELF | IN_MOVE_SELF | IN_ONLYDIR;
constexpr uint32_t heardOfOwn = heardOfAll | IN_MODIFY | IN_CLOSE_WRITE | IN_ATTRIB;
constexpr uint32_t ownEvents = IN_DELETE_SELF | IN_MOVE_SELF | IN_UNMOUNT | IN_Q_OVERFLOW;
// Writing to a file is reported when the file is closed, and every half second until then.
constexpr int writingPause = 500;
constexpr size_t mostSubFolders = 2000; // the system has a limit for all programs of the user

UINT changeOf(uint32_t what) {
    if (what & nameEvents) return what & IN_ISDIR ? FILE_NOTIFY_CHANGE_DIR_NAME : FILE_NOTIFY_CHANGE_FILE_NAME;
    return FILE_NOTIFY_CHANGE_LAST_WRITE;
}
} // namespace

std::shared_ptr<FolderWatcher> FolderWatcher::instance() {
    static std::mutex lock;
    // Weak, so that only the watches keep the thread alive. It is never freed, so no destructor
    // runs for it when the process exits.
    static auto* shared = new std::weak_ptr<FolderWatcher>;
    std::lock_guard guard(lock);
    auto watcher = shared->lock();
    // Otherwise its thread may be blocked by a disk that doesn't answer, and joining it would hang.
    const auto end = [](FolderWatcher* last) {
        if (silentDisks == 0) delete last;
    };
    if (!watcher) *shared = watcher = std::shared_ptr<FolderWatcher>(new FolderWatcher, end);
    return watcher;
}

FolderWatcher::FolderWatcher()
    : changes(inotify_init1(IN_NONBLOCK | IN_CLOEXEC))
    , wakeUp(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {
    thread = std::thread([this] { run(); });
}

FolderWatcher::~FolderWatcher() {
    {
        std::lock_guard guard(lock);
        ending = true;
    }
    // `ending` is set before the wake-up, so run() sees it in the round that follows. The
    // descriptors are closed after the join, because the thread still polls them until then.
    wake();
    thread.join();
    close(changes);
    close(wakeUp);
}

void FolderWatcher::wake() { eventfd_write(wakeUp, 1); }

Result<void> FolderWatcher::add(FolderWatch::State& watch) {
    std::lock_guard guard(lock);
    return start(watch);
}

Result<void> FolderWatcher::start(FolderWatch::State& watch) {
    watch.own = listen(watch.folder, {&watch, false});
    if (watch.own < 0) return systemError("watch", watch.folder, errno);
    uncovered.push_back(&watch);
    wake();
    return {};
}

// The thread holds plain pointers to the watch, so none may be left in `uncovered`, `covering` or
// `listeners` when this returns. Clearing `covering` also makes coverSubFolders() stop reading
// this folder.
void FolderWatcher::remove(FolderWatch::State& watch) {
    std::lock_guard guard(lock);
    std::erase(uncovered, &watch);
    if (covering == &watch) covering = nullptr;
    if (watch.own >= 0) stopListening(watch.own, watch, false);
    for (const auto& [name, folder] : watch.inside)
        stopListening(folder, watch, true);
}

void FolderWatcher::rearm(FolderWatch::State& watch) {
    watch.changed.reset();
    std::lock_guard guard(lock);
    watch.isTold = false;
    if (watch.own < 0 && start(watch)) watch.tell(); // the folder exists again, and its contents may have changed
}

int FolderWatcher::listen(const std::string& folder, Listener listener) {
    // The kernel returns the same number for all watches of a folder. In sub-folders only names are watched: programs
    // that write logs there must not wake anybody.
    const uint32_t heard = listener.isSubFolder ? heardOfAll | IN_DONT_FOLLOW : heardOfOwn;
    // IN_MASK_ADD matters when one folder is watched both for itself and as a sub-folder: without
    // it, the second call would replace the events of the first. Listeners may thus get more than
    // they asked for, and tell() filters that.
    int number = inotify_add_watch(changes, folder.c_str(), heard | IN_MASK_ADD);
    if (number >= 0) listeners.emplace(number, listener);
    return number;
}

void FolderWatcher::stopListening(int folder, FolderWatch::State& watch, bool isSubFolder) {
    auto [first, last] = listeners.equal_range(folder);
    auto found = std::find_if(first, last, [&](const auto& each) {
        return each.second.watch == &watch && each.second.isSubFolder == isSubFolder;
    });
    if (found == last) return; // the folder was deleted
    listeners.erase(found);
    // The kernel's watch is shared, so it ends only with its last listener.
    if (!listeners.contains(folder)) inotify_rm_watch(changes, folder);
}

void FolderWatcher::run() {
    for (;;) {
        pollfd waited[] = {{changes, POLLIN, 0}, {wakeUp, POLLIN, 0}};
        // While a file is being written, the timeout gives tellOfWriting() its turn even if no
        // event comes. Only this thread uses `writingSince`, so it can be read without the lock.
        poll(waited, 2, writingSince ? writingPause : -1);
        eventfd_t ignored;
        eventfd_read(wakeUp, &ignored);
        std::unique_lock guard(lock);
        if (ending) return;
        readChanges();
        tellOfWriting();
        guard.unlock();
        coverSubFolders();
    }
}

void FolderWatcher::readChanges() {
    alignas(inotify_event) char buffer[16 << 10];
    for (;;) {
        ssize_t size = read(changes, buffer, sizeof buffer);
        if (size <= 0) return;
        for (ssize_t at = 0; at < size;) {
            const auto* event = reinterpret_cast<const inotify_event*>(buffer + at);
            tell(event->wd, event->mask, event->len ? event->name : "");
            at += ssize_t(sizeof(inotify_event)) + event->len;
        }
    }
}

void FolderWatcher::tellOfWriting() {
    // A modification at tick 1000 is told at tick 1500 or later, unless closing the file has told
    // it first.
    if (!writingSince || GetTickCount64() - writingSince < uint64_t(writingPause)) return;
    writingSince = 0;
    for (auto& [number, listener] : listeners)
        if (std::exchange(listener.watch->isBeingWritten, false)) listener.watch->tell();
}

void FolderWatcher::tell(int folder, uint32_t what, const std::string& name) {
    if (what & IN_Q_OVERFLOW) { // events were lost, so the listeners of all watches are notified
        for (auto& [number, listener] : listeners)
            listener.watch->tell();
        return;
    }
    auto [first, last] = listeners.equal_range(folder);
    // Copied, because the loop below adds and erases listeners, which could invalidate the range.
    std::vector<Listener> told;
    for (auto each = first; each != last; ++each)
        told.push_back(each->second);
    if (what & IN_IGNORED) listeners.erase(folder);
    constexpr uint32_t gone = IN_IGNORED | IN_MOVE_SELF;
    for (const Listener& listener : told) {
        FolderWatch::State& watch = *listener.watch;
        // Changes of files within a sub-folder don't change the watched folder; only new and deleted files do.
        UINT seen = listener.isSubFolder ? watch.changes & ~UINT(FILE_NOTIFY_CHANGE_LAST_WRITE) : watch.changes;
        // A watch for file names has `changes` 1. A new file gives 1 and is wanted; a new folder
        // gives 2 and isn't. Events about the folder itself go to the watch whatever it asked for.
        const bool isWanted = what & ownEvents || seen & changeOf(what);
        if (isWanted && what & IN_MODIFY) {
            watch.isBeingWritten = true;
            // Keeps the time of the first modification, so that steady writing can't put off the
            // report forever.
            if (!writingSince) writingSince = GetTickCount64();
        } else if (isWanted) {
            watch.isBeingWritten = false;
            watch.tell();
        }
        // After a move, the kernel would go on reporting from the folder's new place. With `own`
        // at -1, the next rearm() tries the original path again.
        if (what & gone && !listener.isSubFolder) {
            stopListening(folder, watch, false);
            watch.own = -1;
        }
        if (listener.isSubFolder || !(what & IN_ISDIR) || name.empty()) continue;
        // Done even if the watch didn't ask for folder names, so that `inside` stays up to date. A
        // renaming arrives as two events: one drops the old name, the other covers the new one.
        if (what & (IN_MOVED_FROM | IN_DELETE)) dropSubFolder(watch, name);
        if (what & (IN_MOVED_TO | IN_CREATE)) coverSubFolder(watch, name);
    }
}

void FolderWatcher::coverSubFolder(FolderWatch::State& watch, const std::string& name) {
    // A new folder can be found both by its event and by coverSubFolders(). Listening twice would
    // leave a second listener that remove() doesn't erase, with a pointer to a destroyed watch.
    if (watch.inside.size() >= mostSubFolders || watch.inside.contains(name)) return;
    int number = listen(path::join(watch.folder, name), {&watch, true});
    if (number >= 0) watch.inside[name] = number;
}

void FolderWatcher::dropSubFolder(FolderWatch::State& watch, const std::string& name) {
    auto found = watch.inside.find(name);
    if (found == watch.inside.end()) return;
    stopListening(found->second, watch, true);
    watch.inside.erase(found);
}

void FolderWatcher::coverSubFolders() {
    for (;;) {
        std::string folder;
        {
            std::lock_guard guard(lock);
            if (uncovered.empty()) return;
            covering = uncovered.back();
            uncovered.pop_back();
            folder = covering->folder;
        }
        // Without the lock, because reading may take long; watches may be removed meanwhile. Disks that don't answer
        // are excluded, since coverSubFolder() needs the lock.
        const std::vector<std::string> silent = silentMounts();
        if (isBelowAny(folder, silent)) continue;
        std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.c_str()), closedir);
        while (dirent* entry = entries ? readdir(entries.get()) : nullptr) {
            std::string_view name = entry->d_name;
            if ((entry->d_type != DT_DIR && entry->d_type != DT_UNKNOWN) || name == "." || name == "..") continue;
            if (isBelowAny(path::join(folder, name), silent)) continue;
            // Mounts of servers don't list what an entry is. Asking for it in coverSubFolder() would keep the main
            // thread waiting for the lock in add().
            const bool isListed = entry->d_type != DT_UNKNOWN;
            if (!isListed && (isPicture(name) || !folderExists(path::join(folder, name)))) continue;
            std::lock_guard guard(lock);
            // remove() has run since the last entry, so the watch may no longer exist.
            if (!covering) break;
            coverSubFolder(*covering, entry->d_name);
        }
    }
}

// The state shares ownership of the watcher, so the watcher still exists here. After a failed
// add(), `own` is -1 and there is nothing to stop.
FolderWatch::State::~State() { watcher->remove(*this); }

void FolderWatch::State::tell() {
    changed.set();
    // Posts one call until the next rearm(), so a burst of changes doesn't fill the opener's
    // queue.
    if (std::exchange(isTold, true)) return;
    if (const auto queue = MessageQueue::ofThread(opener)) queue->postCall([] {}); // wakes the message loop
}

Result<FolderWatch> FolderWatch::open(const std::string& folder, UINT changes) {
    // Allocated on its own because listeners point to it: moving a FolderWatch leaves the state at
    // its address.
    auto state = std::make_shared<State>(path::normalized(folder), changes);
    state->watcher = FolderWatcher::instance();
    if (auto added = state->watcher->add(*state); !added) return added.error();
    return FolderWatch(state);
}

Event& FolderWatch::changed() const { return state->changed; }
void FolderWatch::rearm() { state->watcher->rearm(*state); }
