// Progress in the host's status bar.
#pragma once

#include "common/drawing/progress.h"
#include "platform/base/events.h"

#pragma GCC visibility push(default)
extern "C" HRESULT KmfCreateProgressControl(IVnxProgress** out, Event* cancel); // `cancel` may be null
#pragma GCC visibility pop
