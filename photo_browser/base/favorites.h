// The user's favourite folders: one list for the whole program.
#pragma once

#include <string>

#include "platform/base/guarded_list.h"
#include "platform/shell/moved_files.h"

struct Favorite {
    std::string name, path;
    bool operator==(const Favorite&) const = default;
};

class CFavoritesList : public CFlagList<Favorite> {
public:
    static CFavoritesList& shared();
    Node* at(size_t index) const;      // null if the index is too large
    void Move(size_t from, size_t to); // to: the index after the move
};

void LoadFavorites();
void SaveFavorites(); // first merges what other running programs have added and removed
void FollowInFavorites(const MovedFiles& moved);
// The folder's name or, for a root, its path.
std::string ProposeFavoriteName(const std::string& path);
