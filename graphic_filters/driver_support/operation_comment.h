// Operations that draw nothing are stored in metafiles as comments: layers, and the file that a picture was made from.
#pragma once

#include <optional>
#include <span>

#include "graphic_filters/driver_support/operation.h"

bool isComment(const Operation& operation);
Bytes commentOf(const Operation& operation);
std::optional<Operation> operationOf(std::span<const uint8_t> comment); // nothing if another program wrote the comment
