// What an editor does with the picture in a dialog: save, filter, tell, print. Dialogs stand over the owner and count
// as modal. Pictures are borrowed.
#pragma once

#include "imaging/core/owned_image.h"
#include "photo_browser/editor_views/editor_view.h"

// All pages, with what the file tells. Says itself what went wrong. False: it isn't saved.
bool SavePicture(HWND owner, HIMAGE document, SaveRequest& request);
// Without any question, away from the user's own files. The program's next start tells where.
void KeepUnsavedPicture(HIMAGE document, const std::string& name);

constexpr int AutomaticCorrections = -1; // a dialog of their own, in place of a page

// What the user made of it, none when he cancelled. The page is one of the filter dialog's.
OwnedImage FilterPicture(HWND owner, HIMAGE picture, int page, const std::string& path);

void ShowHistogram(HWND owner, HIMAGE picture);
void PrintPicture(EditorHost& host, HWND owner, HIMAGE picture);
