// Loads a file for the viewer and keeps its content. The file is the current one, one that is loaded in advance, or one
// shown before. Results of cancelled requests are freed. Main thread only.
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

    // ready: called when loading has ended, also if it has failed. It may load other files.
    void Attach(KpxContext core, std::function<void(CViewerLoadSlot&)> ready);
    // Photographs are reduced to usefulSize, other pictures to the size of the screen or of a larger window. For files
    // that can't be shown, `ready` is called immediately. Returns false if loading can't be started; `ready` isn't
    // called then.
    bool Load(const std::string& path, SIZE usefulSize);
    // Loads the same file again in a larger size if the current one isn't sufficient. The current content stays until
    // then.
    void Refine(SIZE usefulSize);
    void Release();

    bool Holds(const std::string& file) const; // false if the file was changed since it was loaded
    // Ignores changes of the file.
    bool HoldsName(const std::string& file) const { return !path.empty() && path == file; }
    bool IsFree() const { return kind == KpxNoImage && path.empty(); }
    bool IsLoading() const { return request && !loaded.image; }
    bool IsBusy() const { return request; } // true also while a larger version is being loaded

    const std::string& GetPath() const { return path; }
    int GetKind() const { return kind; }                       // KpxImageType
    const KpxLoadedImage& GetLoaded() const { return loaded; } // the slot keeps the ownership
    const std::string& GetFailure() const { return failure; }  // why the last file couldn't be loaded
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
    std::optional<FileStamp> state; // at the beginning of loading
    KpxLoadedImage loaded;
    std::string failure;
    uint64_t lastUse = 0;
};
