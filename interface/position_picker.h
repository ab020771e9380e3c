// A button with nine cells to choose a position in a picture, or the direction of light.
#pragma once

#include "platform/classes/basic_controls.h"

class CPositionPicker : public CButton {
public:
    void SetPosition(int newCell); // 0 to 8, in rows
    int GetPosition() const { return cell; }
    void SetCellMask(unsigned newMask); // one bit for each cell that exists and can be chosen

    // Determines which cells can be chosen; to be set before all else.
    enum class Mode { All, None, EdgeMiddles } mode = Mode::All;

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
