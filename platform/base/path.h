// Native paths: raw bytes with "/" between names. Names compare exactly; masks, extensions and side files match
// without regard to case, since cameras and old disks write them either way.
#pragma once

#include <string>
#include <string_view>

#pragma GCC visibility push(default)

namespace path {

bool isRoot(std::string_view path);
bool isAbsolute(std::string_view path);
std::string parent(std::string_view path); // without a "/" at its end; the root is its own parent; "" for a bare name
std::string fileName(std::string_view path);
std::string extension(std::string_view path); // from the last dot of the file name, dot included; "" without one
std::string baseName(std::string_view path);  // the file name without its extension
std::string withExtension(std::string_view path, std::string_view extension); // with its dot; "" takes it away
std::string join(std::string_view folder, std::string_view name);             // an absolute name stands for itself
std::string withSeparator(std::string_view folder);                           // ends with exactly one "/"
std::string normalized(std::string_view path); // absolute, without ".", ".." and doubled "/"; links stay as they are

// The folder itself or anything below it, by their texts; both are normalized.
bool isWithin(std::string_view path, std::string_view folder);
bool isTooLong(std::string_view path); // for the file system, as a whole or in one of its names
bool hasExtension(std::string_view path, std::string_view extension); // without regard to case

// The same file or folder on disk, whatever the texts are; false when either is missing.
bool sameFile(const std::string& a, const std::string& b);
bool sameVolume(const std::string& a, const std::string& b); // a missing file counts as its folder

// "PHOTO.JPG" and ".wav" find "PHOTO.WAV": the existing file beside it, or "". An exact match wins.
std::string findBeside(const std::string& file, std::string_view extension);
// An entry of the folder by its name without regard to case, or "".
std::string findInFolder(const std::string& folder, std::string_view name);

// "*" and "?" in one or more masks divided by ";". "*.*" matches every name.
bool matches(std::string_view name, std::string_view masks);

// Where file dialogs stand and normalized() starts from. The process itself never changes its folder.
std::string currentFolder();
void setCurrentFolder(std::string_view folder);

} // namespace path

#pragma GCC visibility pop
