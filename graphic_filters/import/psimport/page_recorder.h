// Records the pages of a document. Worker threads record several pages at once while the interpreter goes on.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>

#include "graphic_filters/framework/import_format.h"
#include "graphic_filters/import/psimport/document_comments.h"
#include "graphic_filters/import/psimport/page_drawing.h"
#include "platform/base/thread.h"

// All functions must be called on the same thread. The objects that events point to must outlive the recorder.
class PageRecorder : public PaintListener {
public:
    enum class Box { Document, Painted, Paper }; // Painted: the bounding box of everything on all pages
    PageRecorder(ImportRun& run, const DocumentComments& document, Box kind);
    ~PageRecorder() override;

    // Stores the document's program in the first page.
    void keepSource(std::string_view program) { source = {program.begin(), program.end()}; }

    void paint(PaintEvent event) override;
    void usePaper(RealPoint size) override;
    void endPage() override;
    bool hasAllWanted() const; // the rest of the document isn't needed
    bool hasRoom() const { return !memory.isExceeded(); }
    // Waits for the workers and adds the pages to the run. If the document didn't end properly (isWhole is false), an
    // open last page is dropped.
    void finish(bool isWhole);

private:
    struct Page;
    void beginPage();
    void handOver();
    // `ready` is called with the lock held; false: the user has cancelled.
    bool waitFor(const std::function<bool()>& ready);

    void work(); // the function of each worker thread
    void record(Page& page, std::unique_lock<std::mutex>& guard);

    ImportRun& run;
    MemoryUse& memory;
    const ListedFonts fonts;
    const Box kind;
    RealBox box; // of the next page; PostScript programs can change it while they paint
    Bytes source;
    std::vector<std::unique_ptr<Page>> pages;
    Page* open = nullptr;
    struct Batch {
        std::vector<PaintEvent> events;
        size_t bytes = 0;
    };
    Batch batch; // events of the open page that no worker has got yet

    std::mutex lock;
    std::condition_variable changed;
    std::deque<Page*> waiting; // pages that no worker has taken yet
    bool isComplete = false;   // all pages have begun
    std::atomic<bool> stops = false;
    std::vector<Thread> workers;
};
