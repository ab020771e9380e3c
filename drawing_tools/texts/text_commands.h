// Commands of texts, as items of UIStates::document. What they are set to stands in ObjectCell.
#pragma once

#include <cstdint>

namespace TextCommands {
enum : int {
    followsCurve = 33,   // on: a click on a curve writes along it
    takesCurveAway = 34, // on: only the text stays
    letters = 50,        // the headings of what follows them
    paragraphs = 58,
    bold = 54, // on or off, as the three that follow
    italic = 55,
    underlined = 56,
    struckOut = 57,
    alignLeft = 59,
    alignRight = 60,
    center = 61,
    justify = 62,
    spread = 63,
    mode = 64,        // its data: TextMode
    editLetters = 65, // these set it
    editFrame = 66,
    editPath = 67,
    editNothing = 68,
    onLine = 69, // one of these two
    inFrame = 70,
    breaksLines = 71, // on: where the frame ends
    optionA = 72,     // on or off, as the next one: kept with the text for hosts that know what they mean
    optionB = 73,
    turnsSides = 75,     // on: dragged sides turn the frame
    frameLayout = 76,    // its data: 0 to 15, kept like the options
    letterLayout = 77,   // its data: TextPlace::upright or 0
    verticalLayout = 78, // its data: TextPlace::middle, bottom or 0
    overwrites = 137,    // on: typed letters take the place of others
};
}

// What of a text is worked on.
enum class TextMode : int32_t { letters, frame, path, nothing };
