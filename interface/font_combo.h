// A combo box with the list of fonts. While it is open, a small window beside it shows a sample of the font under the
// pointer.
#pragma once

#include <memory>

#include "common/drawing/fonts.h"
#include "interface/brush_combo_box.h"
#include "platform/graphics/text.h"

class CFontCombo : public CBrushComboBox {
public:
    CFontCombo();
    ~CFontCombo() override;

    bool GetSelectedFont(LOGFONT& font) const; // false if no font is selected
    bool PreTranslateMessage(MSG& message) override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    class Preview;

    // A member of the combo box: counting references by the font manager has no effect.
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
    Answer OnCloseUp(); // the parent gets the notification, too
    void fill();

    Changes changes{*this};
    int cookie = -1;
    std::unique_ptr<Preview> preview;
};
