// Readers and writers that are also used by other source files, of the same codec or another one.
#pragma once

#include "imaging/core/codec.h"

const StreamReader& pngReader();
const StreamWriter& jpegWriter();
const StreamWriter& tiffWriter();
const StreamWriter& gifWriter();
