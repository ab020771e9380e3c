// The part of the editor's command bar that depends on the tool.
#include "KPX5Res_command_bars_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/widgets/editor_rebar.h"
#include "platform/graphics/scale.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;

namespace {
constexpr int outOfSight = 5000, gap = 9; // `gap`: wide enough that the separator isn't drawn as a line
constexpr int sideWidth = 76, valueWidth = 58;
constexpr const char *wholeNumbers = " %4.0f ", *oneDigit = " %4.1f ";

enum Shape { AnyShapeItem, RatioItem, SizeItem, FirstRatio, FirstSize = 6 };
constexpr SIZE ratios[] = {{4, 3}, {13, 9}, {15, 10}};
constexpr SIZE sizes[] = {{640, 480}, {800, 600}, {1024, 768}, {1280, 1024}, {1600, 1200}};

int rounded(float number) { return int(number + 0.5F); }
} // namespace

bool CEditorReBar::createShapes() {
    cropShape.SetSkinned(true);
    if (!cropShape.Create(tools, CropShape, {0, 0, px(139), px(200)},
                          WS_CHILD | WS_VSCROLL | CBS_DROPDOWNLIST | CBS_AUTOHSCROLL))
        return false;
    const std::string ratio = GetAppText(RatioShape), size = GetAppText(SizeShape);
    for (const std::string& text : {GetAppText(AnyShape), ratio, size})
        cropShape.AddString(text);
    for (const SIZE& each : ratios)
        cropShape.AddString(ratio + formatText(" %i:%i", {each.cx, each.cy}));
    for (const SIZE& each : sizes)
        cropShape.AddString(size + formatText(" %ix%i", {each.cx, each.cy}));
    cropShape.SetCurSel(AnyShapeItem);
    return true;
}

bool CEditorReBar::createToolNumbers() {
    const struct {
        CNumberEdit& edit;
        int id, width;
        float least, most;
        const char* format;
        float value;
    } numbers[] = {
        {cropWidth, CropWidth, sideWidth, 1, 9999, oneDigit, 1024},
        {cropHeight, CropHeight, sideWidth, 1, 9999, oneDigit, 768},
        {value, RedEyeStrength, valueWidth, 1, 50, " %3.0f ", float(SettingsReadInt(section, "RERValue", 5))},
    };
    for (const auto& each : numbers) {
        if (!createNumber(each.edit, tools, each.id, each.width)) return false;
        each.edit.SetRange(each.least, each.most, 1, 1, false, true, true);
        each.edit.SetFormat(each.format);
        each.edit.SetValue(each.value);
    }
    EnableCropSize(false);
    return createButton(valueName, tools, 0, GetAppText(SizeShape), 8, SS_CENTERIMAGE);
}

bool CEditorReBar::createToolButtons() {
    constexpr int besideText = 30;
    if (!createButton(apply, tools, ApplyTool, GetAppText(ApplyCorrection), besideText, BS_OWNERDRAW) ||
        !createButton(autoCrop, tools, CropAutomatically, GetAppText(CropCornersText), besideText, BS_AUTOCHECKBOX) ||
        !createButton(crop, tools, CropToSelection, GetAppText(CropText), besideText, BS_OWNERDRAW))
        return false;
    autoCrop.SetCheck(SettingsReadDword(section, "AutoCrop", 1) ? BST_CHECKED : BST_UNCHECKED);
    return true;
}

// ---- placing the controls -------------------------------------------------------------------------------------------

int CEditorReBar::firstOption() const { return tools.CommandToIndex(RedEyeTool) + 2; }

void CEditorReBar::placeSpace(int index, int width) {
    tools.SetButtonInfo(index, 0, TBSTYLE_SEP, px(width ? width : outOfSight));
}

void CEditorReBar::SetToolMode(int mode) {
    if (mode == toolMode) return;
    toolMode = mode;
    for (const HWND each : {HWND(cropShape), HWND(cropWidth), HWND(cropHeight), HWND(apply), HWND(crop), HWND(autoCrop),
                            HWND(value), HWND(valueName)})
        ShowWindow(each, SW_HIDE);

    int next = firstOption();
    const auto place = [&](HWND control, UINT command, int offset) {
        int width = widthOf(control);
        // Includes the arrows, which are created later.
        if (control == cropWidth || control == cropHeight) width = px(sideWidth);
        if (control == value) width = px(valueWidth);
        tools.PlaceControlAt(next++, control, command, width, px(offset));
    };
    if (mode == 3) {
        place(cropShape, CropShape, 0);
        placeSpace(next++, gap);
        place(cropWidth, CropWidth, 1);
        tools.SetButtonInfo(next++, SwapSides, TBSTYLE_BUTTON, 9);
        place(cropHeight, CropHeight, 1);
        placeSpace(next++, gap);
        place(crop, CropToSelection, 1);
    } else if (mode == 4 || mode == 5) {
        place(autoCrop, CropAutomatically, 1);
        place(apply, ApplyTool, 1);
    } else if (mode == 6) {
        place(valueName, RedEyeStrength, 1);
        place(value, RedEyeStrength, 1);
    }
    while (next < tools.GetButtonCount())
        placeSpace(next++, 0);
}

// ---- the shape of a selection ---------------------------------------------------------------------------------------

int CEditorReBar::GetCropSpec(CropSpec& spec, bool keep) {
    const int chosen = cropShape.GetCurSel();
    const bool hasPreset = chosen >= FirstRatio;
    if (!keep && chosen == RatioItem) {
        cropWidth.SetValue(1);
        cropHeight.SetValue(1);
    } else if (hasPreset) {
        const SIZE& preset = chosen < FirstSize ? ratios[chosen - FirstRatio] : sizes[chosen - FirstSize];
        cropWidth.SetValue(float(preset.cx));
        cropHeight.SetValue(float(preset.cy));
        cropShape.SetCurSel(chosen < FirstSize ? RatioItem : SizeItem);
    }
    const int shape = cropShape.GetCurSel();
    if (!keep)
        for (CNumberEdit* each : {&cropWidth, &cropHeight})
            each->SetFormat(shape == SizeItem ? wholeNumbers : oneDigit);

    spec = {};
    if (shape == RatioItem) {
        spec = {CropSpec::Ratio, rounded(cropWidth.GetValue() * 10), rounded(cropHeight.GetValue() * 10)};
    } else if (shape == SizeItem) {
        if (hasPreset || lastShape == SizeItem) {
            lastCropSize = {rounded(cropWidth.GetValue()), rounded(cropHeight.GetValue())};
        } else {
            cropWidth.SetValue(float(lastCropSize.cx));
            cropHeight.SetValue(float(lastCropSize.cy));
        }
        spec = {CropSpec::Size, int(lastCropSize.cx), int(lastCropSize.cy)};
    }
    return lastShape = shape;
}

void CEditorReBar::EnableCropSize(bool on) {
    on = on && cropShape.GetCurSel() != AnyShapeItem;
    EnableWindow(cropWidth, on);
    EnableWindow(cropHeight, on);
}

void CEditorReBar::SwapCropSize() {
    const float width = cropWidth.GetValue();
    cropWidth.SetValue(cropHeight.GetValue());
    cropHeight.SetValue(width);
}
