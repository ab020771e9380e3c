// Commands for texts, as items of UIStates::document. Their values are in ObjectCell.
#pragma once

#include <cstdint>

namespace TextCommands {
enum : int {
    followsCurve = 33,   // on: a click on a curve creates a text along it
    takesCurveAway = 34, // on: deletes that curve afterwards
    letters = 50,        // headings of the commands below them, without a function
    paragraphs = 58,
    bold = 54, // these four are toggles
    italic = 55,
    underlined = 56,
    struckOut = 57,
    alignLeft = 59,
    alignRight = 60,
    center = 61,
    justify = 62,
    spread = 63,
    mode = 64,        // data: a TextMode
    editLetters = 65, // these four set `mode`
    editFrame = 66,
    editPath = 67,
    editNothing = 68,
    onLine = 69, // one of these two is on
    inFrame = 70,
    breaksLines = 71, // on: breaks lines at the end of the frame
    optionA = 72,     // toggles that are stored with the text, but not used by this library; also optionB
    optionB = 73,
    turnsSides = 75,     // on: dragging a side rotates the frame
    frameLayout = 76,    // data: 0 to 15; stored but not used
    letterLayout = 77,   // data: TextPlace::upright or 0
    verticalLayout = 78, // data: TextPlace::middle, bottom or 0
    overwrites = 137,    // on: typing replaces the following letters
};
}

// The part of a text that is edited.
enum class TextMode : int32_t { letters, frame, path, nothing };
