// The tools that others make by their class. Each folder names its own, beside the class:
//     const ServedClass stars(toolServer(), CLSID_StarTool, makeTool<CStarTool>);
#pragma once

#include "drawing/services/tool_events.h"
#include "platform/objects/class_server.h"

ClassServer& toolServer();

template <typename Tool>
IUnknown* makeTool() {
    return static_cast<IVnxTool*>(new Tool);
}

// A tool of this library, or of another one. Objects name the class of the tool that edits them.
Holder<IVnxTool> createTool(const CLSID& id);
