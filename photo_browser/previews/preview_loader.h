// Loads previews of single files for lists that don't show a folder. A few are loaded at the same time, so that slow
// drawings don't delay photographs. Urgent requests can be put first.
#pragma once

#include <deque>
#include <string>
#include <unordered_map>

#include "browser_core/events.h"

class CPreviewLoader {
public:
    // When a preview was loaded or has failed, the window receives MSG_PREVIEW_LIST with the path (const std::string*)
    // in wParam. Previews are reduced to the size of `box`; if that is empty, they keep the context's size.
    CPreviewLoader(KpxContext context, HWND window, SIZE box = {});
    ~CPreviewLoader();
    CPreviewLoader(const CPreviewLoader&) = delete;
    CPreviewLoader& operator=(const CPreviewLoader&) = delete;

    void SetRunning(bool on); // initially off; previews that are already being created are still delivered

    void Request(const std::string& path, bool toFront);
    HIMAGE Lookup(const std::string& path) const; // owned by the loader; 0 if there is none yet
    HIMAGE GetOrRequest(const std::string& path); // requests it with priority if there is none yet
    bool HasFailed(const std::string& path) const;
    void Forget(const std::string& path); // a later request loads it again

private:
    struct Preview {
        KpxRequest request = nullptr; // null unless the preview is being loaded
        HIMAGE image = 0;
    };

    static int32_t onNotify(void* user, KpxContext, int32_t code, uintptr_t first, uintptr_t second);
    void onPreview(KpxRequest request, HIMAGE image);
    void pump();

    const KpxContext context;
    const HWND window;
    const SIZE box;
    const KpxNotify notify;
    std::deque<std::string> queue;
    std::unordered_map<std::string, Preview> previews;
    std::unordered_map<KpxRequest, std::string> loading;
    bool running = false;
};
