/*
 * Passes dialog calls on to a library that is loaded for a single call. The exported functions
 * give show() a pointer to a member of the function table. show() creates an ImagingDialogs
 * object, which loads the library and fetches the table, then calls the chosen function and
 * unloads the library when the object goes out of scope.
 */
#include "imaging/metadata/imaging_dialogs.h"

#include "KXL5Res_messages_ids.h"
#include "imaging/core/errors.h"
#include "imaging/core/file_sync.h"
#include "imaging/core/texts.h"
#include "platform/base/module.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
// Calls a function of the dialogs library, and shows an error message if it fails.
template <typename Dialog, typename... Arguments>
int show(HWND parent, Dialog* KxlDlgsInterface::*dialog, Arguments... arguments) {
    return kxlExported([&] {
        // Must outlive the call below, since its destructor unloads the code that is running
        // there.
        const ImagingDialogs dialogs;
        Dialog* const function = dialogs.get(dialog);
        // A function that isn't available gives 0 without a message, unlike one that fails.
        if (!function) return 0;
        const int result = function(arguments...);
        if (result == 0)
            MessageBox(parent, resourceText(KXL5Res_ids::DialogFailed), resourceText(KXL5Res_ids::DialogTitle),
                       MB_ICONERROR);
        return result;
    });
}
} // namespace

ImagingDialogs::ImagingDialogs() {
    const Result<HMODULE> loaded = loadModule("KXLDlgs");
    if (!loaded) return;
    module = *loaded;
    auto* const getInterface = procAddress<KxlDlgsGetInterfaceFunction>(module, "KxlDlgsGetInterface");
    // A failed call may have filled part of the table, so it is cleared.
    if (!getInterface || !getInterface(&table)) table = {};
    if (table.SetCallBack) table.SetCallBack(KblGetMessageCallback());
}

ImagingDialogs::~ImagingDialogs() {
    if (module) freeModule(module);
}

int KxlImageProperties(HWND parent, int fileCount, const char** files, HIMAGE* images, const char* text, int keywordSet,
                       int value) {
    return show(parent, &KxlDlgsInterface::ShowPropertiesDialog, parent, fileCount, files, images, text, keywordSet,
                value);
}

int KblImageAssignText(HWND parent, const char** files, int fileCount, int keywordSet, const char* text) {
    return show(parent, &KxlDlgsInterface::ImageAssignText, parent, files, fileCount, keywordSet, text);
}

// Filter1 gets just the image; `parent` only owns the error message.
int KblAutoCorrectImage(HWND parent, HIMAGE image) { return show(parent, &KxlDlgsInterface::Filter1, image); }
