// The one way to write a file that may exist already: the complete new file is written beside the target, checked,
// synced and renamed over it. Until commit() has succeeded, the old file stays unchanged, whatever happens.
#pragma once

#include <optional>
#include <string>

#include "platform/base/file.h"

#pragma GCC visibility push(default)

class ReplaceFile {
public:
    // If the target is a symbolic link, the file behind it is replaced, except while a GivenUpLink exists for it. Mode,
    // owner and extended attributes of the old file are kept.
    static Result<ReplaceFile> open(const std::string& target, Existing existing = Existing::replace);
    // Like open(), but if the path is a symbolic link, the link itself is replaced, and the file behind it stays.
    static Result<ReplaceFile> openInPlaceOf(const std::string& other);
    // For a copy of another file: only users who may read the source can read the copy, even while it is being written.
    // keepOf() copies the times and attributes. If the target is a symbolic link, the link itself is replaced.
    static Result<ReplaceFile> openCopy(const File& source, const std::string& target, Existing existing);
    // Only this user may read the new file, even if others could read the old one.
    static Result<ReplaceFile> openPrivate(const std::string& target);
    ReplaceFile(ReplaceFile&&) noexcept = default;
    ReplaceFile& operator=(ReplaceFile&& other) noexcept;
    ~ReplaceFile(); // without commit() it deletes the temporary file; the target stays unchanged

    // The temporary file. Write to it in any order, or by its path through other libraries.
    File& file() { return temporary; }
    // The same for those who also read what they have written, which the desktop's mounts refuse. There, it is a
    // nameless file in /var/tmp, which commit() sends over in one go. To be called before the first write.
    File& readableFile();
    const std::string& temporaryPath() const { return temporary.path(); }
    Result<void> write(const void* bytes, size_t count); // a failure is remembered, so that commit() fails, too
    Result<void> write(std::string_view text) { return write(text.data(), text.size()); }

    // For copies whose source is kept: commit() doesn't wait until the data are on the disk.
    void skipSync(bool skips = true) { syncs = !skips; }
    // Called after the last write. Copies times, permissions and attributes of the source. If it had more bytes when
    // the copy was opened than were written, commit() fails.
    void keepOf(const File& source);
    // If another computer has the old file open on a Samba mount of the desktop for more than 2 s, this fails with
    // EBUSY, and the old file stays, or with ETXTBSY: the server deletes the old file when it is closed there, and the
    // new one has a free name, such as "a (1).jpg", which the error tells.
    // If that computer saves the file while this one waits, its version stays, and this fails with ESTALE.
    Result<void> commit();
    void cancel();

private:
    enum class Link { followed, replaced };
    ReplaceFile() = default;
    static Result<ReplaceFile> create(const std::string& target, Existing existing, unsigned newMode,
                                      Link link = Link::followed);
    // Empty if the file system doesn't support it.
    static std::optional<ReplaceFile> createNameless(const std::string& target, unsigned mode);
    Result<void> sendOver();
    Result<void> giveName();
    Result<void> rename();
    Error takeFreeName(const Error& refusal);
    File temporary;
    File atTarget; // open while `temporary` is a nameless file elsewhere: the one beside the target
    std::string target;
    Existing existing = Existing::replace;
    bool syncs = true, isNameless = false;
    uint64_t sourceSize = 0;            // of a copy's source when it was opened; 0 if the system doesn't know it
    FILETIME lateWritten, lateAccessed; // the times of a copy that commit() sets last; 0 if it already has them
    Result<void> written;
};

// Writes the whole file in one call.
Result<void> replaceFile(const std::string& target, std::string_view content);

#pragma GCC visibility pop
