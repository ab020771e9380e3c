// The commands and readouts that tools and hosts share, as items of two states of UI managers. Those of single tools
// stand beside them.
#pragma once

#include "drawing/services/tool_events.h"
#include "drawing/services/ui_manager.h"

namespace ObjectCommands { // UIStates::document, of the document's manager
enum : int {
    currentTool = 0,  // its value: which one works
    previousTool = 1, // and before that
    defaultTool = 2,
    editObject = 3, // its data: EditMode
    drawLine = 4,   // tools to draw with, up to drawTable. Its data: LineKind
    drawShape = 5,  // its data: which one, as KmfCAPStartStdShapeCreateTool counts them
    drawText = 6,   // its data: 1 on a line, 0 in a frame
    placePicture = 7,
    drawTable = 8,
    zoomByFrame = 11,
    zoomOut = 12,
    showPage = 13,
    showSheet = 14, // with what is around the page
    leaveTool = 15,
    fromCorner = 16, // how boxes are drawn: one of these two
    fromCenter = 17,
    starFromCorner = 29, // how stars are drawn: one of these three
    starFromCenter = 30,
    starByAngle = 31, // from the centre to a tip
    constrained = 32, // on while Ctrl is held, as the next one with Shift
    alternative = 91,
    swapArc = 92,
    wholeEllipse = 93,
    starMode = 94,  // its data: 1 for the nodes of one arm, 0 for the frame
    starFrame = 95, // these set it
    starNodes = 96,
    straightSegments = 35, // of a path that is drawn, up to editTangent
    curvedSegments = 36,
    endPath = 37,
    closePaths = 38, // also of a curve's nodes, up to cuspNode
    joinsEnds = 39,  // on: ends that are dragged onto others, and paths that begin there
    editTangent = 40,
    insertNodes = 41,
    deleteNodes = 42,
    toLines = 43,
    toCurves = 44,
    breakAtNodes = 45,
    noNodeKind = 46, // the next three: NodeKind
    symmetricNode = 47,
    smoothNode = 48,
    cuspNode = 49,
    firstEffect = 97, // on the selected picture, up to lastEffect
    lastEffect = 107,
    transformsCopy = 108, // on: what is turned, skewed or mirrored stays as well
    position = 109,       // POINT, from here on what the status row shows; null: nothing
    size = 110,           // POINT
    angle = 111,          // the bits of a float, in degrees
    length = 112,         // a number
    selection = 113,
    applyFill = 114, // to what is selected, as the next three
    applyPen = 115,
    applyShadow = 116,
    applyTransparency = 117,
    applyPenColor = 118, // the colour alone, as the next one
    applyFillColor = 119,
    uniteShapes = 124,
    intersectShapes = 125,
    takeShapes = 126, // for subtractShapes
    hasTakenShapes = 127,
    subtractShapes = 128,
    adjustPicture = 129,
    pickColor = 130,   // where the next click is
    pickedPart = 131,  // its data: 0 as it is seen there, else which colour of an object
    pickedColor = 133, // its data: a COLORREF, for the host
    placeImage = 134,  // its data: an HIMAGE, which the tool keeps
    editText = 135,    // on and off
};
}

// What a line grows from: whole paths or single segments, that may bend or not.
enum class LineKind : intptr_t { path, straightPath, segment, straightSegment, freehand };

// Which kind of object shows its own handles.
enum class EditMode : intptr_t { none, curve, rectangle, text, table, ellipse, star, bitmap, blend };

namespace ViewCommands { // UIStates::view, of a view's manager
enum : int {
    previousZoom = 0,
    showObjects = 1,
    showSelection = 2,
    flipUpsideDown = 3,
    flipSideways = 4,
    mirror = 5, // at a line that is drawn then; on until that is done, as the next two
    distort = 6,
    turnAround = 7, // a point that is pressed then
    bringToFront = 8,
    bringForward = 9,
    sendBackward = 10,
    sendToBack = 11,
    group = 12,
    ungroup = 13,
    duplicate = 14,
    selectAll = 15,
    invertSelection = 16,
    deleteObjects = 17,
    lock = 18,
    unlockAll = 19,
    moveToLayer = 20, // the active one, as the three on layers below
    deselectAll = 21,
    convertToCurves = 22,
    selectLayer = 23,
    deselectLayer = 24,
    addLayer = 25,
    newVerticalGuideline = 26,
    newHorizontalGuideline = 27,
    moveOrigin = 28,
    combine = 29,
    breakApart = 30,
    rulerStart = 31, // POINT
    rulerEnd = 32,   // POINT; null: none
    blend = 33,
    unblend = 34,
    swapBlend = 35,
    textToPath = 36, // a text onto another object's outline, and back
    straightenText = 37,
    clearDistortion = 38,
    copy = 39, // shown while a tool does it itself, as the next two
    cut = 40,
    paste = 41,
};
}

// All of these do nothing where a host registered no such state.
void invokeCommand(IVnxUIManager* manager, const GUID& state, int item);
void putCommandData(IVnxUIManager* manager, const GUID& state, int item, intptr_t data);
int32_t commandData(IVnxUIManager* manager, const GUID& state, int item); // 0: there is none
bool isSwitchedOn(IVnxUIManager* manager, const GUID& state, int item);
void switchCommand(IVnxUIManager* manager, const GUID& state, int item, int bits, bool on); // IVnxUIManager::ItemBits
// Whether an invoked command belongs to that state of that manager.
bool isOf(const InvokedItem& command, IVnxUIManager* manager, const GUID& state);
