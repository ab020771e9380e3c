// Commands of the window that stand for an item of the drawing's UI managers: tools that start, things to do with what
// is selected. A new tool gets a row in the table, and its button in resources/KVect5/palette.txt.
#pragma once

#include <span>

#include "platform/base/types.h"

struct ItemCommand {
    static constexpr int none = -1;
    enum Manager { ofDocument, ofView };

    UINT id;
    Manager manager;
    int item;
    int data = none;     // given to the item before it is invoked
    int dataItem = none; // or to this one
    int valueItem() const { return dataItem == none ? item : dataItem; }
};

struct ItemData {
    int item, data;
};
std::span<const ItemData> initialItemData(); // of a document's manager, as the next one
std::span<const int> initiallyOn();

std::span<const ItemCommand> itemCommands();
const ItemCommand* findItemCommand(UINT id); // null: it is another command
