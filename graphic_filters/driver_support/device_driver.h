// The interface of the drivers that write files. An export filter opens its driver, the player ("wmfimport") performs
// the operations of the pages on it, and then it is closed.
#pragma once

#include <functional>
#include <span>

#include "graphic_filters/driver_support/operation.h"

struct OpenRecord;  // framework/export_run.h
struct GraphicPage; // common/graphic_filters.h

// What the target supports. The player replaces everything else by operations that all drivers know.
struct DeviceAbilities {
    bool gradients = false; // Interior::Gradient; otherwise gradients come as areas of one colour
    bool dashes = false;    // of any length, set by LineTypeDefinition; otherwise each dash comes as a line
    bool alpha = false;     // translucent pictures; otherwise they come mixed with the background
    bool paper = false;     // the driver paints the page in its background colour; otherwise the page stays transparent
};

class DeviceDriver : public OperationDevice {
public:
    virtual DeviceAbilities abilities() const { return {}; }
    virtual int open(const OpenRecord&) { return 0; }
    // By default, `play` performs the operations of the pages on this driver. Drivers that can use metafiles draw the
    // pages themselves.
    using PagePlayer = std::function<int(std::span<const GraphicPage> pages)>;
    virtual int takePages(std::span<const GraphicPage> pages, const PagePlayer& play) { return play(pages); }
    // Writes the rest of the file. Not called if an operation has failed.
    virtual int close() { return 0; }
};
