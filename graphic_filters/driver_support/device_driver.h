// The device that an export filter is for the player: it is opened, hears a picture's operations, and is closed.
#pragma once

#include <functional>
#include <span>

#include "graphic_filters/driver_support/operation.h"

struct OpenRecord;  // framework/export_run.h
struct GraphicPage; // common/graphic_filters.h

// What the target understands. The player says the rest with what all targets know.
struct DeviceAbilities {
    bool gradients = false; // as an interior style; else they come in pieces of one colour
    bool dashes = false;    // of any lengths, by LineTypeDefinition; else each dash is a line
    bool alpha = false;     // pictures that let through what lies below; else they are mixed with it
    bool paper = false;     // it paints the page in its own colour first; else that is clear
};

class DeviceDriver : public OperationDevice {
public:
    virtual DeviceAbilities abilities() const { return {}; }
    virtual int open(const OpenRecord&) { return 0; }
    // Has the player perform them, or takes them as they are.
    using PagePlayer = std::function<int(std::span<const GraphicPage> pages)>;
    virtual int takePages(std::span<const GraphicPage> pages, const PagePlayer& play) { return play(pages); }
    // What is left to write. Not called when an operation has failed.
    virtual int close() { return 0; }
};
