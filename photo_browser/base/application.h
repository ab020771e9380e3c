// What the running program owns and every window may use. Tests set what they need.
#pragma once

#include <string>

#include "browser_core/events.h"

struct ApplicationState {
    KpxContext cache = nullptr; // folders, previews and their cache file
    int keywords = 0;           // the user's keywords, a set of the imaging library
    bool hasInternet = false;
};
ApplicationState& GetApplicationState();

std::string GetAppText(UINT id); // a text of the program's language
