// A field for a number within a range, with two arrows. Dragging the border between the arrows up and down changes the
// number, too. Within EN_CHANGE, GetReason() tells the cause of the change, so that the parent can wait while the user
// types or drags, and react immediately otherwise.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "interface/brush_edit.h"
#include "platform/classes/data_exchange.h"

enum ChangeReason : int {
    NoReason = 0, // changed by code
    DragReason,
    ArrowReason,
    EnterReason,
    TabReason,
    TypingReason, // any change of the text by the user, also by pasting; and a change of the format
    LeftReason,   // the field has lost the focus, or a drag or click on the arrows has ended
    EscapeReason
};

// At the edge of the screen, the pointer continues at the opposite edge.
enum SpinOption : unsigned { SpinWrapsCursor = 1 };

class CNumberSpin;

class CNumberEdit : public CBrushEdit {
public:
    CNumberEdit();
    ~CNumberEdit() override;

    // The first call creates the arrows; later ones only change the range, and a step of 0 keeps the previous step.
    // attachOnShow: the arrows are placed when the field is shown for the first time. keyCommit: Enter, Tab and Escape
    // accept the typed number and aren't passed on to the dialog. secondStep is ignored.
    void SetRange(float minimum, float maximum, float step, float secondStep = 0, bool enterPressesOk = false,
                  bool attachOnShow = false, bool keyCommit = false);
    void SetValue(float value);
    float GetValue();
    void SetFormat(const std::string& format); // for example "%3.0f%%"
    bool HasRange() const { return spin != nullptr; }
    void PlaceArrows(); // to be called after the field was resized
    // Converts the typed text to a number, by default the number at its beginning. If it returns nothing, the old value
    // stays.
    using Reader = std::function<std::optional<float>(const std::string& text)>;
    void SetReader(Reader newReader); // to be called after the first SetRange()

    // The window that gets the focus after the number was accepted, and after a drag.
    void SetFocusTarget(HWND window) { focusTarget = window; }
    HWND GetFocusTarget() const { return focusTarget; }
    void SetReason(int code) { reason = code; }
    int GetReason() const { return reason; }
    void SetSpinOptions(unsigned clear, unsigned set); // flags: SpinOption

    bool PreTranslateMessage(MSG& message) override;

protected:
    const MessageMap& GetMessageMap() const override;
    CNumberSpin& makeSpin(); // called once
    CNumberSpin* GetSpin() const { return spin.get(); }
    void attachSpin();

    bool enterPressesOk = false, keyCommit = false;

private:
    bool commitBy(int key);
    Answer OnKeyDown(int key);
    void OnKillFocus();
    void OnEnable(bool on);
    void OnShowWindow(bool on);
    void OnMove();

    std::unique_ptr<CNumberSpin> spin;
    HWND focusTarget = nullptr;
    bool attachLater = false;
    int reason = TypingReason; // whatever the program doesn't change itself was changed by the user
};

void DDX_NumberEdit(CDataExchange& data, CNumberEdit& edit, int& value); // rounds toward zero

// The field beside a slider: dragging has its own step, and the arrows don't accelerate.
class CSpinEdit : public CNumberEdit {
public:
    void SetRange(float minimum, float maximum, float step, float dragStep, bool enterCommits);
    void SetChangeCode(int code) { SetReason(code); }
    int GetChangeCode() const { return GetReason(); }
};
