// Commands for tables, as items of UIStates::document, and the host's dialogs for them, as items of UIStates::dialogs.
#pragma once

namespace TableCommands {
enum : int {
    sizes = 79, // these two open dialogs
    insert = 80,
    deleteLines = 81, // the selected rows and columns
    atTop = 82,       // vertical position of the texts in cells; one of these three is on
    inMiddle = 83,
    atBottom = 84,
    leftBorders = 85, // on: applyPen changes these borders. The first four are the borders around the selected cells
    topBorders = 86,
    rightBorders = 87,
    bottomBorders = 88,
    innerBorders = 89,
    changesTexts = 90, // on: applyFill and applyPen change the letters
};
}

namespace TableDialogs {
enum : int {
    runSizes = 26,
    rowHeight = 27, // in document units, like columnWidth
    columnWidth = 28,
    runInsert = 29,
    rowPlace = 30, // an InsertPlace, like columnPlace
    columnPlace = 31,
    newRows = 32,
    newColumns = 33,
};
enum InsertPlace : int { beforeFirst, behindCurrent, behindLast };
} // namespace TableDialogs
