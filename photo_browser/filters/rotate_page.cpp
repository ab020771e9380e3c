/*
 * Turns a picture by an angle that is typed in degrees or chosen with buttons. Both ways lead to
 * setAngle, which stores the angle, updates the controls and calls Refresh, while MakeChange
 * supplies the turning itself. Positive angles are anticlockwise. The flag writing keeps the
 * page's own changes of the field from being taken for input.
 */
#include "photo_browser/filters/rotate_page.h"

#include <cmath>

#include "KPX5Res_filters_ids.h"
#include "interface/transparent_pictures.h"
#include "photo_browser/base/settings.h"
#include "platform/windows/dialogs/dialog.h"

using namespace KPX5Res_ids;

namespace {
constexpr int fullTurn = 360;
constexpr struct {
    int button, angle;
} quarterTurns[] = {{RotateQuarter, 90}, {RotateHalf, 180}, {RotateThreeQuarters, 270}};

const PictureFilter& ownFilter() {
    static const PictureFilter filter = {.page = RotatePage,
                                         .section = "Dialogs\\Filters\\Rotate",
                                         .values = {{FilterValue::Check, RotateCrop, "", 0}},
                                         .change = nullptr,
                                         .reach = PreviewFilter::Picture};
    return filter;
}
} // namespace

CRotatePage::CRotatePage()
    : CPictureFilterPage(ownFilter()) {}

bool CRotatePage::OnInitDialog() {
    field.Attach(GetDlgItem(*this, RotateAngle));
    // A change reported during this setup would otherwise reach setAngle and replace the angle.
    writing = true;
    field.SetRange(-fullTurn, fullTurn, 0.1F);
    field.SetFormat("%3.1f°");
    writing = false;
    CPictureFilterPage::OnInitDialog();
    setAngle(angle, true);
    SetFocus(field);
    field.SelectAll();
    return false;
}

// The angle isn't among the filter's values, so this class loads, saves and resets it itself.
void CRotatePage::LoadSettings() {
    CPictureFilterPage::LoadSettings();
    angle = SettingsReadFloat(text, "Angle", float(angle), -fullTurn, fullTurn);
}

void CRotatePage::SaveSettings() {
    CPictureFilterPage::SaveSettings();
    SettingsWriteFloat(text, "Angle", float(angle));
}

void CRotatePage::ResetDefaults() {
    CPictureFilterPage::ResetDefaults();
    setAngle(0, true);
}

void CRotatePage::setAngle(double newAngle, bool writeField) {
    // Beyond a full turn, the angle isn't wrapped but dropped: 400 gives 0, not 40.
    angle = std::abs(newAngle) > fullTurn ? 0 : newAngle;
    if (writeField) {
        writing = true;
        field.SetValue(float(angle));
        writing = false;
    }
    showButtons();
    Refresh();
}

// For 90, its button and anticlockwise are checked. -90 equals no angle in the table, so it counts
// as free and clockwise.
void CRotatePage::showButtons() {
    bool isFree = true;
    for (const auto& turn : quarterTurns) {
        CheckDlgButton(*this, turn.button, angle == turn.angle);
        isFree &= angle != turn.angle;
    }
    CheckDlgButton(*this, RotateFree, isFree);
    CheckDlgButton(*this, RotateClockwise, angle < 0);
    CheckDlgButton(*this, RotateAnticlockwise, angle >= 0);
}

void CRotatePage::OnValueChanged(int control) {
    if (writing) return;
    if (control == RotateFree) return; // the angle stays until another one is typed, also if it is a quarter turn
    if (control == RotateAngle) {
        // The field is only rewritten once it is left, so that the text doesn't change under the
        // user's typing.
        setAngle(field.GetValue(), field.GetReason() == LeftReason);
    } else if (control == RotateClockwise || control == RotateAnticlockwise) {
        setAngle(control == RotateClockwise ? -std::abs(angle) : std::abs(angle), true);
    } else {
        for (const auto& turn : quarterTurns)
            if (control == turn.button) setAngle(turn.angle, true);
        CPictureFilterPage::OnValueChanged(control);
    }
}

CRotatePage::Change CRotatePage::MakeChange() {
    const EmptyCorners corners = values[RotateCrop] ? EmptyCorners::Cut : EmptyCorners::Keep;
    // The minus turns the page's anticlockwise angle into the direction that the function expects.
    // Angle and corners are copied, so later input doesn't alter a change already made.
    return [degrees = -angle, corners](HIMAGE source, float) {
        return TurnedWithTransparency(source, degrees, corners).release();
    };
}
