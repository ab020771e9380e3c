/*
 * Provides the settings shared by the whole library and the module with its texts, each created by
 * the first call that asks for it.
 */
#include "file_dialogs/state.h"

#include "common/language/language_resources.h"

LibraryState& libraryState() {
    static LibraryState state;
    return state;
}

HMODULE ownTexts() {
    struct Texts {
        HMODULE module = nullptr;
        Texts() { LoadLanguageResources("FileDlg5Res", &module); }
        ~Texts() { FreeLanguageResources(module); }
    };
    static const Texts texts;
    return texts.module;
}
