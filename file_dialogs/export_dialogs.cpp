/*
 * Runs the two export dialogs modally. Each works on its own options and hands them back only
 * after IDOK, so a cancelled dialog leaves the caller's record as it was. A null record gives
 * IDCANCEL before a dialog is built.
 */
#include "file_dialogs/export_bmp_dialog.h"
#include "file_dialogs/export_wmf_dialog.h"
#include "platform/base/exported.h"

int DoDlgExportBmp(HWND parent, tagBMPEXPORTOPTIONS* record, const char* title) {
    return exported(
        [&] {
            if (!record) return int(IDCANCEL);
            CExportBmpDialog dialog(parent, *record, title ? title : "");
            if (dialog.DoModal() != IDOK) return int(IDCANCEL);
            *record = dialog.result();
            return int(IDOK);
        },
        IDCANCEL);
}

int DoDlgExportWmf(HWND parent, tagWMFEXPORTOPTIONS* record) {
    return exported(
        [&] {
            if (!record) return int(IDCANCEL);
            CExportWmfDialog dialog(parent, *record);
            if (dialog.DoModal() != IDOK) return int(IDCANCEL);
            *record = dialog.record;
            return int(IDOK);
        },
        IDCANCEL);
}
