// How often each level of light or of one colour occurs in a picture, as an owner-drawn button. A range of levels can
// be marked with the mouse; the parent hears WM_MOUSEMOVE and WM_LBUTTONDOWN too, in its own coordinates, and asks for
// the numbers.
#pragma once

#include <array>

#include "platform/classes/basic_controls.h"

class CHistogramCtrl : public CButton {
public:
    enum Channel : BYTE { Luminance = 0, Red = 1, Green = 2, Blue = 4, Cumulative = 0x10 }; // the last one is added

    struct Statistics {
        double mean = 0, deviation = 0;
        int median = 0;
        int64_t pixels = 0;
    };
    struct Levels {
        int first = 0, last = -1; // -1: only the first one
        int64_t pixels = 0;
        double percent = 0; // of one level: of all pixels up to it
    };

    void SetImage(HIMAGE image); // of 24 bits; not needed afterwards
    void SetChannel(BYTE channel);
    Statistics GetStatistics() const;  // of the channel
    Levels GetLevelStatistics() const; // under the pointer, or of the marked range
    bool IsSelecting() const { return anchorLevel >= 0; }

protected:
    const MessageMap& GetMessageMap() const override;

private:
    using Table = std::array<int64_t, 256>;

    void OnDrawItem(const DRAWITEMSTRUCT& item) const;
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();

    const Table& shown() const;
    double percentUpTo(int level) const;
    int levelAt(int x) const;
    void tellParent(UINT message, POINT point) const;

    std::array<Table, 4> counts{}; // luminance, red, green, blue
    int64_t pixels = 0;
    BYTE channel = Luminance;
    int cursorLevel = 0, anchorLevel = -1;
};
