// Draws handles, tangents and arrows, and finds the handle below the pointer. Points are in pixels of a view, and sizes
// are scaled for the screen. The device inverts; its pen and brush are restored.
#pragma once

#include <array>

#include "platform/graphics/gdi.h"

class IVnxMapper;
struct tagMEGAPPLINE;

// The corners of a frame, in clockwise or counterclockwise order.
using Quadrilateral = std::array<POINT, 4>;

// The numbers of the handles of a frame: corners are odd, and the middle of the side after each corner is even.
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
void drawSquare(HDC dc, POINT middle, int reach); // uses the device's pen and brush; `reach` in pixels at 96 dpi
void drawPivot(HDC dc, POINT middle);
enum class ArrowStyle { outline = 1, filled = 2, asSelected = 3 };
void DrawDirectionMarker(HDC dc, POINT from, POINT to, ArrowStyle style);

enum class NodeMark { none, plain, selected };
void DrawTangent(HDC dc, POINT node, POINT end, HPEN pen, NodeMark mark);
// Also draws the mirrored control point on the other side of the node.
void DrawMirrorTangent(HDC dc, POINT node, POINT end, HPEN pen, NodeMark mark);

void DrawOutline(HDC dc, IVnxMapper& mapper, const tagMEGAPPLINE& shape); // `shape` is in document units

// Uses only 25 lines, to be fast enough for each movement of the mouse.
void DrawBezierPolyline(HDC dc, const std::array<POINT, 4>& curve);

void DrawScaleHandles(HDC dc, const RECT& frame);
void DrawRotateMarks(HDC dc, const RECT& frame, POINT pivot);

inline constexpr int handleReach = 5; // maximum distance of a press from a handle, in pixels at 96 dpi
bool isNear(POINT a, POINT b, int distance);
bool isAtHandle(POINT handle, POINT inWindow);

// These return the number of the handle: clockwise from the upper left corner, or 0 if none is near.
int ClassifyScaleHandlePoint(const RECT& frame, POINT point);
int ClassifyRotateMarkPoint(const RECT& frame, POINT point);
int ClassifyRectPoint(const Quadrilateral& frame, POINT point);
int32_t inDocument(IVnxMapper& mapper, int pixels); // converts a length from pixels at 96 dpi
// Points in document units, distance in pixels at 96 dpi.
bool IsNearPoint(IVnxMapper& mapper, POINT a, POINT b, int pixels);
