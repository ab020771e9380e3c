// A device context with the screen's measures for each thread: made at first use, kept until KmfThreadDone.
#pragma once

#include "platform/base/types.h"

HDC GetThreadScreenDC();
void releaseThreadScreenDC();
