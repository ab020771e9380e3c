// The user's settings, which the host stores as items of UIStates::dialogs. Lengths are in document units. The settings
// of size dialogs are in size_dialogs.h and table_commands.h.
#pragma once

#include "drawing/services/global_ui.h"

enum DialogSetting : int {
    nudge = 34,
    largeNudge = 35,
    copyOffsetX = 36,
    copyOffsetY = 37,
    freehandTolerance = 38, // in pixels
    copiesLayers = 40,      // this and the next four are for copying to the clipboard
    copiesMetafile = 43,
    copiesPicture = 44,
    copiesEnhancedMetafile = 45,
    copiedDotsPerInch = 46, // of the picture
    followsKeyboard = 48,   // new texts get the character set of the keyboard
    keepsSources = 50,      // of joined shapes
    importChoice = 51,      // IVnxDocFilter::importChoice
    hasTakenShapes = 56,
    runAdjustPicture = 57, // opens a dialog
    pictureToAdjust = 58,  // an HIMAGE, like the next one
    adjustedPicture = 59,
    // Set by hosts, but not used by any tool.
    unused39 = 39,
    unused47 = 47,
    unused55 = 55,
    unused61 = 61,
    unused62 = 62,
};
inline int dialogSetting(DialogSetting item) { return int(KmfGetDialogData(item)); }
