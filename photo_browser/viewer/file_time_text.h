// Times of files as the user writes them.
#pragma once

#include <string>

#include "platform/base/types.h"

std::string FormatFileTime(FILETIME time); // local, without seconds; "" for none
