#include "browser_core/thumbnails/loader.h"

#include <thread>

#include "browser_core/thumbnails/pictures.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "platform/base/parallel.h"

namespace {
// What the results of both kinds of requests share.
class LoadJob : public Job {
public:
    LoadJob(std::shared_ptr<Context> context, std::string path, std::shared_ptr<Notify> notify)
        : context(std::move(context))
        , path(std::move(path))
        , notify(std::move(notify)) {}
    void drop() override { tell(KpxRequestDropped, 0); }

protected:
    void tell(int32_t code, uintptr_t second) const { notify->deliver(code, ticket, second); }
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
        if (image) KBLDeleteImage(image);
    }
    bool find() override {
        image = keptPreviewOf(path, context->previews());
        return image || source == PreviewSource::kept;
    }
    void work() override {
        const WorksAlone alone; // a folder has as many of us as cores
        image = makePreviewOf(path, context->previews());
    }
    void deliver() override {
        if (notify->isOpen()) tell(KpxPreviewReady, std::exchange(image, HIMAGE(0)));
    }

private:
    const PreviewSource source;
    HIMAGE image;
};

class ImageJob final : public LoadJob {
public:
    ImageJob(std::shared_ptr<Context> context, std::string path, std::shared_ptr<Notify> notify, KpxImageRoom room)
        : LoadJob(std::move(context), std::move(path), std::move(notify))
        , room(room) {}
    ~ImageJob() override { freeLoaded(result); }
    void work() override { readWhole(path, room, result, cancellation.get_token()); }
    void deliver() override {
        if (!notify->isOpen()) return;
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

void stopLoader() {
    loader().askToStop();
    KBLBreakLoad();
    loader().stop();
}

KpxRequest requestPreview(std::shared_ptr<Context> context, const std::string& path, std::shared_ptr<Notify> notify,
                          PreviewSource source, const FileStamp* known) {
    HIMAGE image = 0;
    RecentPreviews& recent = RecentPreviews::shared();
    if (source != PreviewSource::nothing && recent.contains(path))
        if (const auto stamp = known ? *known : FileStamp::of(path)) image = recent.find(path, *stamp);
    auto job = std::make_unique<PreviewJob>(std::move(context), path, std::move(notify), source, image);
    if (image || source == PreviewSource::nothing) return requestOf(loader().addFinished(std::move(job)));
    return requestOf(loader().add(std::move(job)));
}

KpxRequest requestImage(std::shared_ptr<Context> context, const std::string& path, std::shared_ptr<Notify> notify,
                        KpxImageRoom room) {
    return requestOf(loader().add(std::make_unique<ImageJob>(std::move(context), path, std::move(notify), room),
                                  WorkQueue::Lane::urgent));
}

bool cancelRequest(KpxRequest request) { return loader().cancel(reinterpret_cast<WorkQueue::Ticket>(request)); }
