/*
 * Paints a strip with four labelled facts about the shown bitmap in two columns and lets a small
 * arrow button fold it away. Fill() asks the viewer for the shown picture and stores finished
 * texts, which OnPaint() only arranges and shortens, so painting reads no file. The folded flag
 * steers the geometry: GetHeight() and MoveInto() derive the bar's room and place from it,
 * OnSize() places the button by it, and OnToggle() changes it before it asks the viewer for a new
 * layout.
 */
#include "photo_browser/viewer/viewer_info_bar.h"

#include <algorithm>

#include "KPX5Res_columns_ids.h"
#include "KPX5Res_viewer_ids.h"
#include "interface/lines_and_frames.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/shot_texts.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/viewer/picture_facts.h"
#include "photo_browser/viewer/viewer_wnd.h"
#include "platform/base/file.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/shell/size_text.h"
#include "platform/shell/volumes.h"
#include "platform/windows/style.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr int foldCommand = 25030;
constexpr int foldSize = 11, columnGap = 10, frame = 1;
constexpr const char *section = "Preferences", *foldedValue = "HideBitmapInfoBar";

// An empty value gives an empty text without a label, so that an unknown fact leaves its place
// blank.
std::string named(UINT name, const std::string& value) { return value.empty() ? "" : GetAppText(name) + ": " + value; }
TEXTMETRIC measuresOf(HDC dc) {
    // GetTextMetrics() measures the font that is selected in the DC, so the interface font must be
    // selected first.
    const Selected font(dc, GetInterfaceFont());
    TEXTMETRIC measures;
    GetTextMetrics(dc, &measures);
    return measures;
}
} // namespace

// The folded state is stored in the settings and applies to all viewers.
CViewerInfoBar::CViewerInfoBar(CViewerWnd& viewer)
    : CViewerBar(viewer)
    , isFolded(SettingsReadInt(section, foldedValue, 0)) {}
// The state is stored only here, so with several viewers the bar that is destroyed last decides
// what is read later.
CViewerInfoBar::~CViewerInfoBar() { SettingsWriteInt(section, foldedValue, isFolded); }

const MessageMap& CViewerInfoBar::GetMessageMap() const {
    using Bar = CViewerInfoBar;
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_CREATE>(&Bar::OnCreate),
        on<WM_SIZE>(&Bar::OnSize),
        on<WM_PAINT>(&Bar::OnPaint),
        on<MSG_SKIN_CHANGED>(&Bar::OnSkinChanged),
        command(foldCommand, &Bar::OnToggle),
    };
    return map;
}

bool CViewerInfoBar::Applies() const {
    return !viewer.IsInShow() && viewer.GetShown() && viewer.GetShown()->GetKind() == KpxBitmap;
}

// Two lines of text plus the frame above and below: with lines of 13 pixels and px(1) == 1 that is
// 2 * 13 + 2 * 1 = 28. A folded bar takes no room; MoveInto() puts it into the lower right corner
// of the client area instead.
int CViewerInfoBar::GetHeight() const {
    if (isFolded) return 0;
    const CClientDC dc(nullptr);
    const TEXTMETRIC measures = measuresOf(dc);
    return 2 * (measures.tmHeight + measures.tmExternalLeading) + 2 * px(frame);
}

void CViewerInfoBar::MoveInto(const RECT& client) {
    if (isFolded)
        MoveWindow(*this, client.right - px(foldSize), client.bottom - px(foldSize), px(foldSize), px(foldSize), true);
    else
        CViewerBar::MoveInto(client);
}

void CViewerInfoBar::Fill() {
    // Cleared first, so that no fact of the previous picture remains where the new one has none.
    size = changed = pixels = format = "";
    const CViewerLoadSlot* shown = viewer.GetShown();
    if (!shown) return;
    // If the disk doesn't respond, uses only data of the loaded image.
    const std::string path = isOutOfReach(shown->GetPath()) ? "" : shown->GetPath();
    if (const auto info = fileInfo(path)) {
        changed = named(ids::ChangedColumn, FormatFileTime(info->written));
        size = named(ids::SizeColumn, FormatFileSize(int64_t(info->size)));
    }
    const PictureFacts facts = PictureFacts::Of(path, shown->GetLoaded().image);
    pixels = named(ids::PixelsColumn, facts.GetPixelText());
    format = named(ids::PictureFormat, facts.format);
    InvalidateRect(*this);
}

void CViewerInfoBar::OnPaint() {
    const CPaintDC dc(*this);
    const RECT client = GetClientRect(*this);
    FillSolidRect(dc, client, GetSysColor(COLOR_INFOBK));
    FillSolidRect(dc, {0, 0, client.right, px(1)}, GetSysColor(COLOR_BTNSHADOW));
    // A folded bar is only as large as its button, which leaves no room for texts.
    if (isFolded) return;

    const SavedState saved(dc);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(COLOR_INFOTEXT));
    const TEXTMETRIC measures = measuresOf(dc);
    const int left = px(frame), top = px(frame), line = measures.tmHeight + measures.tmExternalLeading;
    int widest = 0;
    // The wider text of the left column determines where the right column starts. If it has 80
    // pixels and px() changes nothing, right is 1 + 80 + 10 = 91.
    for (const std::string* text : {&size, &pixels}) {
        SIZE extent;
        GetTextExtentPoint(dc, *text, &extent);
        widest = std::max(widest, int(extent.cx));
    }
    const int right = left + widest + px(columnGap);
    TextOut(dc, left, top, size);
    TextOut(dc, left, top + line, pixels);
    const auto drawShortened = [&](std::string text, int y, int end) {
        DrawTextEllipsis(dc, text, end - right);
        TextOut(dc, right, y, text);
    };
    // The fold button covers the upper right corner, so the upper text ends before it, while the
    // lower one may extend to the edge. With right = 91 and a client width of 300 they get 300 -
    // 11 - 91 = 198 and 300 - 91 = 209 pixels.
    drawShortened(changed, top, client.right - px(foldSize));
    drawShortened(format, top + line, client.right);
}

// ---- folding --------------------------------------------------------------------------------------------------------

const MessageMap& CViewerInfoBar::FoldButton::GetMessageMap() const {
    static const MessageMap map{CButton::GetMessageMap(), reflected<WM_DRAWITEM>(&FoldButton::OnDrawItem)};
    return map;
}

// The button's window must exist, since the first call creates the tooltip for it. Later calls
// reuse the tooltip and pass the text for the new state.
void CViewerInfoBar::FoldButton::Show(bool folded, const std::string& tip) {
    isFolded = folded;
    if (!toolTip) toolTip.Create(*this, TTS_ALWAYSTIP);
    toolTip.AddTool(*this, tip);
    InvalidateRect(*this);
}

void CViewerInfoBar::FoldButton::OnDrawItem(const DRAWITEMSTRUCT& item) {
    FillSolidRect(item.hDC, item.rcItem, GetSysColor(COLOR_INFOBK));
    const bool isHot = item.itemState & ODS_HOTLIGHT;
    Style::arrow(item.hDC, item.rcItem, isFolded ? Arrow::Up : Arrow::Down,
                 isHot ? GetSysColor(COLOR_INFOTEXT) : themeColor(Color::IconQuiet));
}

int CViewerInfoBar::OnCreate() {
    foldButton.Create(*this, foldCommand, {}, WS_CHILD | WS_VISIBLE | BS_OWNERDRAW);
    showFolded();
    return 0;
}

void CViewerInfoBar::showFolded() {
    foldButton.Show(isFolded, GetAppText(isFolded ? ids::ShowFileInfo : ids::HideFileInfo));
}

void CViewerInfoBar::OnSize() {
    const RECT client = GetClientRect(*this);
    const int side = px(foldSize);
    // When folded, the window is just as large as the button, so y becomes 0. Otherwise the button
    // starts below the shadow line at the top.
    MoveWindow(foldButton, client.right - side, isFolded ? client.bottom - side : px(1), side, side, true);
    InvalidateRect(*this); // shortened texts may fit now
}

void CViewerInfoBar::OnToggle() {
    isFolded = !isFolded;
    showFolded();
    viewer.Layout(true);
}
