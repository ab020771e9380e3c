// A field for a number within a range, with two arrows beside it. Dragging up and down between the arrows changes the
// number too. Each change of the text says why it came (GetReason() within EN_CHANGE), so that the owner may wait while
// somebody types or drags, and act at once otherwise.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "interface/brush_edit.h"
#include "platform/classes/data_exchange.h"

enum ChangeReason : int {
    NoReason = 0, // set by the program
    DragReason,
    ArrowReason,
    EnterReason,
    TabReason,
    TypingReason, // also a new format
    LeftReason,   // the focus has gone, or a drag or click on the arrows has ended
    EscapeReason
};

enum SpinOption : unsigned { SpinWrapsCursor = 1 }; // a long drag goes on at the other end of the screen

class CNumberSpin;

class CNumberEdit : public CBrushEdit {
public:
    CNumberEdit();
    ~CNumberEdit() override;

    // The first call makes the arrows; later ones change only the range, and a step of 0 keeps the old one.
    // attachOnShow: the arrows take their place when the field is shown for the first time. keyCommit: Enter, Tab and
    // Escape take over what was typed instead of reaching the dialog. The second step means nothing.
    void SetRange(float minimum, float maximum, float step, float secondStep = 0, bool enterPressesOk = false,
                  bool attachOnShow = false, bool keyCommit = false);
    void SetValue(float value);
    float GetValue();
    void SetFormat(const std::string& format); // "%3.0f%%"
    bool HasRange() const { return spin != nullptr; }
    void PlaceArrows(); // inside the field again, after it has got another size
    // How a typed text becomes a number, else the one at its beginning. Nothing: the old one stays.
    using Reader = std::function<std::optional<float>(const std::string& text)>;
    void SetReader(Reader newReader); // after the first range

    void SetFocusTarget(HWND window) { focusTarget = window; } // gets the focus after a commit and after a drag
    HWND GetFocusTarget() const { return focusTarget; }
    void SetReason(int code) { reason = code; }
    int GetReason() const { return reason; }
    void SetSpinOptions(unsigned clear, unsigned set); // SpinOption

    bool PreTranslateMessage(MSG& message) override;

protected:
    const MessageMap& GetMessageMap() const override;
    CNumberSpin& makeSpin(); // once
    CNumberSpin* GetSpin() const { return spin.get(); }
    void attachSpin();

    bool enterPressesOk = false, keyCommit = false;

private:
    bool commitBy(int key);
    Answer OnKeyDown(int key);
    void OnChar();
    void OnSetFocus();
    void OnKillFocus();
    void OnEnable(bool on);
    void OnShowWindow(bool on);
    void OnMove();

    std::unique_ptr<CNumberSpin> spin;
    HWND focusTarget = nullptr;
    bool attachLater = false;
    int reason = NoReason;
};

void DDX_NumberEdit(CDataExchange& data, CNumberEdit& edit, int& value); // cut toward zero

// The field beside a slider: a drag has a step of its own, and the arrows never go faster.
class CSpinEdit : public CNumberEdit {
public:
    void SetRange(float minimum, float maximum, float step, float dragStep, bool enterCommits);
    void SetChangeCode(int code) { SetReason(code); }
    int GetChangeCode() const { return GetReason(); }
};
