// Downloads the pictures of a web site by following its links. It is used on the main thread and never blocks; the
// downloads run on other threads.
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
    int depth = 1; // maximum number of links from the first page to other pages
    PictureKinds kinds;
    // Limits the memory for addresses, since some sites generate new ones endlessly.
    size_t mostAddressBytes = 128 << 20;
    WebFileOrder files; // common settings of all downloads: sizes, domain, proxy, login
};

class WebCrawl {
public:
    static constexpr int slotCount = 4;
    using Slots = std::array<std::unique_ptr<CGetWebFileThread>, slotCount>;

    WebCrawl(CrawlOrder order, std::function<void()> wake); // wake: called on any thread when Step() must be called
    bool Step();                                            // returns false when everything is done

    void SetFolder(const std::string& folder) { order.folder = folder; } // for pictures downloaded from now on
    CGetWebFileThread& GetSlot(int number) { return *slots[size_t(number)]; }
    Slots TakeSlots() { return std::move(slots); } // for owners that can't wait until the threads have stopped

    int GetSavedCount() const { return saved; }
    int GetMissedCount() const { return missed; } // number of wanted pictures that couldn't be downloaded
    bool HasFirstPage() const { return hasFirstPage; }
    bool AreAddressesLeftOut() const { return areLeftOut; }   // because of mostAddressBytes
    const std::string& GetProblem() const { return problem; } // the last error of a picture or of the first page

private:
    struct Entry {
        std::string url;
        int level = 0;
    };
    // The result of a download. It is written by the thread and may be read when that is over.
    struct Finding {
        int level = 0;
        std::string url;        // after all redirects
        bool isPicture = false; // according to the page with the link
        bool isSaved = false, isLost = false;
        PageLinks links;
    };
    static Result<void> use(const WebFile& file, const CrawlOrder& order, Finding& finding);
    void add(std::deque<Entry>& queue, std::vector<std::string> urls, int level);
    void collect(size_t slot);
    bool start(size_t slot); // returns false if there is no further address

    CrawlOrder order;
    const std::function<void()> wake;
    std::deque<Entry> pages, pictures;
    std::set<std::string> known; // prevents downloading an address twice
    size_t addressBytes = 0;
    int saved = 0, missed = 0;
    bool hasFirstPage = false, areLeftOut = false;
    std::string problem;
    std::array<std::shared_ptr<Finding>, slotCount> findings;
    Slots slots;
};
