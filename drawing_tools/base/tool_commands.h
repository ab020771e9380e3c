// The commands and readouts that tools and hosts share, as items of two states of UI managers. Those of single tools
// stand beside them.
#pragma once

#include "drawing/services/tool_events.h"
#include "drawing/services/ui_manager.h"

namespace ObjectCommands { // UIStates::document, of the document's manager
enum : int {
    currentTool = 0, // its value: which one works
    defaultTool = 2,
    editObject = 3,   // its data: EditMode
    constrained = 32, // on while Ctrl is held, as the next one with Shift
    alternative = 91,
    swapArc = 92,
    wholeEllipse = 93,
    closePaths = 38, // of a curve's nodes, up to cuspNode
    joinsEnds = 39,  // on: ends that are dragged onto others
    insertNodes = 41,
    deleteNodes = 42,
    toLines = 43,
    toCurves = 44,
    breakAtNodes = 45,
    noNodeKind = 46, // the next three: NodeKind
    symmetricNode = 47,
    smoothNode = 48,
    cuspNode = 49,
    position = 109, // POINT, from here on what the status row shows; null: nothing
    size = 110,     // POINT
    angle = 111,    // the bits of a float, in degrees
    length = 112,   // a number
    selection = 113,
};
}

// Which kind of object shows its own handles.
enum class EditMode : intptr_t { none, curve, rectangle, ellipse = 5, star, bitmap, blend };

namespace ViewCommands { // UIStates::view, of a view's manager
enum : int {
    selectAll = 15,
    invertSelection = 16,
    deleteObjects = 17,
    deselectAll = 21,
    rulerStart = 31, // POINT
    rulerEnd = 32,   // POINT; null: none
};
}

// All of these do nothing where a host registered no such state.
void invokeCommand(IVnxUIManager* manager, const GUID& state, int item);
void putCommandData(IVnxUIManager* manager, const GUID& state, int item, intptr_t data);
int32_t commandData(IVnxUIManager* manager, const GUID& state, int item); // 0: there is none
bool isSwitchedOn(IVnxUIManager* manager, const GUID& state, int item);
// Whether an invoked command belongs to that state of that manager.
bool isOf(const InvokedItem& command, IVnxUIManager* manager, const GUID& state);
