#include "platform/shell/failure_reason.h"

#include <cerrno>

#include "Platform_shell_ids.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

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
        {EINVAL, Platform_ids::BadNameReason}, // a colon, for instance, on disks that other systems can read
        {EILSEQ, Platform_ids::BadNameReason}, // letters of no known script
        {ENOSYS, Platform_ids::NoLinksReason},    {EFBIG, Platform_ids::TooLargeReason},
        {EIO, Platform_ids::DiskGoneReason},      {ENODEV, Platform_ids::DiskGoneReason},
        {ENXIO, Platform_ids::DiskGoneReason},    {ENOTCONN, Platform_ids::DiskGoneReason},
        {EISDIR, Platform_ids::NoFolderReason},   {ENOTDIR, Platform_ids::NoFolderReason},
    };
    for (const auto& reason : reasons)
        if (reason.code == error.code) return LoadString(platformResources(), reason.text);
    return error.text;
}
