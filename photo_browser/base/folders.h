// Folders of the program and small questions about files.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

std::string GetAppDataFolder(); // for the program's own files; made when missing; ends with "/"

bool CreateFolderPath(const std::string& path);                // true: it exists
bool CheckFolderWritable(const std::string& path, HWND owner); // makes it when missing; says so when it can't be used
bool IsExistingFile(const std::string& path);                  // false for folders
bool IsJpegFile(std::string_view path);                        // by the extension
bool IsJpegOrTiffFile(std::string_view path);                  //
std::string ReplaceExtension(std::string_view path, std::string_view extension);

// Of a format that the imaging library can write: ".jpg", "JPEG". False: there is no such format.
bool GetExportFormatExtension(std::string& out, int format);
bool GetExportFormatDescription(std::string& out, int format);
