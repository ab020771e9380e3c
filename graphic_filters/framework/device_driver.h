// The device that an export filter is for the player: it is opened, hears a picture's operations, and is closed. The
// filter exports it as dd_entry().
#pragma once

#include "graphic_filters/driver_support/operation.h"
#include "graphic_filters/framework/filter_interface.h"

// What the target understands. The player says the rest with what all targets know.
struct DeviceAbilities {
    bool gradients = false; // as an interior style; else they come in pieces of one colour
    bool dashes = false;    // of any lengths, by LineTypeDefinition; else each dash is a line
    bool alpha = false;     // pictures that let through what lies below; else they are mixed with it
};

struct OpenRecord {
    std::string outputName; // empty: into memory
    HostSession* session = nullptr;
};

class DeviceDriver : public OperationDevice {
public:
    virtual DeviceAbilities abilities() const { return {}; }
    virtual int open(const OpenRecord&) { return 0; }
    // The output becomes a file only here, when nothing went wrong before.
    virtual int close() { return 0; }
};

#pragma GCC visibility push(default)
extern "C" {
DeviceDriver* dd_entry();
// Of "wmfimport": plays the pages on an opened device. 0, or the first error.
int ImportFile(std::span<const GraphicPage> pages, DeviceDriver& device, HostSession* session);
}
#pragma GCC visibility pop
