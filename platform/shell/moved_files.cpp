#include "platform/shell/moved_files.h"

#include "platform/base/path.h"
#include "platform/base/real_path.h"
#include "platform/shell/volumes.h"

MovedFiles::MovedFiles(const std::vector<MovedFile>& moved) {
    for (const MovedFile& file : moved)
        places[realPlace(file.from)] = file.to;
}

std::optional<std::string> MovedFiles::find(const std::string& file) const {
    const std::string place = realPlace(file);
    for (std::string part = place; !part.empty() && !path::isRoot(part); part = path::parent(part))
        if (const auto found = places.find(part); found != places.end())
            return found->second + place.substr(part.size());
    return std::nullopt;
}

// Follows the links to the file's folder, but not the file itself, which can be a link that was moved.
std::string MovedFiles::realPlace(const std::string& file) const {
    if (!path::isAbsolute(file)) return file;
    const std::string folder = path::parent(file);
    const auto [known, isNew] = realFolders.try_emplace(folder, folder);
    if (isNew && !isOutOfReach(folder)) known->second = realPath(folder);
    return path::join(known->second, path::fileName(file));
}
