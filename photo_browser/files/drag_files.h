// Puts items of a folder on the clipboard, and drags them.
#pragma once

#include <string>
#include <vector>

#include "browser_core/folders.h"
#include "platform/objects/data_object.h"

// ---- reading data objects
std::vector<std::string> FilesIn(IDataObject& data);
uint32_t NumberIn(IDataObject& data, UINT format); // 0 also if the format is missing
bool PutNumber(IDataObject& data, UINT format, uint32_t number);

// ---- items
// For links, returns the paths of the link files.
std::vector<std::string> PathsOf(KpxFolder folder, const std::vector<KpxItem>& items);

// Returns whether the items can be moved, deleted and renamed. False for disks, the computer and the trash.
bool CanTakeAway(KpxFolder folder, const std::vector<KpxItem>& items);

enum class ClipboardUse { Copy, Cut };
bool PutOnClipboard(KpxFolder folder, const std::vector<KpxItem>& items, ClipboardUse use);

// Returns when the drag has ended. Meanwhile *mark identifies it, so that the view where it began can recognise it.
// *mark stays 0 if anything but files is dragged, since only files can be arranged by hand.
void DragItems(KpxFolder folder, const std::vector<KpxItem>& items, uint32_t* mark);
uint32_t MarkOfDrag(IDataObject& data); // 0 if the drag comes from another program or doesn't have a mark
