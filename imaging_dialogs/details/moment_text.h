// Moments as the user writes them.
#pragma once

#include <string>

#include "platform/base/types.h"

std::string MomentText(FILETIME time); // local day and time
