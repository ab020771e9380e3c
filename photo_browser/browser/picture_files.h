// Collects the files for commands on pictures. For links, these are always their targets.
#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "photo_browser/browser/browser_wnd.h"
#include "platform/windows/dialogs/dialog.h"

enum class PicturesOf { Selection, SelectionOrAll }; // SelectionOrAll: all items if none is selected

// PictureFiles() returns the files that pass the test, in the folder's order. Each file is contained only once, even if
// several links lead to it.
using PictureTest = std::function<bool(KpxFolder folder, KpxItem item, const KpxItemInfo& info)>;
bool IsBitmap(KpxFolder folder, KpxItem item, const KpxItemInfo& info);
PictureTest OnSilentDisk(); // finds what can't be accessed, since that would block the window
std::vector<std::string> PictureFiles(const CBrowserWnd& browser, PicturesOf which, const PictureTest& test);
std::vector<std::string> OwnPaths(const CBrowserWnd& browser, PicturesOf which,
                                  const PictureTest& test); // for links, returns the paths of the link files
// For files that go to other people: leaves out backups of camera data, which contain what the user has removed from
// pictures, such as the place. If nothing else is selected, they are wanted.
PictureTest WithoutBackups(const CBrowserWnd& browser);
// What a command lists that it couldn't use. Files: selected files, for changes that can be seen on the pictures. All:
// also selected folders or, if nothing is selected, the photographs and films of the folder that is shown, for commands
// whose result could be taken for all of these: new files, uploads, texts, and removed camera data.
enum class Unused { Files, All };
// Selected files that fail the test, photographs and films first, without texts, backups and sounds of pictures that
// pass it. If nothing is selected, also without other files of their shots.
std::vector<std::string> OtherSelectedFiles(const CBrowserWnd& browser, const PictureTest& test,
                                            Unused which = Unused::Files);
// Asks before pictures are renamed without these files of CameraFilesBeside(), which parts them.
bool MayLeaveCameraFiles(HWND owner, const std::vector<std::string>& files);
constexpr size_t mostNames = 10;                                                               // in messages
std::string FirstNames(const std::vector<std::string>& files, size_t mostNames = ::mostNames); // "a.jpg, b.jpg, ..."
std::string LeftOutText(const std::vector<std::string>& files, size_t mostNames); // says that they can't be used
void TellLeftOut(HWND owner, const std::vector<std::string>& files);              // shows nothing if the list is empty
// For files and folders that go to other people or on paper: asks if an editor shows changes that these don't have yet.
bool MayGoWithoutChanges(const CBrowserWnd& browser, const std::vector<std::string>& files);
bool HasPictureFile(const CBrowserWnd& browser, PicturesOf which, const PictureTest& test);

std::vector<std::string> SelectedBitmaps(const CBrowserWnd& browser);
bool HasSelectedBitmap(const CBrowserWnd& browser);
std::vector<std::string> TextPictures(const CBrowserWnd& browser, PicturesOf which); // JPEG and TIFF files
std::vector<std::string> OtherThanTextPictures(const CBrowserWnd& browser, Unused which);
bool HasTextPicture(const CBrowserWnd& browser, PicturesOf which);

// Deselects all others, so that the next command takes these files only, and shows the first one. After corrections
// that have ended early, these are the ones that are left: begun again, they would change the others a second time.
void KeepSelected(CBrowserWnd& browser, const std::set<std::string>& files);

// The files must be chosen before: if an editor is closed while the question is open, the browser selects another one.
bool ConfirmForPictures(HWND owner, UINT questionId, UINT titleId, UINT usual = MB_DEFBUTTON1);
