// For windows that ask again and again and want only the answer to their newest question: a preview while a value is
// being changed, the facts about the file that is selected now.
//
//     preview.ask([picture, settings](std::stop_token stop) { return filtered(picture, settings, stop); },
//                 [this](Result<Picture> result) { show(result); });
//
// Member of the window: it may go at any time, and hears nothing afterwards.
#pragma once

#include "platform/base/work_queue.h"

class LatestRequest {
public:
    explicit LatestRequest(WorkQueue& queue = WorkQueue::shared())
        : queue(queue) {}
    ~LatestRequest() { drop(); }
    LatestRequest(const LatestRequest&) = delete;

    // Drops the older question: one that waits is never worked on, one that runs is cancelled, and its answer doesn't
    // come. Work and use are those of jobOf().
    template <typename Work, typename Use>
    void ask(Work work, Use use) {
        drop();
        auto job = jobOf(std::move(work), [this, use = std::move(use)](auto result) mutable {
            ticket = 0;
            use(std::move(result)); // may end this object
        });
        if (queue.start()) {
            ticket = queue.add(std::move(job), WorkQueue::Lane::urgent);
        } else { // no thread is to be had
            job->work();
            ticket = queue.addFinished(std::move(job));
        }
    }
    void drop() { queue.cancel(std::exchange(ticket, 0)); }
    bool isWaiting() const { return ticket != 0; }

private:
    WorkQueue& queue;
    WorkQueue::Ticket ticket = 0;
};
