// The pages of a drawing on their way out. Dialogs stand over the owner and count as modal. False, or no picture: the
// user gave up, or it failed and he has been told.
#pragma once

#include <string>

#include "imaging/core/owned_image.h"

class IVnxDocument;
class IVnxView;

bool PublishSave(HWND owner, IVnxDocument& document); // as a ".kmp" file
bool PublishExportPdf(HWND owner, IVnxDocument& document);
bool PublishPrint(HWND owner, const std::string& title, IVnxDocument& document, IVnxView* view); // may be null
OwnedImage RenderPageToBitmap(HWND owner, IVnxView& view); // the page that it shows, in a size that the user chooses
