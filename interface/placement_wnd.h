// A small sheet of paper on which the user moves and resizes a picture. It is a custom control for dialogs: call
// RegisterPlacementClass() before the dialog is opened; DDX_Control() attaches the object to its window.
#pragma once

#include "interface/zoomed_bitmap.h"
#include "platform/classes/wnd.h"

// The paper. Coordinates are in its own units, which may be different for both axes.
struct PaperSize {
    int resolutionX = 300, resolutionY = 300;
    RECT paper, printable; // both are relative to the paper's upper left corner
};

struct PlacementOptions {
    bool keepProportions = true;
    bool captionOn = true, captionBelow = true;
    int captionAlign = 1; // 0 left, 1 centre, 2 right
    RECT placement;       // in pixels of the window; empty: the control chooses a place
};

class CPlacementWnd : public CWnd {
public:
    static constexpr const char* ClassName = "PRINTPREVIEWSITUATION4";
    static void RegisterPlacementClass();

    void SetPaper(const PaperSize& paper);
    void SetOptions(const PlacementOptions& options);
    void SetImage(HIMAGE image); // the caller keeps the ownership
    void SetKeepProportions(bool on);
    void SetCaption(bool on);
    void SetCaptionBelow(bool on);
    void SetCaptionAlign(int align);
    void ResetPlacement();
    RECT GetRect() const { return options.placement; } // in pixels of the window
    RECT GetPlacement() const;                         // in units of the paper

protected:
    const MessageMap& GetMessageMap() const override;

private:
    enum Grip { Nothing, TopLeft, TopRight, BottomLeft, BottomRight, Inside, Outside };
    struct Page { // in pixels of the window
        RECT sheet, printable;
        double unitsX = 1, unitsY = 1; // paper units per pixel
    };

    void OnPaint();
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    void OnCaptureChanged() { drag = Nothing; }
    Answer OnSetCursor(HWND, int hit);

    Page page() const;
    RECT allowed() const; // where the picture may be placed
    RECT captionPlace() const;
    Grip gripAt(POINT point) const;
    RECT dragged(RECT start, Grip grip, int dx, int dy) const;
    void propose();
    // Limits the placement as if each of these handles had been dragged by nothing.
    void fit(std::initializer_list<Grip> steps);

    PaperSize paper;
    PlacementOptions options;
    HIMAGE image = 0;
    ZoomedPart shown;

    Grip drag = Nothing;
    RECT dragRect; // the placement at the start of the drag
    POINT dragStart;
};
