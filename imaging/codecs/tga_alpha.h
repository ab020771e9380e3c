// Finds out what the header of a Targa file doesn't tell reliably.
#pragma once

class ByteStream;

// Whether pixels of a Targa file are transparent, which images here don't take over. What its header says of it is
// often wrong. Throws KxlError.
bool hasTargaAlpha(ByteStream& file);
