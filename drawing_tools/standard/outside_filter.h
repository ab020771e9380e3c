// An optional library of another vendor for changing pictures: PsLink5, in the folder of the programs. If it exists,
// the host gets one more command.
#pragma once

#include "drawing/services/tool_events.h"
#include "drawing_tools/standard/command_set.h"
#include "imaging/core/owned_image.h"
#include "platform/base/types.h"

class OutsideFilter {
public:
    struct Picture {
        int32_t width, height;
        uint8_t* bits; // 24-bit pixels in the format of KBLGetBits()
    };
    struct Interface { // filled by the library
        uint32_t size = sizeof(Interface);
        void (*others[2])() = {};
        int (*change)(Picture* picture) = nullptr; // returns 0 if it hasn't changed the picture
        void (*last)() = nullptr;
    };
    using GetInterface = int(Interface* out); // type of PsLinkGetInterface(); returns 0 if the library can't be used

    OutsideFilter();
    explicit OutsideFilter(GetInterface* get) { connect(get); }
    ~OutsideFilter();
    OutsideFilter(const OutsideFilter&) = delete;
    explicit operator bool() const { return library.change; }

    void offer(const Holder<IVnxUIManager>& manager); // registers the command, until this object is destroyed
    bool isCommand(const InvokedItem& command) const;
    OwnedImage apply(HIMAGE image) const; // returns an empty image if nothing has changed

private:
    void connect(GetInterface* get);

    HMODULE module = nullptr;
    Interface library;
    CommandSet commands;
};
