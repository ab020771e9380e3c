// Texts of old drawings: reading, changing and measuring them.
#include <gtest/gtest.h>

#include "drawing/geometry/measure.h"
#include "drawing/objects/style_data.h"
#include "drawing/objects/text_placement.h"
#include "platform/base/text.h"
#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/texts/art_text.h"
#include "v3_engine/texts/para_text.h"

namespace {
// Checks texts along paths and in frames, from reading them in old files to the records sent to
// the drawing library. The fixture Texts builds a document with a two-line text on a straight
// path, which the tests measure, change, move to another document or convert to curves. SentTexts
// adds the drawing library, which must be open while records are made and read back. Expected
// sizes are in document units, 25400 to the inch, while font sizes are in points, 72 to the inch.
// Other tests load fixtures, where object 0 of page 1 is a frame and object 1 a text along a path.
CV3Object& objectAt(const CV3DocData& document, size_t index) {
    return *document.pages.GetAt(1)->object->layers.GetFirst()->object->objects.GetAt(index)->object;
}

class Texts : public testing::Test {
protected:
    // The page and the layer must be known before InsertObject() can put the text there; the
    // object it returns completes the place, which later serves for undo and for the conversion to
    // curves.
    Texts() {
        place.page = document.pages.GetAt(1)->shared_from_this();
        place.layer = place.page->object->layers.GetFirst()->shared_from_this();
        text = std::make_shared<CV3ArtText>();
        place.object = document.InsertObject(place, text, nullptr, false).shared_from_this();
        // A horizontal path of 100000 units, about 3.9 inches, so "Hello" at 20 points has plenty
        // of room.
        text->SetNodes({{{0, 0}, NodeLink::none, NodeLink::straight}, {{100000, 0}, NodeLink::straight}}, false,
                       nullptr);
        CV3TextStyle style;
        style.size = 20;
        text->SetTextStyle(style, nullptr);
        text->SetText("Hello\r\nyou", nullptr);
    }

    CV3DocData document{CV3PageSetup()};
    CV3Place place;
    std::shared_ptr<CV3ArtText> text;
};

Holder<CV3Document> load(IStorage& from) {
    auto document = Holder<CV3Document>::take(new CV3Document);
    // EXPECT rather than ASSERT, because ASSERT returns without a value and can only be used in
    // void functions.
    EXPECT_EQ(document->Load(&from), S_OK);
    return document;
}

// Styles determine the code page of their letters, independent of the code page for the user's texts. A saved copy
// reads the same.
TEST_F(Texts, areReadWithTheirStyles) {
    for (const std::string file : {"texts.kmf", "texts_0.kmf"}) {
        SCOPED_TRACE(file);
        Holder<IStorage> storage, copy;
        ASSERT_EQ(StgOpenStorage("v3_engine/fixtures/" + file, STGM_READ | STGM_SHARE_DENY_WRITE, storage.out()), S_OK);
        // The copy exists only as long as its storage is held, so the test leaves no file behind.
        ASSERT_EQ(StgCreateDocfile("", STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE | STGM_DELETEONRELEASE,
                                   copy.out()),
                  S_OK);
        ASSERT_EQ(load(*storage)->Save(copy.get(), false), S_OK);
        // The original and the saved copy must meet the same expectations, so whatever saving
        // loses shows up in the second round.
        for (IStorage* each : {storage.get(), copy.get()}) {
            const auto read = load(*each);
            // A cast of a reference throws if the object has another type, which fails the test
            // instead of reading wrong memory.
            const auto& frame = dynamic_cast<const CV3ParaText&>(objectAt(*read->GetData(), 0));
            EXPECT_EQ(frame.GetText(), "Příliš žluťoučký\rkůň úpěl ďábelské ódy\rvpravo");
            const auto styles = read->GetData()->GetTextStyles();
            EXPECT_EQ(CV3TextStyleUse(styles, 0).GetEntry(), styles->GetList().GetLast()->object.get())
                << "what texts have that name none";
            ASSERT_EQ(frame.GetContent().paragraphs.size(), 3);
            // Places count characters, not bytes of UTF-8: the first paragraph has 16 letters and
            // blanks and its "\r", so the second starts at 17.
            EXPECT_EQ(frame.GetContent().paragraphs[1].start, 17);
            // Character 26 is the first of the third word in the second paragraph: 17 plus the 9
            // characters of "kůň úpěl ". That word has a font of its own, which
            // framesHoldParagraphsAndRuns relies on too.
            EXPECT_EQ(frame.GetContent().characters[26].GetStyle()->fontName, "Times New Roman");

            const auto& onPath = dynamic_cast<const CV3ArtText&>(objectAt(*read->GetData(), 1));
            // The text is kept in the code page of its style and only becomes readable through
            // ToLetters().
            EXPECT_EQ(onPath.GetTextStyle()->ToLetters(onPath.GetText()), "Na šikmé čáře");
            EXPECT_EQ(onPath.GetTextStyle()->size, 18);
            EXPECT_TRUE(onPath.GetPlacement().hidesPath);
            // Letters and path have separate fills: here the letters are filled and the path
            // isn't.
            EXPECT_EQ(onPath.GetLetterLook()->fill.kind, CV3Fill::solid);
            EXPECT_EQ(onPath.GetFill().kind, CV3Fill::none);
        }
    }
}

// Names of old fonts can end with their script. Without that, letters are read in the code page of the user's texts.
TEST_F(Texts, lettersFollowTheirStyle) {
    struct Case {
        const char* font;
        uint8_t charset;
        UINT ofUser;
        const char* letters;
    };
    // The same two bytes are read each time. Charset 238 selects code page 1250 and 204 selects
    // 1251, whatever the user has; charset 0 leaves it to the ending "CE" or else to the user's
    // code page. Wingdings gives symbols with charsets 2 and 0 but letters with 238, while Symbol
    // stays a symbol font even then.
    const Case cases[] = {{"Arial", 238, 1252, "ěř"},   {"Arial", 0, 1250, "ěř"},       {"Arial", 0, 1252, "ìø"},
                          {"Arial CE", 0, 1252, "ěř"},  {"Arial", 204, 1250, "мш"},     {"Wingdings", 2, 1250, " ⬂"},
                          {"Wingdings", 0, 1252, " ⬂"}, {"Wingdings", 238, 1252, "ěř"}, {"Symbol", 238, 1252, "⎧⎠"}};
    for (const Case& each : cases) {
        setOldTextCodePage(each.ofUser);
        CV3TextStyle style;
        style.fontName = each.font;
        style.font.charset = each.charset;
        EXPECT_EQ(style.ToLetters("\xEC\xF8"), each.letters) << each.font << int(each.charset);
    }
    // The code page is a global setting and would otherwise stay in effect for later tests.
    setOldTextCodePage(0);
}

// The width of a letter is its advance in the font: 0.556 of the em for digits of this font.
TEST_F(Texts, areAsWideAsTheirFont) {
    CV3TextStyle style;
    style.size = 100;
    // 100 points are 100 * 25400 / 72, about 35278 units, so a digit is about 19615 wide.
    const double em = 100 * 25400.0 / 72;
    EXPECT_NEAR(CV3PathLetters(style).GetWidth('0'), 0.556 * em, 0.015 * em);
    const CV3Mapper mapper;
    const CV3CharMeasure measure(style, mapper);
    const CV3CharSize digit = measure('0');
    EXPECT_NEAR(digit.advance, 0.556 * em, 0.015 * em);
    EXPECT_NEAR(digit.height, em * 87 / 77, 0.01 * em);
    // The descent is negative, since it is counted upwards from the baseline.
    EXPECT_LT(digit.descent, 0);
    // A tab is as wide as six blanks; the tolerance is for rounding, which is multiplied by six.
    EXPECT_NEAR(measure(CV3TextChar::tab).advance, 6 * measure(' ').advance, 8);
    EXPECT_EQ(measure(CV3TextChar::lineFeed).advance, 0);
    EXPECT_EQ(measure(CV3TextChar::paragraphEnd).advance, measure(CV3TextChar::paragraphMark).advance);
}

TEST_F(Texts, standAlongTheirPath) {
    const CV3PathLetters letters(*text->GetTextStyle());
    const auto placed = letters.Place(text->GetText(), text->GetPath(), nullptr);
    // Five letters and three: the line break itself gets no place, so index 5 is the "y" that
    // starts the second line.
    ASSERT_EQ(placed.size(), 8);
    EXPECT_NEAR(placed[0].origin.x, 0, 1);
    EXPECT_NEAR(placed[1].origin.x, letters.GetWidth('H'), 2);
    EXPECT_NEAR(placed[5].origin.y, letters.GetLinePitch(), 1); // in the second line
    // 20 points are about 7056 units; times 1.2 and 87 / 77, the ratio of height to em, that is a
    // pitch of about 9566.
    EXPECT_NEAR(letters.GetLinePitch(), 1.2 * 20 * 25400 / 72 * 87 / 77, 50);

    // Letters are on the path and extend below it, as the "y" in the second line.
    const CV3Bounds& bounds = text->GetShapeBounds();
    // The path is at y = 0 and y grows downwards, so the top of the capital is negative, about
    // -5151. The bottom is one pitch plus the descender, about 11048.
    EXPECT_NEAR(bounds.top, -0.73 * 20 * 25400 / 72, 150);
    EXPECT_NEAR(bounds.bottom, letters.GetLinePitch() + 0.21 * 20 * 25400 / 72, 150);

    // The path goes straight up, so its letters are turned by 90 degrees and the second is above
    // the first by the width of "a".
    const std::vector<POINT> up = {{0, 0}, {0, -100000}};
    const auto turned = letters.Place("ab", up, nullptr);
    EXPECT_EQ(turned[1].degrees, 90);
    EXPECT_NEAR(turned[1].origin.y, -letters.GetWidth('a'), 2);
    const int fixed = 30;
    // A given angle replaces the direction of the path; null, as above, follows it.
    EXPECT_EQ(letters.Place("ab", up, &fixed)[1].degrees, 30);
    EXPECT_EQ(letters.GetOutlines(letters.Place("\xC7", up, nullptr)).at(0).size(), 1) << "a C and its cedilla are one";
}

TEST_F(Texts, breakWhereTheirPathEnds) {
    const CV3PathLetters letters(*text->GetTextStyle());
    const int word = letters.GetLongestLine("abc");
    struct Case {
        const char *text, *wrapped;
        double length;
    };
    // Two words and a blank fit into 2.5 words, and the blank at the break is dropped. Breaks of
    // the text itself stay. A word longer than the path is split between letters, with half a unit
    // to spare for rounding. A blank at the end may stand out, and at length 0 each line still
    // gets one letter, so wrapping comes to an end.
    const Case cases[] = {
        {"abc abc abc", "abc abc\r\nabc", word * 2.5},
        {"abc\r\nabc abc", "abc\r\nabc\r\nabc", word * 1.5},
        {"abcabcabc", "abcabc\r\nabc", word * 2 + 0.5},
        {"abc ", "abc ", double(word)},
        {"abc", "a\r\nb\r\nc", 0},
    };
    for (const Case& each : cases)
        EXPECT_EQ(letters.Wrap(each.text, each.length), each.wrapped) << each.text;
}

TEST_F(Texts, changesHaveTheirWayBack) {
    document.BeginUndoStep();
    // Everything the changes below can affect, as one string. A new kind of change must show in
    // here, or the comparison of before and after fails.
    const auto state = [&] {
        const CV3ArtText::Looks looks = text->GetLooks();
        return testing::PrintToString(std::tuple(text->GetText(), text->GetTextStyle()->size, text->GetPath().back().x,
                                                 looks.pen.width, looks.letters.pen.width, looks.letters.fill.angle,
                                                 text->GetPlacement().fixedAngle, text->GetBounds().bottom));
    };
    CV3Pen pen;
    pen.width = 50;
    CV3LetterLook letters;
    letters.pen.width = 70;
    // The changes build on each other, and the last expectations depend on their order: SetPen()
    // comes after SetLetterLook() and replaces its width of 70 by 50.
    const std::function<void(const CV3Place*)> changes[] = {
        [&](const CV3Place* undo) { text->SetText("Other", undo); },
        [&](const CV3Place* undo) {
            // A fixed angle of 45 degrees, not following the path, which is hidden.
            text->SetPlacement({45, false, true}, undo);
        },
        [&](const CV3Place* undo) { text->SetLetterLook(letters, undo); },
        [&](const CV3Place* undo) { text->SetPen(pen, undo); },
        [&](const CV3Place* undo) {
            text->Rotate({0, 0}, 90, undo);
        },
        [&](const CV3Place* undo) {
            // Twice as wide and 2.03 times as high, which makes 40 points of the 20.
            text->MapRect({0, 0, 100, 100}, {0, 0, 200, 203}, undo);
        },
    };
    for (const auto& change : changes) {
        const std::string before = state();
        change(&place);
        const std::string after = state();
        EXPECT_NE(before, after);
        // Taking back records makes new records for the opposite direction, so each round picks up
        // those of the round before: undo, redo, undo, redo. It ends at the changed state, on
        // which the next change builds.
        for (const std::string& expected : {before, after, before, after}) {
            auto records = document.TakeUndoRecords();
            // Latest first, since each record expects the state that its own change left behind.
            for (auto record = records.rbegin(); record != records.rend(); ++record)
                record->takeBack();
            EXPECT_EQ(state(), expected);
        }
        // The last redo has left records too. They are dropped, so that the next round takes back
        // nothing but its own change.
        document.TakeUndoRecords();
    }
    EXPECT_EQ(text->GetTextStyle()->size, 40);
    EXPECT_EQ(text->GetLetterLook()->pen.width, 50); // the outlines of the path and the letters are both changed
}

// Each document has styles of its own, and releases them with the last text that uses them.
TEST_F(Texts, takeTheirStylesToAnotherDocument) {
    CV3DocData other{CV3PageSetup()};
    other.TakeObjects(document, *place.page, *other.pages.GetAt(1), nullptr);
    EXPECT_EQ(text->GetTextStyle()->size, 20);
    // The text was the only user of its style, so the old document has none left.
    EXPECT_EQ(document.GetTextStyles()->GetList().GetCount(), 0);
    ASSERT_EQ(other.GetTextStyles()->GetList().GetCount(), 1);
    // A copy, so that the argument doesn't refer to the entry that the call may replace.
    const CV3TextStyle same = *text->GetTextStyle();
    text->SetTextStyle(same, nullptr);
    // Setting an equal style again must neither add an entry nor count the same text twice.
    EXPECT_EQ((*other.GetTextStyles()->GetList().GetFirst())->uses, 1);
}
// "o" has two contours and "l" has one. The path is below them, also if it is hidden.
TEST_F(Texts, becomeCurves) {
    text->SetText("l o", nullptr);
    // Follows the path, which is hidden. The path must still become a curve, as the first code
    // below shows.
    text->SetPlacement({0, true, true}, nullptr);
    CV3LetterLook look;
    look.fill.kind = CV3Fill::solid;
    text->SetLetterLook(look, nullptr);
    // Taken before the conversion, because it replaces the text by other objects.
    const CV3Bounds before = text->GetShapeBounds();
    ASSERT_TRUE(document.ConvertToCurves(place));
    const CV3List<CV3Object>& objects = place.layer->object->objects;
    std::string codes;
    CV3Bounds after;
    for (const auto& node : objects) {
        codes += std::to_string((*node)->GetTypeCode()) + " ";
        after.AddRect((*node)->GetShapeBounds());
    }
    // In order from the bottom: the path, the "l", the two contours of the "o", and the object
    // that joins those two as its members. The blank leaves no curve.
    EXPECT_EQ(codes, "14 14 14 14 31 ");
    EXPECT_EQ(after, before);
    EXPECT_EQ((*objects.GetLast())->GetMembers().size(), 2);
    EXPECT_EQ((*objects.GetLast())->GetFill().kind, CV3Fill::solid);
    EXPECT_EQ((*objects.GetFirst())->GetFill().kind, CV3Fill::none);
    EXPECT_TRUE(static_cast<CV3Polyline&>(*objects.GetAt(1)->object).IsClosedShape());
}

// Opens the drawing library for each test. The call is optional because it can be created only
// after open(), and it must be gone before close(), which is why TearDown() resets it first.
class SentTexts : public Texts {
protected:
    void SetUp() override {
        // If this fails, the body of the test is skipped, so no test works with a library that
        // isn't open.
        ASSERT_TRUE(DrawingLibrary::open());
        library.emplace();
    }
    void TearDown() override {
        library.reset();
        DrawingLibrary::close();
    }
    std::optional<DrawingLibrary::Call> library;
};

// Letters that were converted to curves are where the drawing library puts the letters of the text.
TEST_F(SentTexts, curvesLookLikeTheText) {
    const auto old = loadOldDrawing("texts");
    CV3DocData& data = *old->GetData();
    // The same page is painted twice, first with the text as a record of the library, then with
    // the curves that replace it.
    const Pixels before = paint(*convert(data, *library->operator->()), {800, 600});
    CV3ObjectNode& node = *data.pages.GetAt(1)->object->layers.GetFirst()->object->objects.GetAt(1);
    ASSERT_TRUE(data.ConvertToCurves(data.FindPlace(node)));
    const Pixels after = paint(*convert(data, *library->operator->()), {800, 600});
    EXPECT_LT(differentPart(*before, *after), 0.004); // the widths of letters differ by half a percent
}

// The path is extended to the length of the longest line, except for justified texts.
TEST_F(SentTexts, pathsAreLongEnough) {
    // At 1000 units the path is much shorter than "Hello" at 20 points, so it must be extended
    // unless the text is justified.
    text->SetNodes({{{0, 0}, NodeLink::none, NodeLink::straight}, {{1000, 0}, NodeLink::straight}}, false, nullptr);
    // A fixed angle makes the frame independent of the path, so its rotation can be compared with
    // the 30 degrees below.
    text->SetPlacement({30, false, true}, nullptr);
    const CV3PathLetters letters(*text->GetTextStyle());
    const int longest = letters.GetLongestLine("Hello");
    const std::pair<uint32_t, int> cases[] = {
        {CV3TextStyle::left, longest}, {CV3TextStyle::centered, longest}, {CV3TextStyle::justified, 1000}};
    for (const auto& [alignment, length] : cases) {
        CV3TextStyle style = *text->GetTextStyle();
        style.flags = alignment;
        text->SetTextStyle(style, nullptr);
        const auto listener = Holder<RecordListener>::take(new RecordListener);
        V3Conversion conversion(*listener, nullptr);
        ASSERT_TRUE(conversion.Send(*text));
        // The styles are sent before the object that refers to them, so the record of the text is
        // the last one.
        const size_t last = listener->records.size() - 1;
        EXPECT_EQ(listener->types().back(), recordArtisticText);
        // The flags of the body directly follow the head: the text is on a path and, as it doesn't
        // follow it, upright.
        EXPECT_EQ(listener->read<uint32_t>(last, sizeof(ObjectRecordHead)), 0x20000100);
        const auto head = listener->read<ObjectRecordHead>(last, 0);
        // One pitch for each of the two lines, whatever the length of the path.
        EXPECT_NEAR(head.height, 2 * letters.GetLinePitch(), 2);
        tagTEXTPLACEMENT placed;
        // The library itself reads the record, which shows that the path is at the right place and
        // in a valid form.
        ASSERT_EQ(textPreparePlacement(&placed, &listener->at(last)), S_OK);
        PackedOutline path(placed.path);
        // The path is in units of the frame by now, but its length is the same up to rounding.
        EXPECT_NEAR(mpplLength(path), length, 3);
        // The frame is rotated as the letters are.
        EXPECT_NEAR(pointAngle(head.frame[0], head.frame[1]), 30, 0.1);
    }
}

TEST_F(SentTexts, lettersAlongPathsStayWithoutLines) {
    CV3TextStyle style = *text->GetTextStyle();
    style.font.underline = style.font.strikeOut = 1;
    text->SetTextStyle(style, nullptr);
    const auto listener = Holder<RecordListener>::take(new RecordListener);
    V3Conversion conversion(*listener, nullptr);
    ASSERT_TRUE(conversion.Send(*text));
    const std::vector<uint32_t> types = listener->types();
    const auto font = size_t(std::ranges::find(types, uint32_t(recordFontStyle)) - types.begin());
    // If there is no font record, find() gives the end, and the index would be behind the last
    // record.
    ASSERT_LT(font, types.size());
    // The first value behind the header must be 0 although the style asks for both kinds of lines,
    // since the conversion clears them in its own copy.
    EXPECT_EQ(listener->read<uint32_t>(font, sizeof(tagVNXTRANSPORTHEADER)), 0);
}

TEST_F(SentTexts, nothingIsSeenOfTinyLetters) {
    CV3TextStyle style;
    // Letters below one point are not sent. The visible path still is, so the conversion succeeds
    // with a single curve.
    style.size = 0.5f;
    text->SetTextStyle(style, nullptr);
    const auto listener = Holder<RecordListener>::take(new RecordListener);
    V3Conversion conversion(*listener, nullptr);
    EXPECT_TRUE(conversion.Send(*text));
    EXPECT_EQ(listener->types(), std::vector<uint32_t>{recordCurve});
    text->SetPlacement({0, true, true}, nullptr);
    // With the path hidden as well, nothing is left to send, which is reported as false.
    EXPECT_FALSE(conversion.Send(*text));
}

// Characters of the same style are sent together, separately for each paragraph. The end of the last paragraph is
// added.
TEST_F(SentTexts, framesHoldParagraphsAndRuns) {
    const auto old = loadOldDrawing("texts");
    const auto listener = Holder<RecordListener>::take(new RecordListener);
    V3Conversion conversion(*listener, nullptr);
    ASSERT_TRUE(objectAt(*old->GetData(), 0).ConvertToTransport(conversion));
    // The object is the last record and its text style comes right before it; the next line makes
    // sure of that.
    const size_t record = listener->records.size() - 2; // the style of the text
    ASSERT_EQ(listener->at(record).type & recordCodeMask, recordTextStyle);
    auto bytes = listener->records[record];
    // The text data starts behind the header and the fields of the style that precede it;
    // textDataValidate() gets just the bytes from there on.
    constexpr size_t start = sizeof(tagVNXTRANSPORTHEADER) + offsetof(tagVNXTEXTSTYLEDATA, text);
    tagTEXTDATA* data = textDataValidate(bytes.data() + start, uint32_t(bytes.size() - start));
    ASSERT_NE(data, nullptr);
    std::string runs;
    // Paragraphs, stages and letters are found from the start of the data. A stage is a run of
    // characters in one style, and the "|" added to each makes the borders visible.
    const auto* paragraph = itemsAt<tagTEXTDATA::Paragraph>(data, data->firstParagraph);
    for (uint32_t i = 0; i < data->paragraphs; ++i, ++paragraph) {
        const auto* stage = itemsAt<tagTEXTDATA::Stage>(data, paragraph->firstStage);
        for (uint32_t j = 0; j < paragraph->stages; ++j, ++stage)
            runs += fromUtf16({itemsAt<char16_t>(data, stage->text), stage->characters}) + "|";
    }
    // The second paragraph has three runs, because the font changes at character 26 and back after
    // the word. The last "\r" isn't in the text as it was read.
    EXPECT_EQ(runs, "Příliš žluťoučký\r|kůň úpěl |ďábelské| ódy\r|vpravo\r|");
}
} // namespace
