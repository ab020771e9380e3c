// The dialogs by which hosts ask for the size of a shape where somebody only clicked. They are items of
// UIStates::dialogs in the global UI manager. The tool leaves there what the shape has, then 0 in "run", which opens
// the dialog. What it reads back from "run" is 1 when the user agreed, and the others hold what he chose.
#pragma once

#include <cstdint>

// Lengths are in document units, angles in degrees. Angles and sharpness are the bits of a float.
namespace SizeDialogs {
enum RectangleItem : int {
    runRectangle = 0,
    rectangleWidth = 1,
    rectangleHeight = 2,
    cornerSize = 3,
    cornerKind = 4 // CornerKind
};
enum EllipseItem : int {
    runEllipse = 5,
    ellipseWidth = 6,
    ellipseHeight = 7,
    arcStart = 8,
    arcEnd = 9,
    arcKind = 10 // 1: open
};
enum StarItem : int { runStar = 11, starWidth = 12, starHeight = 13, starArms = 14, starSharpness = 15 };
enum TurnedStarItem : int { // which is drawn from its centre to a corner
    runTurnedStar = 16,
    starAngle = 17,
    starRadius = 18,
    turnedStarArms = 19,
    turnedStarSharpness = 20
};
enum TableItem : int { // "run" with 1 after a click: else the size is known
    runTable = 21,
    tableWidth = 22,
    tableHeight = 23,
    tableRows = 24,
    tableColumns = 25
};
enum TextFrameItem : int { runTextFrame = 52, textFrameWidth = 53, textFrameHeight = 54 };
} // namespace SizeDialogs
