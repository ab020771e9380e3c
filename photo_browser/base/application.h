// State of the running program that all windows may use. Tests set what they need.
#pragma once

#include <string>

#include "browser_core/events.h"

struct ApplicationState {
    KpxContext cache = nullptr; // folders, previews and their cache file
    int keywords = 0;           // the user's keywords, a keyword set of the imaging library
    bool hasInternet = false;
};
ApplicationState& GetApplicationState();

std::string GetAppText(UINT id); // returns a text in the program's language
