// Detects transparency in Targa files, whose headers don't describe it reliably.
#pragma once

class ByteStream;

// Whether the file has transparent pixels. Images don't keep this transparency: the codec lays them over white. Throws
// KxlError.
bool hasTargaAlpha(ByteStream& file);
