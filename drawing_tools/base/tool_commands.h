// The commands and status values that tools and hosts share, as items of two states of UI managers. Commands of single
// tools are declared beside the tools.
#pragma once

#include "drawing/services/tool_events.h"
#include "drawing/services/ui_manager.h"

namespace ObjectCommands { // items of UIStates::document, in the document's manager
enum : int {
    currentTool = 0,  // data: the command that has started the current tool
    previousTool = 1, // data: the command of the tool before that
    defaultTool = 2,
    editObject = 3, // data: an EditMode
    drawLine = 4,   // the first drawing tool; the last one is drawTable. Data: a LineKind
    drawShape = 5,  // data: the index of the shape for KmfCAPStartStdShapeCreateTool()
    drawText = 6,   // data: 1 on a line, 0 in a frame
    placePicture = 7,
    drawTable = 8,
    zoomByFrame = 11,
    zoomOut = 12,
    showPage = 13,
    showSheet = 14, // shows the page and its surroundings
    leaveTool = 15,
    fromCorner = 16, // how boxes are drawn: one of these two is on
    fromCenter = 17,
    starFromCorner = 29, // how stars are drawn: one of these three is on
    starFromCenter = 30,
    starByAngle = 31, // from the centre to a tip
    constrained = 32, // switched while Ctrl is pressed, and `alternative` while Shift is pressed
    alternative = 91,
    swapArc = 92,
    wholeEllipse = 93,
    starMode = 94,  // data: 1: edits the nodes of one arm, 0: the frame
    starFrame = 95, // this and the next one set starMode
    starNodes = 96,
    straightSegments = 35, // this and the next ones, up to editTangent, are for the path that is being drawn
    curvedSegments = 36,
    endPath = 37,
    closePaths = 38, // this and the next ones, up to cuspNode, are also for the nodes of an edited curve
    joinsEnds = 39,  // on: joins ends that are dragged onto others, and continues a curve if a path begins at its end
    editTangent = 40,
    insertNodes = 41,
    deleteNodes = 42,
    toLines = 43,
    toCurves = 44,
    breakAtNodes = 45,
    noNodeKind = 46, // the next three are noNodeKind plus a NodeKind
    symmetricNode = 47,
    smoothNode = 48,
    cuspNode = 49,
    firstEffect = 97, // this and the next ones, up to lastEffect, change the selected picture
    lastEffect = 107,
    transformsCopy = 108, // on: rotating, skewing and mirroring create a copy
    // This and the next ones, up to `selection`, are shown in the status bar. Data: POINT*; null: nothing.
    position = 109,
    size = 110,   // data: POINT*; null: nothing
    angle = 111,  // data: the bits of a float, in degrees
    length = 112, // data: in document units
    selection = 113,
    applyFill = 114, // these four apply to the selected objects
    applyPen = 115,
    applyShadow = 116,
    applyTransparency = 117,
    applyPenColor = 118, // these two only change the colour
    applyFillColor = 119,
    uniteShapes = 124,
    intersectShapes = 125,
    takeShapes = 126, // stores the selected shapes for subtractShapes
    hasTakenShapes = 127,
    subtractShapes = 128,
    adjustPicture = 129,
    pickColor = 130,   // at the next click
    pickedPart = 131,  // data: 0: the visible colour, otherwise the StyleRole of the object's colour
    pickedColor = 133, // data: the COLORREF, for the host
    placeImage = 134,  // data: an HIMAGE, which the tool takes over
    editText = 135,    // starts and ends editing the letters of a text
};
}

// What the line tool draws: whole paths or single segments, with or without curves.
enum class LineKind : intptr_t { path, straightPath, segment, straightSegment, freehand };

// The kind of object that is being edited by its own handles.
enum class EditMode : intptr_t { none, curve, rectangle, text, table, ellipse, star, bitmap, blend };

namespace ViewCommands { // items of UIStates::view, in a view's manager
enum : int {
    previousZoom = 0,
    showObjects = 1,
    showSelection = 2,
    flipUpsideDown = 3,
    flipSideways = 4,
    mirror = 5, // at a line that the user draws next; on until then, like the next two
    distort = 6,
    turnAround = 7, // about a point that the user presses next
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
    moveToLayer = 20, // to the active layer; the layer commands below use that one, too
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
    rulerStart = 31, // data: POINT*
    rulerEnd = 32,   // data: POINT*; null: none
    blend = 33,
    unblend = 34,
    swapBlend = 35,
    textToPath = 36, // puts a text onto the outline of another object; straightenText reverts that
    straightenText = 37,
    clearDistortion = 38,
    copy = 39, // these three are only shown while a tool handles the clipboard itself
    cut = 40,
    paste = 41,
};
}

// These do nothing if the host hasn't registered the state.
void invokeCommand(IVnxUIManager* manager, const GUID& state, int item);
void putCommandData(IVnxUIManager* manager, const GUID& state, int item, intptr_t data);
int32_t commandData(IVnxUIManager* manager, const GUID& state, int item); // 0 if there is none
bool isSwitchedOn(IVnxUIManager* manager, const GUID& state, int item);
// `bits`: IVnxUIManager::ItemBits.
void switchCommand(IVnxUIManager* manager, const GUID& state, int item, int bits, bool on);
// True if the command belongs to this state of this manager.
bool isOf(const InvokedItem& command, IVnxUIManager* manager, const GUID& state);
