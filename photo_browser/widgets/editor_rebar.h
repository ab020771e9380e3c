// The command bar above an editor: files and zoom, the tools with what the chosen one can be told, and for pages their
// own tools and texts.
#pragma once

#include "interface/focus_controls.h"
#include "interface/font_combo.h"
#include "interface/image_list_toolbar.h"
#include "interface/number_edit.h"
#include "interface/text_buttons.h"
#include "photo_browser/widgets/persistent_rebar.h"

struct CropSpec { // what a selection must look like
    enum Kind { Free, Ratio, Size } kind = Free;
    int first = 1, second = 1; // a ratio in tenths, a size in pixels
};

class CEditorReBar : public CPersistentReBar {
public:
    CEditorReBar()
        : CPersistentReBar("Rebars\\EditorRebar") {}

    int Create(const RECT& place, HWND owner, int id); // 1; 0: no bar, -1: a part is missing
    void ReloadImages() override;

    void ShowBands(bool page, bool texts);      // a page has its own tools in place of those for pictures
    void SetToolMode(int mode);                 // the editor's tool; 0 before the first one
    int GetCropSpec(CropSpec& spec, bool keep); // keep: the formats of the fields stay. Gives the chosen shape
    void EnableCropSize(bool on);
    void SwapCropSize();
    bool HasControlFocus() const; // keys belong to a control of the bar

    CBrushComboBox& GetZoomCombo() { return zoom; }
    CNumberEdit& GetCropWidth() { return cropWidth; }
    CNumberEdit& GetCropHeight() { return cropHeight; }
    CBrushButton& GetAutoCrop() { return autoCrop; }
    CNumberEdit& GetValueEdit() { return value; }
    CFontCombo& GetFontCombo() { return fonts; }
    CLabelButton& GetCharacterSetButton() { return characterSet; }
    CComboEx& GetFontSizeCombo() { return fontSize; }
    CNumberEdit& GetLineSpacingEdit() { return lineSpacing; }

protected:
    const MessageMap& GetMessageMap() const override;

private:
    bool createZoom();
    bool createShapes();
    bool createToolNumbers();
    bool createToolButtons();
    bool createTextControls();
    static bool createNumber(CNumberEdit& edit, HWND parent, int id, int width);
    static bool createButton(CWnd& button, HWND parent, int id, const std::string& text, int besideText, DWORD style);
    static int widthOf(HWND control);
    void OnDestroy();
    int firstOption() const;
    void placeSpace(int index, int width);

    CImageListToolBar files, tools, pageTools, texts;
    CBrushComboBox zoom, cropShape;
    CNumberEdit cropWidth, cropHeight, value, lineSpacing;
    CTextButton apply, crop;
    CBrushButton autoCrop;
    CStatic valueName; // fills its ground: other controls stand in its place before
    CFontCombo fonts;
    CLabelButton characterSet;
    CComboEx fontSize;

    int toolMode = 0, lastShape = -1;
    SIZE lastCropSize{640, 480};
};
