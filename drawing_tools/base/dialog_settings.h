// What the user has set in the host for work with selected objects, as items of UIStates::dialogs. Lengths are in
// document units.
#pragma once

#include "drawing/services/global_ui.h"

enum DialogSetting : int {
    nudge = 34,
    largeNudge = 35,
    copyOffsetX = 36,
    copyOffsetY = 37,
    keepsSources = 50, // of joined shapes
    hasTakenShapes = 56,
};
inline int dialogSetting(DialogSetting item) { return int(KmfGetDialogData(item)); }
