// The registry of tools by their class IDs. Each folder registers its own tools:
//     const ServedClass stars(toolServer(), CLSID_StarTool, makeTool<CStarTool>);
#pragma once

#include "drawing/services/tool_events.h"
#include "platform/objects/class_server.h"

ClassServer& toolServer();

template <typename Tool>
IUnknown* makeTool() {
    return static_cast<IVnxTool*>(new Tool);
}

// Creates a tool of this or another library. Objects return the class ID of the tool that edits them.
Holder<IVnxTool> createTool(const CLSID& id);
