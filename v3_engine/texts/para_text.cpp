/*
 * Keeps a text of styled characters and paragraphs in a frame, together with the layout computed
 * from it. The layout is a cache: GetLayout() builds it when it is missing or the frame has
 * another size. Loading, SetDocument() and SetContent() drop it, while Replace() updates it in
 * place and returns the area to repaint.
 */
#include "v3_engine/texts/para_text.h"

#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/document/document_data.h"

namespace {
const PersistentClass<CV3ParaText> texts("paragraph text");

std::shared_ptr<CV3TextStyles> stylesOf(const CV3Object& object) {
    return object.GetDocument() ? object.GetDocument()->GetTextStyles() : nullptr;
}

// Without a document a default measure is used, so that a text can be laid out before it is
// inserted.
CV3Mapper mapperOf(const CV3Object& object) {
    return {object.GetDocument() ? object.GetDocument()->GetMeasure() : CV3Measure(), CV3Unit::Of(CV3Unit::points)};
}
} // namespace

void CV3ParaText::Exchange(CV3Archive& archive, uint32_t version) {
    CV3UprightBox::Exchange(archive, version);
    exchangeCharacters(archive);
    exchangeParagraphs(archive);
    if (!archive.IsLoading()) return;
    content.CompleteParagraphs();
    layout.reset();
}

void CV3ParaText::exchangeCharacters(CV3Archive& archive) {
    std::vector<CV3TextChar>& characters = content.characters;
    characters.resize(archive.Count(characters.size(), sizeof(uint32_t) + sizeof(CV3StoredChar)));
    // CV3CharMeasures keeps only a reference to the mapper, so the mapper needs a name and must
    // live as long.
    const CV3Mapper mapper = mapperOf(*this);
    CV3CharMeasures measures(mapper);
    for (CV3TextChar& character : characters) {
        CV3StoredChar stored;
        if (!archive.IsLoading()) stored = CV3StoredChar(character, measures);
        if (!archive.Block(&stored, sizeof stored)) return archive.Fail(ArchiveCode::damaged);
        if (archive.IsLoading())
            character = {stored.code, CV3TextStyleUse::Read(archive, stylesOf(*this), stored.style)};
    }
}

void CV3ParaText::exchangeParagraphs(CV3Archive& archive) {
    auto count = uint32_t(content.characters.size());
    archive.Value(count);
    for (int i = 0; i < 5; ++i)
        archive.Unused(); // the places of the caret and the selection
    archive.Value(typingStyle);
    auto paragraphs = int32_t(content.paragraphs.size());
    archive.Value(paragraphs);
    archive.Unused(); // the paragraph of the caret
    constexpr size_t bytesEach = 3 * sizeof(uint32_t);
    // A negative count is raised to 0 first, since -1 would become 4294967295 as an unsigned
    // number.
    content.paragraphs.resize(archive.Fitting(uint32_t(std::max(paragraphs, 0)), bytesEach));
    for (CV3Paragraph& paragraph : content.paragraphs) {
        paragraph.style.Exchange(archive, stylesOf(*this));
        paragraph.second.Exchange(archive, stylesOf(*this));
        archive.Value(paragraph.start);
    }
}

void CV3ParaText::SetDocument(CV3DocData* to) {
    layout.reset();
    // Asked before the base class takes over the new document, since afterwards the two would be
    // equal.
    const bool isAnother = to != GetDocument();
    CV3UprightBox::SetDocument(to);
    if (!to) return;
    CV3TextStyleMove move(to->GetTextStyles());
    for (CV3Paragraph& paragraph : content.paragraphs) {
        move(paragraph.style);
        move(paragraph.second);
    }
    for (CV3TextChar& character : content.characters)
        move(character.style);
    // A handle counts only within the styles of one document, so it is taken from the last
    // character after that has moved.
    if (isAnother && !content.characters.empty()) typingStyle = content.characters.back().style.GetHandle();
}

void CV3ParaText::SetContent(CV3TextContent to, const CV3Place* undo) {
    // Filed first, while `content` is still the old text.
    FileUndo(undo, &CV3ParaText::SetContent, content);
    content = std::move(to);
    content.CompleteParagraphs();
    layout.reset();
    Invalidate();
}

RECT CV3ParaText::Replace(size_t at, size_t count, CV3TextContent with, const CV3Place* undo) {
    const size_t added = with.characters.size();
    const CV3TextContent before = content.Replace(at, count, std::move(with));
    // The reverse swaps the counts: if 3 characters replaced 2 at place 5, it replaces those 3 by
    // the former 2.
    FileUndo(undo, &CV3ParaText::replaceBack, at, added, before);
    // True if paragraphs were removed or the insertion contains an end: after "\r" is typed at 1,
    // the places 1 and 2 belong to different paragraphs.
    const bool movesParagraphs =
        !before.paragraphs.empty() || content.GetParagraphAt(at) != content.GetParagraphAt(at + added);
    RECT area = GetFrame();
    if (layout) {
        const CV3TextLayout::Rows changed = layout->Update({at, count, added, movesParagraphs});
        // The bottom comes first because both rows are counted from the old `area.top`.
        area.bottom = cut(double(area.top + changed.bottom));
        area.top = cut(double(area.top + changed.top));
    }
    Invalidate();
    return area;
}
void CV3ParaText::replaceBack(size_t at, size_t count, const CV3TextContent& with, const CV3Place* undo) {
    Replace(at, count, with, undo);
}

const CV3TextLayout& CV3ParaText::GetLayout() const {
    const RECT frame = GetFrame();
    // The differences are taken as double, since those of two 32-bit numbers can overflow.
    CV3TextLayout::Space space = {cut(double(frame.right) - frame.left), cut(double(frame.bottom) - frame.top)};
    if (GetDocument()) space.emptySize = GetDocument()->GetDefaultTextSize();
    // Lets several threads ask for the layout at once. Changes of the text don't take this lock
    // and must not run meanwhile. A returned reference ends when the layout is dropped or built
    // for another frame size.
    const std::lock_guard lock(layoutLock);
    if (!layout || layout->GetSpace() != space)
        layout = std::make_unique<CV3TextLayout>(content, mapperOf(*this), space);
    return *layout;
}

std::vector<CV3ParaText::Run> CV3ParaText::getRuns() const {
    std::vector<Run> runs;
    const std::vector<CV3TextChar>& characters = content.characters;
    for (size_t at = 0; at < characters.size();) {
        const CV3TextChar& first = characters[at];
        std::string bytes;
        bool isEnd = false;
        // A run ends where the style changes or behind the end of a paragraph, which is passed but
        // not copied: "ab\rcd" in one style gives "ab" with `isEnd` and "cd" without.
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

std::string CV3ParaText::GetText() const { return toLetters(content.characters); }

// Not called while a change is being undone, since that only restores the look of the frame.
void CV3ParaText::colorLetters(const CV3Color& color, const CV3Place* undo) const {
    if (writer && undo && GetDocument()->IsRecordingUndo()) writer->OnColor(color);
}
void CV3ParaText::SetPen(const CV3Pen& with, const CV3Place* undo) {
    CV3UprightBox::SetPen(with, undo);
    // Without an outline there is no colour to hand on, and the letters keep theirs.
    if (with.style != CV3Pen::noOutline) colorLetters(with.color, undo);
}
void CV3ParaText::SetFill(const CV3Fill& with, const CV3Place* undo) {
    CV3UprightBox::SetFill(with, undo);
    if (with.kind != CV3Fill::none) colorLetters(with.color, undo);
}
