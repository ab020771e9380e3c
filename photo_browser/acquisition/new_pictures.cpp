#include "photo_browser/acquisition/new_pictures.h"

#include <fmt/format.h>

#include <cerrno>

#include "platform/base/file.h"

std::string NumberedName(const std::string& prefix, int number, int digits) {
    return fmt::format("{}{:0{}}", prefix, number, digits);
}

Result<void> SaveNewFile(const std::string& path, const std::function<bool()>& save) {
    if (auto made = File::open(path, FileMode::createNew); !made) return made.error();
    if (save()) return {};
    (void)deleteFile(path);
    return Error{EIO, path + " couldn't be written"};
}
