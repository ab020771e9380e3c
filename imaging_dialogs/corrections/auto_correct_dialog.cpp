/*
 * Shows the correction dialog for an image and copies the corrected pixels into it only at OK.
 * Changes of the settings lead to recompute(), which reads the controls and starts a calculation
 * in the background. Its steps come back as posted messages to OnStep(), its image goes to
 * showResult(), and apply() copies the last image made. `used` holds the settings asked for last,
 * including the temperatures, which readSettings() doesn't take from their fields. While `isReady`
 * is false, recompute() does nothing, so the dialog can set its own controls without starting
 * work.
 */
#include "imaging_dialogs/corrections/auto_correct_dialog.h"

#include <algorithm>
#include <cstring>

#include "KXL5Res_corrections_ids.h"
#include "imaging/core/image_sources.h"
#include "imaging_dialogs/base/dialog_table.h"
#include "interface/modal_state.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"

namespace ids = KXL5Res_ids;

namespace {
const DialogEntry entry{&KxlDlgsInterface::Filter1, KxlDlgsFilter1};

constexpr UINT stepBegan = WM_APP + 1; // wParam: the value of `run`; lParam: the text ID of the step
// The order is part of the meaning: Corrections::method is the index in this list plus 1, so a new
// text in the middle would shift the methods behind it.
constexpr UINT methodTexts[] = {ids::SpreadEvenly,     ids::SpreadSoftly,    ids::SpreadLighter,
                                ids::SpreadDarker,     ids::SpreadStretched, ids::SpreadAutomatically,
                                ids::SpreadMuchLighter};
constexpr int fullColor = 24;

// The tones for each of four radio buttons.
struct Spread {
    int id;
    Corrections::Tones tones;
};
// The first flag stands for the highlights, the second for the shadows. OnCommand() also uses this
// table to recognise clicks on the radio buttons.
constexpr Spread spreads[] = {{ids::SpreadNothing, {false, false}},
                              {ids::SpreadAll, {true, true}},
                              {ids::SpreadHighlights, {true, false}},
                              {ids::SpreadShadows, {false, true}}};

// Ties a check box to its flag in Corrections. showSettings(), readSettings() and OnCommand() loop
// over the table, so a new box needs only a line there.
struct Check {
    int id;
    bool Corrections::*value;
};
constexpr Check checks[] = {
    {ids::CorrectFirst, &Corrections::enhancesFirst},         {ids::LightenCorners, &Corrections::lightensCorners},
    {ids::ShiftTemperature, &Corrections::shiftsTemperature}, {ids::TakeAwayTint, &Corrections::removesTint},
    {ids::EachColour, &Corrections::spreadsEachColor},        {ids::StretchTones, &Corrections::stretchesTones},
    {ids::KeepBrightness, &Corrections::keepsBrightness}};

// The slider positions are integers.
constexpr double sharpnessUnit = 0.1, darkUnit = 0.001;

OwnedImage shared(HIMAGE image) { return OwnedImage(KBLCreateImageFrom(image, true)); }
} // namespace

int KxlDlgsFilter1(HIMAGE image) {
    return exported([&] {
        if (!image || !KBLWidth(image)) return 0;
        // Cancel returns 1 just as OK does, so the result doesn't tell whether the picture was
        // changed.
        return CAutoCorrectDlg(image).DoModal() == -1 ? 0 : 1;
    });
}

CAutoCorrectDlg::CAutoCorrectDlg(HIMAGE source)
    : CImagingDialog(ids::AutoCorrect)
    , source(source) {
    // The dialog's template contains windows of this class, so the class must be registered before
    // the dialog is created.
    CPaletteImageWnd::RegisterWindowClass();
}

const MessageMap& CAutoCorrectDlg::GetMessageMap() const {
    using Dialog = CAutoCorrectDlg;
    // The check boxes and radio buttons of the two tables are missing here because OnCommand()
    // handles them after this map.
    static const MessageMap map{
        CImagingDialog::GetMessageMap(),
        on<WM_HSCROLL>(&Dialog::OnSlider),
        on<WM_VSCROLL>(&Dialog::OnSlider),
        on<stepBegan>(&Dialog::OnStep),
        command(dragEnded, &Dialog::recompute),
        command(ids::BalanceHighlights, &Dialog::OnBalanceTones),
        command(ids::BalanceShadows, &Dialog::OnBalanceTones),
        command(ids::ResetCorrections, &Dialog::OnReset),
        notice(EN_CHANGE, ids::SourceKelvin, &Dialog::OnKelvin),
        notice(EN_CHANGE, ids::TargetKelvin, &Dialog::OnKelvin),
        notice(CBN_SELCHANGE, ids::SpreadMethod, &Dialog::recompute),
    };
    return map;
}

// ---- initialisation -------------------------------------------------------------------------------------------------

bool CAutoCorrectDlg::OnInitDialog() {
    setUpControls();
    showSettings(used);
    before.SetImage(shared(source));
    after.SetImage(shared(source));
    before.onScroll = [this] { after.ShowSamePartAs(before); };
    after.onScroll = [this] { before.ShowSamePartAs(after); };
    showStatus(ids::CorrectionReady);
    // Reads the values back as the controls represent them, rounded to slider steps. OnSlider()
    // compares with these values later. No calculation starts here, so `result` stays null until a
    // setting changes.
    used = readSettings();
    isReady = true;
    if (KBLbpp(source) != fullColor) disableAll();
    return true;
}

void CAutoCorrectDlg::setUpControls() {
    const std::pair<CWnd&, int> controls[] = {{before, ids::SourcePicture}, {after, ids::CorrectedPicture},
                                              {wheel, ids::BalanceWheel},   {luminance, ids::LuminanceBar},
                                              {methods, ids::SpreadMethod}, {fromKelvin, ids::SourceKelvin},
                                              {toKelvin, ids::TargetKelvin}};
    for (const auto& [control, id] : controls)
        control.Attach(GetDlgItem(*this, id));
    for (const UINT text : methodTexts)
        methods.AddString(ownText(text));
    // Positions are multiples of the units above: sharpness runs from -1 to 2, and the dark amount
    // from 0 to 0.25.
    const struct {
        CSliderCtrl& slider;
        int id, least, most;
    } sliders[] = {{sharpness, ids::CorrectSharpness, -10, 20},
                   {strength, ids::CorrectStrength, 0, 100},
                   {darkAmount, ids::DarkAmount, 0, 250}};
    for (const auto& [slider, id, least, most] : sliders) {
        slider.Attach(GetDlgItem(*this, id));
        slider.SetRange(least, most);
    }
    constexpr float highest = 10000, lowestTarget = 2400, step = 100;
    // The source field goes down to 0, because 0 means that the temperature is determined from the
    // picture. The target has no such value and begins higher.
    fromKelvin.SetRange(0, highest, step);
    toKelvin.SetRange(lowestTarget, highest, step);
    for (CNumberEdit* const field : {&fromKelvin, &toKelvin})
        field->SetFormat("%.0f K");
}

void CAutoCorrectDlg::disableAll() {
    // Cancel and the status line stay enabled, so the user can read the reason and leave. OK is
    // disabled too.
    for (HWND child = GetWindow(*this, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        if (const int id = GetDlgCtrlID(child); id != IDCANCEL && id != ids::CorrectionStatus)
            EnableWindow(child, false);
    showStatus(ids::FewColours);
}

void CAutoCorrectDlg::showStatus(UINT text) { SetDlgItemText(*this, ids::CorrectionStatus, ownText(text)); }

// ---- settings -------------------------------------------------------------------------------------------------------

void CAutoCorrectDlg::showSettings(const Corrections& settings) {
    for (const Check& check : checks)
        CheckDlgButton(*this, check.id, settings.*check.value);
    CheckDlgButton(*this, ids::BalanceHighlights, settings.balance.highlights);
    CheckDlgButton(*this, ids::BalanceShadows, settings.balance.shadows);
    // Clears the buttons with IDs from the first to the second argument, so the IDs of all four
    // must lie in this range.
    CheckRadioButton(*this, ids::SpreadNothing, ids::SpreadShadows, ids::SpreadNothing);
    methods.SetCurSel(settings.method - 1);
    // Rounding is needed because the quotient can fall just below an integer: 0.3 / 0.1 gives
    // 2.9999999999999996, which would be cut to 2.
    sharpness.SetPos(roundHalfAway(settings.sharpness / sharpnessUnit));
    darkAmount.SetPos(roundHalfAway(settings.darkAmount / darkUnit));
    strength.SetPos(100 - settings.strength); // the strongest value is at the top
    fromKelvin.SetValue(float(settings.fromKelvin));
    toKelvin.SetValue(float(settings.toKelvin));
}

Corrections CAutoCorrectDlg::readSettings() const {
    // Starts from `used` to keep what isn't read below, above all the two temperatures, which
    // OnKelvin() stores there once an input is complete.
    Corrections settings = used;
    for (const Check& check : checks)
        settings.*check.value = IsDlgButtonChecked(*this, check.id) != 0;
    settings.balance = {IsDlgButtonChecked(*this, ids::BalanceHighlights) != 0,
                        IsDlgButtonChecked(*this, ids::BalanceShadows) != 0};
    for (const Spread& spread : spreads)
        if (IsDlgButtonChecked(*this, spread.id)) settings.spread = spread.tones;
    settings.method = methods.GetCurSel() + 1;
    settings.sharpness = sharpness.GetPos() * sharpnessUnit;
    settings.darkAmount = darkAmount.GetPos() * darkUnit;
    settings.strength = 100 - strength.GetPos();
    const COLORREF color = wheel.GetColor();
    settings.factors[0] = CColorBalanceWheel::FactorOf(GetRValue(color));
    settings.factors[1] = CColorBalanceWheel::FactorOf(GetGValue(color));
    settings.factors[2] = CColorBalanceWheel::FactorOf(GetBValue(color));
    const double brighter = luminance.GetValue() - 0.5;
    // The middle of the bar is neutral, and the upper half counts double: 0.25 gives 0.75, 0.5
    // gives 1, and 0.75 gives 1.5.
    settings.luminosity = 1 + (brighter > 0 ? 2 * brighter : brighter);
    return settings;
}

// ---- notifications of controls --------------------------------------------------------------------------------------

Answer CAutoCorrectDlg::OnCommand(UINT id, int code, HWND control) {
    // Sent by the two image windows when their visible part changes. The callback set in
    // OnInitDialog() then moves the other window to the same part.
    if (id == CPaletteImageWnd::ViewChanged) {
        CPaletteImageWnd& changed = control == after ? after : before;
        changed.onScroll();
        return 0;
    }
    const Answer handled = CImagingDialog::OnCommand(id, code, control);
    const auto isOwn = [&](const auto& each) { return each.id == int(id); };
    // Commands that the message map has handled are done. Of the others, only clicks on the boxes
    // and buttons in the two tables start a calculation.
    if (handled || code != BN_CLICKED || (std::ranges::none_of(checks, isOwn) && std::ranges::none_of(spreads, isOwn)))
        return handled;
    recompute();
    return 0;
}

// At least one of the two boxes stays checked.
void CAutoCorrectDlg::OnBalanceTones(UINT id) {
    const int other = int(id) == ids::BalanceHighlights ? ids::BalanceShadows : ids::BalanceHighlights;
    if (!IsDlgButtonChecked(*this, int(id))) CheckDlgButton(*this, other, true);
    recompute();
}

void CAutoCorrectDlg::OnSlider(int code) {
    Default();
    // Waits for the end of the movement, so that dragging doesn't start a calculation at each
    // position.
    if (code != TB_ENDTRACK) return;
    const Corrections now = readSettings();
    // Comparing doubles exactly works here, since both sides were read from integer positions with
    // the same units. A slider that returns to its old place causes no new calculation.
    if (now.sharpness != used.sharpness || now.strength != used.strength || now.darkAmount != used.darkAmount)
        recompute();
}

// Ignores the value while the user is typing. If the source temperature is below the minimum, it is determined from the
// picture.
void CAutoCorrectDlg::OnKelvin(UINT id) {
    const bool isSource = int(id) == ids::SourceKelvin;
    CNumberEdit& field = isSource ? fromKelvin : toKelvin;
    if (!isReady || field.GetReason() == NoReason || field.GetReason() == TypingReason) return;
    int& value = isSource ? used.fromKelvin : used.toKelvin;
    const int typed = int(field.GetValue());
    // A source value that is too low becomes 0, a target value that is too low becomes the
    // minimum. Both are limited at the top.
    const int wanted = typed < Corrections::leastKelvin ? (isSource ? 0 : Corrections::leastKelvin)
                                                        : std::min(typed, Corrections::mostKelvin);
    if (wanted != typed) field.SetValue(float(wanted));
    // The value is stored even while the temperature shift is off, so it takes effect as soon as
    // that box is checked.
    if (std::exchange(value, wanted) != wanted && used.shiftsTemperature) recompute();
}

void CAutoCorrectDlg::OnReset() {
    // Keeps the changes below from starting calculations of their own. It must be true again
    // before recompute(), which would otherwise return at once.
    isReady = false;
    Corrections fresh;
    fresh.strength = 70;
    fresh.darkAmount = 0.06;
    // These three boxes and the method survive a reset; the other settings get their initial
    // values or the ones given here.
    fresh.removesTint = IsDlgButtonChecked(*this, ids::TakeAwayTint) != 0;
    fresh.enhancesFirst = IsDlgButtonChecked(*this, ids::CorrectFirst) != 0;
    fresh.keepsBrightness = IsDlgButtonChecked(*this, ids::KeepBrightness) != 0;
    fresh.method = methods.GetCurSel() + 1;
    used = fresh;
    showSettings(fresh);
    luminance.SetValue(0.5);
    wheel.SetColor(RGB(128, 128, 128));
    isReady = true;
    recompute();
}

// ---- correcting -----------------------------------------------------------------------------------------------------

void CAutoCorrectDlg::recompute() {
    if (!isReady) return;
    // The settings were changed after OK, so the dialog stays open.
    if (std::exchange(endsWhenReady, false)) EnableWindow(GetDlgItem(*this, IDOK), true);
    used = readSettings();
    // The task gets its own copy of the settings, since `used` may change while it runs. It
    // reports steps by posted messages, because the controls belong to the dialog's thread. The
    // number in `now` tells its messages from those of earlier runs.
    request.ask(
        [picture = shared(source), settings = used, dialog = HWND(*this), now = ++run](const std::stop_token& stop) {
            return MakeCorrected(picture.get(), settings, stop,
                                 [&](UINT text) { PostMessage(dialog, stepBegan, now, LPARAM(text)); });
        },
        [this](Result<OwnedImage> made) { showResult(std::move(made)); });
}

void CAutoCorrectDlg::OnStep(WPARAM of, LPARAM text) {
    // Drops messages of a cancelled run that were still in the queue, and late ones that would
    // overwrite the final status after the result has arrived.
    if (of == run && request.isWaiting()) showStatus(UINT(text));
}

void CAutoCorrectDlg::showResult(Result<OwnedImage> made) {
    // A call that succeeded but delivered a null image counts as a failure too.
    const bool isMade = made && *made;
    if (isMade) {
        result = std::move(*made);
        after.SetImage(shared(result.get()));
    }
    showStatus(isMade ? ids::CorrectionReady : ids::CorrectionFailed);
    if (!std::exchange(endsWhenReady, false)) return;
    EnableWindow(GetDlgItem(*this, IDOK), true);
    // After a failure, the dialog stays open with OK enabled again, although the user had already
    // pressed it.
    if (isMade) OnOK();
}

void CAutoCorrectDlg::OnOK() {
    // With Enter, a temperature may still be typed in. It counts when its field loses the focus.
    SetFocus(GetDlgItem(*this, IDOK));
    // Must follow SetFocus(), which can complete a typed temperature and thereby start a new
    // calculation. The dialog then closes from showResult(), unless another change clears the flag
    // in recompute().
    if (request.isWaiting()) {
        endsWhenReady = true;
        EnableWindow(GetDlgItem(*this, IDOK), false);
        return;
    }
    if (apply()) CImagingDialog::OnOK();
}

bool CAutoCorrectDlg::apply() {
    // Nothing was calculated, so the source already is what the dialog shows.
    if (!result) return true;
    const size_t size = size_t(KBLGetScanBytes(source)) * size_t(KBLHeight(source));
    // The copy below takes the whole pixel block at once, so both images must have equally many
    // bytes. Otherwise the source stays unchanged and the dialog open.
    if (size != size_t(KBLGetScanBytes(result.get())) * size_t(KBLHeight(result.get()))) return false;
    std::memcpy(KBLGetBits(source), KBLGetBits(result.get()), size);
    return true;
}
