// The command bar above an editor: files and zoom, tools with the options of the current one, and separate tools and
// text formats for pages.
#pragma once

#include "interface/focus_controls.h"
#include "interface/font_combo.h"
#include "interface/image_list_toolbar.h"
#include "interface/number_edit.h"
#include "interface/text_buttons.h"
#include "photo_browser/widgets/persistent_rebar.h"

struct CropSpec { // the required shape of a selection
    enum Kind { Free, Ratio, Size } kind = Free;
    int first = 1, second = 1; // for a ratio in tenths, for a size in pixels
    bool operator==(const CropSpec&) const = default;
};

class CEditorReBar : public CPersistentReBar {
public:
    CEditorReBar()
        : CPersistentReBar("Rebars\\EditorRebar") {}

    // Returns 1, 0 if the bar couldn't be created, or -1 if one of its controls couldn't.
    int Create(const RECT& place, HWND owner, int id);
    void ReloadImages() override;

    void ShowBands(bool page, bool texts); // page: shows the tools for pages instead of those for pictures
    void SetToolMode(int mode);            // mode: the editor's tool; 0 before the first one is set
    // Keep: neither resets a ratio nor changes the formats of the fields. Returns the index of the chosen shape.
    int GetCropSpec(CropSpec& spec, bool keep);
    void EnableCropSize(bool on);
    void SwapCropSize();
    bool HasControlFocus() const; // then plain keys aren't shortcuts but input for that control
    bool HasOpenList() const;     // then no key is a shortcut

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
    CStatic valueName; // a CStatic, because it fills its background: its place may still show other controls
    CFontCombo fonts;
    CLabelButton characterSet;
    CComboEx fontSize;

    int toolMode = 0, lastShape = -1;
    SIZE lastCropSize{640, 480};
};
