// Commands of tables, as items of UIStates::document, and the host's dialogs for them, as items of UIStates::dialogs.
#pragma once

namespace TableCommands {
enum : int {
    sizes = 79, // these two open dialogs
    insert = 80,
    deleteLines = 81, // the selected rows and columns
    atTop = 82,       // where the texts of cells stand; one of these three
    inMiddle = 83,
    atBottom = 84,
    leftBorders = 85, // on: a pen gets there, as the four that follow. First what is around the selected cells
    topBorders = 86,
    rightBorders = 87,
    bottomBorders = 88,
    innerBorders = 89,
    changesTexts = 90, // on: fills and pens are for the letters
};
}

namespace TableDialogs {
enum : int {
    runSizes = 26,
    rowHeight = 27, // in document units, as the next one
    columnWidth = 28,
    runInsert = 29,
    rowPlace = 30, // InsertPlace, as the next one
    columnPlace = 31,
    newRows = 32,
    newColumns = 33,
};
enum InsertPlace : int { beforeFirst, behindCurrent, behindLast };
} // namespace TableDialogs
