// Tests for editing a text in place, as tools do it.
#include "drawing/objects/text_engine.h"

#include <gtest/gtest.h>

#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "drawing/objects/test_objects.h"
#include "drawing/objects/test_paper.h"
#include "drawing/objects/text_layout.h"
#include "drawing/services/host.h"

namespace {
// A test loads a text, acts on it through `edit` and reads the result back by storing it as a
// style. `document` is declared first and so destroyed last, after the engine that uses it and
// `styles`, which points into it.
struct TextEngine : testing::Test {
    const Holder<StylesOnly> document = Holder<StylesOnly>::take(new StylesOnly);
    IVnxStyleList* const styles = document->styles.get();
    Holder<IVnxTextEngine> engine;
    Holder<IVnxTextEdit> edit;

    // Loads a text into a frame of 3 cm, so that lines in 12 points are broken.
    void load(const StyledText& text, int width = 30000, int height = 40000) {
        const AddedStyle style(styles, makeText(text));
        ASSERT_EQ(KmfCreateTextEngine(engine.out()), S_OK);
        ASSERT_EQ(engine->SetDocument(document.get()), S_OK);
        // The three points are the origin, the far end of the top edge and the far end of the left
        // edge. 1000 units make a millimetre, so a width of 30000 is 3 cm.
        const tagTEXTPLACEMENT place = {TextPlace::inFrame, nullptr, {0, 0}, {width, 0}, {0, height}, width, height};
        ASSERT_EQ(engine->Load(&place, style.id()), S_OK);
        ASSERT_EQ(engine->GetEdit(edit.out()), S_OK);
    }
    // StoreAsStyle() gives the caller one use of the style, so the text is read out first and the
    // use released afterwards.
    StyledText stored() {
        int32_t id = -1;
        EXPECT_EQ(engine->StoreAsStyle(&id), S_OK);
        StyledText text = readText(styles, id);
        styles->ReleaseStyleRef(id);
        return text;
    }
    // Joins paragraphs with a line feed. The copy is needed because the extracted characters must
    // be freed here.
    std::string characters() {
        int32_t id = -1;
        engine->StoreAsStyle(&id);
        char* const text = textExtractPlainTextFromHSTYLE(document.get(), id);
        const std::string copy = text;
        KmfFreeLoadedString(text);
        styles->ReleaseStyleRef(id);
        return copy;
    }
    // Positions count UTF-8 bytes from the start of the text, and the feed between two paragraphs
    // counts as one.
    uint32_t caret() {
        uint32_t place = 0;
        edit->GetCaretPos(&place);
        return place;
    }
    void type(std::u32string_view text) {
        for (const char32_t c : text)
            EXPECT_EQ(edit->InsertChar(c), S_OK);
    }
};

TEST_F(TextEngine, TypesDeletesAndPartsParagraphs) {
    load({{plainParagraph, {{"Hello"}}}});
    EXPECT_EQ(edit->PrevChar(false), S_FALSE) << "it stands at the start";
    edit->TextEnd(false);
    type(U" žluťoučký");
    EXPECT_EQ(edit->DeleteBefore(2), S_OK);
    EXPECT_EQ(characters(), "Hello žluťouč");
    // The caret now stands before "žluťouč", so the blank stays at the end of the first paragraph.
    edit->PrevWord(false);
    EXPECT_EQ(edit->NewParagraph(), S_OK);
    EXPECT_EQ(stored().size(), 2u);
    EXPECT_EQ(characters(), "Hello \nžluťouč");
    // Two steps back select the line feed and the blank before it; typing over them joins the
    // paragraphs again.
    edit->PrevChar(true);
    edit->PrevChar(true);
    type(U"-");
    EXPECT_EQ(characters(), "Hello-žluťouč") << "the selection is replaced, and the paragraphs join";
    EXPECT_EQ(stored().size(), 1u);
    edit->SelectAll();
    // With a selection the count doesn't matter: the whole text goes, and the second call finds
    // nothing left.
    EXPECT_EQ(edit->DeleteAfter(1), S_OK);
    EXPECT_EQ(edit->DeleteAfter(1), S_FALSE);
    EXPECT_EQ(characters(), "");
}

TEST_F(TextEngine, KeepsComposedLettersWhole) {
    // The number is how many letters a reader sees, not code points or bytes: "Cafés" has its
    // accent as a separate code point, which makes 7 bytes and 6 code points but 5 letters.
    for (const auto& [text, letters] :
         {std::pair("Cafe\u0301s", 5), {"क्षत्रिय", 3}, {"👨‍👩‍👧👍🏽🇨🇿🇩🇪", 4}}) {
        load({{plainParagraph, {{text}}}});
        const uint32_t end = uint32_t(std::string_view(text).size());
        // Collects each stop of the caret, beginning with 0 where loading leaves it, so 5 letters
        // give 6 stops.
        std::vector<uint32_t> places = {0};
        while (edit->NextChar(false) == S_OK)
            places.push_back(caret());
        EXPECT_EQ(places.size(), size_t(letters) + 1) << text;
        EXPECT_EQ(places.back(), end);
        // The way back must meet the same stops. The last entry is where the caret stood before
        // the step, the one before it where it must be now.
        for (; edit->PrevChar(false) == S_OK; places.pop_back())
            EXPECT_EQ(caret(), places[places.size() - 2]);
        edit->TextEnd(false);
        // Deleting must take whole letters too: removing single code points, five calls would
        // leave the "C" of "Cafés".
        for (int left = letters; left > 0; --left)
            EXPECT_EQ(edit->DeleteBefore(1), S_OK);
        EXPECT_EQ(characters(), "") << text;
    }
}

TEST_F(TextEngine, MovesItsCaretWithoutDrawingTheTextAgain) {
    load({{plainParagraph, {{"One two three four five six"}}}});
    Paper paper;
    ASSERT_EQ(engine->BindDrawContext(paper.context.get()), S_OK);
    // Gives the reference picture: Draw() expects a background without the text, so the paper is
    // cleaned first.
    const auto drawn = [&] {
        paper.clean();
        EXPECT_EQ(engine->Draw(), S_OK);
        return paper.pixels();
    };
    EXPECT_EQ(edit->ActivateCaret(true), S_OK);
    const std::string start = drawn();
    EXPECT_EQ(edit->NextLine(false), S_OK);
    EXPECT_EQ(edit->NextWord(true), S_OK);
    // Kept before drawn() wipes the paper. It holds what the movements painted by themselves,
    // caret and selection, and must equal a complete drawing.
    const std::string moved = paper.pixels();
    EXPECT_NE(moved, start);
    EXPECT_EQ(moved, drawn());
    EXPECT_EQ(edit->ActivateCaret(false), S_OK);
    EXPECT_EQ(paper.pixels(), drawn());
}

TEST_F(TextEngine, DrawsAPlainTextInTheMiddleOfAFrame) {
    int32_t font = -1;
    ASSERT_EQ(styles->AddStyle(makeFont({"Liberation Sans", 0, 12, 1, blackFill, -1}).get(), &font), S_OK);
    Paper paper;
    // The frame spans 10000 to 20000 across and 0 to 20000 down. At 100 units per pixel its middle
    // is at pixel 150, 100, which the checks below expect.
    const tagTEXTPLACEMENT frame = {
        TextPlace::onPath | TextPlace::middle, nullptr, {10000, 0}, {20000, 0}, {10000, 20000}, 10000, 20000};
    ASSERT_EQ(KmfDrawTextFrame(paper.context.get(), document.get(), &frame, font, drawTextCentred, "H H H"), S_OK);
    // Finds the box around all pixels that aren't white; the limits start reversed so that the
    // first such pixel sets them.
    int left = Paper::size.cx, right = 0, top = Paper::size.cy, bottom = 0;
    for (int y = 0; y < Paper::size.cy; ++y)
        for (int x = 0; x < Paper::size.cx; ++x) {
            if (GetPixel(paper.dc, x, y) == RGB(255, 255, 255)) continue;
            left = std::min(left, x);
            right = std::max(right, x);
            top = std::min(top, y);
            bottom = std::max(bottom, y);
        }
    EXPECT_NEAR((left + right) / 2, 150, 2);
    EXPECT_NEAR((top + bottom) / 2, 100, 8);
    // 12 points are about 42 pixels here, so a second line would exceed 45.
    EXPECT_LT(bottom - top, 45) << "on one line";
}

TEST_F(TextEngine, OverwritesOrRefusesWhatIsTyped) {
    load({{plainParagraph, {{"One"}}}, {plainParagraph, {{"two"}}}});
    engine->SetOptionB(true);
    // The first three letters replace "One"; the rest are inserted, as the line feed is not
    // overwritten.
    type(U"Aurora");
    EXPECT_EQ(characters(), "Aurora\ntwo") << "the end of the paragraph stays";
    engine->SetOptionA(true);
    EXPECT_EQ(edit->InsertChar('x'), S_FALSE);
    EXPECT_EQ(edit->DeleteBefore(1), S_FALSE);
    EXPECT_EQ(characters(), "Aurora\ntwo");
}

TEST_F(TextEngine, MovesByLinesWordsAndPoints) {
    load({{plainParagraph, {{"One two three four five six"}}}, {plainParagraph, {{"Second"}}}});
    EXPECT_EQ(edit->NextWord(false), S_OK);
    EXPECT_EQ(caret(), 4u);
    EXPECT_EQ(edit->NextLine(false), S_OK);
    const uint32_t below = caret();
    EXPECT_GT(below, 10u);
    EXPECT_EQ(edit->PrevLine(false), S_OK);
    EXPECT_EQ(caret(), 4u);
    edit->LineEnd(false);
    const uint32_t end = caret();
    // LineEnd() stops before the blank at which the line is broken, so one step crosses it and
    // reaches the next line.
    edit->NextChar(false);
    edit->LineStart(false);
    EXPECT_EQ(caret(), end + 1) << "the next line begins behind the blank";
    edit->NextParagraph(false);
    // The first paragraph has 27 bytes and its feed one, so "Second" begins at 28.
    EXPECT_EQ(caret(), 28u);
    edit->PrevParagraph(false);
    EXPECT_EQ(caret(), 0u);
    // `farRight` is beside the first line and snaps to its end; `outside` lies below the frame's
    // height of 40000.
    const POINT farRight = {29900, 100}, outside = {29900, 90000}, start = {10, 10};
    EXPECT_EQ(edit->CaretToPoint(&farRight, false), S_OK);
    EXPECT_EQ(caret(), end);
    EXPECT_EQ(edit->CaretToPoint(&outside, false), S_FALSE);
    EXPECT_EQ(edit->CaretToPoint(&start, true), S_OK);
    EXPECT_EQ(edit->Copy(true), S_OK) << "something is selected";
    edit->CollapseSelection();
    EXPECT_EQ(edit->Copy(true), S_FALSE);
}

TEST_F(TextEngine, ChangesTheLooksOfWhatIsSelectedOrTypedNext) {
    load({{plainParagraph, {{"One two"}}}, {plainParagraph, {{"three"}}}});
    edit->SetCaretPos(4, false);
    // "One two" takes 0 to 6 and its feed 7, so 4 to 9 covers "two", the feed and the "t" of
    // "three". The alignment still applies to both paragraphs as a whole.
    edit->SetCaretPos(9, true); // up to the second paragraph
    EXPECT_EQ(edit->SetFontBits(tagVNXFONTSTYLEDATA::bold), S_OK);
    EXPECT_EQ(edit->SetCharValueC(20), S_OK);
    EXPECT_EQ(edit->SetAlignment(tagVNXPARAGRAPHSTYLEDATA::right), S_OK);
    edit->SetCaretPos(0, false);
    // Nothing is selected, so the italic waits for the next typed letters; a click that doesn't
    // move the caret must not discard it.
    edit->SetFontBits(tagVNXFONTSTYLEDATA::italic);
    constexpr POINT start = {0, 0};
    edit->CaretToPoint(&start, false); // a click where the caret stands
    type(U"My ");

    // Writes each run as [text]flags/size, where 1 is bold and 2 italic. "two" and "t" stay
    // separate because runs belong to their paragraph.
    const auto looks = [&] {
        std::string all;
        for (const TextParagraph& paragraph : stored()) {
            EXPECT_EQ(lookOf(styles, paragraph).alignment, uint32_t(tagVNXPARAGRAPHSTYLEDATA::right));
            for (const TextRun& run : paragraph.runs) {
                const TextLook look = lookOf(styles, run, paragraph);
                all += "[" + run.text + "]" + std::to_string(look.flags) + "/" + std::to_string(int(look.size));
            }
        }
        return all;
    };
    EXPECT_EQ(looks(), "[My ]2/12[One ]0/12[two]1/20[t]1/20[hree]0/12");
    int32_t id = -1;
    engine->StoreAsStyle(&id);
    load(readText(styles, id));
    styles->ReleaseStyleRef(id);
    EXPECT_EQ(looks(), "[My ]2/12[One ]0/12[two]1/20[t]1/20[hree]0/12") << "also when it is edited again";
    // Starts with a wrong value, so that the check fails if GetStatus() writes nothing.
    uint32_t status = 1;
    EXPECT_EQ(engine->GetStatus(&status), S_OK);
    EXPECT_EQ(status, 0u);
    edit->SelectAll();
    // 100 points are about 35300 units, so even one line for each paragraph exceeds the height of
    // 40000.
    edit->SetCharValueC(100);
    engine->GetStatus(&status);
    EXPECT_EQ(status, uint32_t(IVnxTextEngine::tooHigh));
}
} // namespace
