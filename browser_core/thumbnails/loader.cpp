/*
 * Runs preview and image requests as jobs on two queues and reports the results through a Notify.
 * A request becomes a PreviewJob or an ImageJob in loader(); work() fills the result, and
 * deliver() hands it over once the owner calls deliverLoaded(). A drawing without a stored preview
 * takes a second trip: PreviewJob::deliver() adds a PaintJob to painter() and reports nothing yet,
 * and the PaintJob answers under the first ticket. The map `painted` links both tickets, so that
 * cancelRequest() reaches the right queue.
 */
#include "browser_core/thumbnails/loader.h"

#include <map>
#include <thread>

#include "browser_core/thumbnails/drawing_painter.h"
#include "browser_core/thumbnails/pictures.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "platform/base/parallel.h"

namespace {
// A separate queue for drawings without a stored preview, since drawing them takes long and photographs would have to
// wait.
WorkQueue& painter() {
    // hardware_concurrency() may return 0, so the maximum keeps at least one worker; 8 cores give
    // 4.
    static auto* const queue = new WorkQueue("drawings", std::max(1u, std::thread::hardware_concurrency() / 2),
                                             WorkQueue::Delivery::whenAsked);
    return *queue;
}
// The tickets of PaintJobs, by the ticket of the loader that the host knows. To be used on the owner's thread only.
auto& painted = *new std::map<WorkQueue::Ticket, WorkQueue::Ticket>;

// Common part of all jobs of the loader.
class LoadJob : public Job {
public:
    LoadJob(std::shared_ptr<Context> context, std::string path, std::shared_ptr<Notify> notify)
        : context(std::move(context))
        , path(std::move(path))
        , notify(std::move(notify)) {}
    void drop() override { tell(KpxRequestDropped, 0); }

protected:
    // PaintJob overrides this, since the host knows only the ticket of the PreviewJob before it.
    virtual WorkQueue::Ticket request() const { return ticket; }
    void tell(int32_t code, uintptr_t second) const { notify->deliver(code, request(), second); }
    const ContextReference context;
    const std::string path;
    const std::shared_ptr<Notify> notify;
};

class PreviewJob final : public LoadJob {
public:
    PreviewJob(std::shared_ptr<Context> context, std::string path, std::shared_ptr<Notify> notify, PreviewSource source,
               HIMAGE image)
        : LoadJob(std::move(context), std::move(path), std::move(notify))
        , source(source)
        , image(image) {}
    ~PreviewJob() override {
        // deliver() sets the member to 0 when it hands the image on, so only an undelivered one is
        // freed here.
        if (image) KBLDeleteImage(image);
    }
    bool find() override {
        image = keptPreviewOf(path, context->previews());
        // True means that nothing is left to make: a preview was found, or the caller accepts 0
        // instead of a new one.
        return image || source == PreviewSource::kept;
    }
    void work() override {
        const WorksAlone alone; // the loader has a worker for each core already
        image = makePreviewOf(path, context->previews());
        // Only noted here. The PaintJob is added in deliver(), because `painted` belongs to the
        // owner's thread.
        isUnpainted = !image && canPaintDrawing(path);
    }
    void deliver() override;

private:
    const PreviewSource source;
    HIMAGE image;
    bool isUnpainted = false;
};

class PaintJob final : public LoadJob {
public:
    PaintJob(std::shared_ptr<Context> context, std::string path, std::shared_ptr<Notify> notify,
             WorkQueue::Ticket asked)
        : LoadJob(std::move(context), std::move(path), std::move(notify))
        , asked(asked) {}
    ~PaintJob() override {
        // A job that is dropped or cancelled doesn't get to deliver(), so the link must be removed
        // here too. Erasing a missing key does nothing.
        painted.erase(asked);
        if (image) KBLDeleteImage(image);
    }
    void work() override {
        const WorksAlone alone;
        image = paintPreviewOf(path, context->previews(), cancellation.get_token());
    }
    void deliver() override {
        painted.erase(asked); // too late for cancelRequest()
        if (notify->isOpen()) tell(KpxPreviewReady, std::exchange(image, HIMAGE(0)));
    }

private:
    WorkQueue::Ticket request() const override { return asked; }
    const WorkQueue::Ticket asked;
    HIMAGE image = 0;
};

void PreviewJob::deliver() {
    if (!notify->isOpen()) return;
    if (isUnpainted) {
        auto job = std::make_unique<PaintJob>(context.get(), path, notify, ticket);
        // Without a ticket from the painter, the request is answered below with image 0, so that
        // the host doesn't wait in vain.
        if (const auto own = painter().add(std::move(job), WorkQueue::Lane::loose)) {
            painted[ticket] = own;
            return;
        }
    }
    tell(KpxPreviewReady, std::exchange(image, HIMAGE(0)));
}

class ImageJob final : public LoadJob {
public:
    ImageJob(std::shared_ptr<Context> context, std::string path, std::shared_ptr<Notify> notify, KpxImageRoom room)
        : LoadJob(std::move(context), std::move(path), std::move(notify))
        , room(room) {}
    ~ImageJob() override { freeLoaded(result); }
    void work() override { readWhole(path, room, result, cancellation.get_token()); }
    void deliver() override {
        if (!notify->isOpen()) return;
        // The receiver gets a pointer to this local variable, so it must copy the struct during
        // the callback. The contents are its own from then on, as `result` is left empty for the
        // destructor.
        KpxLoadedImage given = std::exchange(result, {});
        tell(KpxImageReady, reinterpret_cast<uintptr_t>(&given));
    }

private:
    const KpxImageRoom room;
    KpxLoadedImage result;
};
} // namespace

WorkQueue& loader() {
    static WorkQueue* queue =
        new WorkQueue("loader", std::thread::hardware_concurrency(), WorkQueue::Delivery::whenAsked);
    return *queue;
}

void pauseLoader(bool on) {
    loader().pause(on);
    painter().pause(on);
}

void deliverLoaded(uint64_t deadline) {
    // Both queues share one deadline, and the loader comes first, so its deliveries use up time
    // that drawings would have had.
    loader().deliver(deadline);
    painter().deliver(deadline);
}

void stopLoader() {
    // Both queues are asked, and the imaging library is told to break off, before the first
    // stop(). So the painter's work is already ending while the loader stops.
    loader().askToStop();
    painter().askToStop();
    KBLBreakLoad();
    loader().stop();
    painter().stop();
}

KpxRequest requestPreview(std::shared_ptr<Context> context, const std::string& path, std::shared_ptr<Notify> notify,
                          PreviewSource source, const FileStamp* known) {
    HIMAGE image = 0;
    RecentPreviews& recent = RecentPreviews::shared();
    // The recent previews are asked for the path first, because getting the stamp may need the
    // disk.
    if (source != PreviewSource::nothing && recent.contains(path))
        if (const auto stamp = known ? *known : FileStamp::of(path)) image = recent.find(path, *stamp);
    auto job = std::make_unique<PreviewJob>(std::move(context), path, std::move(notify), source, image);
    // These need no worker, but still pass through the queue, so that the caller gets a ticket and
    // a notification as for other requests.
    if (image || source == PreviewSource::nothing) return requestOf(loader().addFinished(std::move(job)));
    return requestOf(loader().add(std::move(job)));
}

KpxRequest requestImage(std::shared_ptr<Context> context, const std::string& path, std::shared_ptr<Notify> notify,
                        KpxImageRoom room) {
    return requestOf(loader().add(std::make_unique<ImageJob>(std::move(context), path, std::move(notify), room),
                                  WorkQueue::Lane::urgent));
}

bool cancelRequest(KpxRequest request) {
    const auto ticket = reinterpret_cast<WorkQueue::Ticket>(request);
    // An entry exists from the delivery of the PreviewJob until the PaintJob is delivered or
    // destroyed. During that time the painter has the work, under its own ticket.
    const auto own = painted.find(ticket);
    return own == painted.end() ? loader().cancel(ticket) : painter().cancel(own->second);
}
