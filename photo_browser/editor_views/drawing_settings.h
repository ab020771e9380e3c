// Settings that the drawing library and its tools ask their host for: how far arrow keys move objects, what is copied
// to the clipboard. Where other hosts open a dialog, this one answers that the user has cancelled.
#pragma once

#include <memory>

#include "drawing/services/host_state.h"

std::shared_ptr<const HostState> HoldDrawingSettings(); // registered as long as the caller holds the pointer
