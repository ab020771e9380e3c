// What the drawing library and its tools ask of their host: how far arrow keys move, what goes to the clipboard. Where
// others would open a dialog, this host answers that the user gave up.
#pragma once

#include <memory>

#include "drawing/services/host_state.h"

std::shared_ptr<const HostState> HoldDrawingSettings(); // they are there as long as somebody holds them
