// Files and folders. Error codes are those of the system (errno); error texts contain the file's name. To write over a
// file that a user may want back, use replace_file.h.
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
    append,    // created if missing; every write goes to the end
    create,    // created, or emptied if it exists: only for files that can be made again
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
    void startSync();       // the disk begins to write; doesn't wait for it
    void dropCache() const; // the next reader gets what is on the disk
    Result<void> close();   // call it before a file counts as written: the system may report a failed write only now

    bool isOpen() const { return descriptor >= 0; }
    // A descriptor that the caller owns, -1 on failure; the file's locks last until it is closed, too.
    int duplicate() const;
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
constexpr DWORD FILE_ATTRIBUTE_NORMAL = 0x80;         // only if no other attribute is set
constexpr DWORD FILE_ATTRIBUTE_REPARSE_POINT = 0x400; // a symbolic link; all other data describe its target

struct FileInfo {
    std::string name; // without the folder
    DWORD attributes = 0;
    uint64_t size = 0;
    FILETIME written, accessed;
    FILETIME created; // where the volume doesn't store the time of creation, that of the last write
    bool isFolder() const { return attributes & FILE_ATTRIBUTE_DIRECTORY; }
    bool isHidden() const { return attributes & FILE_ATTRIBUTE_HIDDEN; }
};

Result<FileInfo> fileInfo(const std::string& path);
bool fileExists(const std::string& path); // a file, not a folder
bool folderExists(const std::string& path);
// Sorted by name without regard to case, without "." and "..". Masks as in path::matches().
Result<std::vector<FileInfo>> listFolder(const std::string& folder, std::string_view masks = "*");

// The attributes hidden, system and read-only are stored in an extended attribute, not in the permissions, so that a
// read-only folder stays writable. Files with a leading dot also count as hidden, and files without write permission as
// read-only.
Result<void> setFileAttributes(const std::string& path, DWORD attributes);
// If `accessed` is 0, the current time takes its place: asking a server for the old one takes long.
Result<void> setFileTimes(const std::string& path, FILETIME written, FILETIME accessed = {});

enum class Existing { keep, replace }; // keep: fail with EEXIST if the target exists
// Copies times, permissions and attributes, too. Copying a file onto itself fails and leaves it unchanged. If the
// target is a symbolic link, the link itself is replaced.
Result<void> copyFile(const std::string& from, const std::string& to, Existing existing = Existing::keep);
// Moves files and folders within a volume, and files to other volumes. Fails if the target exists.
Result<void> moveFile(const std::string& from, const std::string& to);
// Waits until all changes on the volume of a new file are written to the disk. Fails if the file doesn't exist.
Result<void> syncVolumeOf(const std::string& file);
Result<void> deleteFile(const std::string& path); // deletes a symbolic link itself, never its target
Result<void> createFolder(const std::string& path);
Result<void> createFolders(const std::string& path); // with all missing parents; an existing folder is no error
Result<void> removeFolder(const std::string& path);  // only an empty one

// Creates an empty file with a new name that begins with the first three letters of the prefix. Returns its path.
Result<std::string> createTempFile(const std::string& folder, std::string_view prefix,
                                   std::string_view extension = ".tmp");

struct DiskSpace {
    uint64_t free = 0, total = 0; // free: the space that this user may fill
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
