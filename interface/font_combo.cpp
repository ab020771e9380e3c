#include "interface/font_combo.h"

#include "Platform_controls_ids.h"
#include "interface/font_source.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace {
constexpr int rowHeight = 22, symbolSize = 9, nameIndent = 14, plainIndent = 5, previewWidth = 250, previewHeight = 50;

// Draws the symbol with the list's background instead of its white one.
void drawSymbol(HDC dc, HBITMAP symbol, int x, int y) {
    const auto info = GetBitmapInfo(symbol);
    const Owned<HICON> icon = info ? CreateIcon(symbol, RGB(255, 255, 255)) : nullptr;
    DrawIconEx(dc, x, y, icon, px(symbolSize), px(symbolSize));
}
} // namespace

// ---- the sample -----------------------------------------------------------------------------------------------------

class CFontCombo::Preview : public CWnd {
public:
    Preview(HWND owner, POINT place, int font)
        : font(font) {
        static const std::string name = "FontPreview";
        static const bool registered =
            RegisterClass({CS_TIP, CWnd::Procedure, LoadCursor(StockCursor::Arrow), nullptr, name});
        if (!registered) return;
        Create({.hwndParent = owner,
                .x = int(place.x),
                .y = int(place.y),
                .cx = px(previewWidth),
                .cy = px(previewHeight),
                .style = WS_POPUP,
                .lpszName = "Font Combo Preview",
                .lpszClass = name});
        ShowWindow(*this, SW_SHOWNOACTIVATE);
    }
    void show(int next) {
        font = next;
        InvalidateRect(*this);
    }

private:
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{CWnd::GetMessageMap(), on<WM_PAINT>(&Preview::OnPaint)};
        return map;
    }
    void OnPaint() {
        const CPaintDC dc(*this);
        RECT area;
        GetClientRect(*this, &area);
        FillSolidRect(dc, area, ::GetSysColor(COLOR_WINDOW));
        Style::frame(dc, area, themeColor(Color::WindowBorder));
        LOGFONT description;
        if (!FontSource().describe(font, description)) return;
        const CFont sample = CreateFontIndirect(description);
        const Selected selected(dc, sample);
        SetBkMode(dc, TRANSPARENT);
        SetTextColor(dc, ::GetSysColor(COLOR_WINDOWTEXT));
        const RECT inside{area.left + px(1), area.top + px(1), area.right - px(1), area.bottom - px(1)};
        TEXTMETRIC metrics;
        GetTextMetrics(dc, &metrics);
        ExtTextOut(dc, px(8), (area.height() - metrics.tmHeight) / 2, ETO_CLIPPED, &inside,
                   LoadString(platformResources(), Platform_ids::FontLetters));
    }

    int font;
};

// ---- the fonts ------------------------------------------------------------------------------------------------------

CFontCombo::CFontCombo() = default;
CFontCombo::~CFontCombo() {
    if (cookie != -1) FontSource().unadvise(cookie);
}

HRESULT CFontCombo::Changes::QueryInterface(const IID& id, void** out) {
    const bool known = id == IUnknown::iid || id == IVnxFontChanges::iid;
    *out = known ? this : nullptr;
    if (known) AddRef();
    return known ? S_OK : E_NOINTERFACE;
}

HRESULT CFontCombo::Changes::FontsChanged() {
    combo.fill();
    return S_OK;
}

const MessageMap& CFontCombo::GetMessageMap() const {
    static const MessageMap map{
        CBrushComboBox::GetMessageMap(),
        on<WM_CREATE>(&CFontCombo::OnCreate),
        on<WM_DESTROY>(&CFontCombo::OnDestroy),
        reflected<WM_MEASUREITEM>(&CFontCombo::OnMeasureItem),
        reflected<WM_DRAWITEM>(&CFontCombo::OnDrawItem),
        reflectedNotice(CBN_DROPDOWN, &CFontCombo::OnDropDown),
        reflectedNotice(CBN_CLOSEUP, &CFontCombo::OnCloseUp),
    };
    return map;
}

int CFontCombo::OnCreate() {
    if (Default() == -1) return -1;
    cookie = FontSource().advise(changes);
    fill();
    return 0;
}

void CFontCombo::OnDestroy() {
    if (cookie != -1) FontSource().unadvise(std::exchange(cookie, -1));
    preview.reset();
    Default();
}

void CFontCombo::fill() {
    const FontSource fonts;
    ResetContent();
    for (int i = 0; i < fonts.count(); ++i)
        AddString(fonts.name(i), i);
    SetCurSel(0);
}

bool CFontCombo::GetSelectedFont(LOGFONT& font) const {
    return GetCurSel() >= 0 && FontSource().describe(int(GetItemData(GetCurSel())), font);
}

bool CFontCombo::PreTranslateMessage(MSG& message) {
    // While the list is open, Enter chooses an item there, which sends the same notification.
    if (message.message != WM_KEYDOWN || message.wParam != VK_RETURN || GetDroppedState()) return false;
    SendMessage(GetParent(*this), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(*this), CBN_SELENDOK), LPARAM(HWND(*this)));
    return true;
}

// ---- the list -------------------------------------------------------------------------------------------------------

void CFontCombo::OnMeasureItem(MEASUREITEMSTRUCT& item) { item.itemHeight = UINT(px(rowHeight)); }

void CFontCombo::OnDrawItem(const DRAWITEMSTRUCT& item) {
    if (int(item.itemID) < 0) return;
    const int font = int(item.itemData);
    const RECT& rect = item.rcItem;
    const bool isDisabled = item.itemState & ODS_DISABLED, isSelected = item.itemState & ODS_SELECTED;
    FillSolidRect(item.hDC, rect,
                  GetSysColor(isDisabled   ? COLOR_BTNFACE
                              : isSelected ? COLOR_HIGHLIGHT
                                           : COLOR_WINDOW));
    const HBITMAP symbol = FontSource().symbol(font);
    if (symbol) drawSymbol(item.hDC, symbol, rect.left + px(1), rect.top + (rect.height() - px(symbolSize)) / 2);
    Style::text(item.hDC, {rect.left + px(symbol ? nameIndent : plainIndent), rect.top, rect.right, rect.bottom},
                GetText(int(item.itemID)),
                GetSysColor(isDisabled   ? COLOR_GRAYTEXT
                            : isSelected ? COLOR_HIGHLIGHTTEXT
                                         : COLOR_WINDOWTEXT),
                DT_NOPREFIX);
    if (item.itemAction == ODA_SELECT && preview) preview->show(font);
}

void CFontCombo::OnDropDown() {
    RECT own, dropped;
    GetWindowRect(*this, &own);
    SendMessage(*this, CB_GETDROPPEDCONTROLRECT, 0, LPARAM(&dropped));
    const bool upwards = dropped.top < own.top;
    const int x =
        own.right + px(previewWidth) > GetSystemMetrics(SM_CXSCREEN) ? own.left - px(previewWidth) : own.right;
    preview = std::make_unique<Preview>(GetTopLevel(*this), POINT{x, upwards ? dropped.top : own.bottom},
                                        GetCurSel() < 0 ? -1 : int(GetItemData(GetCurSel())));
}

Answer CFontCombo::OnCloseUp() {
    preview.reset();
    return {};
}
