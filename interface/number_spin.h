// The arrows of a number field, which store its value.
#pragma once

#include "interface/number_edit.h"

class CNumberSpin : public CSpinButtonCtrl {
public:
    explicit CNumberSpin(CNumberEdit& buddy)
        : buddy(buddy) {}

    // The limits may be in either order. A step of 0 keeps the previous one.
    void SetRange(float from, float to, float newStep, float newDragStep);
    void SetValue(float wanted);
    float GetValue() const { return value; }
    // Reads the value from the field's text. An empty text means 0. If the range begins above 0, both an empty text and
    // a typed 0 stand for the number that was shown before the user typed.
    void ReadText();
    void ShowValue(int reason);

    std::string format;
    CNumberEdit::Reader reader;
    bool accelerates = true, wrapCursor = false;

private:
    const MessageMap& GetMessageMap() const override;
    LRESULT OnDeltaPos(NMUPDOWN& change);
    void OnTimer();
    Answer OnSetCursor();
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    void OnCaptureChanged();

    bool isInBand(POINT point) const;
    void doStep(bool up);
    void endDrag();

    CNumberEdit& buddy;
    float shown = 0; // the last number that wasn't typed
    float value = 0, minimum = 0, maximum = 0, step = 1, dragStep = 0;
    int repeats = 0; // while an arrow is pressed
    bool repeating = false, dragging = false;
    int lastY = 0;
};
