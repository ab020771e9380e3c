// What the user has set in the host, as items of UIStates::dialogs. Lengths are in document units. Dialogs that ask for
// sizes have theirs in size_dialogs.h and table_commands.h.
#pragma once

#include "drawing/services/global_ui.h"

enum DialogSetting : int {
    nudge = 34,
    largeNudge = 35,
    copyOffsetX = 36,
    copyOffsetY = 37,
    freehandTolerance = 38, // in pixels
    copiesLayers = 40,      // to the clipboard, as the next four
    copiesMetafile = 43,
    copiesPicture = 44,
    copiesEnhancedMetafile = 45,
    copiedDotsPerInch = 46, // of the picture
    followsKeyboard = 48,   // new texts get the character set of the keyboard
    keepsSources = 50,      // of joined shapes
    importChoice = 51,      // IVnxDocFilter::importChoice
    hasTakenShapes = 56,
    runAdjustPicture = 57, // opens a dialog
    pictureToAdjust = 58,  // an HIMAGE, as the next one
    adjustedPicture = 59,
    // Hosts give these a value, which no tool asks for.
    unused39 = 39,
    unused47 = 47,
    unused55 = 55,
    unused61 = 61,
    unused62 = 62,
};
inline int dialogSetting(DialogSetting item) { return int(KmfGetDialogData(item)); }
