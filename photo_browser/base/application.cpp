/*
 * Holds the one ApplicationState, created on first use, and loads texts by their id.
 */
#include "photo_browser/base/application.h"

#include "platform/classes/win_app.h"
#include "platform/windows/resources.h"

ApplicationState& GetApplicationState() {
    static ApplicationState state;
    return state;
}

std::string GetAppText(UINT id) { return LoadString(GetResourceModule(), id); }
