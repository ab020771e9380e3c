#include "photo_browser/base/late_release.h"

#include <mutex>
#include <vector>

#include "platform/base/work_queue.h"

namespace {
constexpr int untilNextIsSeen = 50; // milliseconds

std::mutex lock;
std::vector<OwnedImage>& waiting = *new std::vector<OwnedImage>; // the imaging library ends before the program does
} // namespace

// All that come meanwhile go together, so that they can't pile up.
void ReleaseLater(OwnedImage image) {
    if (!image) return;
    static WorkQueue& queue = WorkQueue::lasting("released pictures", 1);
    {
        const std::lock_guard guard(lock);
        waiting.push_back(std::move(image));
        if (waiting.size() > 1) return;
    }
    const auto release = [](std::stop_token) {
        Sleep(untilNextIsSeen);
        std::vector<OwnedImage> all; // freed without the lock
        const std::lock_guard guard(lock);
        all.swap(waiting);
    };
    if (!queue.add(jobOf(release, [](const auto&) {}))) waiting.clear();
}
