#include "imaging_dialogs/base/imaging_dialog.h"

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

bool CImagingDialog::PreTranslateMessage(MSG& message) {
    return CDialog::PreTranslateMessage(message) || (messageFilter && messageFilter(&message));
}
