// Deletes trees for good. It never leaves their volume and never follows links. What has to stay (fixed_places.h) does.
#pragma once

#include "platform/shell/operation_run.h"

// False when something is left.
bool deleteTree(OperationRun& run, const std::string& top);
