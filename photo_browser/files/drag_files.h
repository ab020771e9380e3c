// Items of a folder on their way: dragged, or on the clipboard.
#pragma once

#include <string>
#include <vector>

#include "browser_core/folders.h"
#include "platform/objects/data_object.h"

// ---- what a data object holds
std::vector<std::string> FilesIn(IDataObject& data);
uint32_t NumberIn(IDataObject& data, UINT format); // 0 also when there is none
bool PutNumber(IDataObject& data, UINT format, uint32_t number);

// ---- items
std::vector<std::string> PathsOf(KpxFolder folder, const std::vector<KpxItem>& items); // of links: their own

// False for disks, the computer and the trash: they are neither moved nor deleted and keep their names.
bool CanTakeAway(KpxFolder folder, const std::vector<KpxItem>& items);

enum class ClipboardUse { Copy, Cut };
bool PutOnClipboard(KpxFolder folder, const std::vector<KpxItem>& items, ClipboardUse use);

// Returns when the drag is over. Meanwhile the mark names it, so that the view where it began knows it again; 0 where
// other things than files are dragged, which have no order of their own.
void DragItems(KpxFolder folder, const std::vector<KpxItem>& items, uint32_t* mark);
uint32_t MarkOfDrag(IDataObject& data); // 0: it came from elsewhere
