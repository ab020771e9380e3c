// Letters along a path: where each stands, how it is turned, and its outline.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "v3_engine/document/text_metrics.h"
#include "v3_engine/geometry/node_path.h"

// Of one line or several, in document units. Lines end with \r\n; texts are bytes in the code page of their style.
class CV3PathLetters {
public:
    explicit CV3PathLetters(const CV3TextStyle& style)
        : style(style)
        , metrics(CV3FontMetrics::Of(style)) {}

    int GetWidth(char letter) const;
    int GetLongestLine(std::string_view text) const;
    int GetLinePitch() const;
    // Across the path's beginning, over so many lines.
    POINT GetLineOffset(std::span<const POINT> path, size_t lines = 1) const;

    struct Placed {
        char letter;
        POINT origin; // on the baseline
        double degrees;
    };
    // Letters turn with the path, or all stand at one angle.
    std::vector<Placed> Place(std::string_view text, std::span<const POINT> path, const int* fixedAngle) const;
    // For a caret: each letter, and behind the last one of each line its end, which has the code \r.
    std::vector<Placed> PlaceWithEnds(std::string_view text, std::span<const POINT> path, const int* fixedAngle) const;
    // The box around a letter, turned with it, clockwise from its upper left corner. The end of a line is a blank.
    using Cell = std::array<POINT, 4>;
    Cell GetCell(const Placed& letter) const;
    // Closed contours. Blanks have none.
    std::vector<std::vector<NodePath>> GetOutlines(std::span<const Placed> letters) const;

    // Breaks lines at blanks, else within words, where they become longer than that.
    std::string Wrap(std::string_view text, double length) const;

private:
    std::vector<Placed> placeLine(std::string_view line, std::span<const int> widths, size_t number,
                                  std::span<const POINT> path, const int* fixedAngle) const;
    std::vector<int> getWidths(std::string_view line) const;

    CV3TextStyle style;
    std::shared_ptr<const CV3FontMetrics> metrics;
};

std::vector<std::string_view> linesOf(std::string_view text);
