/*
 * Translates error codes into short texts from the resources and builds messages for the user.
 * NameAndReason() puts the file's name before what FailureReason() finds, and FailureList() joins
 * prepared lines under a heading. Nothing here keeps state between calls.
 */
#include "platform/shell/failure_reason.h"

#include <algorithm>
#include <cerrno>

#include "Platform_shell_ids.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

// Searches the table from the top. Several codes may share a text: EDQUOT, a used-up quota, reads
// like a full disk.
std::string FailureReason(const Error& error) {
    static constexpr struct {
        int code;
        UINT text;
    } reasons[] = {
        {ENOSPC, Platform_ids::DiskFullReason},   {EDQUOT, Platform_ids::DiskFullReason},
        {EACCES, Platform_ids::NotAllowedReason}, {EPERM, Platform_ids::NotAllowedReason},
        {EROFS, Platform_ids::ReadOnlyReason},    {ENOENT, Platform_ids::GoneReason},
        {EEXIST, Platform_ids::NameTakenReason},  {ENAMETOOLONG, Platform_ids::NameTooLongReason},
        {EBUSY, Platform_ids::InUseReason},       {ELOOP, Platform_ids::IntoItselfReason},
        {EINVAL, Platform_ids::BadNameReason}, // for example a colon, on disks with a file system of other systems
        {EILSEQ, Platform_ids::BadNameReason}, // invalid characters
        {ENOSYS, Platform_ids::NoLinksReason},    {EFBIG, Platform_ids::TooLargeReason},
        {EIO, Platform_ids::DiskGoneReason},      {ENODEV, Platform_ids::DiskGoneReason},
        {ENXIO, Platform_ids::DiskGoneReason},    {ENOTCONN, Platform_ids::DiskGoneReason},
        {ESTALE, Platform_ids::ChangedReason},    {EXDEV, Platform_ids::MountedReason},
        {EISDIR, Platform_ids::NoFolderReason},   {ENOTEMPTY, Platform_ids::NewFilesReason},
        {ENOTDIR, Platform_ids::NoFolderReason},
    };
    for (const auto& reason : reasons)
        if (reason.code == error.code) return LoadString(platformResources(), reason.text);
    // Codes without an entry, such as -1, show the text that came with the error.
    return error.text;
}

std::string NameAndReason(const std::string& file, const Error& error) {
    const std::string name = displayText(path::fileName(file)), reason = FailureReason(error);
    // Without a reason, the colon is left out too.
    return reason.empty() ? name : name + ": " + reason;
}

std::string FailureList(std::string heading, const std::vector<std::string>& lines) {
    // Keeps the message small enough for a window. Of 12 lines, 10 are shown, and the last line
    // speaks of 2 more.
    constexpr size_t mostLines = 10;
    for (size_t i = 0; i < std::min(lines.size(), mostLines); ++i)
        heading += "\n" + lines[i];
    if (lines.size() > mostLines)
        heading += "\n" + FormatString(platformResources(), Platform_ids::AndMoreText, lines.size() - mostLines);
    return heading;
}
