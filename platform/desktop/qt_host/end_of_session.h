// Who else may end the program: signals, the desktop's session, and a display that goes.
#pragma once

#include "platform/windows/host.h"

void watchForTheEnd(HostClient& client);
