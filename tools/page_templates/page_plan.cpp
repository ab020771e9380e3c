/*
 * Turns a template's text into the rectangles and text fields of one page. The constructor of
 * PagePlan reads lists of numbers from the "Page" section through numbersIn, and the length of
 * each list decides whether an entry counts. Pictures become rectangles in document units at once,
 * while texts stay in millimetres until place() is called.
 */
#include "tools/page_templates/page_plan.h"

#include <charconv>

#include "platform/base/numbers.h"

namespace {
constexpr double unitsPerMillimetre = 1000;

// Steps one character ahead after each failed read, so whatever stands between numbers separates
// them: "10, 20.5 mm" gives 10 and 20.5. A missing key gives an empty list.
std::vector<double> numbersIn(const IniText& file, const std::string& key) {
    std::vector<double> numbers;
    const std::string text = file.value("Page", key).value_or("");
    for (const char *at = text.data(), *end = at + text.size(); at < end;) {
        double number = 0;
        const auto read = std::from_chars(at, end, number);
        if (read.ec == std::errc()) numbers.push_back(number);
        at = read.ec == std::errc() ? read.ptr : at + 1;
    }
    return numbers;
}

std::optional<PlannedText> textIn(const IniText& file, const std::string& key) {
    const auto n = numbersIn(file, key);
    if (n.size() < 5) return {};
    return PlannedText{n[0], n[1], n[2], n[3], n[4], false};
}

// The far edges are converted from the sum, not from a rounded width: x 10 and width 50 give
// cutHalf(10000) and cutHalf(60000).
RECT box(double x, double y, double width, double height) {
    const auto units = [](double length) { return cutHalf(length * unitsPerMillimetre); };
    return {units(x), units(y), units(x + width), units(y + height)};
}
} // namespace

RECT PlannedText::place() const { return box(x, y, width, height); }

PagePlan::PagePlan(const IniText& file) {
    if (const auto n = numbersIn(file, "Size"); n.size() == 2) {
        const RECT sheet = box(0, 0, n[0], n[1]);
        size = {sheet.right, sheet.bottom};
    }
    showsWholePictures = file.value("General", "DefTrim") == "Fit";
    header = textIn(file, "Header");
    footer = textIn(file, "Footer");
    // Texts below each picture: height of the field and size of the letters.
    const auto title = numbersIn(file, "Title"), description = numbersIn(file, "Description");
    const bool centred = file.value("Page", "CentredTitles").has_value();
    // Keys count up from Pictures1, and the first one with fewer than four numbers ends the loop,
    // so blocks after a gap are not read.
    for (int block = 1;; ++block) {
        // x, y, width and height of the first picture; number of columns and rows; distances between them
        const auto n = numbersIn(file, "Pictures" + std::to_string(block));
        if (n.size() < 4) break;
        const int columns = n.size() > 5 ? int(n[4]) : 1, rows = n.size() > 5 ? int(n[5]) : 1;
        for (int i = 0; i < columns * rows; ++i) {
            // The distances run from one left or top edge to the next. With two columns, x 10 and
            // distance 70, picture 3 lies in column 1 of row 1 at x 80.
            const double x = n[0] + (n.size() > 7 ? i % columns * n[6] : 0),
                         y = n[1] + (n.size() > 7 ? i / columns * n[7] : 0);
            pictures.push_back(box(x, y, n[2], n[3]));
            // Texts start 1 mm below the picture. With y 20, height 50 and titles 6 high, the
            // title lies at 71 and the description at 77; without titles the description takes 71.
            double below = y + n[3] + 1;
            if (title.size() == 2) {
                titles.push_back({x, below, n[2], title[0], title[1], centred});
                below += title[0];
            }
            if (description.size() == 2)
                descriptions.push_back({x, below, n[2], description[0], description[1], centred});
        }
    }
}
