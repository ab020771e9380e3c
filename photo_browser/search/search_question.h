// The user's criteria for files, for a search or as the filter of a browser. It owns its texts; a KpxAdvFilter only
// points to them.
#pragma once

#include <string>
#include <vector>

#include "browser_core/filters.h"
#include "platform/shell/item_id_list.h"

struct SearchQuestion {
    std::string name, title, author, description, keywords; // "" matches everything
    KpxAdvFilter conditions;                                // all other criteria; its texts aren't used

    bool AsksAnything() const;
    KpxAdvFilter GetFilter() const; // points to the texts of this object
};

struct SearchPlaces {
    std::vector<ItemIdList> folders;
    bool subFolders = true;
};
