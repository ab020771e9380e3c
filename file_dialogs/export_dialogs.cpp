#include "common/file_dialogs.h"
#include "platform/windows/dialogs/dialog.h"

int DoDlgExportBmp(HWND, tagBMPEXPORTOPTIONS*, const char*) { return IDCANCEL; }
int DoDlgExportWmf(HWND, tagWMFEXPORTOPTIONS*) { return IDCANCEL; }
