// Works on the pictures of a script in the background, on all cores, while the script goes on.
//
// Each step says which picture it changes and which it looks at, and begins when all earlier steps are done that it has
// to wait for. A script therefore sees no difference to work that is done at once; it waits only for what it asks.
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
    // Its image belongs to the steps that were ordered for it. Look at it after settle().
    class Picture {
    public:
        OwnedImage image;

    private:
        friend PictureWorkshop;
        std::shared_ptr<Step> lastChange;
        std::vector<std::shared_ptr<Step>> looks; // since then
    };
    using PictureRef = std::shared_ptr<Picture>;

    struct Order {
        PictureRef changes;
        std::vector<PictureRef> looksAt = {};
        std::string writes = {};           // a file
        size_t bytes = 0;                  // of memory that is kept until it is done
        bool ahead = false;                // nobody has asked for it yet: after all others
        std::function<std::string()> work; // on any thread; what went wrong, or nothing
    };

    // The pulse is called while the script waits, and may throw to end it.
    explicit PictureWorkshop(std::function<void()> pulse);
    ~PictureWorkshop();
    PictureWorkshop(const PictureWorkshop&) = delete;

    // All of these on the script's thread. An order waits while too many others are open.
    void order(Order order);
    void settle(const PictureRef& picture);
    void settleFile(const std::string& path);
    void finish();
    void drop(); // what isn't done; long effects end early
    // The first failure since the last drop(). Orders have been answered by then, so it is one of the whole run.
    std::string failure();
    void fail(std::string problem); // of the run, outside of any order

    int workers() const { return mostWorkers; }

private:
    void run();
    void begin(const std::shared_ptr<Step>& step);
    void end(const std::shared_ptr<Step>& step, std::string problem);
    void wait(const std::function<bool()>& done);
    std::shared_ptr<Step> nextStep();

    const std::function<void()> pulse;
    const int mostWorkers;
    std::mutex mutex; // guards all below and what steps say of each other
    std::condition_variable work, progress;
    std::deque<std::shared_ptr<Step>> ready, readyAhead;
    std::map<std::string, std::shared_ptr<Step>> written; // files that aren't complete yet
    size_t open = 0, openAsked = 0, openBytes = 0;
    std::string firstFailure;
    std::stop_source dropped; // for all steps until the next drop()
    bool ending = false;
    std::vector<Thread> threads; // the last: they end first
};
