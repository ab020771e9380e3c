// A sheet of paper in small, on which the user moves and sizes a picture. A custom control of dialogs.
#pragma once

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
    static bool RegisterPlacementClass(); // "PRINTPREVIEWSITUATION4", before the dialog opens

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

private:
    PaperSize paper;
    PlacementOptions options;
    HIMAGE image = 0;
};
