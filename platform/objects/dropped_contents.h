// Files that don't exist yet: "FileGroupDescriptor" contains their names, "FileContents" their bytes. Other programs
// expect real files, so these are written to a temporary folder on request. It is deleted when the process ends.
#pragma once

#include <string>
#include <vector>

#include "platform/objects/data_object.h"

#pragma GCC visibility push(default)

bool hasDroppedContents(IDataObject& data);
std::vector<std::string> droppedContents(IDataObject& data);

#pragma GCC visibility pop
