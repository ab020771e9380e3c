// Texts and colours of the rows in the item list.
#include <fmt/format.h>

#include "interface/readable_color.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/browser/kpx_item_list_ctrl.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/size_text.h"

// A hidden column has no index in the list, so its text is dropped here and must be requested
// again when the column is shown.
void CKpxItemListCtrl::setText(int index, int column, const std::string& text) {
    if (columns.IsShown(column)) SetItemText(index, columns.GetIndex(column), text);
}

// When the text of the first column is requested, sets those of all columns. The list stores them.
void CKpxItemListCtrl::OnGetDispInfo(NMLVDISPINFO& notice) {
    LVITEM& row = notice.item;
    if (row.iSubItem != 0) return;
    const auto item = KpxItem(row.lParam);
    KpxItemInfo info;
    // KpxSkipIcon is taken out of the flags because the icon is used below.
    if (!KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons & ~KpxSkipIcon)) return;
    row.pszText = info.displayName;
    row.iImage = info.icon;
    // Makes the list store the text and image, so it doesn't ask for them at each drawing.
    row.mask |= LVIF_DI_SETITEM;
    setText(row.iItem, ColumnType, info.typeName);
    if (!isReport()) return;

    const std::string target = info.targetPath;
    setText(row.iItem, ColumnChanged, FormatFileTime(info.written));
    setText(row.iItem, ColumnFolder, target.empty() ? "" : path::withSeparator(path::parent(target)));
    // Folders end here and leave the size, extension and picture columns empty.
    if (info.kind != KpxItemInfo::file) return;
    setText(row.iItem, ColumnSize, FormatFileSize(int64_t(info.size)));
    const std::string extension = path::extension(target);
    // The extension includes its dot, so ".jpg" becomes "JPG". A file without one must not reach
    // substr(1).
    setText(row.iItem, ColumnExtension, extension.empty() ? "" : upperText(extension.substr(1)));

    // The files are examined only if a visible column needs it; pixels and memory both come from
    // the picture's size.
    FileQuestion question{item, target, columns.IsShown(ColumnPixels) || columns.IsShown(ColumnMemory)};
    // The folder column lies in the middle of this range but was already filled from the path.
    for (int column = ColumnTaken; column < ListColumnCount; ++column)
        question.shot |= column != ColumnFolder && columns.IsShown(column);
    if (question.size || question.shot) facts.Ask(std::move(question));
}

void CKpxItemListCtrl::setFacts(const FileQuestion& question, const FileFacts& answer) {
    // The question names an item rather than a row, because rows may have moved or gone by the
    // time the answer comes.
    const int index = find(question.item);
    if (index < 0) return;
    // A width of 0 means that no picture size was found; the cells then stay as they are.
    if (answer.width) {
        setText(index, ColumnPixels, fmt::format("{} x {} x {}", answer.width, answer.height, answer.bitsPerPixel));
        setText(index, ColumnMemory, FormatFileSize(answer.memory));
    }
    const ShotTexts& shot = answer.shot;
    if (!shot.hasAny) return;
    setText(index, ColumnTaken, shot.taken);
    setText(index, ColumnFlash, shot.flash);
    setText(index, ColumnExposure, shot.exposure);
    setText(index, ColumnAperture, shot.aperture);
    setText(index, ColumnFocalLength, shot.focalLength);
    setText(index, ColumnIso, shot.iso);
    setText(index, ColumnAuthor, shot.author);
    setText(index, ColumnTitle, shot.title);
    setText(index, ColumnKeywords, shot.keywords);
    setText(index, ColumnDescription, shot.description);
}

// ---- colours --------------------------------------------------------------------------------------------------------

namespace {
// Types without a colour of their own get the normal window background and so look the same as
// without colouring.
COLORREF groundOf(int imageType) {
    switch (imageType) {
    case KpxBitmap:
    case KpxAnimatedGif: return RGB(252, 220, 220);
    case KpxDrawing: return RGB(220, 252, 220);
    case KpxFlic:
    case KpxVideo: return RGB(220, 220, 252);
    case KpxAudio: return RGB(255, 255, 220);
    default: return GetSysColor(COLOR_WINDOW);
    }
}
} // namespace

LRESULT CKpxItemListCtrl::OnCustomDraw(NMLVCUSTOMDRAW& draw) {
    if (!coloursRows) return CDRF_DODEFAULT;
    // Without this answer the list wouldn't send the notifications for single items, which the
    // code below handles.
    if (draw.nmcd.dwDrawStage == CDDS_PREPAINT) return CDRF_NOTIFYITEMDRAW;
    if (draw.nmcd.dwDrawStage != CDDS_ITEMPREPAINT || !draw.nmcd.lItemlParam) return CDRF_DODEFAULT;
    draw.clrTextBk = groundOf(KpxFolderGetImageType(folder, KpxItem(draw.nmcd.lItemlParam)));
    // The text colour is derived from the background, as the system's own might be unreadable on
    // it.
    draw.clrText = readableBlack(draw.clrTextBk);
    // With columns, the list fills the whole row itself; in the other modes it fills only the background of the name.
    const int style = GetWindowLong(*this, GWL_STYLE) & LVS_TYPEMASK;
    if (style == LVS_LIST || style == LVS_SMALLICON) FillSolidRect(draw.nmcd.hdc, draw.nmcd.rc, draw.clrTextBk);
    // Tells the list to use the changed colours.
    return CDRF_NEWFONT;
}

void CKpxItemListCtrl::SetRowColouring(bool on) {
    // Redraws only if the setting has really changed.
    if (std::exchange(coloursRows, on) != on) InvalidateRect(*this);
}
