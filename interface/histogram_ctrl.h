// A histogram of a picture's luminance or colour channels, as an owner-drawn button. The user can select a range of
// levels with the mouse. The parent also gets WM_MOUSEMOVE and WM_LBUTTONDOWN, in its own coordinates, and can then
// read the statistics.
#pragma once

#include <array>

#include "platform/classes/basic_controls.h"

class CHistogramCtrl : public CButton {
public:
    // Cumulative is combined with one of the others.
    enum Channel : BYTE { Luminance = 0, Red = 1, Green = 2, Blue = 4, Cumulative = 0x10 };

    struct Statistics {
        double mean = 0, deviation = 0;
        int median = 0;
        int64_t pixels = 0;
    };
    struct Levels {
        int first = 0, last = -1; // -1: only the first level
        int64_t pixels = 0;
        double percent = 0; // for a single level: of all pixels up to this level
    };

    void SetImage(HIMAGE image); // 24 bits; the image isn't needed afterwards
    void SetChannel(BYTE channel);
    Statistics GetStatistics() const;  // of the selected channel
    Levels GetLevelStatistics() const; // of the level under the pointer, or of the selected range
    bool IsSelecting() const { return anchorLevel >= 0; }

protected:
    const MessageMap& GetMessageMap() const override;

private:
    using Table = std::array<int64_t, 256>;

    void OnDrawItem(const DRAWITEMSTRUCT& item) const;
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    void OnCaptureChanged();

    const Table& shown() const;
    double percentUpTo(int level) const;
    int levelAt(int x) const;
    void tellParent(UINT message, POINT point) const;

    std::array<Table, 4> counts{}; // for luminance, red, green and blue
    int64_t pixels = 0;
    BYTE channel = Luminance;
    int cursorLevel = 0, anchorLevel = -1;
};
