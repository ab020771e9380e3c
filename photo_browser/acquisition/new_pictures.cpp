/*
 * Writes a picture under a partial name first and moves it to its own name only when it is
 * complete.
 */
#include "photo_browser/acquisition/new_pictures.h"

#include <fmt/format.h>

#include <cerrno>

#include "imaging/core/refusals.h"
#include "platform/base/file.h"
#include "platform/base/partial_files.h"

// A number that needs more digits isn't cut: 1000 with three digits gives "Scan1000".
std::string NumberedName(const std::string& prefix, int number, int digits) {
    return fmt::format("{}{:0{}}", prefix, number, digits);
}

Result<void> SaveNewFile(const std::string& path, const std::function<bool(const char* path)>& save) {
    if (fileInfo(path)) return Error{EEXIST, path + " exists"}; // checked before the picture is encoded
    const std::string partial = partialName(path);
    KxlTakeRefusal(); // discards the reason of an earlier failure
    // save() tells only that it failed, so the reason is fetched separately; EIO is used if there
    // is none.
    if (!save(partial.c_str())) return KxlTakeRefusal().value_or(Error{EIO, path + " couldn't be written"});
    const auto moved = moveFile(partial, path);
    if (!moved) (void)deleteFile(partial);
    return moved;
}
