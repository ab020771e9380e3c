// The ".idc" files beside the programs, which name plug-ins, entries of the tools menu, and who carries out their
// commands. What is damaged or incomplete in them is passed over.
#pragma once

#include <string>

#include "platform/base/places.h"
#include "platform/base/types.h"

HRESULT LoadConfiguration(const std::string& folder = programFolder());
void UnloadConfiguration();
// Plug-ins that a host names, each once.
HRESULT loadPluginCategory(const std::string& category, const std::string& folder = programFolder());
