// Files that don't exist yet: "FileGroupDescriptor" names them, "FileContents" holds their bytes. Other programs want
// real files, so they are written into a temporary folder when somebody asks; it goes with the process.
#pragma once

#include <string>
#include <vector>

#include "platform/objects/data_object.h"

#pragma GCC visibility push(default)

bool hasDroppedContents(IDataObject& data);
std::vector<std::string> droppedContents(IDataObject& data);

#pragma GCC visibility pop
