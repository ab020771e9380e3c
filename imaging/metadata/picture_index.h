// Phones put further pictures behind a photograph, such as a map of its lights for bright screens. An index in front of
// it says where they lie, counted from itself, and how long the photograph is.
#pragma once

#include "imaging/core/byte_stream.h"

// Brings the index up to date in a whole new file, of which only the segments in front of the photograph differ from
// the old one.
void correctPictureIndex(ByteStream& from, ByteStream& to);
