// Lists of choices whose names are the items of a menu.
#pragma once

#include "platform/base/types.h"

void fillFromMenu(HWND comboBox, UINT menu, int chosen);
