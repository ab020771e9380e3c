// The class IDs of the tools that commands start. A command is only enabled if its class is registered with
// toolServer().
#pragma once

#include "platform/objects/unknown.h"

namespace toolClasses {
constexpr CLSID tool(uint32_t number) {
    return {number, 0xF057, 0x4817, {0xB9, 0x10, 0x9F, 0x40, 0xBC, 0xB9, 0x05, 0x38}};
}
} // namespace toolClasses

// Started with the document, behind all other tools.
constexpr CLSID CLSID_SelectTool = toolClasses::tool(0x2DEFE301);
constexpr CLSID CLSID_GuidelineTool = toolClasses::tool(0x2DEFE302);

// Started by commands, in front of them.
constexpr CLSID CLSID_LineTool = toolClasses::tool(0x2DEFE310);
constexpr CLSID CLSID_FreehandTool = toolClasses::tool(0x2DEFE311);
constexpr CLSID CLSID_ShapeDragTool = toolClasses::tool(0x2DEFE312); // needs startShape
constexpr CLSID CLSID_PlacePictureTool = toolClasses::tool(0x2DEFE313);
constexpr CLSID CLSID_TextFrameCreateTool = toolClasses::tool(0x2DEFE314);
constexpr CLSID CLSID_TableCreateTool = toolClasses::tool(0x2DEFE315);

// The ID of the tagEVUSERINITTOOLDATA that selects the shape to be drawn. Its value is the index of the shape.
constexpr GUID startShape = {0x99252FE1, 0x6F38, 0x11D2, {0xAE, 0xF3, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
