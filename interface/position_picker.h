// A button with nine places to choose from: where something stands in a picture, or where light comes from.
#pragma once

#include "platform/classes/basic_controls.h"

class CPositionPicker : public CButton {
public:
    void SetPosition(int newCell); // 0 to 8, row by row
    int GetPosition() const { return cell; }
    void SetCellMask(unsigned newMask); // a bit for each cell that is there and can be chosen

    enum class Mode { All, None, EdgeMiddles } mode = Mode::All; // which cells can be chosen; set it first

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnDrawItem(const DRAWITEMSTRUCT& item) const;
    void OnLButtonDown(UINT keys, POINT point);
    Answer OnKeyDown(int key);
    UINT OnGetDlgCode() { return DLGC_BUTTON | DLGC_WANTARROWS; }
    POINT centerOf(int index) const;
    bool isOffered(int index) const;

    int cell = 0;
    unsigned mask = 4095;
};
