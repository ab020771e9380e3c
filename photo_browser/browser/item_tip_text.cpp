// The text of an item's tooltip.
#include "KPX5Res_columns_ids.h"
#include "imaging/core/formats.h"
#include "imaging/metadata/photograph.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/shot_texts.h"
#include "photo_browser/browser/browser_wnd.h"
#include "platform/shell/size_text.h"

#include <fmt/format.h>

// Puts each value on a line of its own as "caption: value". The text is empty for null or if the
// item's information can't be read.
std::string CBrowserWnd::GetItemTipText(KpxItem item) const {
    KpxItemInfo info;
    if (!item || !KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) return {};
    std::string text;
    const auto add = [&](UINT caption, const std::string& value) {
        text += (text.empty() ? "" : "\n") + GetAppText(caption) + ": " + value;
    };
    add(KPX5Res_ids::NameColumn, info.displayName);
    if (info.kind == KpxItemInfo::file) {
        add(KPX5Res_ids::SizeColumn, FormatFileSize(int64_t(info.size)));
        // Asked first, so that the picture's dimensions are read just for these types. If that
        // fails, the line is left out and the rest of the text stays.
        const int type = KpxFolderGetImageType(folder, item);
        tagKblFileInfo picture{};
        if ((type == KpxBitmap || type == KpxAnimatedGif) && KblGetShownInfo(info.targetPath, &picture))
            add(KPX5Res_ids::PixelsColumn, fmt::format("{} x {} x {}", picture.width, picture.height, picture.bpp));
    }
    // A time that gives no text gets no line, instead of a caption without a value.
    if (const std::string changed = FormatFileTime(info.written); !changed.empty())
        add(KPX5Res_ids::ChangedColumn, changed);
    return text;
}
