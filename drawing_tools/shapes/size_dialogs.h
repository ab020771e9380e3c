// The dialogs of the host for the size of a new shape after a click, as items of UIStates::dialogs in the global UI
// manager. The tool sets the initial values, then sets the "run" item to 0, which opens the dialog. Afterwards the
// "run" item is 1 if the user has accepted, and the others contain the chosen values.
#pragma once

#include <cstdint>

// Lengths are in document units, angles in degrees. Angles and sharpness are stored as the bits of a float.
namespace SizeDialogs {
enum RectangleItem : int {
    runRectangle = 0,
    rectangleWidth = 1,
    rectangleHeight = 2,
    cornerSize = 3,
    cornerKind = 4 // a CornerKind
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
enum TurnedStarItem : int { // for stars that are drawn from their centre to a corner
    runTurnedStar = 16,
    starAngle = 17,
    starRadius = 18,
    turnedStarArms = 19,
    turnedStarSharpness = 20
};
enum TableItem : int { // the tool sets runTable to 1 after a click, and to 0 if the size is known from a drag
    runTable = 21,
    tableWidth = 22,
    tableHeight = 23,
    tableRows = 24,
    tableColumns = 25
};
enum TextFrameItem : int { runTextFrame = 52, textFrameWidth = 53, textFrameHeight = 54 };
} // namespace SizeDialogs
