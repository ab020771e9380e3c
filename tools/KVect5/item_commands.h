// Commands of the window that invoke an item of the drawing's UI managers: starting tools, and changing the selection.
// For a new tool, add a row to the table and a button to resources/KVect5/palette.txt.
#pragma once

#include <span>

#include "platform/base/types.h"

struct ItemCommand {
    static constexpr int none = -1;
    enum Manager { ofDocument, ofView };

    UINT id;
    Manager manager;
    int item;
    int data = none;     // value that is set before the item is invoked
    int dataItem = none; // the item that receives `data`; none: `item`
    int valueItem() const { return dataItem == none ? item : dataItem; }
};

struct ItemData {
    int item, data;
};
std::span<const ItemData> initialItemData(); // these two are for the document's manager
std::span<const int> initiallyOn();

std::span<const ItemCommand> itemCommands();
const ItemCommand* findItemCommand(UINT id); // null if the command doesn't belong to an item
