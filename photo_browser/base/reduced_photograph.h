// A photograph reduced to the room that it gets. Reading may begin before anybody asks: when an editor is about to
// open, or when the user is about to step on.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "imaging/core/owned_image.h"
#include "platform/base/file_stamp.h"

class KblPhotograph;

class ReducedPhotograph {
public:
    // The one that is on its way, or that somebody still holds. Null: the file is no photograph, or nearly all of its
    // pixels are needed anyway. Reads only the file's head; any thread.
    // With a way of reducing (ZoomedView) it also gets ready exactly as large as it fits into the room.
    static std::shared_ptr<ReducedPhotograph> Open(const std::string& path, SIZE room, std::optional<int> mode = {});
    // And reads on. Main thread
    static std::shared_ptr<ReducedPhotograph> Begin(const std::string& path, SIZE room, std::optional<int> mode = {});
    ~ReducedPhotograph();

    SIZE GetWholeSize() const { return whole; }
    bool IsReady() const { return isReady; }
    HIMAGE Get() const { return isReady ? image.get() : 0; }
    HIMAGE GetFitted(SIZE size, int mode) const; // 0: it isn't there in that size
    HIMAGE Wait();                               // 0: the file is damaged. Any thread

private:
    ReducedPhotograph(std::unique_ptr<KblPhotograph> file, SIZE room, std::optional<int> mode);
    bool isFor(const std::string& otherPath, const std::optional<FileStamp>& now, SIZE room) const;

    std::unique_ptr<KblPhotograph> file; // until it is read
    std::string path;
    std::optional<FileStamp> stamp;
    SIZE whole, wanted;
    const std::optional<int> mode;
    OwnedImage image, fitted;
    std::once_flag once;
    std::atomic<bool> isReady = false;
};
