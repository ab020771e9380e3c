// Letters along a path: their positions, rotations and outlines.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "v3_engine/document/text_metrics.h"
#include "v3_engine/geometry/node_path.h"

// For one or several lines, in document units. Lines end with \r\n. Texts are bytes in the code page of the style.
class CV3PathLetters {
public:
    explicit CV3PathLetters(const CV3TextStyle& style)
        : style(style)
        , metrics(CV3FontMetrics::Of(style)) {}

    int GetWidth(char letter) const;
    int GetLongestLine(std::string_view text) const;
    int GetLinePitch() const;
    // The offset by this number of lines, perpendicular to the beginning of the path.
    POINT GetLineOffset(std::span<const POINT> path, size_t lines = 1) const;

    struct Placed {
        char letter;
        POINT origin; // on the baseline
        double degrees;
    };
    // fixedAngle: the rotation of all letters in degrees; null: they are rotated with the path.
    std::vector<Placed> Place(std::string_view text, std::span<const POINT> path, const int* fixedAngle) const;
    // For a caret: also returns the end of each line, as a letter with the code \r.
    std::vector<Placed> PlaceWithEnds(std::string_view text, std::span<const POINT> path, const int* fixedAngle) const;
    // The box around a letter, rotated with it, clockwise from its upper left corner. The end of a line has the size of
    // a blank.
    using Cell = std::array<POINT, 4>;
    Cell GetCell(const Placed& letter) const;
    // Returns closed contours for each letter; none for blanks.
    std::vector<std::vector<NodePath>> GetOutlines(std::span<const Placed> letters) const;

    // Breaks lines that are longer than `length`, at blanks if possible, else within words.
    std::string Wrap(std::string_view text, double length) const;

private:
    std::vector<Placed> placeLine(std::string_view line, std::span<const int> widths, size_t number,
                                  std::span<const POINT> path, const int* fixedAngle) const;
    std::vector<int> getWidths(std::string_view line) const;

    CV3TextStyle style;
    std::shared_ptr<const CV3FontMetrics> metrics;
};

std::vector<std::string_view> linesOf(std::string_view text);
