// Files and folders. Codes of errors are the system's (errno); texts name the file.
// Never write over a file that a user may want back: see replace_file.h.
#pragma once

#include <cstdio>
#include <span>
#include <string>
#include <vector>

#include "platform/base/places.h"
#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

enum class FileMode {
    read,
    readWrite, // the file must exist
    append,    // made when missing; every write goes to the end
    create,    // made, or emptied when it exists: for files that nobody wants back
    createNew, // fails when it exists
};
enum class SeekFrom { begin, current, end };

class File {
public:
    static Result<File> open(const std::string& path, FileMode mode = FileMode::read);
    File() = default;
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    Result<size_t> read(void* buffer, size_t count); // fewer bytes only at the end of the file
    Result<void> write(const void* bytes, size_t count);
    Result<void> write(std::string_view text) { return write(text.data(), text.size()); }
    Result<uint64_t> seek(int64_t move, SeekFrom from = SeekFrom::begin); // the new position
    Result<uint64_t> size() const;
    Result<void> setSize(uint64_t size);
    Result<void> sync();
    Result<void> close(); // the last chance to hear that a write failed

    bool isOpen() const { return descriptor >= 0; }
    int duplicate() const; // a descriptor that keeps the file's locks when it is closed; the caller's, -1 for none
    const std::string& path() const { return name; }

private:
    friend class ReplaceFile;
    Error error(const char* doing) const;
    int descriptor = -1;
    std::string name;
};

// The whole file; an error when it is larger than the limit.
Result<std::vector<uint8_t>> readFile(const std::string& path, uint64_t limit = 1ull << 31);
Result<std::string> readTextFile(const std::string& path, uint64_t limit = 64 << 20);

constexpr DWORD FILE_ATTRIBUTE_READONLY = 0x1;
constexpr DWORD FILE_ATTRIBUTE_HIDDEN = 0x2;
constexpr DWORD FILE_ATTRIBUTE_SYSTEM = 0x4;
constexpr DWORD FILE_ATTRIBUTE_DIRECTORY = 0x10;
constexpr DWORD FILE_ATTRIBUTE_ARCHIVE = 0x20;
constexpr DWORD FILE_ATTRIBUTE_NORMAL = 0x80;         // alone: none of the others
constexpr DWORD FILE_ATTRIBUTE_REPARSE_POINT = 0x400; // a symbolic link; the rest tells of its target

struct FileInfo {
    std::string name; // without its folder
    DWORD attributes = 0;
    uint64_t size = 0;
    FILETIME written, accessed;
    FILETIME created; // of birth where the volume keeps it, else of the last write
    bool isFolder() const { return attributes & FILE_ATTRIBUTE_DIRECTORY; }
    bool isHidden() const { return attributes & FILE_ATTRIBUTE_HIDDEN; }
};

Result<FileInfo> fileInfo(const std::string& path);
bool fileExists(const std::string& path); // a file, not a folder
bool folderExists(const std::string& path);
// Sorted by name without regard to case, without "." and "..". Masks as in path::matches().
Result<std::vector<FileInfo>> listFolder(const std::string& folder, std::string_view masks = "*");

// Hidden, system and read-only are kept beside the file's own permissions, so a read-only folder stays writable.
// A name with a leading dot is hidden, and a file that nobody may write is read-only as well.
Result<void> setFileAttributes(const std::string& path, DWORD attributes);
Result<void> setFileTimes(const std::string& path, FILETIME written, FILETIME accessed = {}); // 0 leaves it

enum class Existing { keep, replace }; // keep: fail with EEXIST
// With times, permissions and attributes. Copying a file onto itself fails and leaves it whole. A link that is replaced
// goes itself, and not what it leads to.
Result<void> copyFile(const std::string& from, const std::string& to, Existing existing = Existing::keep);
// Files and folders within a volume, files also to another one. Fails when the target exists.
Result<void> moveFile(const std::string& from, const std::string& to);
Result<void> deleteFile(const std::string& path); // a link itself, never its target
Result<void> createFolder(const std::string& path);
Result<void> createFolders(const std::string& path); // with those above it; an existing folder is fine
Result<void> removeFolder(const std::string& path);  // only an empty one

// Makes an empty file of a new name from the first three letters of the prefix, and gives its path.
Result<std::string> createTempFile(const std::string& folder, std::string_view prefix,
                                   std::string_view extension = ".tmp");

struct DiskSpace {
    uint64_t free = 0, total = 0; // free: what this user may fill
};
Result<DiskSpace> diskSpace(const std::string& path);

enum DriveType : UINT {
    DRIVE_UNKNOWN = 0,
    DRIVE_NO_ROOT_DIR = 1,
    DRIVE_REMOVABLE = 2,
    DRIVE_FIXED = 3,
    DRIVE_REMOTE = 4,
    DRIVE_CDROM = 5,
    DRIVE_RAMDISK = 6,
};
DriveType GetDriveType(const std::string& path);

#pragma GCC visibility pop
