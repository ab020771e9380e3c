// Readers and writers that a codec takes from another file of its own format, or from another format.
#pragma once

#include "imaging/core/codec.h"

const StreamReader& pngReader();
const StreamWriter& jpegWriter();
const StreamWriter& tiffWriter();
const StreamWriter& gifWriter();
