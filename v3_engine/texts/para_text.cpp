#include "v3_engine/texts/para_text.h"

#include <optional>

#include "platform/base/text.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/document/document_data.h"

namespace {
const PersistentClass<CV3ParaText> texts("paragraph text");

// As files hold them. Whoever reads one measures its characters anew.
struct StoredChar {
    uint8_t code = 0, unused[3] = {};
    CV3CharSize size;
    uint32_t startsWord = 0, style = 0;
};
static_assert(sizeof(StoredChar) == 32);

std::shared_ptr<CV3TextStyles> stylesOf(const CV3Object& object) {
    return object.GetDocument() ? object.GetDocument()->GetTextStyles() : nullptr;
}
} // namespace

CV3CharMeasure::CV3CharMeasure(const CV3TextStyle& style, const CV3Mapper& mapper)
    : mapper(mapper)
    , size(double(style.size))
    , metrics(CV3FontMetrics::Of(style)) {}

// Sizes mean the em, but the cell was measured, which is larger by 87 / 77.
int32_t CV3CharMeasure::scaled(int32_t value) const {
    const int units = mapper.FromUnitsX(value * size, &CV3Unit::Of(CV3Unit::points)) / CV3FontMetrics::measuringHeight;
    return int32_t(int64_t(units) * 87 / 77);
}

CV3CharSize CV3CharMeasure::operator()(uint8_t code) const {
    using enum CV3TextChar::Code;
    uint8_t shown = code;
    if (code < space || code == hardSpace) shown = space;
    if (code == paragraphEnd) shown = paragraphMark;
    const CV3FontMetrics::Width& width = metrics->widths[shown];
    constexpr int tabSpaces = 6;
    const int advance = code == lineFeed ? 0 : code == tab ? tabSpaces * width.Total() : width.Total();
    return {scaled(advance), scaled(metrics->height), scaled(width.before), scaled(width.after),
            -scaled(metrics->descent)};
}

void CV3ParaText::Exchange(CV3Archive& archive, uint32_t version) {
    CV3UprightBox::Exchange(archive, version);
    exchangeCharacters(archive);
    exchangeParagraphs(archive);
}

void CV3ParaText::exchangeCharacters(CV3Archive& archive) {
    std::vector<CV3TextChar>& characters = content.characters;
    characters.resize(archive.Count(characters.size(), sizeof(uint32_t) + sizeof(StoredChar)));
    const CV3Mapper mapper(GetDocument() ? GetDocument()->GetMeasure() : CV3Measure(), CV3Unit::Of(CV3Unit::points));
    std::optional<CV3CharMeasure> measure; // of the characters that look like the one before
    uint32_t measured = 0;
    for (CV3TextChar& character : characters) {
        StoredChar stored;
        stored.code = character.code;
        stored.style = character.style.GetHandle();
        const CV3TextStyle* style = archive.IsLoading() ? nullptr : character.GetStyle();
        if (style && std::exchange(measured, stored.style) != stored.style) measure.emplace(*style, mapper);
        if (style) stored.size = (*measure)(character.code);
        if (!archive.Block(&stored, sizeof stored)) return archive.Fail(ArchiveCode::damaged);
        if (archive.IsLoading()) character = {stored.code, {stylesOf(*this), stored.style}};
    }
}

void CV3ParaText::exchangeParagraphs(CV3Archive& archive) {
    auto count = uint32_t(content.characters.size());
    archive.Value(count);
    for (int i = 0; i < 5; ++i)
        archive.Unused(); // where the caret was, and the selection
    archive.Value(typingStyle);
    auto paragraphs = int32_t(content.paragraphs.size());
    archive.Value(paragraphs);
    archive.Unused(); // the caret's paragraph
    constexpr size_t bytesEach = 3 * sizeof(uint32_t);
    content.paragraphs.resize(archive.Fitting(uint32_t(std::max(paragraphs, 0)), bytesEach));
    for (Paragraph& paragraph : content.paragraphs) {
        paragraph.style.Exchange(archive, stylesOf(*this));
        paragraph.second.Exchange(archive, stylesOf(*this));
        archive.Value(paragraph.start);
    }
}

void CV3ParaText::SetDocument(CV3DocData* to) {
    const bool isAnother = to != GetDocument();
    CV3UprightBox::SetDocument(to);
    if (!to) return;
    CV3TextStyleMove move(to->GetTextStyles());
    for (Paragraph& paragraph : content.paragraphs) {
        move(paragraph.style);
        move(paragraph.second);
    }
    for (CV3TextChar& character : content.characters)
        move(character.style);
    if (isAnother && !content.characters.empty()) typingStyle = content.characters.back().style.GetHandle();
}

void CV3ParaText::SetContent(Content to, const CV3Place* undo) {
    FileUndo(undo, &CV3ParaText::SetContent, content);
    content = std::move(to);
    Invalidate();
}

std::vector<CV3ParaText::Run> CV3ParaText::getRuns() const {
    std::vector<Run> runs;
    const std::vector<CV3TextChar>& characters = content.characters;
    for (size_t at = 0; at < characters.size();) {
        const CV3TextChar& first = characters[at];
        std::string bytes;
        bool isEnd = false;
        for (; at < characters.size() && !isEnd && characters[at].style.GetHandle() == first.style.GetHandle(); ++at) {
            const uint8_t code = characters[at].code;
            isEnd = code == CV3TextChar::paragraphEnd;
            if (!isEnd && code != CV3TextChar::lineFeed) bytes += char(code);
        }
        const CV3TextStyle* style = first.GetStyle();
        runs.push_back({style, style ? style->ToLetters(bytes) : toUtf8(bytes), isEnd});
    }
    return runs;
}

std::string CV3ParaText::GetText() const {
    std::string text;
    for (const Run& run : getRuns())
        text += run.letters + (run.endsParagraph ? "\r" : "");
    return text;
}
