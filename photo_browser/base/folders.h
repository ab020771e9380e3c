// Folders of the program and small questions about files.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

std::string GetAppDataFolder(); // for the program's own files; made when missing; ends with "/"

bool IsTrash(const std::string& folder);        // or one that was thrown away
bool CreateFolderPath(const std::string& path); // true: it exists
// Makes it when missing; says so when it can't be used. The trash can't: only what was thrown away can be put back.
bool CheckFolderWritable(const std::string& path, HWND owner);
bool IsExistingFile(const std::string& path); // or a link that leads nowhere, which takes the name as well; no folder
bool IsJpegFile(std::string_view path);       // by the extension
bool IsJpegOrTiffFile(std::string_view path); //
std::string ReplaceExtension(std::string_view path, std::string_view extension);

// Of a format that the imaging library can write: ".jpg", "JPEG". False: there is no such format.
bool GetExportFormatExtension(std::string& out, int format);
bool GetExportFormatDescription(std::string& out, int format);
