// The pages of a drawing on their way out. Dialogs stand over the owner and count as modal. False, or no picture: the
// user gave up, or it failed and he has been told.
#pragma once

#include <string>

#include "imaging/core/owned_image.h"

class IVnxDocument;
class IVnxView;

bool PublishSave(HWND owner, IVnxDocument& document);                   // as a ".kmp" file
void KeepUnsavedPages(IVnxDocument& document, const std::string& name); // the desktop ends: nothing can be asked
// With a view also to other formats than PDF; those that hold a single page get the one that it shows.
bool PublishExportPdf(HWND owner, IVnxDocument& document, IVnxView* view = nullptr, const std::string& drawing = {});
enum class PrintedPages { None, Some, All }; // some: a few pages, sheets or inks, or only what is selected
PrintedPages PublishPrint(HWND owner, const std::string& title, IVnxDocument& document, IVnxView* view); // may be null
OwnedImage RenderPageToBitmap(HWND owner, IVnxView& view); // the page that it shows, in a size that the user chooses

// ---- for these ----
// Begins with the extension's type, whatever was chosen last, and with the name of the drawing's file if it has one; in
// the folder of the user's pictures while the section remembers none. "": the user gave up.
std::string AskForPageFile(HWND owner, const char* section, const std::string& types, const char* extension,
                           const std::string& drawing = {});
// True when it was done. Else the user is told, with the name, unless he stopped it himself.
bool TellPageFailure(HWND owner, HRESULT result, UINT failureText, const std::string& name);
UINT TextForUnsavedPages(HRESULT result); // for IVnxDocumentFile::SaveFile's failure; it takes the file's name
// False, with the first font whose makers forbid it: its letters become outlines.
bool CanEmbedAllFonts(IVnxDocument& document, std::string* font);
