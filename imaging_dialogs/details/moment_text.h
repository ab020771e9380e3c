// Formats dates and times for the user.
#pragma once

#include <string>

#include "platform/base/types.h"

std::string MomentText(FILETIME time); // local date and time
