/*
 * Keeps the controls of a step in line with its switch and its values. OnInitDialog() collects
 * them, and ShowState() runs again after a switch, a reset or a new value, enabling those that
 * IsUsable() accepts while the step is on.
 */
#include "photo_browser/filters/step_page.h"

#include <algorithm>

#include "interface/ext_slider.h"
#include "photo_browser/base/settings.h"

int CStepPage::SetEnabled(bool on, bool updateTab) {
    const int result = CPictureFilterPage::SetEnabled(on, updateTab);
    // The step can be switched before its window exists; OnInitDialog() then shows the state.
    if (*this) ShowState();
    return result;
}

void CStepPage::SaveSettings() {
    CPictureFilterPage::SaveSettings();
    SettingsWriteDword(text, "Enabled", IsOn());
}

void CStepPage::ResetDefaults() {
    CPictureFilterPage::ResetDefaults();
    ShowState();
}

void CStepPage::RestoreEnabled() { SetEnabled(SettingsReadDword(text, "Enabled", 0), true); }

bool CStepPage::OnInitDialog() {
    // Collected before the base class runs, so that windows it may add aren't in the list.
    for (HWND each = GetWindow(*this, GW_CHILD); each; each = GetWindow(each, GW_HWNDNEXT))
        ownControls.push_back(each);
    const bool result = CPictureFilterPage::OnInitDialog();
    ShowState();
    return result;
}

void CStepPage::ShowState() {
    for (const HWND each : ownControls) {
        const int id = GetDlgCtrlID(each);
        const bool on = IsOn() && IsUsable(id);
        const auto value = std::ranges::find(filter.values, id, &FilterValue::control);
        if (value != filter.values.end() && value->kind == FilterValue::Slider)
            GetControl<CExtSlider>(id).EnableIfWindow(on);
        else if (bool(IsWindowEnabled(each)) != on)
            EnableWindow(each, on);
    }
}

void CStepPage::OnValueChanged(int) {
    TakeValues();
    ShowState();
    Refresh();
}
