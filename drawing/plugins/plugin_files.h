// Reads the ".idc" files in the program folder. They list plug-ins, entries of the tools menu, and the providers of
// their commands. Damaged and incomplete entries are ignored.
#pragma once

#include <string>

#include "platform/base/places.h"
#include "platform/base/types.h"

HRESULT LoadConfiguration(const std::string& folder = programFolder());
void UnloadConfiguration();
// Loads the plug-ins of a category that a host requests. Each plug-in is loaded only once.
HRESULT loadPluginCategory(const std::string& category, const std::string& folder = programFolder());
