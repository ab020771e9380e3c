#include "imaging_dialogs/base/imaging_dialog.h"

#include <utility>

#include "common/language/language_resources.h"
#include "platform/windows/resources.h"

BOOL (*messageFilter)(MSG* message) = nullptr;

HMODULE ownTexts() {
    struct Texts {
        HMODULE module = nullptr;
        Texts() { LoadLanguageResources("KXL5Res", &module); }
        ~Texts() { FreeLanguageResources(module); }
    };
    static const Texts texts;
    return texts.module;
}

std::string ownText(UINT id) { return LoadString(ownTexts(), id); }

// isAsking prevents a recursion: the host's filter may pass the message to all windows, including this one.
bool CImagingDialog::PreTranslateMessage(MSG& message) {
    static bool isAsking = false;
    if (CDialog::PreTranslateMessage(message)) return true;
    if (!messageFilter || std::exchange(isAsking, true)) return false;
    const bool used = messageFilter(&message);
    isAsking = false;
    return used;
}
