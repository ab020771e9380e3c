// Ends the program when a signal arrives, the desktop session ends, or the display is lost.
#pragma once

#include "platform/windows/host.h"

void watchForTheEnd(HostClient& client);
