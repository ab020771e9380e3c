// The texts and dialogs of all filters.
#pragma once

#include <string>

#include "platform/base/types.h"

HMODULE filterTexts();
std::string filterText(UINT id);
