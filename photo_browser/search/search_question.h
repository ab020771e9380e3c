// What a user asks of files, for a search or as the filter of a browser. It owns its texts, which the browser core's
// record doesn't.
#pragma once

#include <string>
#include <vector>

#include "browser_core/filters.h"
#include "platform/shell/item_id_list.h"

struct SearchQuestion {
    std::string name, title, author, description, keywords; // empty: any
    KpxAdvFilter conditions;                                // everything else; its texts stay empty

    bool AsksAnything() const;
    KpxAdvFilter GetFilter() const; // its texts are this object's
};

struct SearchPlaces {
    std::vector<ItemIdList> folders;
    bool subFolders = true;
};
