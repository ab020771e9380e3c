// A photograph, reduced while it is decoded to the size at which it is shown. Reading can begin in advance: when an
// editor is about to open, or when the user will probably step to the next picture.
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
    // Returns the existing object for this file if it is still in use, or a new one. Null if the file isn't a
    // photograph, or if nearly all of its pixels are needed anyway. Reads only the file's header. Any thread. With a
    // mode (see ZoomedView), the image is also prepared in exactly the size that fits into `room`.
    static std::shared_ptr<ReducedPhotograph> Open(const std::string& path, SIZE room, std::optional<int> mode = {});
    // Like Open(), and starts reading the pixels in the background. Main thread only.
    static std::shared_ptr<ReducedPhotograph> Begin(const std::string& path, SIZE room, std::optional<int> mode = {});
    ~ReducedPhotograph();

    SIZE GetWholeSize() const { return whole; }
    bool IsReady() const { return isReady; }
    HIMAGE Get() const { return isReady ? image.get() : 0; }
    HIMAGE GetFitted(SIZE size, int mode) const; // returns 0 if it wasn't prepared in that size
    HIMAGE Wait(); // reads the image if necessary; returns 0 if the file is damaged. Any thread

private:
    ReducedPhotograph(std::unique_ptr<KblPhotograph> file, SIZE room, std::optional<int> mode);
    bool isFor(const std::string& otherPath, const std::optional<FileStamp>& now, SIZE room) const;

    std::unique_ptr<KblPhotograph> file; // null after the image was read
    std::string path;
    std::optional<FileStamp> stamp;
    SIZE whole, wanted;
    const std::optional<int> mode;
    OwnedImage image, fitted;
    std::once_flag once;
    std::atomic<bool> isReady = false;
};
