/*
 * Splits a field's text into lines and converts between byte positions and pixels. layOut stores a
 * copy of the text with the font, wrap width and password character, and the other methods work
 * from these, so it has to run before them; it leaves at least one line even for an empty text.
 * Questions about single places go through clusters, which measures a line anew on each call and
 * stores nothing. Positions are byte offsets into the whole text, while pixels count from the
 * start of a line.
 */
#include "platform/windows/controls/edit_lines.h"

#include <algorithm>
#include <limits>

#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/control.h"

void EditLines::layOut(std::string_view newText, HFONT newFont, bool multiLine, int wrapWidth,
                       char32_t passwordCharacter) {
    // Font and wrap width decide where lines break, so old lines are reused only if both are the
    // same.
    const bool continues = multiLine && !lines.empty() && newFont == font && wrapWidth == wrapped;
    // Must run before text is overwritten, since it compares the new text with the old one.
    const size_t unchanged = continues ? keepLines(newText) : 0;
    text = newText;
    font = newFont;
    wrapped = wrapWidth;
    password = passwordCharacter;
    height = textLineHeight(font);
    if (unchanged == 0) lines.clear();
    if (!multiLine) {
        lines.push_back({0, text.size()});
        return;
    }
    for (size_t start = unchanged;;) {
        size_t end = text.find('\n', start);
        bool last = end == std::string::npos;
        size_t next = last ? text.size() : end + 1;
        if (last) end = text.size();
        if (!last && end > start && text[end - 1] == '\r') --end;
        addWrapped(start, end, wrapWidth);
        if (last) return;
        start = next;
    }
}

// Keeps the lines that haven't changed: logs grow at their end, and laying out all lines again would take longer with
// each new one. Returns the start of the first line that may differ.
size_t EditLines::keepLines(std::string_view newText) {
    const size_t lastLine = text.rfind('\n') + 1;
    if (lastLine == 0 || !newText.starts_with(std::string_view(text).substr(0, lastLine))) return 0;
    std::erase_if(lines, [lastLine](const Line& line) { return line.start >= lastLine; });
    return lastLine;
}

// A wrapped line ends behind its last blank, where the next one starts. If 9 bytes of "one two
// three" fit, the last blank is at 7 and the cut at 8. With width 0 there is no dc, and the range
// becomes a single line.
void EditLines::addWrapped(size_t start, size_t end, int wrapWidth) {
    HDC dc = wrapWidth > 0 ? CreateCompatibleDC(nullptr) : nullptr;
    HFONT old = dc ? SelectObject(dc, font) : nullptr;
    while (dc) {
        std::string_view rest = std::string_view(text).substr(start, end - start);
        size_t fits = 0;
        GetTextExtentExPoint(dc, rest, wrapWidth, &fits, nullptr, nullptr);
        if (fits >= rest.size()) break;
        size_t blank = rest.rfind(' ', fits);
        // Without a usable blank, the cut is where the width ends, but at least behind the first
        // character. Otherwise the loop wouldn't advance when not even one character fits.
        size_t cut = blank != std::string_view::npos && blank > 0 ? blank + 1 : std::max(fits, nextBorder(rest, 0));
        lines.push_back({start, start + cut});
        start += cut;
    }
    lines.push_back({start, end});
    if (!dc) return;
    SelectObject(dc, old);
    DeleteDC(dc);
}

size_t EditLines::lineOf(size_t position) const {
    // Finds the first line that starts behind the position and goes one back. A position where one
    // wrapped line ends and the next starts thus belongs to the later line.
    auto after = std::upper_bound(lines.begin(), lines.end(), position,
                                  [](size_t value, const Line& line) { return value < line.start; });
    return after == lines.begin() ? 0 : size_t(after - lines.begin()) - 1;
}

std::string EditLines::shown(size_t from, size_t to) const {
    std::string_view part = std::string_view(text).substr(from, to - from);
    if (!password) return displayText(part);
    std::string result;
    for (size_t i = codePointCount(part); i > 0; --i)
        appendCodePoint(result, password);
    return result;
}

// The displayed text may have other bytes than the original (password characters), but the same number of characters.
std::vector<TextCluster> EditLines::clusters(size_t index) const {
    const Line& line = lines[std::min(index, lines.size() - 1)];
    const std::string drawn = shown(line.start, line.end);
    HDC dc = CreateCompatibleDC(nullptr);
    HFONT old = SelectObject(dc, font);
    std::vector<TextCluster> found = GetTextClusters(dc, drawn);
    SelectObject(dc, old);
    DeleteDC(dc);
    size_t position = line.start;
    for (TextCluster& cluster : found) {
        // Counts the drawn characters of a cluster and walks over as many in the text, so the
        // clusters have to come in text order. For "žl" drawn as "**", the bytes 0-1 and 1-2
        // become 0-2 and 2-3, as "ž" has two bytes.
        const size_t characters =
            codePointCount(std::string_view(drawn).substr(cluster.start, cluster.end - cluster.start));
        cluster.start = position;
        for (size_t i = characters; i > 0; --i)
            position = nextBorder(text, position);
        cluster.end = position;
    }
    return found;
}

static int caretAt(const std::vector<TextCluster>& clusters, size_t position) {
    if (clusters.empty()) return 0;
    // The first cluster that ends behind the position holds the caret at its front; at the end of
    // the line there is none, so the caret stands behind the last one.
    const auto at = std::ranges::upper_bound(clusters, position, {}, &TextCluster::end);
    return at == clusters.end() ? clusters.back().behind() : at->before();
}

int EditLines::x(size_t position) const { return caretAt(clusters(lineOf(position)), position); }

int EditLines::width(size_t line) const { return textSize(font, shown(lines[line].start, lines[line].end)).cx; }

size_t EditLines::positionAt(size_t index, int x) const {
    const std::vector<TextCluster> all = clusters(index);
    if (all.empty()) return lines[std::min(index, lines.size() - 1)].start;
    const auto distance = [x](const TextCluster& cluster) {
        return x < cluster.left ? cluster.left - x : std::max(x - cluster.right + 1, 0);
    };
    const TextCluster& nearest = *std::ranges::min_element(all, {}, distance);
    // In a cluster from 10 to 20, x = 14 gives its start and 15 its end. From right to left it is
    // the other way round, as the text starts at the right side there.
    const bool leftHalf = x < (nearest.left + nearest.right) / 2;
    return leftHalf != nearest.rightToLeft ? nearest.start : nearest.end;
}

std::vector<std::pair<int, int>> EditLines::spans(size_t line, size_t from, size_t to) const {
    std::vector<std::pair<int, int>> found;
    for (const TextCluster& cluster : clusters(line)) {
        if (cluster.end <= from || cluster.start >= to) continue;
        // Adjoining clusters are merged: 0-10 and 10-20 become 0-20. Letters that run to the left
        // join at the other side: 40-50 and then 30-40 become 30-50.
        if (!found.empty() && found.back().second == cluster.left)
            found.back().second = cluster.right;
        else if (!found.empty() && found.back().first == cluster.right)
            found.back().first = cluster.left;
        else
            found.emplace_back(cluster.left, cluster.right);
    }
    return found;
}

size_t EditLines::border(size_t position, Side side) const {
    for (const TextCluster& cluster : clusters(lineOf(position)))
        if (cluster.start < position && position < cluster.end)
            return side == Side::Before ? cluster.start : cluster.end;
    return position;
}

std::optional<size_t> EditLines::beside(size_t position, Side side) const {
    const size_t line = lineOf(position);
    const std::vector<TextCluster> all = clusters(line);
    if (std::ranges::none_of(all, &TextCluster::rightToLeft)) return {};
    const int from = caretAt(all, position);
    size_t best = position;
    int nearest = std::numeric_limits<int>::max();
    const auto consider = [&](size_t border) {
        // way is the distance in the wanted direction; borders on the other side or at the same x
        // have none and are skipped. If no border remains, the position itself is returned.
        const int x = caretAt(all, border), way = side == Side::Before ? from - x : x - from;
        if (way <= 0 || way >= nearest) return;
        nearest = way;
        best = border;
    };
    for (const TextCluster& cluster : all)
        consider(cluster.start);
    // The starts of the clusters don't include the end of the line, where the caret can stand,
    // too.
    consider(lines[line].end);
    return best;
}
