/*
 * Edits the style of the caller in place. The controls are filled once at the start, and keep
 * writes them all back, both for OK and for the Apply buttons. Those buttons also pass their
 * command on to the owner and leave the dialog open, so Cancel doesn't take back what was applied
 * before.
 */
#include "tools/KVect5/style/more_style_dialog.h"

#include <bit>

#include "KVect5_style_ids.h"
#include "platform/windows/controls/combo_box.h"
#include "tools/KVect5/values/menu_choice.h"

namespace ids = KVect5_ids;

namespace {
// The item is -1 because these values come from the style and not from the store of settings.
constexpr ValueLook opacityLook{ids::Opacity, -1, ValueLook::part, 0, 100},
    shadowLook{ids::ShadowOffset, -1, ValueLook::length, -1000, 1000};
}

MoreStyleDialog::MoreStyleDialog(ShapeStyle& style, const LengthUnit& unit, HWND owner)
    : CDialog(ids::MoreStyleDialog, owner)
    , style(style)
    , unit(unit)
    , opacity(opacityLook)
    , shadow(shadowLook) {}

const MessageMap& MoreStyleDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        command(ids::ApplyPen, &MoreStyleDialog::OnApply),
        command(ids::ApplyTransparency, &MoreStyleDialog::OnApply),
        command(ids::ApplyShadow, &MoreStyleDialog::OnApply),
    };
    return map;
}

bool MoreStyleDialog::OnInitDialog() {
    fillFromMenu(GetDlgItem(*this, ids::LineDashes), ids::DashKinds, style.dashes);
    fillFromMenu(GetDlgItem(*this, ids::LineArrows), ids::ArrowPlaces, style.arrows);
    for (ValueField* field : {&opacity, &shadow})
        field->place(*this, unit, ValueField::Enter::pressesOk);
    // The field carries integers, so the opacity passes through it as its bit pattern, here and in
    // keep.
    opacity.show(std::bit_cast<int32_t>(style.opacity));
    shadow.show(style.shadowOffset);
    return CDialog::OnInitDialog();
}

void MoreStyleDialog::keep() {
    // The index is the value itself, so the menus must follow the numbers in ShapeStyle: entry 3
    // of the arrows is atBoth.
    style.dashes = int(SendDlgItemMessage(*this, ids::LineDashes, CB_GETCURSEL));
    style.arrows = int(SendDlgItemMessage(*this, ids::LineArrows, CB_GETCURSEL));
    style.opacity = std::bit_cast<float>(opacity.data());
    style.shadowOffset = shadow.data();
}

void MoreStyleDialog::OnApply(UINT id) {
    // Must come first, since the owner handles the message before SendMessage returns and needs
    // the new values.
    keep();
    SendMessage(GetWindow(*this, GW_OWNER), WM_COMMAND, id);
}

void MoreStyleDialog::OnOK() {
    keep();
    CDialog::OnOK();
}
