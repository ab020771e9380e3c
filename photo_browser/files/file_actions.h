// What is done to files: with the desktop's own questions, progress and messages over the owner's window. Without an
// owner nothing is shown, and what would need a question isn't done. True only when all of it was done.
#pragma once

#include <string>
#include <vector>

#include "browser_core/utilities.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/files/side_files.h"

enum class FileAction {
    Copy, // taken names get a number
    Move,
    Trash,
    Rename, // the target is the new path
    DeleteForGood,
    Link,
};

// The target is a folder; deleting has none. Moving to the trash is the same as throwing away, and it takes no copies
// or links. Open folders show the result at once.
bool DoFileOperation(CAppContext& context, HWND owner, const std::string& target,
                     const std::vector<std::string>& sources, FileAction action);

// After files were moved or renamed in another way than by these functions: albums, favourites and preferences still
// find them, and what lies beside a picture follows it.
void FollowMovedFiles(CAppContext& context, HWND owner, const std::vector<MovedFile>& moved,
                      const ReplacedPictures& replaced = {});

// After files were thrown away by others than these functions: folder trees list the trash from its first file on.
void ShowTrash();

// The name of a folder that is new there. Empty: none could be made, and the user has heard so.
std::string MakeNewFolder(HWND owner, const std::string& parent, UINT proposedNameId,
                          KpxNewFolderMode mode = KpxPlainFolder);

// Copies or moves each source to a full path of its own. Names that are taken by then get a number.
bool BringFilesTo(CAppContext& context, HWND owner, const std::vector<std::string>& sources,
                  const std::vector<std::string>& targets, FileAction action);

enum class PasteAs { Files, Links };
bool CanPasteFiles(const std::string& folder, PasteAs how); // into the trash only what was cut
// Files that were cut are moved, and the clipboard is empty then.
bool PasteFilesToPath(CAppContext& context, HWND owner, const std::string& folder, PasteAs how);

// Asks for the folder first; path: where the choice begins.
void CopyOrMoveToChosen(CAppContext& context, HWND owner, const std::vector<std::string>& sources, std::string path,
                        FileAction action);
