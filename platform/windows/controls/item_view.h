// The base class of lists and trees: items that can be scrolled, dragged with either button, found by typing, and
// renamed in place. Positions are calculated only when they are needed, so that adding many items is fast.
#pragma once

#include <optional>

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/item_tip.h"
#include "platform/windows/controls/scroller.h"
#include "platform/windows/controls/type_ahead.h"

class ItemView : public Control {
public:
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    virtual void arrange() = 0; // calculates the positions and sets the ranges of both scrollers
    virtual void dragStarts(int button, POINT pressedAt) = 0;
    virtual void rightPressed(POINT) {}
    virtual bool rightClicked(POINT) { return false; } // true: don't open a context menu
    virtual void editByClick() {}                      // after a second, slow click on the name of the selected item
    virtual std::optional<RECT> editorPlace() { return {}; } // over the name that `editor` changes; none: it has gone
    virtual int lineWidth() const { return 20; }             // scroll step to the side, for 96 dpi
    virtual int lineHeight() const { return 1; }             // scroll step down, in units of the scroller
    void created(const CREATESTRUCT&) override;
    void resized() override { changed(); }
    void fontChanged() override { changed(); }
    void moved(POINT point, unsigned keys) override;
    void released(POINT point, unsigned keys) override;
    void captureLost() override { draggedButton = 0; }
    void timer(uintptr_t id) override;
    UINT dialogCode(const MSG* message) const override;

    void changed(); // to be called when items were added or removed or have changed their size
    void settle();  // recalculates positions if necessary
    // The view remembers the pressed item: a click or drag is meant for it, whatever lies below the pointer by then.
    void waitForDrag(int button, POINT point);
    void forgetPress() { // to be called when that item goes
        if (draggedButton) ReleaseCapture();
    }
    void waitForEdit(); // edits the name after a short delay, unless a double click follows
    void cancelEdit() const { KillTimer(window, editTimer); }
    // False for a click that has activated the window: the desktop does that before the press arrives. Such a click is
    // never the second, slow one that edits a name.
    bool hadKeys() const { return focused() && !keysAreNew; }
    bool dragWaits() const { return draggedButton; }

    // The box around a name, which is filled if the item is selected, and the place of the text inside.
    static RECT nameBox(int left, const RECT& row, int textWidth);
    static void paintName(HDC dc, const RECT& box, std::string_view name, COLORREF color);

    // Colours set by the caller; CLR_INVALID: use the theme's colours.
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
    void placeEditor();
    static constexpr uintptr_t editTimer = 42, keysTimer = 44;
    bool keysAreNew = true; // the control has got the focus only a moment ago
    bool unsettled = true, settling = false;
    int draggedButton = 0;
    POINT pressedAt;
};
