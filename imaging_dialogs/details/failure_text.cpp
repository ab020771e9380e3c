#include "imaging_dialogs/details/failure_text.h"

#include "KXL5Res_properties_ids.h"
#include "imaging/core/errors.h"
#include "imaging_dialogs/base/imaging_dialog.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/format_text.h"

std::string NotSavedText(const std::string& path, const Error& error) {
    const bool isFull = error.code == int(KxlError::unsupported);
    return formatText(ownText(isFull ? KXL5Res_ids::PictureIsFull : KXL5Res_ids::PictureNotSaved),
                      {displayText(path::fileName(path))});
}
