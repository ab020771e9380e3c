// Folders of the program, and simple checks of files and folders.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

std::string GetAppDataFolder(); // for the program's own files; created if missing; ends with "/"

bool IsTrash(const std::string& folder); // also true for folders that were moved to the trash
// False for "", and for a folder on a disk that doesn't answer: it may still be there.
bool isMissing(const std::string& folder);
bool CreateFolderPath(const std::string& path); // returns whether the folder exists afterwards
// Creates the folder if it is missing. Tells the user if it can't be written to. The trash never counts as writable,
// since only files with a recorded origin can be restored from it.
bool CheckFolderWritable(const std::string& path, HWND owner);
// True also for broken links, which occupy the name, too; false for folders.
bool IsExistingFile(const std::string& path);
bool IsJpegFile(std::string_view path);       // checks the extension only
bool IsJpegOrTiffFile(std::string_view path); // the same
std::string ReplaceExtension(std::string_view path, std::string_view extension);

// For formats that the imaging library can write: ".jpg" and "JPEG". Returns false if there is no such format.
bool GetExportFormatExtension(std::string& out, int format);
bool GetExportFormatDescription(std::string& out, int format);
