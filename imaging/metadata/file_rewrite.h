// Creates a new version of a file from another file or from itself. The target is replaced only when the new file is
// complete. A file that is written onto itself stays if another program has changed it since it was read, or is still
// writing it. It keeps its time if that was the picture's only date.
#pragma once

#include <functional>
#include <optional>

#include "imaging/core/byte_stream.h"
#include "platform/base/file_stamp.h"

// Callers that have read the file before give its stamp from that time.
void rewriteFile(const std::string& source, const std::string& target,
                 const std::function<void(ByteStream& from, ByteStream& to)>& write,
                 std::optional<FileStamp> whenRead = std::nullopt);

// The file time for the next version of a picture from a messenger or scanner, which is dated by its file alone. Empty
// if the picture tells when it was taken: a date that is removed from it isn't given away by the file time either.
std::optional<FILETIME> timeAfterChange(const std::string& picture);
