// Deletes trees permanently. It doesn't follow links and doesn't delete files on other volumes, nor the folders that
// fixed_places.h protects.
#pragma once

#include "platform/shell/operation_run.h"

// Returns false if something remains.
bool deleteTree(OperationRun& run, const std::string& top);
