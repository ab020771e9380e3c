// What the library holds for its whole life in the process.
#pragma once

#include "browser_core/events.h"

struct LibraryState {
    std::string root = "Software\\KAVEX\\FileDlg"; // of the remembered settings, below the user's
    KpxContext context = nullptr;                  // the caller's; null = no previews
};
LibraryState& libraryState();

HMODULE ownTexts(); // loaded at the first use, freed with the library
