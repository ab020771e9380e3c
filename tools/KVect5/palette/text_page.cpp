/*
 * Adds a list of fonts to a part of the palette. The index in the list serves as the number of the
 * font item: a changed item selects its entry, and a chosen entry is put into the item, which is
 * then invoked.
 */
#include "tools/KVect5/palette/text_page.h"

#include "KVect5_texts_ids.h"
#include "drawing/objects/object_cells.h"
#include "interface/font_source.h"

int TextPage::usualFont() {
    const FontSource fonts;
    LOGFONT own;
    GetFontInfo(GetInterfaceFont(), &own);
    for (int i = 0; i < fonts.count(); ++i)
        if (fonts.name(i) == own.lfFaceName) return i;
    // Falls back to the first font if the interface font isn't in the list.
    return 0;
}

bool TextPage::OnInitDialog() {
    const RECT place = takeRoom(KVect5_ids::FontFace);
    constexpr DWORD style =
        WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS;
    fonts.Create(*this, KVect5_ids::FontFace, place, style);
    return PalettePage::OnInitDialog();
}

void TextPage::connect(const Holder<HostState>& commandsOfDocument, const LengthUnit& unit) {
    PalettePage::connect(commandsOfDocument, unit);
    // The base class only fills the number fields, and it must run first because it sets
    // `commands`.
    showValue(ObjectCell::fontFace);
}

void TextPage::showValue(int item) {
    PalettePage::showValue(item);
    if (commands && item == ObjectCell::fontFace) fonts.SetCurSel(commands->number(item));
}

Answer TextPage::OnCommand(UINT id, int code, HWND control) {
    if (control && control == fonts && code == CBN_SELCHANGE && commands) {
        commands->put(ObjectCell::fontFace, fonts.GetCurSel());
        commands->invoke(ObjectCell::fontFace);
    }
    // Gives the focus back even if the list is closed without a new choice.
    if (control && control == fonts && code == CBN_CLOSEUP) SetFocus(GetTopLevel(*this));
    return PalettePage::OnCommand(id, code, control);
}
