// Which files the commands for pictures take: always what links lead to.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "photo_browser/browser/browser_wnd.h"

enum class PicturesOf { Selection, SelectionOrAll }; // or all: when nothing is selected

// In the folder's order, those that pass; each once, however many links lead there.
using PictureTest = std::function<bool(KpxFolder folder, KpxItem item, const KpxItemInfo& info)>;
bool IsBitmap(KpxFolder folder, KpxItem item, const KpxItemInfo& info);
std::vector<std::string> PictureFiles(const CBrowserWnd& browser, PicturesOf which, const PictureTest& test);
std::vector<std::string> OwnPaths(const CBrowserWnd& browser, PicturesOf which,
                                  const PictureTest& test);                                       // of links too
std::vector<std::string> OtherSelectedFiles(const CBrowserWnd& browser, const PictureTest& test); // names, no folders
std::string LeftOutText(const std::vector<std::string>& names, size_t mostNames); // tells that they can't be used
void TellLeftOut(HWND owner, const std::vector<std::string>& names);              // nothing when there are none
bool HasPictureFile(const CBrowserWnd& browser, PicturesOf which, const PictureTest& test);

std::vector<std::string> SelectedBitmaps(const CBrowserWnd& browser);
bool AreAllSelectedBitmaps(const CBrowserWnd& browser);                              // false without a selection
std::vector<std::string> TextPictures(const CBrowserWnd& browser, PicturesOf which); // JPEG and TIFF
std::vector<std::string> OtherThanTextPictures(const CBrowserWnd& browser);          // names of selected files
bool HasTextPicture(const CBrowserWnd& browser, PicturesOf which);

// Changes the selected files that pass, then names the others, unless the user has stopped it.
void WorkOnSelected(CBrowserWnd& browser, UINT titleId, const PictureTest& test,
                    const std::function<bool(const std::string& file)>& step);

bool ConfirmForPictures(HWND owner, UINT questionId, UINT titleId);
