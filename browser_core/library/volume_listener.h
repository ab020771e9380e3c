// Updates folders when disks are mounted or removed, and drops the previews of their files from memory: another memory
// card may contain other pictures with the same names.
#pragma once

#include "platform/base/types.h"

class VolumeListener {
public:
    ~VolumeListener() { stop(); }
    // Does nothing in programs without windows, or if it has started already.
    void startWithDesktop();
    void stop();
    HWND handle() const { return window; }

private:
    HWND window = nullptr;
};
