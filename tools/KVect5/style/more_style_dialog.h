// Less common styles: dashes and arrows of lines, opacity and shadow. The last two are only applied to selected
// objects.
#pragma once

#include "platform/classes/dialog.h"
#include "tools/KVect5/style/shape_style.h"
#include "tools/KVect5/values/value_field.h"

class MoreStyleDialog : public CDialog {
public:
    MoreStyleDialog(ShapeStyle& style, const LengthUnit& unit, HWND owner);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnApply(UINT id);
    void keep();

    ShapeStyle& style;
    const LengthUnit unit;
    ValueField opacity, shadow;
};
