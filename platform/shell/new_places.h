// Decides where each item of a copy or move goes, but changes no file. Files that belong together keep a common name,
// and what this operation has brought is never in the way of what follows.
#pragma once

#include <map>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/shell/copy_file.h"
#include "platform/shell/operation_run.h"

class NewPlaces {
public:
    struct Place {
        std::vector<std::string> targets; // empty if it stays with its picture; several for a sound of several pictures
        bool remains = false;             // it is copied, since a picture that stays uses it, too
    };

    NewPlaces(OperationRun& run, bool moves)
        : run(run)
        , moves(moves) {}

    // Returns the items of one folder in the order in which they have to arrive, and finds out which belong together.
    // Only copies into a new folder can do without, since no name is taken there.
    std::vector<FileWay> inOrder(std::span<const FileWay> ways);
    // To be called right before the item arrives, because the places of earlier ones decide on its own.
    Place placeOf(const FileWay& way);
    // Another place for an item, because there is something at `taken`.
    std::string freePlaceOf(const std::string& source, const std::string& taken);
    bool hasBrought(const std::string& path) const; // by itself or with its folder
    // The pictures that texts, a backup or a sound belong to. Empty for other files.
    std::vector<std::string> ownersOf(const std::string& file) const;

    // What has become of the items. Texts, backups and sounds follow a renamed file, and stay with one that stays.
    void noteArrived(const std::string& path);
    void noteRenamed(const std::string& source, const std::string& target) { places[source] = target; }
    void noteStays(const std::string& source) { places[source] = ""; }

private:
    std::string numberShot(const std::vector<FileWay>& shot, const std::string& taken);
    void avoidOtherShots(const FileWay& way);

    OperationRun& run; // shows the progress while pictures are read
    const bool moves;
    // New paths of files that are renamed because of a conflict; "" for files that stay where they are.
    std::map<std::string, std::string> places;
    // Files that differ only in the extension, by the source of the first that arrives. Single files aren't listed.
    std::map<std::string, std::vector<FileWay>> shots;
    std::map<std::string, std::vector<std::string>> soundUsers; // pictures by the path of their sound in lower case
    // What this operation has brought, by the path in lower case. A new folder stands for all that lies in it; merged
    // folders aren't listed, since they also hold older files.
    std::multimap<std::string, std::string> arrived;
};
