// DrawText(): lines, alignment, underlined access keys, and an ellipsis for texts that are too long.
#include <algorithm>
#include <string>

#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"
#include "platform/graphics/text_clusters.h"

namespace {
constexpr std::string_view dots = "...";

struct Line {
    std::string text;
    size_t key = std::string::npos; // byte position of the underlined character
    int width = 0;
};

// Splits a text into lines for one rectangle and draws them. layOut() has to run first, as size()
// and draw() read the lines that it stores. endOfLine() needs only the rectangle's width and the
// format, so it also works without a layout.
class TextBox {
public:
    TextBox(HDC dc, const RECT& rect, UINT format)
        : dc(dc)
        , rect(rect)
        , format(format) {
        TEXTMETRIC metrics;
        GetTextMetrics(dc, &metrics);
        // Both sizes are at least 1 because other methods divide by them.
        lineHeight = std::max(metrics.tmHeight, 1);
        tabWidth = std::max(metrics.tmAveCharWidth * 8, 1);
    }

    void layOut(std::string_view text);
    SIZE size() const;
    int top() const;
    void draw() const;
    size_t endOfLine(std::string_view text) const;

private:
    bool has(UINT flag) const { return (format & flag) != 0; }
    std::string withoutPrefixes(std::string_view text, size_t& key) const;
    void breakParagraph(std::string_view text, size_t key);
    void addLine(std::string_view text, size_t key);
    size_t fitting(std::string_view text, int width) const;
    int widthOf(std::string_view text) const;
    void shorten(Line& line, UINT how) const;
    void shortenLines();
    int leftOf(const Line& line) const;
    void drawLine(const Line& line, int x, int y) const;
    void underline(const Line& line, int x, int y) const;

    HDC dc;
    RECT rect;
    UINT format;
    int lineHeight = 1, tabWidth = 1;
    std::vector<Line> lines;
};

// Removes the prefixes: "&File" underlines the F, "&&" is one "&".
std::string TextBox::withoutPrefixes(std::string_view text, size_t& key) const {
    if (has(DT_NOPREFIX)) return std::string(text);
    std::string clean;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '&' && i + 1 < text.size()) {
            // `key` is a position in the cleaned text. A later prefix replaces an earlier one, so
            // "&a&b" underlines the b. With DT_HIDEPREFIX the prefixes vanish without setting a
            // key.
            if (text[i + 1] != '&' && !has(DT_HIDEPREFIX)) key = clean.size();
            ++i;
        } else if (text[i] == '&') {
            // A single & at the end of the text is dropped.
            break;
        }
        clean += text[i];
    }
    return clean;
}

void TextBox::layOut(std::string_view text) {
    size_t key = std::string::npos;
    const std::string clean = withoutPrefixes(text, key);
    if (has(DT_SINGLELINE)) {
        std::string line = clean;
        std::ranges::replace_if(
            line, [](char c) { return c == '\r' || c == '\n'; }, ' ');
        addLine(line, key);
    } else {
        // The condition allows start == size, so a text that is empty without its prefixes still
        // gets one line. "a\n\nb" gives three lines, the second of them empty.
        for (size_t start = 0; start <= clean.size();) {
            const size_t end = std::min(clean.find_first_of("\r\n", start), clean.size());
            // If the key lies before this line, the unsigned subtraction wraps to a huge number,
            // which addLine() takes as no key. That also holds for npos less a start.
            breakParagraph(std::string_view(clean).substr(start, end - start), key - start);
            start = end + (clean.compare(end, 2, "\r\n") == 0 ? 2 : 1);
            if (start == clean.size()) break; // a line end at the end of the text doesn't begin another line
        }
    }
    shortenLines();
}

// Adds a line even for an empty paragraph. Spaces at a break belong to neither line: if "ab  cd"
// breaks at 2, the next line starts at 4 and the key moves back by 4. The loop ends only because
// endOfLine() returns more than 0 for a text that isn't empty.
void TextBox::breakParagraph(std::string_view text, size_t key) {
    do {
        const size_t end = has(DT_WORDBREAK) ? endOfLine(text) : text.size();
        const size_t next = end < text.size() ? std::min(text.find_first_not_of(' ', end), text.size()) : end;
        addLine(text.substr(0, end), key);
        text.remove_prefix(next);
        key -= next;
    } while (!text.empty());
}

// Lines break at spaces and beside ideographs. A word that is wider than the box gets a line of its own.
size_t TextBox::endOfLine(std::string_view text) const {
    const size_t fits = fitting(text, rect.width());
    if (fits == text.size()) return fits;
    const auto isIdeograph = [](char32_t c) { return c >= 0x2E80 && c <= 0xD7FF; };
    size_t best = 0;
    bool inWord = false;
    char32_t before = 0;
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const char32_t character = nextCodePoint(text, at);
        // Only the first space after a word is a place to break, so further spaces don't count
        // towards the line's width, and spaces at the start can't produce an empty line.
        const bool breaks = character == ' ' ? inWord : start > 0 && (isIdeograph(character) || isIdeograph(before));
        if (breaks) {
            // `best` is the last break that fits. For "ab cd ef" with 4 bytes fitting, the break
            // at 5 is too far and 2 is returned. For "abcdef gh" with 3 fitting there is no
            // earlier break, so the whole first word is returned.
            if (start > fits && best > 0) return best;
            best = start;
            if (start > fits) return best;
        }
        inWord = character != ' ';
        before = character;
    }
    return best > 0 && text.size() > fits ? best : text.size();
}

void TextBox::addLine(std::string_view text, size_t key) {
    lines.push_back({std::string(text), key < text.size() ? key : std::string::npos, widthOf(text)});
}

int TextBox::widthOf(std::string_view text) const {
    int x = 0;
    for (;;) {
        const size_t tab = has(DT_EXPANDTABS) ? text.find('\t') : std::string_view::npos;
        SIZE size;
        GetTextExtentPoint(dc, text.substr(0, tab), &size);
        x += size.cx;
        if (tab == std::string_view::npos) return x;
        // A tab leads to the next multiple of tabWidth, even from a multiple: with a width of 40,
        // both 40 and 55 lead to 80. Positions count from the line's start, so a text from the
        // middle of a line can measure differently. fitting() and drawLine() must use the same
        // stops.
        x = (x / tabWidth + 1) * tabWidth;
        text.remove_prefix(tab + 1);
    }
}

// Returns how many bytes from the start fit into the width. It measures piece by piece between
// tabs, since the room left for a piece depends on the tab stop before it.
size_t TextBox::fitting(std::string_view text, int width) const {
    size_t start = 0;
    for (int x = 0; x <= width;) {
        const size_t tab = has(DT_EXPANDTABS) ? text.find('\t', start) : std::string_view::npos;
        const std::string_view piece = text.substr(start, tab == std::string_view::npos ? tab : tab - start);
        size_t fits = 0;
        GetTextExtentExPoint(dc, piece, width - x, &fits, nullptr, nullptr);
        if (fits < piece.size() || tab == std::string_view::npos) return start + fits;
        x = (x + widthOf(piece)) / tabWidth * tabWidth + tabWidth;
        start = tab + 1;
    }
    return start;
}

void TextBox::shorten(Line& line, UINT how) const {
    const int room = rect.width() - widthOf(dots);
    std::string head = line.text, tail;
    // The last name of a path is the most informative part, so it is kept. A slash at the end belongs to it.
    const bool isPath = how & DT_PATH_ELLIPSIS && head.find(" / ") == head.npos; // not "Anna / Ben"
    // The search starts before the last character, so "/usr/lib/" yields the name "/lib/" and not
    // just "/".
    const size_t slash = isPath && head.size() > 1 ? head.find_last_of("/\\", head.size() - 2) : head.npos;
    if (slash != head.npos) {
        const std::string name = head.substr(slash);
        // Words before the path say what it is for: "Copies go to /home".
        const size_t space = head.starts_with('/') ? head.npos : head.find(" /");
        const std::string words = space == head.npos ? "" : head.substr(0, space + 1);
        if (widthOf(words + name) <= room) {
            // The name stays whole and the part before it gives way: "/home/anna/report.txt" may
            // become "/home/a.../report.txt".
            tail = name;
            head.resize(slash);
        } else if (slash > words.size() && head[words.size()] == '/') { // lists also shorten texts like "and/or"
            // Even the name is too wide here, so the folders before it are replaced by dots and
            // the end of the name is cut below, which adds a second ellipsis.
            head = words + std::string(dots) + name;
            // The text before the name has changed, so the key's position no longer fits.
            line.key = std::string::npos;
        }
    }
    // `room` is negative if the box is narrower than the dots; then nothing of the head is kept.
    const size_t kept = fitting(head, std::max(room - widthOf(tail), 0));
    line.text = head.substr(0, kept) + std::string(dots) + tail;
    if (line.key != std::string::npos && line.key >= kept) line.key = std::string::npos;
    line.width = widthOf(line.text);
}

void TextBox::shortenLines() {
    const UINT how = format & (DT_END_ELLIPSIS | DT_PATH_ELLIPSIS | DT_WORD_ELLIPSIS);
    if (!how) return;
    // A box of height 50 with lines of 20 shows two whole lines; one line is kept even in a lower
    // box.
    const size_t visible = size_t(std::max(rect.height() / lineHeight, 1));
    const bool cutBelow = lines.size() > visible && has(DT_END_ELLIPSIS) && !has(DT_CALCRECT) && !has(DT_NOCLIP);
    if (cutBelow) {
        lines.resize(visible);
        // Shows that lines are missing below, even if this last line fits the width.
        lines.back().text += dots;
        lines.back().width = widthOf(lines.back().text);
    }
    for (Line& line : lines) {
        const bool last = &line == &lines.back();
        // Without DT_WORD_ELLIPSIS only the last line is shortened.
        if (line.width <= rect.width() || !(last || (how & DT_WORD_ELLIPSIS))) continue;
        // Takes off the dots added above, because shorten() adds its own.
        if (cutBelow && last) line.text.resize(line.text.size() - dots.size());
        shorten(line, how);
    }
}

SIZE TextBox::size() const {
    SIZE size{0, int(lines.size()) * lineHeight};
    for (const Line& line : lines)
        size.cx = std::max(size.cx, line.width);
    return size;
}

// Vertical alignment applies only to single lines, and not while the size is being calculated.
int TextBox::top() const {
    if (!has(DT_SINGLELINE) || has(DT_CALCRECT)) return rect.top;
    if (has(DT_VCENTER)) return rect.top + (rect.height() - lineHeight) / 2;
    return has(DT_BOTTOM) ? rect.bottom - lineHeight : rect.top;
}

int TextBox::leftOf(const Line& line) const {
    if (has(DT_CENTER)) return rect.left + (rect.width() - line.width) / 2;
    return has(DT_RIGHT) ? rect.right - line.width : rect.left;
}

void TextBox::draw() const {
    // The positions calculated here are top left corners, so the caller's alignment is replaced
    // while drawing and restored afterwards.
    const UINT align = SetTextAlign(dc, TA_LEFT | TA_TOP);
    int y = top();
    for (const Line& line : lines) {
        if (!has(DT_NOCLIP) && y >= rect.bottom) break;
        drawLine(line, leftOf(line), y);
        y += lineHeight;
    }
    SetTextAlign(dc, align);
}

void TextBox::drawLine(const Line& line, int x, int y) const {
    // Clipping is requested only for lines that cross the rectangle's edge.
    const bool outside = x < rect.left || y < rect.top || x + line.width > rect.right || y + lineHeight > rect.bottom;
    const UINT options = outside && !has(DT_NOCLIP) ? UINT(ETO_CLIPPED) : 0;
    std::string_view text = line.text;
    for (int start = 0;;) {
        const size_t tab = has(DT_EXPANDTABS) ? text.find('\t') : std::string_view::npos;
        const std::string_view piece = text.substr(0, tab);
        ExtTextOut(dc, x + start, y, options, &rect, piece);
        if (tab == std::string_view::npos) break;
        start = (start + widthOf(piece)) / tabWidth * tabWidth + tabWidth;
        text.remove_prefix(tab + 1);
    }
    if (line.key != std::string::npos) underline(line, x, y);
}

void TextBox::underline(const Line& line, int x, int y) const {
    const std::string_view text = line.text;
    // Clusters are measured from the last tab before the key, because each piece between tabs is
    // drawn by itself. If the key is a tab, `start` lies behind it, the difference below wraps,
    // and no cluster is found.
    const size_t tab = has(DT_EXPANDTABS) ? text.rfind('\t', line.key) : std::string_view::npos;
    const size_t start = tab == std::string_view::npos ? 0 : tab + 1;
    const std::vector<TextCluster> clusters = GetTextClusters(dc, text.substr(start));
    // Finds the first cluster that ends after the key: with ends at 1, 3 and 4, key 2 belongs to
    // the cluster ending at 3, which is underlined as a whole.
    const auto key = std::ranges::upper_bound(clusters, line.key - start, {}, &TextCluster::end);
    if (key == clusters.end()) return;
    const int left = x + widthOf(text.substr(0, start));
    TEXTMETRIC metrics;
    GetTextMetrics(dc, &metrics);
    const int thickness = std::max(metrics.tmHeight / 15, 1);
    RECT bar{left + key->left, y + metrics.tmAscent + thickness, left + key->right,
             y + metrics.tmAscent + 2 * thickness};
    // The bar is a filled rectangle and not text, so ETO_CLIPPED doesn't apply to it and it is cut
    // to the rectangle here.
    if (!has(DT_NOCLIP))
        bar = {std::max(bar.left, rect.left), std::max(bar.top, rect.top), std::min(bar.right, rect.right),
               std::min(bar.bottom, rect.bottom)};
    if (!bar.empty()) FillSolidRect(dc, bar, GetTextColor(dc));
}
} // namespace

int DrawText(HDC dc, std::string_view text, RECT* rect, UINT format) {
    TEXTMETRIC metrics;
    if (!rect || !GetTextMetrics(dc, &metrics)) return 0;
    if (text.empty()) {
        // An empty text shrinks the rectangle to its top left corner.
        if (format & DT_CALCRECT) *rect = {rect->left, rect->top, rect->left, rect->top};
        return 0;
    }
    TextBox box(dc, *rect, format);
    box.layOut(text);
    const SIZE size = box.size();
    if (format & DT_CALCRECT) {
        rect->right = rect->left + size.cx;
        rect->bottom = rect->top + size.cy;
        return size.cy;
    }
    box.draw();
    // Returns the distance from the rectangle's top to the text's bottom. A line of height 20
    // centred in a box of 100 starts at 40 and gives 60.
    return box.top() - rect->top + size.cy;
}

size_t GetLineEnd(HDC dc, std::string_view text, int width) {
    // The height of 0 has no effect, as endOfLine() looks only at the width.
    return TextBox(dc, {0, 0, width, 0}, DT_WORDBREAK).endOfLine(text);
}
