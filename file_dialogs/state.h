// Global state of the library.
#pragma once

#include "browser_core/events.h"

struct LibraryState {
    // The registry key of the remembered settings, relative to the user's settings.
    std::string root = "Software\\KAVEX\\FileDlg";
    KpxContext context = nullptr; // owned by the caller; null = no previews
};
LibraryState& libraryState();

HMODULE ownTexts(); // loaded on first use, freed with the library
