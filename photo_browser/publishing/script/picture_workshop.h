// Works on the pictures of a script in the background, on all cores, while the script continues.
//
// Each order names the picture that it changes and those that it reads. It starts when all earlier orders that it
// depends on are done. So the results are the same as if the work were done at once; scripts wait only when they ask
// for a result.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <stop_token>
#include <string>
#include <vector>

#include "imaging/core/owned_image.h"
#include "platform/base/thread.h"

class PictureWorkshop {
    struct Step;

public:
    // The image is changed by orders in the background. To be accessed only after settle().
    class Picture {
    public:
        OwnedImage image;

    private:
        friend PictureWorkshop;
        std::shared_ptr<Step> lastChange;
        std::vector<std::shared_ptr<Step>> looks; // orders that read it since the last change
    };
    using PictureRef = std::shared_ptr<Picture>;

    struct Order {
        PictureRef changes;
        std::vector<PictureRef> looksAt = {};
        std::string writes = {};           // path of the file that it writes
        size_t bytes = 0;                  // memory that is in use until the order is done
        bool ahead = false;                // reads ahead: runs only if there is no other work
        std::function<std::string()> work; // runs on any thread; returns an error text, or "" if it has worked
    };

    // `pulse` is called while the script waits. It may throw an exception to end the script.
    explicit PictureWorkshop(std::function<void()> pulse);
    ~PictureWorkshop();
    PictureWorkshop(const PictureWorkshop&) = delete;

    // All of these must be called on the script's thread. order() waits while too many orders are open.
    void order(Order order);
    void settle(const PictureRef& picture);
    void settleFile(const std::string& path);
    void finish();
    void drop(); // cancels open orders; slow effects end early
    // Returns the first error since the last drop(). The script has continued by then, so it is an error of the whole
    // run.
    std::string failure();
    void fail(std::string problem); // reports an error that doesn't belong to an order

    int workers() const { return mostWorkers; }

private:
    void run();
    void begin(const std::shared_ptr<Step>& step);
    void end(const std::shared_ptr<Step>& step, std::string problem);
    void wait(const std::function<bool()>& done);
    std::shared_ptr<Step> nextStep();

    const std::function<void()> pulse;
    const int mostWorkers;
    std::mutex mutex; // guards everything below and the relations between steps
    std::condition_variable work, progress;
    std::deque<std::shared_ptr<Step>> ready, readyAhead;
    std::map<std::string, std::shared_ptr<Step>> written; // files that aren't complete yet
    size_t open = 0, openAsked = 0, openBytes = 0;
    std::string firstFailure;
    std::stop_source dropped; // for all steps until the next drop()
    bool ending = false;
    std::vector<Thread> threads; // the last member, so that the threads end first
};
