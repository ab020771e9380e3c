// The pages of a drawing on their way out. Dialogs stand over the owner and count as modal. False: the user gave up, or
// it failed and he has been told.
#pragma once

#include <string>

#include "platform/base/types.h"

class IVnxDocument;
class IVnxView;

bool PublishSave(HWND owner, IVnxDocument& document); // as a ".kmp" file
bool PublishExportPdf(HWND owner, IVnxDocument& document);
bool PublishPrint(HWND owner, const std::string& title, IVnxDocument& document, IVnxView* view); // may be null
