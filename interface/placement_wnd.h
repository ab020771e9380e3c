// A sheet of paper in small, on which the user moves and sizes a picture. A custom control of dialogs: its class is
// registered with RegisterPlacementClass() before they open, and DDX_Control() gives the object its window.
#pragma once

#include "interface/zoomed_bitmap.h"
#include "platform/classes/wnd.h"

// What a picture is placed on. Units are those of the paper, which may be finer in one direction.
struct PaperSize {
    int resolutionX = 300, resolutionY = 300;
    RECT paper, printable; // printable: from the paper's top left corner
};

struct PlacementOptions {
    bool keepProportions = true;
    bool captionOn = true, captionBelow = true;
    int captionAlign = 1; // 0 left, 1 centre, 2 right
    RECT placement;       // in pixels of the window; empty: the window proposes one
};

class CPlacementWnd : public CWnd {
public:
    static constexpr const char* ClassName = "PRINTPREVIEWSITUATION4";
    static void RegisterPlacementClass();

    void SetPaper(const PaperSize& paper);
    void SetOptions(const PlacementOptions& options);
    void SetImage(HIMAGE image); // stays the caller's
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
        double unitsX = 1, unitsY = 1; // of the paper for one pixel
    };

    void OnPaint();
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    Answer OnSetCursor(HWND, int hit);

    Page page() const;
    RECT allowed() const; // for the picture
    RECT captionPlace() const;
    Grip gripAt(POINT point) const;
    RECT dragged(RECT start, Grip grip, int dx, int dy) const;
    void propose();
    void fit(std::initializer_list<Grip> steps); // as if the user had dragged each of them nowhere

    PaperSize paper;
    PlacementOptions options;
    HIMAGE image = 0;
    ZoomedPart shown;

    Grip drag = Nothing;
    RECT dragRect; // the placement when the drag began
    POINT dragStart;
};
