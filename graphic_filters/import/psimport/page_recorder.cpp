/*
 * Splits the paint events of a document into pages and batches on the interpreter's thread, while
 * worker threads draw each page into a recorder of its own. A page enters `waiting`, a worker
 * takes it, and its batches flow through the page's queue until `hasAll` or `isDropped` is set.
 * One mutex and one condition variable serve both directions: workers wait for pages and batches,
 * the interpreter's thread waits for room in the queues and for `isDone`. finish() comes last,
 * because a common extent depends on what all pages have painted.
 */
#include "graphic_filters/import/psimport/page_recorder.h"

#include <fmt/format.h>

#include "graphic_filters/framework/exported_filter.h"
#include "platform/base/parallel.h"

namespace {
// 40 batches of 500 events let the interpreter run up to 20,000 events ahead on a page. Large
// photographs fill a batch sooner, by its bytes.
constexpr size_t eventsInBatch = 500, bytesInBatch = 16 << 20, mostBatches = 40, mostWaiting = 20;
// Counted for each page in advance, because drawings with more than 16,000 pages take too long to open.
constexpr size_t bytesOfPage = 256 << 10;

// Swallows the operations of pages that aren't wanted. With Box::Painted these are drawn all the
// same, since their bounds count for the common extent.
struct Nothing : OperationDevice {
    int perform(const Operation&) override { return 0; }
};
} // namespace

struct PageRecorder::Page {
    Page(PageRecorder& owner, int number)
        : number(number)
        , box(owner.box)
        , isWanted(owner.run.wants(number))
        , recorder(&owner.memory)
        , drawing(isWanted ? static_cast<OperationDevice&>(recorder) : nothing, owner.fonts, owner.box, owner.memory,
                  owner.stops, owner.kind == Box::Painted ? PageDrawing::Edge::Painted : PageDrawing::Edge::Box) {}

    const int number;
    // Needs no lock: the workers don't read it, and finish() uses it after they are done.
    RealBox box;
    const bool isWanted;
    // `nothing` and `recorder` must stand before `drawing`, which is constructed with a reference
    // to one of them.
    Nothing nothing;
    PictureRecorder recorder;
    PageDrawing drawing;

    // These are protected by PageRecorder::lock.
    std::deque<Batch> batches;
    // `isDone` is also set after a failure or a drop, so finish() can wait for it on each page.
    bool hasAll = false, isDropped = false, isDone = false;
    int failure = 0;
};

PageRecorder::PageRecorder(ImportRun& run, const DocumentComments& document, Box kind)
    : run(run)
    , memory(run.memory())
    , fonts(run.profile(), document.fonts)
    , kind(kind)
    , box(document.box.value_or(RealBox{{0, 0}, {792, 792}})) {}

PageRecorder::~PageRecorder() {
    {
        // Without the lock, a worker that has just tested its condition but doesn't sleep yet
        // would miss the notification.
        const std::lock_guard guard(lock);
        stops = true;
    }
    changed.notify_all();
}

// ---- on the interpreter's thread ------------------------------------------------------------------------------------

bool PageRecorder::waitFor(const std::function<bool()>& ready) {
    // Wakes every 50 ms to ask for a cancellation, without the lock so that workers can go on. The
    // lock is free again on return. Queue limits tested by `ready` still hold then, because only
    // this thread adds to the queues.
    std::unique_lock guard(lock);
    while (!changed.wait_for(guard, std::chrono::milliseconds(50), ready)) {
        guard.unlock();
        if (run.pollCancel()) return false;
        guard.lock();
    }
    return true;
}

void PageRecorder::beginPage() {
    // After a cancellation `open` stays null, which the callers test.
    if (!waitFor([this] { return waiting.size() < mostWaiting; })) return;
    memory.add(bytesOfPage);
    pages.push_back(std::make_unique<Page>(*this, int(pages.size()) + 1));
    open = pages.back().get();
    {
        const std::lock_guard guard(lock);
        waiting.push_back(open);
    }
    changed.notify_all();
    const size_t mostWorkers = size_t(threadsFor(pages.size(), 1));
    if (workers.size() < mostWorkers) workers.emplace_back("PostScript page", [this](std::stop_token) { work(); });
    if (!workers.back()) workers.pop_back();     // the system couldn't start the thread
    if (workers.empty()) throw std::bad_alloc(); // without any thread, finish() would wait forever
}

void PageRecorder::handOver() {
    // The worker of a page that has failed takes no further batches.
    if (!waitFor([this] { return open->batches.size() < mostBatches || open->isDone; })) return;
    {
        const std::lock_guard guard(lock);
        // The page may have failed since the wait, and then nobody would take the batch.
        if (!open->isDone) open->batches.push_back(std::move(batch));
    }
    // Moving the batch leaves its `bytes` unchanged, so it is reset as a whole.
    batch = {};
    changed.notify_all();
}

void PageRecorder::paint(PaintEvent event) {
    if (!open) beginPage();
    if (!open || !(open->isWanted || kind == Box::Painted)) return;
    // Must be measured before the event is moved. The worker subtracts the batch's sum after
    // drawing it.
    const size_t bytes = bytesOf(event);
    memory.add(bytes);
    batch.bytes += bytes;
    batch.events.push_back(std::move(event));
    if (batch.events.size() >= eventsInBatch || batch.bytes >= bytesInBatch) handOver();
}

void PageRecorder::usePaper(RealPoint size) {
    constexpr double longestSide = PageDrawing::longestSide;
    const bool isPossible = size.x >= 1 && size.y >= 1 && size.x <= longestSide && size.y <= longestSide;
    if (kind != Box::Paper || !isPossible) return;
    box = {{0, 0}, size};
    if (open) open->box = box;
}

void PageRecorder::endPage() {
    // A page on which nothing was painted begins only here, so that it still counts.
    if (!open) beginPage();
    if (!open) return;
    handOver();
    {
        const std::lock_guard guard(lock);
        // Set after the last batch is queued, because record() ends the page when it finds the
        // queue empty.
        open->hasAll = true;
    }
    open = nullptr;
    changed.notify_all();
}

bool PageRecorder::hasAllWanted() const {
    // With three pages begun and the third still open, two have ended.
    const int ended = int(pages.size()) - (open ? 1 : 0);
    return ended > 0 && !run.wantsBehind(ended);
}

void PageRecorder::finish(bool isWhole) {
    // A whole document without any page gets an empty one.
    if (isWhole && (open || pages.empty())) endPage();
    {
        const std::lock_guard guard(lock);
        if (open) open->isDropped = true;
        isComplete = true;
    }
    changed.notify_all();
    const auto isDone = [](const auto& page) { return page->isDone; };
    // Once all pages are done, the workers don't touch them any more, and the code below reads
    // them without the lock.
    if (!waitFor([&] { return std::ranges::all_of(pages, isDone); })) return;

    RealBox painted;
    for (const auto& page : pages)
        painted.add(page->drawing.painted());
    // 36,000 points are 200,000 units.
    constexpr double longest = PageDrawing::longestSide * PageDrawing::unitsPerPoint;
    const bool fitsPainted =
        kind == Box::Painted && !painted.isEmpty() && painted.width() <= longest && painted.height() <= longest;
    std::vector<std::vector<GraphicPage>> finished(pages.size());
    inParallel(int(pages.size()), threadsFor(pages.size(), 4), [&](int from, int to) {
        for (size_t i = size_t(from); i < size_t(to); ++i) {
            // A box 792 points wide becomes 4400 units wide.
            const RealBox extent = fitsPainted ? painted : PageDrawing::toUnits.around(pages[i]->box);
            pages[i]->recorder.perform({Element::VdcExtent, Points{extent.lower, extent.upper}});
            finished[i] = pages[i]->recorder.takePages();
        }
    });
    for (size_t i = 0; i < pages.size(); ++i) {
        if (pages[i]->failure) run.report(pages[i]->failure);
        if (pages[i]->drawing.isTooLarge()) run.report(tooLarge);
        run.add(std::move(finished[i]));
    }
}

// ---- on the worker threads ------------------------------------------------------------------------------------------

void PageRecorder::work() {
    std::unique_lock guard(lock);
    for (;;) {
        changed.wait(guard, [this] { return stops || isComplete || !waiting.empty(); });
        // `isComplete` alone doesn't end a worker while pages are still waiting.
        if (stops || waiting.empty()) return;
        Page& page = *waiting.front();
        waiting.pop_front();
        try {
            record(page, guard);
        } catch (const std::exception&) {
            // An exception from unlocked work arrives here with the lock released.
            if (!guard.owns_lock()) guard.lock();
            page.failure = resultOfException();
            page.batches.clear();
        }
        page.isDone = true;
        changed.notify_all();
    }
}

void PageRecorder::record(Page& page, std::unique_lock<std::mutex>& guard) {
    const auto unlocked = [&](const auto& work) {
        guard.unlock();
        work();
        guard.lock();
    };
    unlocked([&] {
        page.drawing.begin(fmt::format("Page {}", page.number));
        if (page.number > 1 || source.empty()) return;
        page.recorder.perform({Element::BeginSource, SourceKind::PostScript});
        page.recorder.perform({Element::SourceData, source});
        page.recorder.perform({Element::EndSource});
    });
    for (;;) {
        changed.wait(guard, [&] { return stops || page.isDropped || page.hasAll || !page.batches.empty(); });
        if (stops || page.isDropped) return;
        // Only `hasAll` can have ended the wait here, so the page has no more events.
        if (page.batches.empty()) break;
        const Batch next = std::move(page.batches.front());
        page.batches.pop_front();
        changed.notify_all();
        unlocked([&] {
            for (const PaintEvent& event : next.events)
                page.drawing.draw(event);
            memory.remove(next.bytes); // the recorded page is counted by its PictureRecorder
        });
    }
    unlocked([&] { page.failure = page.drawing.end(); });
}
