// Previews and images that are loaded in the background. On the owner's thread only.
#pragma once

#include <string>

#include "browser_core/previews.h"
#include "browser_core/thumbnails/notify.h"
#include "platform/base/work_queue.h"

WorkQueue& loader();
void pauseLoader(bool on); // counted
void deliverLoaded(uint64_t deadline);
void stopLoader(); // running loads are broken off; what waits is told that it is dropped

enum class PreviewSource {
    any,
    kept,   // recent ones and the cache file: a miss gives image 0
    nothing // answers image 0
};
// A known stamp saves a look at the disk.
KpxRequest requestPreview(std::shared_ptr<Context> context, const std::string& path, std::shared_ptr<Notify> notify,
                          PreviewSource source, const FileStamp* known = nullptr);
KpxRequest requestImage(std::shared_ptr<Context> context, const std::string& path, std::shared_ptr<Notify> notify,
                        KpxImageRoom room);
bool cancelRequest(KpxRequest request);

inline KpxRequest requestOf(WorkQueue::Ticket ticket) { return reinterpret_cast<KpxRequest>(ticket); }
