// A library of others that changes pictures. It may lie beside the programs as PsLink5, and offers one command then.
#pragma once

#include "drawing/services/tool_events.h"
#include "drawing_tools/standard/command_set.h"
#include "imaging/core/owned_image.h"
#include "platform/base/types.h"

class OutsideFilter {
public:
    struct Picture {
        int32_t width, height;
        uint8_t* bits; // three bytes a pixel, as KBLGetBits gives them
    };
    struct Interface { // which the library fills
        uint32_t size = sizeof(Interface);
        void (*others[2])() = {};
        int (*change)(Picture* picture) = nullptr; // 0: it didn't
        void (*last)() = nullptr;
    };
    using GetInterface = int(Interface* out); // its PsLinkGetInterface; 0: it can't work here

    OutsideFilter();
    explicit OutsideFilter(GetInterface* get) { connect(get); }
    ~OutsideFilter();
    OutsideFilter(const OutsideFilter&) = delete;
    explicit operator bool() const { return library.change; }

    void offer(const Holder<IVnxUIManager>& manager); // to the host, as long as this lives
    bool isCommand(const InvokedItem& command) const;
    OwnedImage apply(HIMAGE image) const; // empty: nothing changes

private:
    void connect(GetInterface* get);

    HMODULE module = nullptr;
    Interface library;
    CommandSet commands;
};
