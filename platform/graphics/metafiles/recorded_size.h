// How large a metafile in the making is, for those who keep to a limit.
#pragma once

#include <cstddef>

#include "platform/base/types.h"

#pragma GCC visibility push(default)
size_t GetRecordedSize(HDC dc); // of an enhanced one, in bytes
#pragma GCC visibility pop
