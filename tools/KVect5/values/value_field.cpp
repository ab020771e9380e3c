/*
 * Binds a number edit to an item whose 32 bits contain either an integer or a float. place()
 * attaches the control and sets its range, reader and format, show() puts data into it, isChosen()
 * tells whether an edit is complete, and data() converts back. `known` and `given` connect these
 * steps: as long as the text is the one that was shown, the original bits are returned instead of
 * a rounded number.
 */
#include "tools/KVect5/values/value_field.h"

#include <bit>
#include <cmath>
#include <numbers>
#include <utility>

#include "platform/windows/dialogs/control_order.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
float factorOf(ValueLook::Kind kind) { // converts the value of the item to the shown one
    switch (kind) {
    case ValueLook::part: return 100;
    case ValueLook::angle: return float(180 / std::numbers::pi);
    default: return 1;
    }
}
bool isWhole(ValueLook::Kind kind) { return kind == ValueLook::length || kind == ValueLook::number; }
} // namespace

void ValueField::place(HWND dialog, const LengthUnit& shownIn, Enter enter) {
    const bool isLength = look.kind == ValueLook::length;
    unit = shownIn;
    // Only the first call attaches the control. Later calls just renew what depends on the unit.
    if (!*this) Attach(GetDlgItem(dialog, look.control));
    constexpr int millimetre = 1000;
    // Limits of lengths are in millimetres, so 0.5 becomes 500 document units and then the shown
    // unit. `unit` must already be the new one here.
    const auto limit = [&](float value) {
        return isLength ? float(unit.fromDocument(int(value * millimetre))) : value;
    };
    if (enter == Enter::takesOver) SetFocusTarget(GetTopLevel(dialog));
    SetRange(limit(look.least), limit(look.most), isLength ? unit.step() : 1, 0, enter == Enter::pressesOk, false,
             enter == Enter::takesOver);
    // The reader keeps `this`, so the field must stay at its address. It cuts a percent sign or a
    // degree sign, whose first byte in UTF-8 is C2.
    SetReader([this, isLength](const std::string& text) {
        return isLength ? unit.calculate(text) : calculateNumber(text.substr(0, text.find_first_of("%\xC2")));
    });
    SetFormat(isLength                         ? unit.format()
              : look.kind == ValueLook::number ? "%.0f"
              : look.kind == ValueLook::part   ? "%.0f%%"
              : look.kind == ValueLook::points ? "%.1f pt"
                                               : "%.0f\u00B0");
}

void ValueField::show(int32_t data) {
    if (look.kind == ValueLook::length)
        SetValue(float(unit.fromDocument(data)));
    else
        SetValue(isWhole(look.kind) ? float(data) : std::bit_cast<float>(data) * factorOf(look.kind));
    // Read back from the control, since the formatted text is what later comparisons see.
    known = GetWindowText(*this);
    given = data;
}

// Tab moves to the next field of the palette. It must not return the focus to the page, where typing would start tools.
bool ValueField::PreTranslateMessage(MSG& message) {
    const bool isTab = message.message == WM_KEYDOWN && message.wParam == VK_TAB && message.hwnd == HWND(*this);
    if (!CNumberEdit::PreTranslateMessage(message)) return false;
    // Only a Tab that the base class has consumed moves the focus below; other consumed messages
    // end here.
    if (!isTab) return true;
    const HWND palette = GetParent(GetParent(*this)); // the parent of all parts
    const HWND next = GetNextDlgTabItem(palette, *this, GetKeyState(VK_SHIFT) < 0);
    SetFocus(next);
    if (SendMessage(next, WM_GETDLGCODE) & DLGC_HASSETSEL) SendMessage(next, EM_SETSEL, 0, -1);
    return true;
}

bool ValueField::isChosen() {
    const int reason = GetReason();
    if (reason == NoReason || reason == TypingReason) return false;
    // The right side is a reference, so the old text is compared with the one that exchange() has
    // just stored.
    const bool isOther = std::exchange(known, GetWindowText(*this)) != known;
    if (isOther) given.reset();
    return isOther;
}

int32_t ValueField::data() {
    // For example, 0.333 is shown as 33%. Without this, merely reading the field would turn it
    // into 0.33.
    if (given && GetWindowText(*this) == known) return *given; // the exact value, since the text may be rounded
    const float value = GetValue();
    if (look.kind == ValueLook::length) return unit.toDocument(value);
    return isWhole(look.kind) ? int32_t(std::lround(value)) : std::bit_cast<int32_t>(value / factorOf(look.kind));
}
