// Handles, tangents and arrows that tools draw, and which of them lies under the mouse. In pixels of a view, and as
// large as the screen's scale asks; the device inverts, and keeps its pen and brush.
#pragma once

#include <array>

#include "platform/graphics/gdi.h"

class IVnxMapper;
struct tagMEGAPPLINE;

// The corners of a frame, in order around it.
using Quadrilateral = std::array<POINT, 4>;

// Numbers of a frame's handles: corners are odd, the middle of the side behind each is even.
enum FrameHandle : int {
    noHandle = 0,
    firstCorner = 1,
    secondCorner = 3,
    thirdCorner = 5,
    fourthCorner = 7,
    center = 9
};
constexpr bool isSide(int handle) { return handle % 2 == 0; }

enum class HandleStyle {
    largeSquare = 1,
    smallSquare,
    largeFilledSquare,
    smallFilledSquare,
    circle,
    filledCircle,
    orangeSquare,
    filledOrangeSquare
};
void DrawHandle(HDC dc, POINT at, HandleStyle style);
void drawSquare(HDC dc, POINT middle, int reach); // with the device's pen and brush, reach at 96 dpi
void drawPivot(HDC dc, POINT middle);
enum class ArrowStyle { outline = 1, filled = 2, asSelected = 3 };
void DrawDirectionMarker(HDC dc, POINT from, POINT to, ArrowStyle style);

enum class NodeMark { none, plain, selected };
void DrawTangent(HDC dc, POINT node, POINT end, HPEN pen, NodeMark mark);
void DrawMirrorTangent(HDC dc, POINT node, POINT end, HPEN pen, NodeMark mark); // with its other end

void DrawOutline(HDC dc, IVnxMapper& mapper, const tagMEGAPPLINE& shape); // of the document

// In few enough steps for each movement of the mouse.
void DrawBezierPolyline(HDC dc, const std::array<POINT, 4>& curve);

void DrawScaleHandles(HDC dc, const RECT& frame);
void DrawRotateMarks(HDC dc, const RECT& frame, POINT pivot);

inline constexpr int handleReach = 5; // at 96 dpi: who presses so near means the handle
bool isNear(POINT a, POINT b, int distance);
bool isAtHandle(POINT handle, POINT inWindow);

// A handle's number from the upper left corner on, clockwise; 0: none is near.
int ClassifyScaleHandlePoint(const RECT& frame, POINT point);
int ClassifyRotateMarkPoint(const RECT& frame, POINT point);
int ClassifyRectPoint(const Quadrilateral& frame, POINT point);
int32_t inDocument(IVnxMapper& mapper, int pixels);                 // a length, from pixels at 96 dpi
bool IsNearPoint(IVnxMapper& mapper, POINT a, POINT b, int pixels); // points of the document, pixels at 96 dpi
