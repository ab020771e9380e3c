// The one preview that a dialog waits for. What was asked for before never arrives.
#pragma once

#include <functional>

#include "browser_core/events.h"

class PreviewRequest {
public:
    // The picture is the receiver's own; 0 = there is none.
    explicit PreviewRequest(std::function<void(HIMAGE)> deliver);
    ~PreviewRequest();
    PreviewRequest(const PreviewRequest&) = delete;
    PreviewRequest& operator=(const PreviewRequest&) = delete;

    void ask(const std::string& path); // a preview that is kept already comes before this returns
    void cancel();
    void poll(); // hands over what has come meanwhile

private:
    static int32_t onNotify(void* user, KpxContext, int32_t code, uintptr_t first, uintptr_t second);

    const std::function<void(HIMAGE)> deliver;
    const KpxNotify notify;
    KpxRequest request = nullptr;
};
