// What the values of a filter page do to a picture: a page's description, and its function on pixels. Nothing here
// touches a window, so that previews are made on another thread.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "photo_browser/previews/preview_filter.h"
#include "platform/graphics/gdi.h"

// By the control that holds them, of a group of radio buttons the first one.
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
    float scale;           // of the source, where it is a reduced picture: lengths are multiplied by it
    int operator[](int control) const { return values[control]; }
    RECT area() const; // all of it, its right and bottom included
    int length(int control, int least = 1) const;
};

struct FilterValue {
    enum Kind { Slider, Check, Radio, Combo, Color, Place, Number };
    Kind kind;
    int control;
    std::string name; // in the settings; "": starts anew each time
    int usual;
    int least = 0, most = 1;
    std::string format = "%3.0f";
    int step = 1;
    unsigned field = 0;           // ExtSliderFlag: how wide it is
    std::vector<UINT> items = {}; // texts of a combo
    unsigned places = 511;        // that can be chosen, a bit for each
    std::vector<int> codes = {};  // how the settings count the choices, if not from 0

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
    static FilterValue place(int control, const std::string& name); // in the middle at first
};

// For one of nine places, row by row; as KblConvertAddOverlayImage() counts them.
inline const std::vector<int> placeCodes = {1, 2, 3, 7, 0, 8, 4, 5, 6};

inline FilterValue FilterValue::place(int control, const std::string& name) {
    return {.kind = Place, .control = control, .name = name, .usual = 4, .most = 8, .codes = placeCodes};
}

struct PictureFilter {
    int page; // its template
    std::string section;
    std::vector<FilterValue> values;
    void (*change)(const FilterCall& call);
    PreviewFilter::Reach reach = PreviewFilter::Pixels;
    std::vector<int> countsAll = {}; // switches that make the result depend on all pixels of the picture
    bool movesPixels = false;        // and their transparency with them
    bool followsZoom = false;        // too slow for whole pictures: the preview shows what is seen, never more

    // For pages whose controls depend on each other or on the picture.
    void (*limit)(std::vector<FilterValue>& values, SIZE picture) = nullptr;
    void (*follow)(HWND page, const FilterValues& values) = nullptr; // after each change
};

PreviewFilter::Reach ReachOf(const PictureFilter& filter, const FilterValues& values);

// All pages that are described like this.
const PictureFilter* FindPictureFilter(int page);    // null: it has a class of its own
const std::vector<PictureFilter>& PhotoFilters();    // better
const std::vector<PictureFilter>& ArtisticFilters(); // different
