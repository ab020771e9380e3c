// Creates a new version of a file from another file or from itself. The target is replaced only when the new file is
// complete. A file that is written onto itself stays if another program has changed it since it was read, or is still
// writing it. It keeps its time if it doesn't tell when the picture was taken.
#pragma once

#include <functional>
#include <optional>

#include "imaging/core/byte_stream.h"
#include "platform/base/file_stamp.h"

// Callers that have read the file before give its stamp from that time.
void rewriteFile(const std::string& source, const std::string& target,
                 const std::function<void(ByteStream& from, ByteStream& to)>& write,
                 std::optional<FileStamp> whenRead = std::nullopt);

// Gives a changed picture its time from before the change, unless it tells when it was taken.
void keepOnlyDate(const std::string& picture, FILETIME written);
