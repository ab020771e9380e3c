// Goes through the pages of a site and keeps their pictures. It belongs to the thread of the windows, works on others,
// and never waits.
#pragma once

#include <array>
#include <deque>
#include <set>

#include "photo_browser/transfer/get_web_file_thread.h"
#include "photo_browser/transfer/page_links.h"
#include "photo_browser/transfer/web_target.h"

struct CrawlOrder {
    std::string url;
    std::string folder;
    WebLayout layout = WebLayout::Flat;
    int depth = 1; // how many links away from the first page others are looked at
    PictureKinds kinds;
    size_t mostAddressBytes = 128 << 20; // some sites never run out of new addresses
    WebFileOrder files;                  // what holds for each of them: sizes, domain, way, login
};

class WebCrawl {
public:
    static constexpr int slotCount = 4;
    using Slots = std::array<std::unique_ptr<CGetWebFileThread>, slotCount>;

    WebCrawl(CrawlOrder order, std::function<void()> wake); // wake: from any thread, when Step() has something to do
    bool Step();                                            // false: it is over

    void SetFolder(const std::string& folder) { order.folder = folder; } // for pictures from now on
    CGetWebFileThread& GetSlot(int number) { return *slots[size_t(number)]; }
    Slots TakeSlots() { return std::move(slots); } // for who can't wait until they have stopped

    int GetSavedCount() const { return saved; }
    int GetMissedCount() const { return missed; } // pictures that were wanted but couldn't be fetched
    bool HasFirstPage() const { return hasFirstPage; }
    bool AreAddressesLeftOut() const { return areLeftOut; }   // there were too many
    const std::string& GetProblem() const { return problem; } // the last one of a picture, or that of the first page

private:
    struct Entry {
        std::string url;
        int level = 0;
    };
    // What a thread has made of a file. It is the crawl's once the thread is over.
    struct Finding {
        int level = 0;
        std::string url;        // behind all redirects
        bool isPicture = false; // for the page that leads to it
        bool isSaved = false, isLost = false;
        PageLinks links;
    };
    static Result<void> use(const WebFile& file, const CrawlOrder& order, Finding& finding);
    void add(std::deque<Entry>& queue, std::vector<std::string> urls, int level);
    void collect(size_t slot);
    bool start(size_t slot); // false: nothing is left for it

    CrawlOrder order;
    const std::function<void()> wake;
    std::deque<Entry> pages, pictures;
    std::set<std::string> known; // addresses, so that each is fetched once
    size_t addressBytes = 0;
    int saved = 0, missed = 0;
    bool hasFirstPage = false, areLeftOut = false;
    std::string problem;
    std::array<std::shared_ptr<Finding>, slotCount> findings;
    Slots slots;
};
