// What an editor does with a picture in dialogs: save, filter, show the histogram, print. Dialogs are modal to `owner`.
// The caller keeps the ownership of the pictures.
#pragma once

#include "imaging/core/owned_image.h"
#include "photo_browser/editor_views/editor_view.h"

// Saves all pages with the metadata. Returns false if it isn't saved; the user has been told of errors.
bool SavePicture(HWND owner, HIMAGE document, SaveRequest& request);
// Small copies of the first page, which many cameras and scanners add, don't count beside it.
bool HoldsPagesBeside(HIMAGE document, int shown);
// Saves without questions, apart from the user's files. The next start of the program tells the user where.
void KeepUnsavedPicture(HIMAGE document, const std::string& name);

constexpr int AutomaticCorrections = -1; // in place of a page id: opens the dialog of automatic corrections

// Returns the changed picture, or an empty one if the user cancels. `page` is the id of a page of the filter dialog.
OwnedImage FilterPicture(HWND owner, HIMAGE picture, int page, const std::string& path);

void ShowHistogram(HWND owner, HIMAGE picture);
void PrintPicture(EditorHost& host, HWND owner, HIMAGE picture);
