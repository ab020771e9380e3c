// A slider with a number field, which replaces a placeholder control in a dialog. The page gets EN_CHANGE with the
// control's id for each new value: immediately, or at most every 300 ms while the user drags or types, since the page
// may need long to react. A live slider sends every step of a drag. The same value is never sent twice in a row.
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

// The window that contains slider and field.
class CExtSliderParent : public CWnd {
public:
    void Show(float position); // displays the value in the field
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

    std::optional<float> told, waiting; // waiting: the value to be sent when the delay is over
    bool updating = false;              // code is changing the text of the field
    bool typing = false;                // the user is typing, so the text must not be replaced
};

class CExtSlider : public CSliderCtrl {
public:
    // Hides the control with this id and takes its place. The slider itself only has whole numbers.
    bool Attach(int controlId, HWND page, float minimum, float maximum, float editStep, float value,
                const std::string& editFormat, unsigned flags);
    void SetPos(float value); // also notifies the page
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
