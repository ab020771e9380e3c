// Requests the preview of one file at a time. Previews of earlier requests are dropped.
#pragma once

#include <functional>

#include "browser_core/events.h"

class PreviewRequest {
public:
    // `deliver` gets the ownership of the picture; 0 = there is no preview.
    explicit PreviewRequest(std::function<void(HIMAGE)> deliver);
    ~PreviewRequest();
    PreviewRequest(const PreviewRequest&) = delete;
    PreviewRequest& operator=(const PreviewRequest&) = delete;

    void ask(const std::string& path); // calls `deliver` before it returns if the preview is cached
    void cancel();
    void poll(); // calls `deliver` if the preview has arrived

private:
    static int32_t onNotify(void* user, KpxContext, int32_t code, uintptr_t first, uintptr_t second);

    const std::function<void(HIMAGE)> deliver;
    const KpxNotify notify;
    KpxRequest request = nullptr;
};
