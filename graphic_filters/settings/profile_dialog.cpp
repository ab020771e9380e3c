/*
 * Edits the settings of profiles through the tables in ProfileWindow, which tie control ids to
 * setting keys. Clicks go through press and typed numbers through takeNumber; both write to the
 * ProfileFile at once, and OnOK has it saved. In the other direction, show sets the controls from
 * text and value, which fall back on the window's defaults for keys that the file lacks. Whatever
 * changes settings outside the number fields must therefore call show afterwards, and showProfiles
 * before it if the list of profiles has changed.
 */
#include "graphic_filters/settings/profile_dialog.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>

#include <fmt/format.h>

#include "FltGdi32Res_profiles_ids.h"
#include "graphic_filters/settings/font_table_dialog.h"
#include "graphic_filters/settings/new_profile_dialog.h"
#include "graphic_filters/settings/texts.h"
#include "platform/base/text.h"
#include "platform/graphics/printing.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/format_text.h"

namespace ids = FltGdi32Res_ids;

ProfileDialog::ProfileDialog(const ProfileWindow& window, ProfileFile& file, HWND owner)
    : CDialog(UINT(window.dialog), owner, filterTexts())
    , window(window)
    , file(file)
    , usual(window.usual())
    , hasPrinter(!ListPrinters().empty()) {}

const MessageMap& ProfileDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(),
                                notice(CBN_SELCHANGE, ids::Profiles, &ProfileDialog::OnProfile),
                                command(ids::NewProfile, &ProfileDialog::OnNew),
                                command(ids::DeleteProfile, &ProfileDialog::OnDelete),
                                command(ids::Fonts, &ProfileDialog::OnFonts),
                                command(ids::Defaults, &ProfileDialog::OnDefaults)};
    return map;
}

Answer ProfileDialog::OnCommand(UINT id, int code, HWND control) {
    // The message map goes first, so buttons with their own handlers never reach the tables.
    if (const Answer handled = CDialog::OnCommand(id, code, control)) return handled;
    if (code == BN_CLICKED && press(int(id))) {
        // One press can change several settings and what is usable, so the whole dialog is shown
        // again.
        show();
        return 0;
    }
    // Setting a field's text sends EN_CHANGE too. Without the flag, show would write the defaults
    // it displays into the file as if they had been typed.
    if (code == EN_CHANGE && !isShowing)
        for (const SettingNumber& number : window.numbers)
            if (number.id == int(id)) takeNumber(number);
    return {};
}

bool ProfileDialog::OnInitDialog() {
    SetWindowText(*this, file.title());
    profiles.Attach(GetDlgItem(*this, ids::Profiles));
    showProfiles();
    // The fields are filled before the check, which may show a message about one of them.
    show();
    checkNumbers();
    return true;
}

void ProfileDialog::OnOK() {
    if (!checkNumbers()) return; // the dialog now shows a default that the user hasn't confirmed
    // If saving fails, the dialog stays open and the settings can still be changed or saved again.
    if (const auto saved = file.save()) return EndDialog(*this, IDOK), void();
    MessageBox(*this, filterText(ids::SettingsNotSaved), GetWindowText(*this), MB_ICONEXCLAMATION);
}

// ---- profiles -------------------------------------------------------------------------------------------------------

void ProfileDialog::showProfiles() {
    profiles.ResetContent();
    for (const std::string& name : file.profiles())
        profiles.AddString(name);
    profiles.SetCurSel(profiles.FindStringExact(file.current()));
}

void ProfileDialog::OnProfile() {
    file.choose(profiles.GetText(profiles.GetCurSel()));
    show();
    checkNumbers();
}

void ProfileDialog::OnNew() {
    if (NewProfileDialog(file, *this).DoModal() == IDOK) {
        // Writes all settings into the new profile, so that it doesn't change when a later version has other defaults.
        for (const SettingChoice& choice : window.choices)
            file.set(choice.key, text(choice.key));
        for (const SettingSwitch& each : window.switches)
            file.set(each.key, text(each.key));
        showProfiles();
        show();
        checkNumbers();
    }
    SetFocus(GetDlgItem(*this, ids::NewProfile));
}

void ProfileDialog::OnDelete() {
    file.remove();
    showProfiles();
    show();
    // The delete button may just have been disabled by show, and a disabled button would leave the
    // keyboard without a usable focus.
    SetFocus(GetDlgItem(*this, IDOK));
}

void ProfileDialog::OnFonts() { FontTableDialog(file, *this).DoModal(); }

void ProfileDialog::OnDefaults() {
    // These values bypass press, so the effects tied to choices aren't applied; keys that aren't
    // in the table keep their values.
    for (const auto& [key, value] : window.plainest)
        file.set(key, std::to_string(value));
    show();
}

// ---- settings -------------------------------------------------------------------------------------------------------

std::string ProfileDialog::text(std::string_view key) const { return file.value(key).value_or(usual.text(key)); }

int ProfileDialog::value(std::string_view key) const {
    const std::string found = text(key);
    char* end = nullptr;
    const long number = std::strtol(found.c_str(), &end, 10);
    // Text that doesn't begin with a number is a truth value: "12" gives 12, "TRUE" gives 1, and
    // "FALSE" or an empty text gives 0.
    return end != found.c_str() ? int(number) : !found.empty() && !equalNoCase(found, "FALSE");
}

// Applies a click to the settings and returns false if the id belongs to neither a choice nor a
// switch. The controls themselves aren't touched; the caller has to show the result.
bool ProfileDialog::press(int id) {
    for (const SettingChoice& choice : window.choices)
        if (id >= choice.first && id <= choice.last) {
            const int chosen = choice.valueOf(id);
            // Effects come before the choice is stored, because they apply only if it really
            // changes: value still gives the old setting here. Pressing the chosen button again
            // thus leaves settings alone that the user has since altered.
            for (const SettingEffect& effect : window.effects)
                if (effect.key == choice.key && effect.value == chosen && value(choice.key) != chosen &&
                    value(effect.changes) != effect.to)
                    file.set(effect.changes, std::to_string(effect.to));
            file.set(choice.key, std::to_string(chosen));
            return true;
        }
    const auto pressed = std::ranges::find(window.switches, id, &SettingSwitch::id);
    if (pressed == window.switches.end()) return false;
    // The switch is turned by its stored value, not by its check mark. With an on value of 2, it
    // goes from 0 to 2 and back to 0.
    file.set(pressed->key, std::to_string(value(pressed->key) ? 0 : pressed->on));
    return true;
}

// Stores the text as typed, even when it is half finished, since judging it at each key would
// disturb the user; checkNumbers does that later. "1,5" is stored as "1.5".
void ProfileDialog::takeNumber(const SettingNumber& number) {
    std::string typed(trimText(GetDlgItemText(*this, number.id)));
    std::ranges::replace(typed, ',', '.'); // profile files have decimal points
    file.set(number.key, typed);
}

// Replaces bad numbers by their defaults, with a message for each, and returns false if there were
// any. The loop goes on after the first, so one call repairs them all.
bool ProfileDialog::checkNumbers() {
    bool areGood = true;
    for (const SettingNumber& number : window.numbers) {
        const std::string found = text(number.key), good = usual.text(number.key);
        double value = 0;
        const auto [end, error] = std::from_chars(found.data(), found.data() + found.size(), value);
        // The whole text must be a number: "12x" is refused although its beginning can be read.
        // The limits themselves are allowed.
        if (error == std::errc() && end == found.data() + found.size() && value >= number.least && value <= number.most)
            continue;
        file.set(number.key, good);
        show();
        const std::string told = formatText(filterText(ids::NumberOutside), {fmt::format("{:.3g}", number.least),
                                                                             fmt::format("{:g}", number.most), good});
        MessageBox(*this, told, GetWindowText(*this), MB_ICONEXCLAMATION);
        // Only the first bad number gets the focus, and a disabled field can't take it.
        if (areGood && isUsable(number.id)) {
            SetFocus(GetDlgItem(*this, number.id));
            SendDlgItemMessage(*this, number.id, EM_SETSEL, 0, -1);
        }
        areGood = false;
    }
    return areGood;
}

// ---- showing --------------------------------------------------------------------------------------------------------

void ProfileDialog::show() {
    isShowing = true;
    // The buttons must be set before leaveUnusable, which reads their check marks. If it changes a
    // choice, others may depend on that, so they are shown anew until nothing has to be left.
    do {
        for (const SettingChoice& choice : window.choices)
            showChoice(choice);
    } while (leaveUnusable());
    for (const SettingSwitch& each : window.switches)
        CheckDlgButton(*this, each.id, value(each.key) ? BST_CHECKED : BST_UNCHECKED);
    for (const SettingNumber& number : window.numbers)
        SetDlgItemText(*this, number.id, text(number.key));
    enableControls();
    isShowing = false;
}

void ProfileDialog::showChoice(const SettingChoice& choice) {
    const auto buttonOf = [&](int wanted) {
        for (int id = choice.first; id <= choice.last; ++id)
            if (choice.valueOf(id) == wanted && GetDlgItem(*this, id)) return id;
        return 0;
    };
    // A value without a button in this dialog shows the default's button instead, while the file
    // keeps its value.
    int chosen = buttonOf(value(choice.key));
    if (!chosen) chosen = buttonOf(usual.number(choice.key, 0));
    for (int id = choice.first; id <= choice.last; ++id)
        if (GetDlgItem(*this, id)) CheckDlgButton(*this, id, id == chosen ? BST_CHECKED : BST_UNCHECKED);
}

bool ProfileDialog::isMet(const SettingNeed& need) const {
    // Two truth values are compared: Equal needs the values to match, the other condition needs
    // them to differ.
    return (value(need.key) == need.value) == (need.condition == SettingNeed::Equal);
}

bool ProfileDialog::isUsable(int id) const {
    if (id == ids::DeleteProfile) return file.isOwn();
    if (!hasPrinter && (id == ids::ResolutionPrinter || id == ids::SizePrinter)) return false;
    // A control may lie in the ranges of several needs and must meet them all; one outside every
    // range is usable.
    return std::ranges::all_of(
        window.needs, [&](const SettingNeed& need) { return id < need.first || id > need.last || isMet(need); });
}

bool ProfileDialog::leaveUnusable() {
    // The first button of a choice is the way out, so the search begins after it. If that one
    // isn't usable either, the choice stays as it is. It returns after one press, as this may
    // already change what else is usable.
    for (const SettingChoice& choice : window.choices)
        for (int id = choice.first + 1; id <= choice.last; ++id)
            if (IsDlgButtonChecked(*this, id) && !isUsable(id) && isUsable(choice.first)) return press(choice.first);
    return false;
}

void ProfileDialog::enableControls() {
    constexpr int last = ids::SizeOwn; // the last control that can be disabled
    // This relies on the order of the resource ids: a control outside the range from Profiles to
    // SizeOwn is never disabled here. Ids that the dialog doesn't have are skipped.
    for (int id = ids::Profiles; id <= last; ++id)
        if (const HWND control = GetDlgItem(*this, id)) EnableWindow(control, isUsable(id));
    // Needs that hide take their controls off the dialog when unmet; the others leave them visible
    // but disabled.
    for (const SettingNeed& need : window.needs)
        for (int id = need.first; need.hides && id <= need.last; ++id)
            ShowWindow(GetDlgItem(*this, id), isMet(need) ? SW_SHOW : SW_HIDE);
}
