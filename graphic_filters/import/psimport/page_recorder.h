// Pages are independent of each other: several are recorded at once while the document goes on.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>

#include "graphic_filters/framework/import_format.h"
#include "graphic_filters/import/psimport/document_comments.h"
#include "graphic_filters/import/psimport/page_drawing.h"
#include "platform/base/thread.h"

// Called on one thread. What its events point to must outlive it.
class PageRecorder : public PaintListener {
public:
    // A box that isn't the document's own may be fitted to what is painted on all pages.
    PageRecorder(ImportRun& run, const DocumentComments& document, bool fitsBox);
    ~PageRecorder() override;

    // The document's program goes along in the first page.
    void keepSource(std::string_view program) { source = {program.begin(), program.end()}; }

    void paint(PaintEvent event) override;
    void endPage() override;
    bool hasAllWanted() const; // no further page needs to come
    bool hasRoom() const { return !memory.isExceeded(); }
    // Gives the pages to the run. The last one may have been left open; it is lost when the document broke off.
    void finish(bool isWhole);

private:
    struct Page;
    void beginPage();
    void handOver();
    bool waitFor(const std::function<bool()>& ready); // under the lock; false: the user has cancelled

    void work(); // of each worker
    void record(Page& page, std::unique_lock<std::mutex>& guard);

    ImportRun& run;
    MemoryUse& memory;
    const ListedFonts fonts;
    const RealBox box;
    const bool fitsBox;
    Bytes source;
    std::vector<std::unique_ptr<Page>> pages;
    Page* open = nullptr;
    struct Batch {
        std::vector<PaintEvent> events;
        size_t bytes = 0;
    };
    Batch batch; // of the open page, not yet handed over

    std::mutex lock;
    std::condition_variable changed;
    std::deque<Page*> waiting; // for a worker
    bool isComplete = false;   // no more pages come
    std::atomic<bool> stops = false;
    std::vector<Thread> workers;
};
