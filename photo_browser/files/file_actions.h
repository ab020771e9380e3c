// File operations with the desktop's questions, progress window and error messages over the owner. Without an owner,
// nothing is shown, and whatever would need a question is skipped. The functions return true only if everything was
// done.
#pragma once

#include <string>
#include <vector>

#include "browser_core/utilities.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/files/side_files.h"

enum class FileAction {
    Copy, // existing names get a number
    Move,
    Trash,
    TrashLinked, // as Trash, for a file that the user knows from a link: the question says that the link isn't meant
    TrashPages,  // as Trash, for a file with more pages than the shown one: the question says that all are deleted
    Rename,      // the target is the new path
    DeleteForGood,
    Link,
};

// The target is a folder; "" for deleting. Moving files to the trash folder is the same as FileAction::Trash; copies
// and links aren't possible there. From albums, other folders get copies of the pictures (album_pictures.h). Albums
// get no links to a card: its files are copied beside the album, and the links lead there. Open folders are updated
// immediately.
bool DoFileOperation(CAppContext& context, HWND owner, const std::string& target,
                     const std::vector<std::string>& sources, FileAction action);

// To be called after files were moved or renamed by other means. Updates albums, favourites and preferences, and moves
// the companion files of pictures.
void FollowMovedFiles(CAppContext& context, HWND owner, const std::vector<MovedFile>& moved,
                      const ReplacedPictures& replaced = {});

// To be called after other code has moved files to the trash. Folder trees show the trash only if it contains files.
void ShowTrash();

// Creates a folder and returns its name. If that fails, tells the user and returns "".
std::string MakeNewFolder(HWND owner, const std::string& parent, UINT proposedNameId,
                          KpxNewFolderMode mode = KpxPlainFolder);

// Copies or moves each source to its own target path. Names that exist by then get a number. Adds the files that have
// arrived to `arrived`, also if others haven't.
bool BringFilesTo(CAppContext& context, HWND owner, const std::vector<std::string>& sources,
                  const std::vector<std::string>& targets, FileAction action, std::vector<MovedFile>& arrived);

enum class PasteAs { Files, Links };
bool CanPasteFiles(const std::string& folder, PasteAs how); // the trash accepts only files that were cut
// Files that were cut are moved, unless WantsOnlyCopies(); afterwards the clipboard is cleared.
bool PasteFilesToPath(CAppContext& context, HWND owner, const std::string& folder, PasteAs how);

// Asks for the target folder. path: the initial choice.
void CopyOrMoveToChosen(CAppContext& context, HWND owner, const std::vector<std::string>& sources, std::string path,
                        FileAction action);
