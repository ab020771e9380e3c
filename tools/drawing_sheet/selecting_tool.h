// A simple hand on a drawing: a click selects (with Shift more), a drag moves, and Delete, arrow keys and a few letters
// edit what is selected. Prints what it hears with SHOW_EVENTS in the environment.
#pragma once

#include "drawing/services/tool_events.h"

Holder<IVnxTool> makeSelectingTool();
