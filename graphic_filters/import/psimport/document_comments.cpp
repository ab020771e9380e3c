/*
 * Finds the program in the bytes of a file and collects what its comments tell. readComments()
 * goes from one "%%" to the next and hands each line that begins so to collectors for the box, the
 * pages and the fonts. These keep state between lines, since values can be put off to the end and
 * lists can continue, so the lines must come in file order.
 */
#include "graphic_filters/import/psimport/document_comments.h"

#include <charconv>
#include <vector>

#include "platform/base/bytes.h"
#include "platform/base/reader.h"
#include "platform/base/text.h"

namespace {
// In points: 500 inches.
constexpr double largestSide = 36000;

std::vector<std::string_view> wordsOf(std::string_view text) {
    std::vector<std::string_view> words;
    constexpr std::string_view blanks = " \t";
    for (size_t at; (at = text.find_first_not_of(blanks)) != text.npos;) {
        text.remove_prefix(at);
        // The words are views into `text` and are valid as long as it is.
        words.push_back(text.substr(0, text.find_first_of(blanks)));
        text.remove_prefix(words.back().size());
    }
    return words;
}

std::optional<double> numberOf(std::string_view word) {
    double value = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value, std::chars_format::fixed);
    // The whole word must be a number. The fixed format doesn't read exponents, so "1e3" stops at
    // the "e" and is refused.
    if (error != std::errc() || end != word.data() + word.size()) return std::nullopt;
    return value;
}

std::optional<RealBox> boxOf(const std::vector<std::string_view>& words) {
    if (words.size() < 4) return std::nullopt;
    double sides[4];
    for (size_t i = 0; i < 4; ++i) {
        const auto number = numberOf(words[i]);
        if (!number) return std::nullopt;
        sides[i] = *number;
    }
    return RealBox{{sides[0], sides[1]}, {sides[2], sides[3]}};
}

std::optional<int> countOf(const std::vector<std::string_view>& words) {
    const auto number = words.empty() ? std::nullopt : numberOf(words[0]);
    // The limit keeps the conversion to int in range. 2.5 is refused, and so is NaN, which differs
    // from its own floor.
    if (!number || *number != std::floor(*number) || std::abs(*number) > 1e9) return std::nullopt;
    return int(*number);
}

// The value of a comment. The first one is valid, except if it is "(atend)": then it is the last one in the file.
template <typename Answer>
class Comment {
public:
    Comment(std::string_view name, std::optional<Answer> (*read)(const std::vector<std::string_view>&))
        : name(name)
        , read(read) {}
    void look(std::string_view line) {
        // After "(atend)", isPutOff stays true, so each later readable value replaces the previous
        // one. Unreadable values change nothing.
        if (!line.starts_with(name) || (isFound && !isPutOff)) return;
        const auto words = wordsOf(line.substr(name.size()));
        if (!words.empty() && lowerText(words[0]).find("atend") != std::string::npos) {
            isPutOff = true;
        } else if (const auto found = read(words)) {
            answer = *found;
            isFound = true;
        }
    }
    Answer answer{};
    bool isFound = false;

private:
    std::string_view name;
    std::optional<Answer> (*read)(const std::vector<std::string_view>&);
    bool isPutOff = false;
};

// Lists may continue in further lines. Words that aren't font names do no harm.
class FontComments {
public:
    void look(std::string_view line) {
        constexpr std::string_view further = "%%+", beginnings[] = {"%%DocumentFonts:", "%%DocumentNeededResources:"};
        // `start` is also the sign that the line belongs to a list, since the beginnings aren't
        // empty. A continuation counts only while a list is open.
        size_t start = isOpen && line.starts_with(further) ? further.size() : 0;
        for (const std::string_view beginning : beginnings)
            if (line.starts_with(beginning)) start = beginning.size();
        // Another comment closes the list. Ordinary program lines don't, since readComments()
        // doesn't pass them on.
        isOpen = start > 0;
        if (!isOpen) return;
        constexpr size_t most = 100;
        for (const std::string_view word : wordsOf(line.substr(start)))
            if (names.size() < most) names.emplace_back(word);
    }
    std::vector<std::string> names;

private:
    bool isOpen = false;
};
} // namespace

DocumentComments readComments(std::string_view program) {
    Comment<RealBox> box("%%BoundingBox:", boxOf);
    Comment<int> pages("%%Pages:", countOf);
    FontComments fonts;
    int inner = 0; // the nesting level of embedded documents
    for (size_t at = 0; at < program.size(); ++at) {
        at = program.find("%%", at);
        if (at == program.npos) break;
        const size_t end = std::min(program.find_first_of("\r\n", at), program.size());
        const std::string_view line = program.substr(at, end - at);
        // "%%" within a line isn't a comment of this kind; the rest of that line is skipped.
        const bool isComment = at == 0 || program[at - 1] == '\n' || program[at - 1] == '\r';
        at = end;
        if (!isComment) continue;
        if (line.starts_with("%%BeginDocument")) ++inner;
        if (line.starts_with("%%EndDocument")) --inner;
        // Before the test of the level, so that fonts of embedded documents are listed too. Their
        // boxes and pages don't apply to the whole file.
        fonts.look(line);
        if (inner > 0) continue;
        box.look(line);
        pages.look(line);
    }
    DocumentComments result;
    const RealBox& found = box.answer;
    // An empty or huge box is treated like a missing one.
    if (!found.isEmpty() && found.width() <= largestSide && found.height() <= largestSide) result.box = found;
    // A missing count, 0 and negative numbers all give one page.
    result.pages = std::max(pages.answer, 1);
    // Only the first line counts, as in "%!PS-Adobe-3.0 EPSF-3.0".
    result.isEncapsulated = program.substr(0, program.find_first_of("\r\n")).find(" EPSF") != program.npos;
    result.fonts = std::move(fonts.names);
    return result;
}

std::string_view programOf(std::span<const uint8_t> file) {
    constexpr uint32_t dosMark = 0xC6D3D0C5;
    ByteReader reader(file);
    if (reader.u32() == dosMark) {
        const uint32_t start = reader.u32(), length = reader.u32();
        // The header gives the start and length of the program. The length is limited to what the
        // file holds after the start; if the start can't be reached, the whole file is used.
        if (reader.seek(start)) file = file.subspan(start, std::min<size_t>(length, reader.left()));
    }
    return asText(file);
}

bool isPdf(std::span<const uint8_t> file) {
    const std::string_view text(reinterpret_cast<const char*>(file.data()), std::min<size_t>(file.size(), 1024));
    return text.starts_with("%PDF-");
}
