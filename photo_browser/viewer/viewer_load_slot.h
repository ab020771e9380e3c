// A file that the viewer shows, holds ready or waits for. What arrives too late is freed. Main thread only.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "browser_core/events.h"
#include "platform/base/file_stamp.h"

class CViewerLoadSlot {
public:
    CViewerLoadSlot() = default;
    ~CViewerLoadSlot();
    CViewerLoadSlot(const CViewerLoadSlot&) = delete;
    CViewerLoadSlot& operator=(const CViewerLoadSlot&) = delete;

    // ready: after every delivery, also of nothing. It may load other files.
    void Attach(KpxContext core, std::function<void(CViewerLoadSlot&)> ready);
    // Photographs come reduced to the useful size, other pictures to the screen. A kind that can't be shown is
    // delivered at once. False: nothing will come.
    bool Load(const std::string& path, SIZE usefulSize);
    // The same file once more for a larger place, when it has more to show. What is here stays until it comes.
    void Refine(SIZE usefulSize);
    void Release();

    bool Holds(const std::string& file) const;                                              // as it is on the disk now
    bool HoldsName(const std::string& file) const { return !path.empty() && path == file; } // whatever its content
    bool IsFree() const { return kind == KpxNoImage && path.empty(); }
    bool IsLoading() const { return request && !loaded.image; }
    bool IsBusy() const { return request; } // also with a better picture

    const std::string& GetPath() const { return path; }
    int GetKind() const { return kind; }                       // KpxImageType
    const KpxLoadedImage& GetLoaded() const { return loaded; } // stays the slot's
    const std::string& GetFailure() const { return failure; }  // why the last file that came has no picture
    void Touch();
    uint64_t GetLastUse() const { return lastUse; }

private:
    static int32_t OnNotify(void* slot, KpxContext, int32_t code, uintptr_t request, uintptr_t data);
    void Deliver(KpxLoadedImage item);

    KpxContext core = nullptr;
    KpxNotify notify = nullptr;
    KpxRequest request = nullptr;
    std::function<void(CViewerLoadSlot&)> ready;
    std::string path;
    int kind = KpxNoImage;
    SIZE usefulSize;
    std::optional<FileStamp> state; // when loading began
    KpxLoadedImage loaded;
    std::string failure;
    uint64_t lastUse = 0;
};
