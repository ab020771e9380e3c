// Functions for native paths: raw bytes with "/" between the names. Names compare exactly; masks, extensions and side
// files match without regard to case, since cameras and old disks write them in either.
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
std::string baseName(std::string_view path);  // the file's name without its extension
std::string withExtension(std::string_view path, std::string_view extension); // with its dot; "" takes it away
std::string join(std::string_view folder, std::string_view name);             // an absolute name is returned unchanged
std::string withSeparator(std::string_view folder);                           // ends with exactly one "/"
std::string normalized(std::string_view path); // absolute, without ".", ".." and doubled "/"; links stay as they are

// True for the folder itself and everything below it. Compares the texts only, so both must be normalized.
bool isWithin(std::string_view path, std::string_view folder);
bool isTooLong(std::string_view path);                                // the path as a whole, or one of its names
bool hasExtension(std::string_view path, std::string_view extension); // compares without regard to case

// Whether both paths lead to the same file or folder on disk. False if either is missing.
bool sameFile(const std::string& a, const std::string& b);
// Whether both paths mean one name in one folder, which they may reach by different links. The file needn't exist.
bool sameEntry(const std::string& a, const std::string& b);
bool sameVolume(const std::string& a, const std::string& b); // for a missing file, its folder counts

// The existing file with the same name and another extension, or "". The case of letters doesn't matter, but an exact
// match is preferred: "PHOTO.JPG" and ".wav" find "PHOTO.WAV".
std::string findBeside(const std::string& file, std::string_view extension);
// The path of the entry with this name, whatever the case of its letters, or "".
std::string findInFolder(const std::string& folder, std::string_view name);

// Masks contain "*" and "?" and are separated by ";". "*.*" matches every name.
bool matches(std::string_view name, std::string_view masks);

// The folder that file dialogs start in and that normalized() resolves relative paths from. The working directory of
// the process never changes.
std::string currentFolder();
void setCurrentFolder(std::string_view folder);

} // namespace path

#pragma GCC visibility pop
