/*
 * Shares reduced photographs between the windows that show the same file. Open() looks for a
 * living object with the same path, file stamp and enough pixels, and otherwise creates one from
 * the file's header. The pixels are read by the first Wait(), either in the job that Begin()
 * queues or in the thread that needs them sooner; other callers block until it is done.
 */
#include "photo_browser/base/reduced_photograph.h"

#include <algorithm>
#include <vector>

#include "imaging/metadata/photograph.h"
#include "interface/geometry.h"
#include "interface/zoomed_bitmap.h"
#include "platform/base/work_queue.h"
#include "platform/shell/volumes.h"

namespace {
// Guards the list below. Its weak pointers don't keep a photograph alive; expired ones are removed
// at the next Open().
std::mutex openedLock;
std::vector<std::weak_ptr<ReducedPhotograph>> opened;

SIZE fittedSize(SIZE picture, SIZE room) {
    RECT place{0, 0, room.cx, room.cy};
    FitSizeInRect(place, picture.cx, picture.cy);
    return {place.width(), place.height()};
}
} // namespace

ReducedPhotograph::ReducedPhotograph(std::unique_ptr<KblPhotograph> source, SIZE room, std::optional<int> mode)
    : file(std::move(source))
    , whole(file->size())
    , wanted(fittedSize(whole, room))
    , mode(mode) {}

ReducedPhotograph::~ReducedPhotograph() = default;

std::shared_ptr<ReducedPhotograph> ReducedPhotograph::Begin(const std::string& path, SIZE room,
                                                            std::optional<int> mode) {
    auto photograph = Open(path, room, mode);
    if (photograph && !photograph->IsReady())
        WorkQueue::shared().add(jobOf(
                                    [wanted = std::weak_ptr(photograph)](std::stop_token) {
                                        // Null if the photograph isn't needed any more.
                                        if (const auto held = wanted.lock()) held->Wait();
                                    },
                                    [](const auto&) {}),
                                WorkQueue::Lane::urgent);
    return photograph;
}

std::shared_ptr<ReducedPhotograph> ReducedPhotograph::Open(const std::string& path, SIZE room,
                                                           std::optional<int> mode) {
    if (isOutOfReach(path)) return nullptr;
    // Taken before the file is read: if the file changes in between, the old stamp no longer
    // matches and the next Open() reads it anew.
    const auto stamp = FileStamp::of(path);
    {
        const std::lock_guard guard(openedLock);
        std::erase_if(opened, [](const auto& each) { return each.expired(); });
        for (const auto& each : opened)
            if (auto found = each.lock(); found && found->isFor(path, stamp, room)) return found;
    }
    auto file = std::make_unique<KblPhotograph>(path.c_str());
    if (!file->isReducible()) return nullptr;
    std::shared_ptr<ReducedPhotograph> next(new ReducedPhotograph(std::move(file), room, mode));
    // At 3200 pixels a width of up to 1600 is accepted; 2000 gives null.
    if (next->wanted.cx < 1 || next->wanted.cy < 1 || next->wanted.cx * 2 > next->whole.cx) return nullptr;
    next->path = path;
    next->stamp = stamp;
    const std::lock_guard guard(openedLock);
    opened.push_back(next);
    return next;
}

bool ReducedPhotograph::isFor(const std::string& otherPath, const std::optional<FileStamp>& now, SIZE room) const {
    if (path != otherPath || stamp != now) return false;
    // Once read, the image may be larger than was wanted, so it can also serve larger requests.
    const SIZE fitted = fittedSize(whole, room),
               there = isReady ? SIZE{KBLWidth(image.get()), KBLHeight(image.get())} : wanted;
    return fitted.cx <= there.cx && fitted.cy <= there.cy;
}

HIMAGE ReducedPhotograph::Wait() {
    std::call_once(once, [&] {
        image = OwnedImage(file->atLeast(wanted.cx, wanted.cy));
        // The source isn't needed after this, even if reading failed: there is no second attempt.
        file.reset();
        const RECT all{0, 0, wanted.cx, wanted.cy};
        if (mode && image) fitted = MakeZoomedPart(image.get(), {.display = all, .area = all, .mode = *mode}).image;
        // Must come last, since other threads use the images without a lock as soon as they see it
        // set.
        isReady = true;
    });
    return image.get();
}

HIMAGE ReducedPhotograph::GetFitted(SIZE size, int wantedMode) const {
    // Open() doesn't compare modes, so a shared object may have been prepared for another one.
    return isReady && fitted && mode == wantedMode && size == wanted ? fitted.get() : 0;
}
