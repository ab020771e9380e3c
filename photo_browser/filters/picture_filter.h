// Describes a filter page as data: its values, and the function that changes the pixels. It uses no windows, so that
// previews can be made on another thread.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "photo_browser/previews/preview_filter.h"
#include "platform/graphics/gdi.h"

// The values of a page by the id of their control; for radio buttons, that of the first one.
class FilterValues {
public:
    int operator[](int control) const { return values.at(control); }
    int& operator[](int control) { return values[control]; }
    bool operator==(const FilterValues&) const = default;

private:
    std::map<int, int> values;
};

struct FilterCall {
    const FilterValues& values;
    HIMAGE source, target; // target: a copy of the source, to be changed
    float scale;           // of the source, below 1 for a reduced picture: lengths have to be multiplied by it
    int operator[](int control) const { return values[control]; }
    RECT area() const; // the whole picture, right and bottom included
    int length(int control, int least = 1) const;
};

struct FilterValue {
    enum Kind { Slider, Check, Radio, Combo, Color, Place, Number };
    Kind kind;
    int control;
    std::string name; // in the settings; "" if the value isn't stored
    int usual;
    int least = 0, most = 1;
    std::string format = "%3.0f";
    int step = 1;
    unsigned field = 0;           // an ExtSliderFlag for the width of its field
    std::vector<UINT> items = {}; // string ids of a combo box
    unsigned places = 511;        // the allowed positions, one bit for each
    std::vector<int> codes = {};  // the stored codes of the choices, if they aren't 0, 1, 2...

    static FilterValue number(int control, const std::string& name, int usual, int least, int most,
                              const char* format = "%.0f") {
        return {.kind = Number,
                .control = control,
                .name = name,
                .usual = usual,
                .least = least,
                .most = most,
                .format = format};
    }
    static FilterValue choice(int control, const std::string& name, int usual, const std::vector<UINT>& items) {
        return {.kind = Combo,
                .control = control,
                .name = name,
                .usual = usual,
                .most = int(items.size()) - 1,
                .items = items};
    }
    static FilterValue place(int control, const std::string& name); // the middle is the default
};

// Codes of the nine positions, row by row, as KblConvertAddOverlayImage() expects them.
inline const std::vector<int> placeCodes = {1, 2, 3, 7, 0, 8, 4, 5, 6};

inline FilterValue FilterValue::place(int control, const std::string& name) {
    return {.kind = Place, .control = control, .name = name, .usual = 4, .most = 8, .codes = placeCodes};
}

struct PictureFilter {
    int page; // id of its dialog template
    std::string section;
    std::vector<FilterValue> values;
    void (*change)(const FilterCall& call);
    PreviewFilter::Reach reach = PreviewFilter::Pixels;
    std::vector<int> countsAll = {}; // checkboxes that make the result depend on all pixels of the picture
    bool movesPixels = false;        // transparency has to move along with the pixels
    bool followsZoom = false;        // too slow for whole pictures: the preview only filters the visible part

    // For pages whose controls depend on each other or on the picture. `follow` is called after each change.
    void (*limit)(std::vector<FilterValue>& values, SIZE picture) = nullptr;
    void (*follow)(HWND page, const FilterValues& values) = nullptr;
};

PreviewFilter::Reach ReachOf(const PictureFilter& filter, const FilterValues& values);

// All pages that are described by a PictureFilter.
const PictureFilter* FindPictureFilter(int page);    // null if the page has its own class
const std::vector<PictureFilter>& PhotoFilters();    // corrections
const std::vector<PictureFilter>& ArtisticFilters(); // effects
