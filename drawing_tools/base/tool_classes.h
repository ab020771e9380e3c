// The classes of the tools that commands start. Whoever serves one (tool_server.h) has its command appear.
#pragma once

#include "platform/objects/unknown.h"

namespace toolClasses {
constexpr CLSID tool(uint32_t number) {
    return {number, 0xF057, 0x4817, {0xB9, 0x10, 0x9F, 0x40, 0xBC, 0xB9, 0x05, 0x38}};
}
} // namespace toolClasses

// There as long as their document, behind all others.
constexpr CLSID CLSID_SelectTool = toolClasses::tool(0x2DEFE301);
constexpr CLSID CLSID_GuidelineTool = toolClasses::tool(0x2DEFE302);

// For a while, in front of them.
constexpr CLSID CLSID_LineTool = toolClasses::tool(0x2DEFE310);
constexpr CLSID CLSID_FreehandTool = toolClasses::tool(0x2DEFE311);
constexpr CLSID CLSID_ShapeDragTool = toolClasses::tool(0x2DEFE312); // starts with startShape
constexpr CLSID CLSID_PlacePictureTool = toolClasses::tool(0x2DEFE313);
constexpr CLSID CLSID_TextFrameCreateTool = toolClasses::tool(0x2DEFE314);
constexpr CLSID CLSID_TableCreateTool = toolClasses::tool(0x2DEFE315);

// What tells a tool which shape it draws: a tagEVUSERINITTOOLDATA with this meaning. The value is the shape's number.
constexpr GUID startShape = {0x99252FE1, 0x6F38, 0x11D2, {0xAE, 0xF3, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
