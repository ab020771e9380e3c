#include "platform/windows/controls/edit_lines.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/control.h"

void EditLines::layOut(std::string_view newText, HFONT newFont, bool multiLine, int wrapWidth,
                       char32_t passwordCharacter) {
    text = newText;
    font = newFont;
    password = passwordCharacter;
    height = textLineHeight(font);
    lines.clear();
    if (!multiLine) {
        lines.push_back({0, text.size()});
        return;
    }
    for (size_t start = 0;;) {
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

void EditLines::addWrapped(size_t start, size_t end, int wrapWidth) {
    HDC dc = wrapWidth > 0 ? CreateCompatibleDC(nullptr) : nullptr;
    HFONT old = dc ? SelectObject(dc, font) : nullptr;
    while (dc) {
        std::string_view rest = std::string_view(text).substr(start, end - start);
        size_t fits = 0;
        GetTextExtentExPoint(dc, rest, wrapWidth, &fits, nullptr, nullptr);
        if (fits >= rest.size()) break;
        size_t blank = rest.rfind(' ', fits);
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

int EditLines::x(size_t position) const {
    const Line& line = lines[lineOf(position)];
    return textSize(font, shown(line.start, std::min(position, line.end))).cx;
}

int EditLines::width(size_t line) const { return textSize(font, shown(lines[line].start, lines[line].end)).cx; }

size_t EditLines::positionAt(size_t index, int x) const {
    const Line& line = lines[std::min(index, lines.size() - 1)];
    std::string drawn = shown(line.start, line.end);
    HDC dc = CreateCompatibleDC(nullptr);
    HFONT old = SelectObject(dc, font);
    size_t fits = 0;
    GetTextExtentExPoint(dc, drawn, std::max(x, 0), &fits, nullptr, nullptr);
    SelectObject(dc, old);
    DeleteDC(dc);
    // What is shown may have other bytes than the text, but as many characters.
    size_t position = line.start;
    for (size_t i = codePointCount(std::string_view(drawn).substr(0, fits)); i > 0; --i)
        position = nextBorder(text, position);
    if (position >= line.end) return line.end;
    size_t next = nextBorder(text, position);
    int middle = (textSize(font, shown(line.start, position)).cx + textSize(font, shown(line.start, next)).cx) / 2;
    return x < middle ? position : next;
}
