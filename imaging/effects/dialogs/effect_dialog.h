// The dialog for all effects. Its controls change the values of the effect, and the preview is updated.
#pragma once

#include <deque>
#include <optional>

#include "imaging/core/resource_library.h"
#include "imaging/effects/dialogs/effect_forms.h"
#include "imaging/effects/dialogs/effect_panes.h"
#include "platform/classes/dialog.h"

class EffectDialog : public CDialog {
public:
    EffectDialog(const EffectForm& form, HIMAGE image, const EffectValues& start, HWND owner);

    EffectValues values;

private:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override;
    bool OnInitDialog() override;
    void OnOK() override { EndDialog(*this, IDOK); }
    Answer OnCommand(UINT id, int code, HWND control) override;
    void OnHScroll(int code, int position, HWND control);
    Answer OnHelp(const HELPINFO& help);

    void setNumber(const EffectForm::Number& number, int value);
    void readField(const EffectForm::Number& number);
    void chooseColor(const EffectForm::Color& color);
    void choose(const EffectForm::Choice& choice);
    void showAll();
    void changed();
    void toggleZoom(POINT at, SIZE picture);
    OwnedImage seenPart() const;

    const EffectForm& form;
    const HIMAGE image;
    const EffectValues start;
    const HWND parent;
    // The centre of the visible part at full size; empty: the whole picture is shown, reduced.
    std::optional<POINT> center;
    OwnedImage seen;
    EffectPane before, after;
    std::deque<EffectColorPane> colorPanes;
    bool writing = false; // set while the program changes a field, so that its notification is ignored
};
