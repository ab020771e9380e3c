/*
 * Looks up the text for a colour depth in the resources. Any depth that the table doesn't list,
 * not just 24, gets the text Colors24.
 */
#include "file_dialogs/depth_text.h"

#include <algorithm>

#include "FileDlg5Res_file_dialog_ids.h"
#include "file_dialogs/state.h"
#include "platform/windows/resources.h"

namespace ids = FileDlg5Res_ids;

std::string depthText(int bitsPerPixel) {
    constexpr std::pair<int, UINT> texts[] = {
        {1, ids::Colors1}, {4, ids::Colors4}, {8, ids::Colors8}, {32, ids::Colors32}};
    const auto* found = std::ranges::find(texts, bitsPerPixel, &std::pair<int, UINT>::first);
    return LoadString(ownTexts(), found == std::end(texts) ? ids::Colors24 : found->second);
}
