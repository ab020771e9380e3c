// For windows that ask again and again and need only the answer to their latest request: the preview while a setting is
// being changed, or details of the file that is selected now.
//
//     preview.ask([picture, settings](std::stop_token stop) { return filtered(picture, settings, stop); },
//                 [this](Result<Picture> result) { show(result); });
//
// It is a member of the window. Destroying it cancels the request, and nothing is called afterwards.
#pragma once

#include "platform/base/work_queue.h"

class LatestRequest {
public:
    explicit LatestRequest(WorkQueue& queue = WorkQueue::shared())
        : queue(queue) {}
    ~LatestRequest() { drop(); }
    LatestRequest(const LatestRequest&) = delete;

    // Cancels the previous request: if it hasn't been started, it never will be; if it is running, its result is
    // dropped. Work and use are those of jobOf().
    template <typename Work, typename Use>
    void ask(Work work, Use use) {
        drop();
        auto job = jobOf(std::move(work), [this, use = std::move(use)](auto result) mutable {
            ticket = 0;
            use(std::move(result)); // may destroy this object
        });
        if (queue.start()) {
            ticket = queue.add(std::move(job), WorkQueue::Lane::urgent);
        } else { // no worker thread could be started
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
