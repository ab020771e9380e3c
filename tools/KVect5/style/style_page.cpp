/*
 * Holds the style for new shapes and changes it directly: colours, line width and the dialog for
 * further styles all write to the same member, which chosen hands out. The colour buttons show
 * copies, so each change of a colour has to reach both the style and its button.
 */
#include "tools/KVect5/style/style_page.h"

#include "KVect5_style_ids.h"
#include "tools/KVect5/style/colors_dialog.h"
#include "tools/KVect5/style/more_style_dialog.h"

namespace ids = KVect5_ids;

namespace {
constexpr PaletteLook look{.dialog = ids::StylePage, .rows = {}, .beginsGroup = true};
constexpr ValueLook widthLook{ids::LineWidth, -1, ValueLook::length, 0, 100};
} // namespace

StylePage::StylePage()
    : PalettePage(::look)
    , width(widthLook) {}

const MessageMap& StylePage::GetMessageMap() const {
    static const MessageMap map{
        PalettePage::GetMessageMap(),
        command(ids::FillColor, &StylePage::OnFill),
        command(ids::LineColor, &StylePage::OnLine),
        command(ids::MoreStyle, &StylePage::OnMore),
        notice(EN_CHANGE, ids::LineWidth, &StylePage::OnWidth),
    };
    return map;
}

bool StylePage::OnInitDialog() {
    fill.Attach(GetDlgItem(*this, ids::FillColor));
    line.Attach(GetDlgItem(*this, ids::LineColor));
    fill.setColor(style.fill);
    line.setColor(style.line);
    return PalettePage::OnInitDialog();
}

void StylePage::connect(const Holder<HostState>& commandsOfDocument, const LengthUnit& unit) {
    PalettePage::connect(commandsOfDocument, unit);
    // The field needs its place and unit before it can show the width.
    width.place(*this, unit, ValueField::Enter::takesOver);
    width.show(style.lineWidth);
    lengths = unit;
    if (!commandsOfDocument) palette.reset(); // the next drawing has its own palette
}

void StylePage::OnMore() { MoreStyleDialog(style, lengths, GetTopLevel(*this)).DoModal(); }

void StylePage::OnWidth() {
    // EN_CHANGE also comes while a number is being typed, so the width is taken only once the
    // field reports a choice.
    if (width.isChosen()) style.lineWidth = width.data();
}

void StylePage::setFill(COLORREF color) {
    style.fill = color;
    fill.setColor(color);
}

void StylePage::chooseColor(SwatchButton& button, std::optional<COLORREF>& color) {
    // Fetched at the first use and then kept, so that a palette opened from a file is offered
    // again.
    if (!palette) palette = Holder<CKWPalette>(GetSelectedPalette());
    ColorsDialog dialog(color, palette, GetTopLevel(*this));
    if (dialog.DoModal() == IDOK) {
        color = dialog.color;
        button.setColor(color);
    }
    // Also done after Cancel, since opening a palette is separate from choosing a colour.
    palette = dialog.palette;
}
