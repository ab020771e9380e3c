/*
 * Tells registered windows when volumes appear or disappear. A thread sleeps until the mount table
 * changes, compares the volumes with those it knew and posts the difference to the thread that
 * registered first, where the windows get their messages. The window list has no lock, so windows
 * must be registered and unregistered on that same thread.
 */
#include "platform/shell/volume_notices.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <memory>
#include <thread>
#include <vector>

#include "platform/base/message_queue.h"
#include "platform/shell/volumes.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"

namespace {
std::vector<std::string> volumePaths() {
    std::vector<std::string> paths;
    for (const Mount& mount : mounts())
        if (isForPeople(mount)) paths.push_back(mount.path);
    // set_difference() in run() needs sorted lists.
    std::ranges::sort(paths);
    return paths;
}

// Waits for changes of the kernel's mount table.
class MountWatcher {
public:
    explicit MountWatcher(ThreadId listener)
        : listener(listener)
        , table(open("/proc/self/mountinfo", O_RDONLY | O_CLOEXEC))
        , stop(eventfd(0, EFD_CLOEXEC))
        , thread([this] { run(); }) {}
    // The thread must have ended before the descriptors it polls are closed. Waiting for it can't
    // deadlock, because run() posts its notices and doesn't wait for the windows.
    ~MountWatcher() {
        eventfd_write(stop, 1);
        thread.join();
        close(table);
        close(stop);
    }

private:
    void run();

    ThreadId listener;
    int table, stop;
    // Read after `table` was opened, so a mount in between still wakes poll() and isn't missed.
    std::vector<std::string> known = volumePaths();
    // Must stay the last member: the thread starts at once and uses those above.
    std::thread thread;
};

std::atomic<ThreadId> receiver = 0; // the thread that has called RegisterDeviceNotification()

class Notices {
public:
    static Notices& instance() {
        static Notices all;
        return all;
    }

    bool add(HWND window) {
        if (!IsWindow(window)) return false;
        if (std::ranges::find(windows, window) == windows.end()) windows.push_back(window);
        receiver = GetCurrentThreadId();
        if (!watcher) watcher = std::make_unique<MountWatcher>(receiver);
        return true;
    }

    // Removing the last window also ends the watching thread; the next add() starts a new one.
    void remove(HWND window) {
        std::erase(windows, window);
        if (windows.empty()) watcher.reset();
    }

    void send(WPARAM event, const std::string& path, DWORD type = DBT_DEVTYP_VOLUME) {
        DEV_BROADCAST_VOLUME volume{type, path};
        // Loops over a copy, because remove() and the windows' own handlers may change the list.
        for (HWND window : std::vector(windows)) {
            if (IsWindow(window))
                SendMessage(window, WM_DEVICECHANGE, event, path.empty() ? 0 : reinterpret_cast<LPARAM>(&volume));
            else
                remove(window);
        }
    }

private:
    std::vector<HWND> windows;
    std::unique_ptr<MountWatcher> watcher;
};

void MountWatcher::run() {
    for (;;) {
        pollfd waited[] = {{table, POLLPRI, 0}, {stop, POLLIN, 0}};
        poll(waited, 2, -1);
        // Checked first, so that nothing is posted once the watcher is being destroyed.
        if (waited[1].revents) return;
        std::vector<std::string> now = volumePaths(), came, went;
        // If a and b were known and now there are b and c, c came and a went.
        std::ranges::set_difference(now, known, std::back_inserter(came));
        std::ranges::set_difference(known, now, std::back_inserter(went));
        known = now;
        // Other mounts change the table too, but leave both lists empty.
        auto queue = came.empty() && went.empty() ? nullptr : MessageQueue::ofThread(listener);
        if (!queue) continue;
        // Runs later, perhaps after this watcher is gone, so it captures copies and not `this`.
        queue->postCall([came, went] {
            for (const std::string& path : went)
                Notices::instance().send(DBT_DEVICEREMOVECOMPLETE, path);
            for (const std::string& path : came)
                Notices::instance().send(DBT_DEVICEARRIVAL, path);
            Notices::instance().send(DBT_DEVNODES_CHANGED, {});
        });
    }
}
} // namespace

bool RegisterDeviceNotification(HWND window) { return Notices::instance().add(window); }
void UnregisterDeviceNotification(HWND window) { Notices::instance().remove(window); }

void tellOfLateVolume(const std::string& path) {
    if (const auto queue = MessageQueue::ofThread(receiver))
        queue->postCall([path] { Notices::instance().send(DBT_DEVICEARRIVAL, path, DBT_DEVTYP_NET); });
}
