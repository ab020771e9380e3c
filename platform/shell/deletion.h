// Deletes trees for good. It never leaves their volume and never follows links.
#pragma once

#include "platform/shell/operation_run.h"

// False when something is left.
bool deleteTree(OperationRun& run, const std::string& top);
