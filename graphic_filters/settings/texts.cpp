/*
 * Loads the module with the filters' texts and dialogs at the first call and keeps it for all
 * later ones.
 */
#include "graphic_filters/settings/texts.h"

#include "common/language/language_resources.h"
#include "platform/windows/resources.h"

HMODULE filterTexts() {
    static const HMODULE module = [] {
        HMODULE loaded = nullptr;
        LoadLanguageResources("FltGdi32Res", &loaded);
        return loaded;
    }();
    return module;
}

std::string filterText(UINT id) { return LoadString(filterTexts(), id); }
