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
    enum class Box { Document, Painted, Paper }; // painted: on all pages together
    PageRecorder(ImportRun& run, const DocumentComments& document, Box kind);
    ~PageRecorder() override;

    // The document's program goes along in the first page.
    void keepSource(std::string_view program) { source = {program.begin(), program.end()}; }

    void paint(PaintEvent event) override;
    void usePaper(RealPoint size) override;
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
    const Box kind;
    RealBox box; // of the next page, as far as it is known when it begins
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
