#include "platform/shell/new_places.h"

#include <algorithm>
#include <tuple>

#include "platform/base/path.h"
#include "platform/base/same_content.h"
#include "platform/base/text.h"
#include "platform/shell/companions.h"
#include "platform/shell/folder_tree.h"
#include "platform/shell/same_item.h"

namespace {
bool isSound(const std::string& file) { return path::hasExtension(file, soundEnding); }

// Without the picture's own extension, as in "IMG_1.xmp", a file stands for itself.
bool isCompanion(const std::string& file) {
    return !path::extension(path::baseName(file)).empty() &&
           std::ranges::any_of(companions,
                               [&](const Companion& each) { return path::hasExtension(file, each.ending); });
}

// Returns the path of a picture's sound in lower case, or "". Without such a file, it is the path that it would have.
std::string soundOf(const std::string& picture) {
    const auto status = fileStatus(picture);
    if (!status || S_ISDIR(status->st_mode)) return {};
    const auto name = S_ISREG(status->st_mode) ? soundNameOf(picture, picture) : std::string();
    if (!name) return {};
    const std::string named = name->empty() ? "" : path::findInFolder(path::parent(picture), *name);
    return lowerText(isSound(named) ? named : path::withExtension(picture, soundEnding));
}
} // namespace

// Sorts the files of a shot side by side, beginning with those whose names are taken, since their new names decide on
// those of all. Texts, backups and sounds come right behind the last of their pictures, whose places decide on theirs.
// Shots with taken names come first: users who cancel the question expect that nothing has arrived yet.
std::vector<FileWay> NewPlaces::inOrder(std::span<const FileWay> ways) {
    std::unordered_map<std::string, size_t> files, firstOfShots; // the turn of each
    std::vector<bool> isTaken(ways.size()), isFreeShot(ways.size(), true);
    for (size_t i = 0; i < ways.size(); ++i) {
        const auto& [source, target] = ways[i];
        const std::string shot =
            isRealFolder(source) ? source : path::withExtension(source, "") + "\n" + path::withExtension(target, "");
        const size_t turn = files[source] = firstOfShots.try_emplace(shot, i).first->second;
        // A folder that joins the one above it would meet the files that have yet to leave that.
        isTaken[i] = target != path::parent(source) && fileStatus(target);
        if (isTaken[i]) isFreeShot[turn] = false;
    }
    if (std::ranges::any_of(ways, isSound, &FileWay::source)) // otherwise no picture needs to be read
        for (const FileWay& way : ways) {
            if (isSound(way.source) || isCompanion(way.source)) continue;
            if (!run.begin(way.source)) break;
            if (const std::string sound = soundOf(way.source); !sound.empty()) soundUsers[sound].push_back(way.source);
        }
    enum Rank { taken, free, follower };
    const auto turnOf = [&](size_t shot) { return isFreeShot[shot] ? shot + ways.size() : shot; };
    std::vector<std::tuple<size_t, Rank, size_t>> turns;
    for (size_t i = 0; i < ways.size(); ++i) {
        std::optional<size_t> last;
        for (const std::string& owner : ownersOf(ways[i].source))
            if (const auto found = files.find(owner); found != files.end())
                last = std::max(last.value_or(0), turnOf(found->second));
        const Rank rank = last ? follower : isTaken[i] ? taken : free;
        turns.emplace_back(last.value_or(turnOf(files[ways[i].source])), rank, i);
    }
    std::ranges::sort(turns);
    std::vector<FileWay> ordered;
    std::optional<size_t> shot;
    FileWay first;
    for (const auto& [turn, rank, i] : turns) {
        ordered.push_back(ways[i]);
        if (shot != turn)
            first = ways[i];
        else if (rank != follower)
            shots.try_emplace(first.source, std::vector{first}).first->second.push_back(ways[i]);
        shot = turn;
    }
    return ordered;
}

// Texts, backups and sounds follow the new name of their picture, except sounds with a name of their own. If several
// pictures with different new names have a common sound, each gets one. If the picture stays, they stay, too, because
// the target may have another picture of its name, which must not get them. They are only copied if the target has no
// picture of that name, or the same one from an earlier operation.
NewPlaces::Place NewPlaces::placeOf(const FileWay& way) {
    avoidOtherShots(way);
    const std::vector<std::string> owners = ownersOf(way.source);
    if (owners.empty()) {
        const auto place = places.find(way.source);
        return {{place == places.end() || place->second.empty() ? way.target : place->second}};
    }
    Place result;
    const auto add = [&](const std::string& target) {
        if (std::ranges::find(result.targets, target) == result.targets.end()) result.targets.push_back(target);
    };
    for (const std::string& owner : owners) {
        const auto place = places.find(owner);
        const bool stays = place != places.end() && place->second.empty();
        result.remains |= stays;
        if (stays) {
            const std::string there = isSound(way.source) ? path::join(path::parent(way.target), path::fileName(owner))
                                                          : path::withExtension(way.target, "");
            if (!moves && (!fileStatus(there) || haveSameContent(owner, there))) add(way.target);
            continue;
        }
        const bool isNamedAlike =
            !isSound(way.source) || equalNoCase(path::baseName(way.source), path::baseName(owner));
        if (place == places.end() || !isNamedAlike)
            add(way.target);
        else
            add((isSound(way.source) ? path::withExtension(place->second, "") : place->second) +
                path::extension(way.source));
    }
    return result;
}

std::string NewPlaces::freePlaceOf(const std::string& source, const std::string& taken) {
    const auto shot = shots.find(source);
    return shot == shots.end() ? freeNameBeside(taken) : numberShot(shot->second, taken);
}

// Numbers all files of a shot alike, such as a photograph and its raw file. Otherwise one of them would get the name of
// another shot's.
std::string NewPlaces::numberShot(const std::vector<FileWay>& shot, const std::string& taken) {
    std::vector<std::string> extensions;
    for (const FileWay& file : shot)
        extensions.push_back(path::extension(file.target));
    std::string free = freeNameBeside(taken, extensions);
    for (const FileWay& file : shot)
        places[file.source] = path::withExtension(free, path::extension(file.target));
    return free;
}

// If this is the first file of a shot, and another shot has got one of their names during this operation, all get a
// number. Later it would be too late for those that have arrived.
void NewPlaces::avoidOtherShots(const FileWay& way) {
    const auto shot = shots.find(way.source);
    if (shot == shots.end() || (moves && path::sameEntry(way.source, way.target))) return;
    const auto taken = std::ranges::find_if(
        shot->second, [this](const FileWay& file) { return fileStatus(file.target) && hasBrought(file.target); });
    if (taken != shot->second.end()) numberShot(shot->second, taken->target);
}

void NewPlaces::noteArrived(const std::string& path) { arrived.emplace(lowerText(path), path); }

// Volumes that ignore case may know the file by another spelling.
bool NewPlaces::hasBrought(const std::string& path) const {
    for (std::string place = path; !path::isRoot(place); place = path::parent(place)) {
        const auto [first, last] = arrived.equal_range(lowerText(place));
        const bool isKnown = std::any_of(first, last, [&](const auto& each) {
            return each.second == place || path::sameFile(each.second, place) || isOtherSpelling(each.second, place);
        });
        if (isKnown) return true;
    }
    return false;
}

std::vector<std::string> NewPlaces::ownersOf(const std::string& file) const {
    if (isCompanion(file)) return {path::withExtension(file, "")};
    const auto users = isSound(file) ? soundUsers.find(lowerText(file)) : soundUsers.end();
    return users == soundUsers.end() ? std::vector<std::string>() : users->second;
}
