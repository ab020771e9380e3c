// Previews of single files for lists that are no folders. A few are made at a time: what was asked for last can come
// first, and a drawing that takes long holds up no photographs.
#pragma once

#include <deque>
#include <string>
#include <unordered_map>

#include "browser_core/events.h"

class CPreviewLoader {
public:
    // The window gets MSG_PREVIEW_LIST with the path (const std::string*) in wParam when a preview has come or failed.
    // Larger ones are reduced into the box; without one they stay as large as the context makes them.
    CPreviewLoader(KpxContext context, HWND window, SIZE box = {});
    ~CPreviewLoader();
    CPreviewLoader(const CPreviewLoader&) = delete;
    CPreviewLoader& operator=(const CPreviewLoader&) = delete;

    void SetRunning(bool on); // off at first; what is being made still comes

    void Request(const std::string& path, bool toFront);
    HIMAGE Lookup(const std::string& path) const; // the loader's own; 0 = none yet
    HIMAGE GetOrRequest(const std::string& path); // to the front
    bool HasFailed(const std::string& path) const;
    void Forget(const std::string& path); // it can be asked for again

private:
    struct Preview {
        KpxRequest request = nullptr; // while it is being made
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
