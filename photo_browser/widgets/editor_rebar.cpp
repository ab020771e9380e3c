#include "photo_browser/widgets/editor_rebar.h"

#include "KPX5Res_command_bars_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/dialogs/dialog.h"

using namespace KPX5Res_ids;

namespace {
constexpr DWORD listStyle = WS_CHILD | WS_VSCROLL | CBS_DROPDOWNLIST;
constexpr int controlHeight = 20;
} // namespace

const MessageMap& CEditorReBar::GetMessageMap() const {
    static const MessageMap map{CPersistentReBar::GetMessageMap(), on<WM_DESTROY>(&CEditorReBar::OnDestroy)};
    return map;
}

// ---- creating the controls ------------------------------------------------------------------------------------------

int CEditorReBar::Create(const RECT& place, HWND owner, int id) {
    if (!CPersistentReBar::Create(place, owner, id)) return 0;
    if (!files.Create(*this, owner, EditorToolbar) || !createZoom()) return -1;
    InsertToolBar(files, 1, px(445), px(420));
    if (!tools.Create(*this, owner, EditorToolsToolbar) || !createShapes() || !createToolNumbers() ||
        !createToolButtons())
        return -1;
    InsertToolBar(tools, 2, px(530), px(530));
    if (!pageTools.Create(*this, owner, EditorPageToolbar)) return -1;
    InsertToolBar(pageTools, 3, px(190), px(190));
    if (!texts.Create(*this, owner, EditorTextToolbar)) return -1;
    InsertToolBar(texts, 4, px(520), px(520));
    ReloadImages();
    LoadLayout();
    for (int i = firstOption(); i < tools.GetButtonCount(); ++i)
        placeSpace(i, 0);
    ShowBands(false, false);
    return 1;
}

bool CEditorReBar::createZoom() {
    constexpr int width = 76; // fits "1600%"
    zoom.SetSkinned(true);
    if (!zoom.Create(files, ZoomChoice, {0, 0, px(width), px(200)}, listStyle | CBS_AUTOHSCROLL)) return false;
    for (const UINT text : {ZoomFit, Zoom10, Zoom25, Zoom50, Zoom100, Zoom200, Zoom400, Zoom800, Zoom1600})
        zoom.AddString(GetAppText(text));
    zoom.SetCurSel(0);
    files.PlaceControl(zoom, ZoomChoice, px(width));
    return true;
}

int CEditorReBar::widthOf(HWND control) {
    RECT place;
    GetWindowRect(control, &place);
    return int(place.width());
}

bool CEditorReBar::createButton(CWnd& button, HWND parent, int id, const std::string& text, int besideText,
                                DWORD style) {
    const CClientDC dc(nullptr);
    const Selected font(dc, GetInterfaceFont());
    SIZE size;
    GetTextExtentPoint(dc, text, &size);
    return button.Create(parent, id, {0, 0, size.cx + px(besideText), px(controlHeight)}, WS_CHILD | style, text);
}

bool CEditorReBar::createNumber(CNumberEdit& edit, HWND parent, int id, int width) {
    return edit.Create({.hwndParent = parent,
                        .cx = px(width),
                        .cy = px(controlHeight),
                        .style = WS_CHILD | ES_RIGHT | ES_AUTOHSCROLL,
                        .dwExStyle = WS_EX_CLIENTEDGE,
                        .id = uintptr_t(id)});
}

bool CEditorReBar::createTextControls() {
    fonts.SetSkinned(true);
    fontSize.SetSkinned(true);
    if (!fonts.Create(texts, TextFont, {0, 0, px(176), px(300)},
                      listStyle | CBS_OWNERDRAWFIXED | CBS_SORT | CBS_HASSTRINGS) ||
        !createButton(characterSet, texts, TextCharacterSet, "MMM", 18, BS_OWNERDRAW) ||
        !fontSize.Create(texts, TextSize, {0, 0, px(58), px(300)},
                         WS_CHILD | WS_VSCROLL | CBS_DROPDOWN | CBS_AUTOHSCROLL | CBS_HASSTRINGS) ||
        !createNumber(lineSpacing, texts, TextLineSpacing, 70))
        return false;
    for (const int size : {6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72, 100, 150, 200})
        fontSize.AddString(std::to_string(size));
    fontSize.SetCurSel(6);
    lineSpacing.SetRange(50, 500, 1, 5, false, true, true);
    lineSpacing.SetFormat(" %3.0f%% ");
    lineSpacing.SetValue(120);

    texts.PlaceControl(fonts, TextFont, px(176));
    texts.PlaceControl(characterSet, TextCharacterSet, widthOf(characterSet), px(1));
    texts.PlaceControl(fontSize, TextSize, px(58));
    texts.PlaceControl(lineSpacing, TextLineSpacing, px(70), px(1));
    return true;
}

void CEditorReBar::ReloadImages() {
    const std::pair<CImageListToolBar*, std::vector<UINT>> all[] = {
        {&files,
         {BrowserPicture, BackPicture, ForwardPicture, OpenPicture, SavePicture, PrintPicture, CopyPicture,
          PastePicture, RotateLeftPicture, RotateRightPicture, UndoPicture, ExposurePicture, ImprovePicture,
          ActualSizePicture, FitWindowPicture}},
        {&tools,
         {ZoomToolPicture, HandPicture, CropPicture, StraightenPicture, PerspectivePicture, RedEyePicture,
          SwapPicture}},
        {&pageTools,
         {ZoomToolPicture, HandPicture, PointerPicture, EditTextPicture, PlacePicturePicture, TextFramePicture,
          PreviousPagePicture, NextPagePicture}},
        {&texts,
         {BoldPicture, ItalicPicture, AlignLeftPicture, AlignCenterPicture, AlignRightPicture, JustifyPicture,
          StretchLinesPicture}},
    };
    for (const auto& [toolbar, pictures] : all) {
        toolbar->ResetImages();
        for (const UINT picture : pictures)
            toolbar->AddImage(picture);
    }
}

// The controls for texts are created when they are first needed, since listing all fonts takes longer than creating all
// other controls.
void CEditorReBar::ShowBands(bool page, bool withTexts) {
    if (withTexts && !fonts) createTextControls();
    const std::pair<UINT, bool> wanted[] = {{2, !page}, {3, page}, {4, withTexts}};
    for (const auto& [id, on] : wanted)
        ShowBand(IDToIndex(id), on);
}

bool CEditorReBar::HasControlFocus() const {
    const HWND focus = GetFocus();
    if (!focus) return false;
    for (const HWND each : {HWND(zoom), HWND(cropShape), HWND(cropWidth), HWND(cropHeight), HWND(value), HWND(fonts),
                            HWND(characterSet), HWND(fontSize), HWND(lineSpacing)})
        if (focus == each) return true;
    return fontSize && GetParent(focus) == fontSize;
}

bool CEditorReBar::HasOpenList() const {
    return zoom.GetDroppedState() || cropShape.GetDroppedState() || fonts.GetDroppedState() ||
           fontSize.GetDroppedState();
}

void CEditorReBar::OnDestroy() {
    if (autoCrop) SettingsWriteDword(section, "AutoCrop", autoCrop.GetCheck() == BST_CHECKED);
    if (value.HasRange()) SettingsWriteInt(section, "RERValue", int(value.GetValue()));
    CPersistentReBar::OnDestroy();
}
