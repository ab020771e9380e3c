// The progress that the host's bar shows.
#pragma once

#include "common/drawing/progress.h"
#include "platform/base/events.h"

#pragma GCC visibility push(default)
extern "C" HRESULT KmfCreateProgressControl(IVnxProgress** out, Event* cancel); // the event may be null
#pragma GCC visibility pop
