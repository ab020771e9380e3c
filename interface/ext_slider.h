// A slider with a number field beside it, which takes the place of a control in a dialog. Its page hears of a new value
// as EN_CHANGE with the control's id: at once, or while somebody drags or types at most every 300 ms, since the page
// may need long for each. A live one tells every step of a drag. It is never told the same value twice in a row.
#pragma once

#include <optional>

#include "interface/number_edit.h"

enum ExtSliderFlag : unsigned {
    ExtSliderEdit = 2,
    ExtSliderNarrowEdit = 0x10,
    ExtSliderWideEdit = 0x40,
    ExtSliderLive = 0x100
};

class CExtSlider;

// Both stand in it.
class CExtSliderParent : public CWnd {
public:
    void Show(float position); // in the field
    void NotifyPage(float value);

    CExtSlider* slider = nullptr;
    CSpinEdit* edit = nullptr;
    bool live = false;

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    void OnHScroll(int code);
    void OnTimer();
    void OnEditChange();
    void startDelay(float value);
    void stopDelay();

    std::optional<float> told, waiting; // waiting: to be told when the delay is over
    bool updating = false;              // the field is being written
    bool typing = false;                // its text is the user's and must stay
};

class CExtSlider : public CSliderCtrl {
public:
    // The control with that id is hidden and gives its place. The slider itself has whole numbers.
    bool Attach(int controlId, HWND page, float minimum, float maximum, float editStep, float value,
                const std::string& editFormat, unsigned flags);
    void SetPos(float value); // also tells the page
    float GetPos() const { return float(CSliderCtrl::GetPos()); }
    void EnableIfWindow(bool on);

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnSetFocus(HWND before);
    void OnEnable(bool on);

    CExtSliderParent container;
    CSpinEdit edit;
};

void DDX_ExtSlider(CDataExchange& data, CExtSlider& slider, int& value);
