#include "imaging_dialogs/details/failure_text.h"

#include <cerrno>

#include "KXL5Res_properties_ids.h"
#include "imaging_dialogs/base/imaging_dialog.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/failure_reason.h"
#include "platform/windows/format_text.h"

std::string NotSavedText(const std::string& path, const Error& error) {
    const std::string name = displayText(path::fileName(path)), reason = FailureReason(error);
    // ETXTBSY: the new picture is on the disk, under another name.
    if (error.code == ETXTBSY) return formatText(ownText(KXL5Res_ids::FileRefused), {name, reason});
    return reason.empty() ? formatText(ownText(KXL5Res_ids::PictureNotSaved), {name})
                          : formatText(ownText(KXL5Res_ids::PictureRefused), {name, reason});
}
