// A screen-compatible device context for each thread. Created on first use, deleted by KmfThreadDone().
#pragma once

#include "platform/base/types.h"

HDC GetThreadScreenDC();
void releaseThreadScreenDC();
