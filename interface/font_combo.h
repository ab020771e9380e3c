// A combo box with fonts. While its list is open, a small window beside it shows the one below the pointer.
#pragma once

#include <memory>

#include "common/drawing/fonts.h"
#include "interface/brush_combo_box.h"
#include "platform/graphics/text.h"

class CFontCombo : public CBrushComboBox {
public:
    CFontCombo();
    ~CFontCombo() override;

    bool GetSelectedFont(LOGFONT& font) const; // false: there is none
    bool PreTranslateMessage(MSG& message) override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    class Preview;

    // Belongs to the combo box, whatever the font manager counts.
    struct Changes : IVnxFontChanges {
        explicit Changes(CFontCombo& combo)
            : combo(combo) {}
        HRESULT QueryInterface(const IID& id, void** out) override;
        uint32_t AddRef() override { return ++references; }
        uint32_t Release() override { return --references; }
        HRESULT FontsChanged() override;
        CFontCombo& combo;
        uint32_t references = 1;
    };

    int OnCreate();
    void OnDestroy();
    void OnMeasureItem(MEASUREITEMSTRUCT& item);
    void OnDrawItem(const DRAWITEMSTRUCT& item);
    void OnDropDown();
    Answer OnCloseUp(); // the owner hears of it as well
    void fill();

    Changes changes{*this};
    int cookie = -1;
    std::unique_ptr<Preview> preview;
};
