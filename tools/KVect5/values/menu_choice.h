// Choices whose names stand in a menu.
#pragma once

#include "platform/base/types.h"

void fillFromMenu(HWND comboBox, UINT menu, int chosen);
