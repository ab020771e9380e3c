// Shows disks that come and go, and forgets their previews: another card may hold other pictures under the same names.
#pragma once

#include "platform/base/types.h"

class VolumeListener {
public:
    ~VolumeListener() { stop(); }
    // Once there is a desktop; programs without windows do without. Nothing the second time.
    void startWithDesktop();
    void stop();
    HWND handle() const { return window; }

private:
    HWND window = nullptr;
};
