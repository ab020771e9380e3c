/*
 * Builds the controls of a page from its PictureFilter and runs the filter with their values. Data
 * passes from the settings to `values`, on to the controls and back through DoDataExchange(). A
 * change by the user takes all values, lets `follow` adjust the page and refreshes the preview.
 * MakeChange() packs function and values into an object that doesn't depend on the page, used both
 * for the final picture and in the background. `showing` keeps the program's own changes from
 * being taken for the user's.
 */
#include "photo_browser/filters/picture_filter_page.h"

#include <algorithm>

#include "imaging/core/image_sources.h"
#include "imaging/core/owned_image.h"
#include "interface/color_button.h"
#include "interface/ext_slider.h"
#include "interface/position_picker.h"
#include "interface/transparent_pictures.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/previews/double_preview.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/wait_cursor.h"

// The description is copied, so `limit` can adapt the ranges to one picture without changing the
// shared list. Each control gets an entry in `values` here, because constant access throws for an
// unknown id.
CPictureFilterPage::CPictureFilterPage(const PictureFilter& description)
    : CFilterPage(UINT(description.page))
    , filter(description) {
    SetText(filter.section);
    for (const FilterValue& value : filter.values)
        values[value.control] = value.usual;
}

// ---- controls -------------------------------------------------------------------------------------------------------

bool CPictureFilterPage::OnInitDialog() {
    // Has to come before the controls are attached, since they take their ranges from these
    // values.
    if (const HIMAGE picture = preview ? preview->GetSourceImage() : 0; picture && filter.limit)
        filter.limit(filter.values, {KBLWidth(picture), KBLHeight(picture)});
    showing = true; // ignore notifications until all controls exist
    for (const FilterValue& value : filter.values)
        attach(value);
    showing = false;
    CFilterPage::OnInitDialog();
    if (filter.follow) filter.follow(*this, values);
    return true;
}

void CPictureFilterPage::attach(const FilterValue& value) {
    // Keeps the control in the map under its id and returns a reference. That stays valid because
    // the object itself isn't moved, only its pointer.
    const auto make = [&]<typename Control>(std::unique_ptr<Control> control) -> Control& {
        Control& made = *control;
        controls[value.control] = std::move(control);
        return made;
    };
    const HWND place = GetDlgItem(*this, value.control);
    switch (value.kind) {
    case FilterValue::Slider:
        make(std::make_unique<CExtSlider>())
            .Attach(value.control, *this, float(value.least), float(value.most), float(value.step), float(value.usual),
                    value.format, ExtSliderEdit | ExtSliderLive | value.field);
        break;
    case FilterValue::Combo: {
        auto& combo = make(std::make_unique<CComboBox>());
        combo.Attach(place);
        for (const UINT text : value.items)
            combo.AddString(GetAppText(text));
        break;
    }
    case FilterValue::Color: {
        auto& button = make(std::make_unique<CColorButton>());
        button.ShowColorTip(true);
        button.Attach(place);
        break;
    }
    case FilterValue::Place: {
        auto& picker = make(std::make_unique<CPositionPicker>());
        picker.SetCellMask(value.places);
        picker.Attach(place);
        break;
    }
    case FilterValue::Number: {
        auto& edit = make(std::make_unique<CNumberEdit>());
        edit.Attach(place);
        edit.SetRange(float(value.least), float(value.most), float(value.step));
        edit.SetFormat(value.format);
        break;
    }
    // These need no object: DoDataExchange() reaches them by id. GetControl() would throw for
    // them.
    case FilterValue::Check:
    case FilterValue::Radio: break;
    }
}

void CPictureFilterPage::DoDataExchange(CDataExchange& data) {
    // Filling the controls sends the same notifications as typing does, so they are ignored
    // meanwhile. The earlier state is restored at the end, as this may run while `showing` is
    // already set.
    const bool before = std::exchange(showing, !data.saves());
    for (const FilterValue& value : filter.values) {
        const int id = value.control;
        int& held = values[id];
        switch (value.kind) {
        case FilterValue::Slider: DDX_ExtSlider(data, GetControl<CExtSlider>(id), held); break;
        case FilterValue::Check: DDX_Check(data, id, held); break;
        case FilterValue::Radio: DDX_Radio(data, id, held); break;
        case FilterValue::Combo: DDX_CBIndex(data, id, held); break;
        case FilterValue::Number: DDX_NumberEdit(data, GetControl<CNumberEdit>(id), held); break;
        case FilterValue::Color: {
            auto color = COLORREF(held);
            DDX_ColorButton(data, GetControl<CColorButton>(id), color);
            held = int(color);
            break;
        }
        case FilterValue::Place:
            if (auto& picker = GetControl<CPositionPicker>(id); data.saves())
                held = picker.GetPosition();
            else
                picker.SetPosition(held);
            break;
        }
    }
    showing = before;
}

Answer CPictureFilterPage::OnCommand(UINT id, int code, HWND control) {
    const bool isChange = code == BN_CLICKED || code == CBN_SELCHANGE || code == EN_CHANGE;
    // Menu commands and shortcuts arrive here too, with codes 0 and 1 like BN_CLICKED and
    // CBN_SELCHANGE, but without a control.
    if (control && isChange && !showing) OnValueChanged(int(id));
    return CFilterPage::OnCommand(id, code, control);
}

void CPictureFilterPage::LimitNumber(int control, int farthest) {
    const bool before = std::exchange(showing, true);
    // Only the field gets the new range. LoadSettings() still uses the one in `filter.values`.
    GetControl<CNumberEdit>(control).SetRange(float(-farthest), float(farthest), 1);
    showing = before;
}

void CPictureFilterPage::ShowNumber(int control, int number) {
    // Stored directly, because the notification of the field is ignored and OnValueChanged() won't
    // run. The caller has to see to the preview.
    values[control] = number;
    const bool before = std::exchange(showing, true);
    GetControl<CNumberEdit>(control).SetValue(float(number));
    showing = before;
}

void CPictureFilterPage::OnValueChanged(int) {
    // Comes first, since `follow` and the preview work with `values` and not with the controls.
    TakeValues();
    if (filter.follow) filter.follow(*this, values);
    Refresh();
}

// ---- values ---------------------------------------------------------------------------------------------------------

static int codeOf(const FilterValue& value, int choice) {
    // For positions, the settings hold a code instead of the index: with placeCodes, index 3 is
    // stored as 7.
    return value.codes.empty() ? choice : value.codes.at(size_t(choice));
}

static int choiceOf(const FilterValue& value, int code) {
    if (value.codes.empty()) return code;
    const auto found = std::ranges::find(value.codes, code);
    // The reverse of codeOf(): code 8 gives index 5. An unknown code gives the usual choice.
    return found == value.codes.end() ? value.usual : int(found - value.codes.begin());
}

void CPictureFilterPage::LoadSettings() {
    for (const FilterValue& value : filter.values) {
        // The default has to be a code as well, because choiceOf() converts the result back: the
        // middle, index 4, goes in as 0 and comes out as 4.
        const int kept =
            value.name.empty() ? value.usual : SettingsReadInt(text, value.name, codeOf(value, value.usual));
        // std::clamp() requires that the upper limit isn't below the lower one, but an empty list
        // of choices has -1 as `most`.
        values[value.control] = std::clamp(choiceOf(value, kept), value.least, std::max(value.least, value.most));
    }
}

void CPictureFilterPage::SaveSettings() {
    TakeValues();
    for (const FilterValue& value : filter.values)
        if (!value.name.empty()) SettingsWriteInt(text, value.name, codeOf(value, values[value.control]));
}

void CPictureFilterPage::ResetDefaults() {
    for (const FilterValue& value : filter.values)
        values[value.control] = value.usual;
    ShowValues();
}

void CPictureFilterPage::ShowValues() {
    // Loading sends no change to OnValueChanged(), so its remaining steps, `follow` and the
    // refresh, are done here.
    UpdateData(Exchange::Load);
    if (filter.follow) filter.follow(*this, values);
    Refresh();
}

// ---- pictures -------------------------------------------------------------------------------------------------------

CPictureFilterPage::Change CPictureFilterPage::MakeChange() {
    // Captures copies and not `this`, so the function can run on another thread while the user
    // goes on changing the page.
    return [change = filter.change, moves = filter.movesPixels, values = values](HIMAGE source, float scale) {
        const auto changed = [&](HIMAGE each) {
            // If no copy can be created, the filter isn't called and the result is null. Otherwise
            // the caller owns the returned image.
            OwnedImage target(KBLCreateImageFrom(each, 0));
            if (target) change({values, each, target.get(), scale});
            return target;
        };
        return (moves ? ChangedWithTransparency(source, changed) : changed(source)).release();
    };
}

bool CPictureFilterPage::Apply(HIMAGE source, HIMAGE* target, float scale) {
    TakeValues();
    const CWaitCursor wait;
    *target = MakeChange()(source, scale);
    return true;
}

// Makes the preview call MakePreviewFilter() and run the filter in the background.
void CPictureFilterPage::UpdatePreview(bool force) {
    if (preview && (autoPreview || force)) preview->SetResult(0);
}

PreviewFilter CPictureFilterPage::MakePreviewFilter() {
    // Values are taken now, on the thread of the window, because both the reach and the copied
    // values depend on them. The stop token isn't used: a filter that has started runs to its end.
    TakeValues();
    return {ReachOf(filter, values),
            [change = MakeChange()](HIMAGE part, float scale, const std::stop_token&) { return change(part, scale); }};
}
