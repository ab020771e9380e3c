// Loads previews and images in the background. To be used on the owner's thread only.
#pragma once

#include <string>

#include "browser_core/previews.h"
#include "browser_core/thumbnails/notify.h"
#include "platform/base/work_queue.h"

WorkQueue& loader();
void pauseLoader(bool on); // calls are counted
void deliverLoaded(uint64_t deadline);
void stopLoader(); // cancels running loads; waiting ones are reported with KpxRequestDropped

enum class PreviewSource {
    any,
    kept,   // only previews that are in memory or in the cache file; otherwise the result is 0
    nothing // the result is 0
};
// `known`: the current stamp of the file, if the caller has it; saves an access to the disk.
KpxRequest requestPreview(std::shared_ptr<Context> context, const std::string& path, std::shared_ptr<Notify> notify,
                          PreviewSource source, const FileStamp* known = nullptr);
KpxRequest requestImage(std::shared_ptr<Context> context, const std::string& path, std::shared_ptr<Notify> notify,
                        KpxImageRoom room);
bool cancelRequest(KpxRequest request);

inline KpxRequest requestOf(WorkQueue::Ticket ticket) { return reinterpret_cast<KpxRequest>(ticket); }
