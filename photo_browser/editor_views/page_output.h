// Saves, exports and prints the pages of a drawing. Dialogs are modal to `owner`. If a function returns false or an
// empty picture, the user has cancelled or was told of an error.
#pragma once

#include <string>

#include "imaging/core/owned_image.h"

class IVnxDocument;
class IVnxView;

bool SavePages(HWND owner, IVnxDocument& document, const std::string& path);
// Asks for the name of a ".kmp" file and returns its path, or "" if the pages weren't saved.
std::string PublishSave(HWND owner, IVnxDocument& document);
// Saves without questions when the session ends.
void KeepUnsavedPages(IVnxDocument& document, const std::string& name);
// Without a view: PDF only. With a view: also other formats; those that hold a single page get the current one.
bool PublishExportPdf(HWND owner, IVnxDocument& document, IVnxView* view = nullptr, const std::string& drawing = {});
enum class PrintedPages { None, Some, All }; // Some: not all pages, sheets and inks, or only selected objects
// The view may be null. `drawing` is the path of the drawing's file, if it has one.
PrintedPages PublishPrint(HWND owner, const std::string& title, IVnxDocument& document, IVnxView* view,
                          const std::string& drawing = {});
OwnedImage RenderPageToBitmap(HWND owner, IVnxView& view); // draws the current page in a size that the user chooses

// ---- used by the functions above ----
// Asks where to save pages. The dialog always begins with the file type of `extension`. If the drawing has a file, it
// proposes the same name beside it. Otherwise it starts in the section's last folder, at first in that of the user's
// pictures. Returns "" if the user cancels.
std::string AskForPageFile(HWND owner, const char* section, const std::string& types, const char* extension,
                           const std::string& drawing = {});
// Returns true for S_OK. Otherwise shows the text with the name, unless the user has cancelled.
bool TellPageFailure(HWND owner, HRESULT result, UINT failureText, const std::string& name);
// Returns false and the first font that mustn't be embedded; its letters have to be exported as outlines.
bool CanEmbedAllFonts(IVnxDocument& document, std::string* font);
