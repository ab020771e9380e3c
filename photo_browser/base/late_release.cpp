#include "photo_browser/base/late_release.h"

#include <mutex>
#include <vector>

#include "platform/base/work_queue.h"

namespace {
constexpr int untilNextIsSeen = 50; // milliseconds; leaves the processor to showing the next image

std::mutex lock;
// Never destroyed, since the imaging library is unloaded before the program ends.
std::vector<OwnedImage>& waiting = *new std::vector<OwnedImage>;
} // namespace

// Images that arrive while a job is pending are freed by that job, so they can't pile up.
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
        std::vector<OwnedImage> all; // destroyed after `guard`, so the images are freed without the lock
        const std::lock_guard guard(lock);
        all.swap(waiting);
    };
    if (!queue.add(jobOf(release, [](const auto&) {}))) waiting.clear();
}
