// What lists and trees share: items that scroll, can be dragged with either button, found by typing, and renamed where
// they stand. Places are worked out when they are next needed, so that many items can be added at once.
#pragma once

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/item_tip.h"
#include "platform/windows/controls/scroller.h"
#include "platform/windows/controls/type_ahead.h"

class ItemView : public Control {
public:
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    virtual void arrange() = 0; // sets the ranges of both scrollers
    virtual void dragStarts(int button, POINT pressedAt) = 0;
    virtual void rightPressed(POINT) {}
    virtual bool rightClicked(POINT) { return false; } // true: no context menu
    virtual void editByClick() {}                      // a second, slow click on the chosen name
    virtual int lineWidth() const { return 20; }       // of a step to the side, at 96 dpi
    virtual int lineHeight() const { return 1; }       // of a step down, in the scroller's unit
    void created(const CREATESTRUCT&) override;
    void resized() override { changed(); }
    void fontChanged() override { changed(); }
    void moved(POINT point, unsigned keys) override;
    void released(POINT point, unsigned keys) override;
    void captureLost() override { draggedButton = 0; }
    void timer(uintptr_t id) override;
    UINT dialogCode(const MSG* message) const override;

    void changed(); // items came, went or changed their size
    void settle();  // places are right afterwards
    void waitForDrag(int button, POINT point);
    void waitForEdit(); // unless a double click follows
    void cancelEdit() const { KillTimer(window, editTimer); }
    bool dragWaits() const { return draggedButton; }

    // The box around a name that is filled when it is chosen, and the name in it.
    static RECT nameBox(int left, const RECT& row, int textWidth);
    static void paintName(HDC dc, const RECT& box, std::string_view name, COLORREF color);

    // Colours that the caller has set; CLR_INVALID: those of the theme.
    COLORREF ground = CLR_INVALID, letters = CLR_INVALID;
    COLORREF groundColor() const { return ground == CLR_INVALID ? themeColor(Color::Window) : ground; }
    COLORREF lettersColor() const {
        return !enabled()               ? themeColor(Color::TextDisabled)
               : letters == CLR_INVALID ? themeColor(Color::WindowText)
                                        : letters;
    }

    Scroller down{SB_VERT}, across{SB_HORZ};
    TypeAhead typeAhead;
    ItemTip tip;
    HWND editor = nullptr;

private:
    static constexpr uintptr_t editTimer = 42;
    bool unsettled = true, settling = false;
    int draggedButton = 0;
    POINT pressedAt;
};
