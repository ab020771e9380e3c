/*
 * Runs orders on worker threads as a graph of steps. order() links a new step to the unfinished
 * ones that touch the same pictures, and begin() queues it once nothing is missing. Workers fetch
 * steps in run(), and end() releases the followers. The script's thread blocks in wait(), which
 * calls the pulse between checks. A failed step doesn't hold up its followers; just the first
 * error text is kept.
 */
#include "photo_browser/publishing/script/picture_workshop.h"

#include <algorithm>

#include "imaging/effects/stopping.h"
#include "platform/base/parallel.h"

namespace {
constexpr auto betweenPulses = std::chrono::milliseconds(20);
constexpr size_t mostOpenBytes = size_t(1) << 30;
constexpr size_t openForEachWorker = 16;
} // namespace

// A step is shared by the queues, by the pictures that name it and by the steps it waits for, so
// it can outlive its work. A picture may still refer to it when it is done.
struct PictureWorkshop::Step {
    Order order;
    int missing = 0; // number of unfinished steps that it has to wait for
    std::vector<std::shared_ptr<Step>> followers;
    bool done = false;
    std::stop_token stop;
};

PictureWorkshop::PictureWorkshop(std::function<void()> pulse)
    : pulse(std::move(pulse))
    , mostWorkers(threadsFor(SIZE_MAX, 1)) {}

// drop() has to come first: once `ending` is set, nextStep() hands out nothing more, and queued
// steps would stay open.
PictureWorkshop::~PictureWorkshop() {
    drop();
    const std::lock_guard guard(mutex);
    ending = true;
    work.notify_all();
}

void PictureWorkshop::order(Order order) {
    // Reading ahead neither waits here nor counts in openAsked, though its bytes count. With 8
    // workers the script waits at 128 open orders. The limits are checked before the new order is
    // added, so it may exceed the one for memory.
    if (!order.ahead)
        wait([&] { return openAsked < openForEachWorker * size_t(mostWorkers) && openBytes < mostOpenBytes; });
    const auto step = std::make_shared<Step>();
    step->order = std::move(order);
    std::unique_lock lock(mutex);
    step->stop = dropped.get_token();
    // If an earlier step is followed twice, it is listed twice and counted twice, so the count
    // still comes down to zero.
    const auto follow = [&](const std::shared_ptr<Step>& earlier) {
        if (!earlier || earlier->done) return;
        earlier->followers.push_back(step);
        ++step->missing;
    };
    // Readers wait only for the last change, not for each other, so several can run at once.
    for (const PictureRef& picture : step->order.looksAt) {
        follow(picture->lastChange);
        std::erase_if(picture->looks, [](const auto& look) { return look->done; });
        picture->looks.push_back(step);
    }
    if (const PictureRef& picture = step->order.changes) {
        follow(picture->lastChange);
        // An order that reads the picture it changes is in this list itself and would otherwise
        // wait for itself forever.
        for (const auto& look : picture->looks)
            if (look != step) follow(look);
        // Later orders need to follow only this step, as it waits for the earlier ones.
        picture->looks.clear();
        picture->lastChange = step;
    }
    if (!step->order.writes.empty()) written[step->order.writes] = step;
    ++open;
    openAsked += !step->order.ahead;
    openBytes += step->order.bytes;
    if (step->missing == 0) begin(step);
    if (threads.size() < size_t(mostWorkers) && threads.size() < open) {
        lock.unlock();
        threads.emplace_back("Gallery pictures", [this](std::stop_token) { run(); });
    }
}

// The caller must hold the mutex, which guards both queues.
void PictureWorkshop::begin(const std::shared_ptr<Step>& step) {
    (step->order.ahead ? readyAhead : ready).push_back(step);
    work.notify_one();
}

std::shared_ptr<PictureWorkshop::Step> PictureWorkshop::nextStep() {
    std::unique_lock lock(mutex);
    work.wait(lock, [this] { return ending || !ready.empty() || !readyAhead.empty(); });
    if (ending) return nullptr;
    auto& queue = ready.empty() ? readyAhead : ready;
    const auto step = queue.front();
    queue.pop_front();
    return step;
}

void PictureWorkshop::run() {
    const WorksAlone alone; // there is a thread for each core, so effects mustn't start more
    while (const auto step = nextStep()) {
        std::string problem;
        const StoppableEffects stoppable(step->stop);
        try {
            // Dropped steps skip their work but still go through end(), so that the counters reach
            // zero and followers are released.
            if (!step->stop.stop_requested()) problem = step->order.work();
        } catch (const std::exception& exception) {
            problem = exception.what();
        }
        end(step, std::move(problem));
    }
}

// Taking the order out of the step also breaks a cycle: the order holds its picture, and the
// picture holds the step as its last change.
void PictureWorkshop::end(const std::shared_ptr<Step>& step, std::string problem) {
    // Destroyed after the mutex is unlocked, maybe with its pictures.
    const Order order = std::exchange(step->order, {});
    const std::lock_guard guard(mutex);
    step->done = true;
    if (firstFailure.empty()) firstFailure = std::move(problem);
    --open;
    openAsked -= !order.ahead;
    openBytes -= order.bytes;
    // A later order may have registered the same path by now; its entry must stay, or settleFile()
    // would return too early.
    if (const auto file = written.find(order.writes); file != written.end() && file->second == step)
        written.erase(file);
    for (const auto& follower : std::exchange(step->followers, {}))
        if (--follower->missing == 0) begin(follower);
    progress.notify_all();
}

void PictureWorkshop::wait(const std::function<bool()>& done) {
    std::unique_lock lock(mutex);
    // The condition is checked with the mutex locked, so it mustn't lock it again. The pulse runs
    // unlocked, which lets workers go on and lets it throw or call back into this class.
    while (!progress.wait_for(lock, betweenPulses, done)) {
        lock.unlock();
        pulse();
        lock.lock();
    }
}

void PictureWorkshop::settle(const PictureRef& picture) {
    wait([&] { return !picture->lastChange || picture->lastChange->done; });
}

void PictureWorkshop::settleFile(const std::string& path) {
    wait([&] { return !written.contains(path); });
}

// Steps that read ahead may still be running afterwards.
void PictureWorkshop::finish() {
    wait([&] { return openAsked == 0; });
}

// Steps that wait for others end at once, since their work isn't run any more.
void PictureWorkshop::drop() {
    std::unique_lock lock(mutex);
    // A stop request can't be withdrawn, so later orders need a new source. This waits without the
    // pulse, so an exception from there can't interrupt the clearing.
    dropped.request_stop();
    progress.wait(lock, [this] { return open == 0; });
    dropped = {};
    firstFailure.clear();
}

void PictureWorkshop::fail(std::string problem) {
    const std::lock_guard guard(mutex);
    if (firstFailure.empty()) firstFailure = std::move(problem);
}

std::string PictureWorkshop::failure() {
    const std::lock_guard guard(mutex);
    return firstFailure;
}
