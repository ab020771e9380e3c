// Frame texts are typed, selected, restyled, copied and pasted.
#include <cstring>
#include <random>

#include "platform/base/memory_block.h"
#include "platform/base/text.h"
#include "platform/desktop/memory_host.h"
#include "platform/geometry/plane.h"
#include "platform/objects/clipboard.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/editing/text_editor.h"
#include "v3_engine/texts/restyling.h"

namespace {
using Command = V3TextCommand;

// Edits one frame text on the page, through the same input and commands as a user. The
// expectations are short strings that show the letters, the bold ones among them, or the alignment
// of each paragraph.
class WrittenText : public OldPage {
protected:
    WrittenText() {
        const CV3TextStyleUse look = addTextStyle(document.GetTextStyles(), plain());
        document.SetDefaultTextStyle(look.GetHandle());
        text->SetCorners({at("11"), at("91"), at("99"), at("19")}, nullptr);
        place = insert(text);
        // The text has no letters but one paragraph with a style. Thus Replace() inserts typed
        // letters in the usual way, and doesn't take the branch for texts without a paragraph
        // style.
        text->SetContent({{}, {{look, look, 0}}}, nullptr);
        start();
    }
    static CV3TextStyle plain() {
        CV3TextStyle style;
        style.fontName = "Courier New"; // all letters are equally wide
        style.font.weight = 400;
        return style;
    }
    void start() { startEditing(document, editorFor(place, document, *this)); }
    // Throws if the present editor isn't one for frame texts, so a test can't go on with the wrong
    // one.
    V3TextEditor& editor() const { return dynamic_cast<V3TextEditor&>(*document.editor); }

    std::string written() const {
        std::string letters = text->GetText();
        // Ends of paragraphs are shown as "/", so "ab\rcd" is expected as "ab/cd".
        std::ranges::replace(letters, '\r', '/');
        return letters;
    }
    // The text with bold letters as capitals.
    std::string looks() const {
        std::string shown;
        for (const CV3TextChar& character : text->GetContent().characters) {
            const auto letter = char(character.EndsParagraph() ? '/' : character.code);
            shown += character.GetStyle()->IsBold() ? char(std::toupper(letter)) : letter;
        }
        return shown;
    }
    std::string alignments() const {
        std::string all;
        for (const CV3Paragraph& paragraph : text->GetContent().paragraphs)
            all += paragraph.style.GetEntry()->value->GetAlignment() == CV3TextStyle::centered ? 'c' : 'l';
        return all;
    }
    // A change updates paragraphs and lines in place; here both are computed anew from the same
    // content and must be equal. A failed ASSERT only leaves this function, so a caller that
    // should stop has to check for it.
    void expectSoundLayout() const {
        CV3TextContent counted = text->GetContent();
        counted.CompleteParagraphs();
        ASSERT_TRUE(std::ranges::equal(text->GetContent().paragraphs, counted.paragraphs, {}, &CV3Paragraph::start,
                                       &CV3Paragraph::start));
        const CV3TextLayout& layout = text->GetLayout();
        const CV3TextLayout anew(text->GetContent(), layout.GetMapper(), layout.GetSpace());
        ASSERT_TRUE(layout.GetLines() == anew.GetLines());
    }

    MemoryHost& desktop = memoryHost();
    const std::shared_ptr<CV3ParaText> text = std::make_shared<CV3ParaText>();
    CV3Place place;
};

TEST_F(WrittenText, linesBelowTheFrameArePaintedAnew) {
    // Unites the areas that the document reports as changed.
    struct Painted : CV3DocumentListener {
        CV3Bounds area;
        void OnChanged(const CV3PageNode*, const CV3Bounds& changed) override { area.AddRect(changed); }
    } painted;
    text->SetCorners({at("11"), at("91"), at("92"), at("12")}, nullptr); // a frame as high as one line
    document.AddListener(painted);
    const auto below = [&] { return text->GetBounds().bottom; };
    CV3TextStyle large;
    large.size = 40;
    struct Case {
        const char* name;
        std::function<void()> change;
    };
    // The cases build on each other: the larger letters are applied to the four lines of the first
    // case, and the last case removes what the others left.
    for (const Case& each : {
             Case{"more lines", [&] { write("a\rb\rc\rd"); }},
             Case{"larger letters",
                  [&] {
                      editor().Run(V3EditCommand::selectAll);
                      editor().ApplyStyle(large, fontSize);
                  }},
             Case{"paragraphs", [&] { editor().ApplyToParagraphs(plain(), fontSize); }},
             Case{"all is gone",
                  [&] {
                      editor().Run(V3EditCommand::selectAll);
                      write("+");
                  }},
         }) {
        painted.area = {};
        const LONG before = below();
        each.change();
        // The lower of the two bounds counts. If the text shrinks from 8000 to 4000, the strip
        // between them must be painted too, or old letters would remain there.
        EXPECT_GE(painted.area.bottom, std::max(before, below())) << each.name;
    }
    // The listener is a local variable and the document lives longer, so it must be taken out
    // here.
    document.RemoveListener(painted);
}

TEST_F(WrittenText, followsKeys) {
    // In "ab\rcd[-" Home leads to place 3, and Backspace removes the paragraph end before it. In
    // "abcd[>}}x" the selection is "bc", which the x replaces. Backspace at the beginning and
    // Delete at the end change nothing, and the control characters 1B and 7F aren't taken as
    // letters.
    const struct {
        const char *keys, *text;
    } cases[] = {
        {"ab\rcd", "ab/cd"},  {"abc-", "ab"},       {"ab\rcd[-", "abcd"}, // Backspace and Delete join paragraphs
        {"ab\rcd^+", "abcd"}, {"abcd[>}}x", "axd"},                       // typing replaces the selection
        {"abcd{{{+x", "ax"},  {"ab[-", "ab"},       {"ab+", "ab"},        {"ab\tc", "ab\tc"}, {"a\x1B\x7Fz", "az"},
    };
    for (const auto& [keys, expected] : cases) {
        // Empties the text, so that each case starts from nothing.
        editor().ExecuteCommand(Command::selectAll);
        write("+");
        write(keys);
        EXPECT_EQ(written(), expected) << keys;
        expectSoundLayout();
    }
}

TEST_F(WrittenText, aWordIsSelectedWithTheBlanksBehindIt) {
    write("one two  three");
    // The word "two" has the places 4 to 7. With the two blanks behind it the selection reaches 9,
    // which leaves "one " and "three" around the x.
    const auto areas = text->GetLayout().GetAreas(4, 7);
    const RECT frame = text->GetFrame();
    // The point is one pixel, 100 units, to the right of the word's left edge and halfway down its
    // line, so it is on the "t".
    const POINT pixel = mapper.DocToDevicePoint(
        {frame.left + areas[0].left + 100, frame.top + halfway({0, areas[0].top}, {0, areas[0].bottom}).y});
    const LPARAM where = LPARAM(pixel.y << 16 | pixel.x);
    input.Process({window, WM_LBUTTONDBLCLK, MK_LBUTTON, where});
    // A move without any distance, while the button is down, must not reduce the selected word to
    // a caret.
    input.Process({window, WM_MOUSEMOVE, MK_LBUTTON, where});
    input.Process({window, WM_LBUTTONUP, 0, where});
    write("x");
    EXPECT_EQ(written(), "one xthree");
}

// Letters are bytes, so a letter may need a style with another character set.
TEST_F(WrittenText, takesLettersOfAllCharacterSets) {
    write("aяžbω");
    EXPECT_EQ(written(), "aяžbω");
    const int beeps = desktop.beeps;
    // No character set has this sign, so the text stays as it was and there is one beep.
    write("\U0001F600");
    EXPECT_EQ(written(), "aяžbω");
    EXPECT_EQ(desktop.beeps, beeps + 1);
    editor().ExecuteCommand(Command::selectAll);
    CV3TextStyle other = plain();
    other.fontName = "DejaVu Sans";
    // Only the font face is taken over. The letters must stay the same although each character set
    // needs a style of its own.
    editor().ApplyStyle(other, fontFace);
    EXPECT_EQ(written(), "aяžbω");
    for (const CV3TextChar& character : text->GetContent().characters)
        EXPECT_EQ(character.GetStyle()->fontName, "DejaVu Sans");
}

TEST_F(WrittenText, goesBackInSteps) {
    write("abc\rd--");
    write("<x");
    EXPECT_EQ(written(), "abxc");
    // Undoes in turn: the x, both Backspaces together, the "d", and "abc" with its paragraph end.
    // So a new paragraph ends a step, and so does the change from typing to deleting.
    for (const char* before : {"abc", "abc/d", "abc/", ""}) {
        EXPECT_TRUE(document.TakeBackStep());
        EXPECT_EQ(written(), before);
    }
    EXPECT_FALSE(document.TakeBackStep());
    write("abcd{{");
    editor().ExecuteCommand(Command::bold);
    write("x");
    // Takes back only the x. The bold command is a step of its own and stays, so "cd" is bold and
    // selected again.
    document.TakeBackStep();
    EXPECT_EQ(looks(), "abCD");
    write("y"); // the undo has also restored the selection
    EXPECT_EQ(looks(), "abY");
}

TEST_F(WrittenText, letterAndParagraphLooks) {
    write("abcd\ref\rgh");
    // Goes up to the second line, to its beginning, one letter on, and selects the "f".
    write("^[>}");
    editor().ExecuteCommand(Command::bold);
    EXPECT_EQ(looks(), "abcd/eF/gh");
    editor().ExecuteCommand(Command::center);
    EXPECT_EQ(alignments(), "lcl");
    write("}"); // extends the selection to the beginning of the next paragraph
    // The selection now ends at place 8, where "gh" begins, but holds none of its letters, so the
    // third paragraph keeps its alignment.
    editor().ExecuteCommand(Command::center);
    EXPECT_EQ(alignments(), "lcl");
    write("{_");
    editor().ExecuteCommand(Command::bold); // for the next typed letters
    write("x");
    EXPECT_EQ(looks(), "abcd/eF/ghX");
    // Without a selection the command works on the whole paragraph of the caret: "X" becomes "x",
    // while the second paragraph keeps its bold letter and its alignment.
    editor().ExecuteCommand(Command::defaultLook);
    EXPECT_EQ(alignments(), "lcl");
    EXPECT_EQ(looks(), "abcd/eF/ghx");
    editor().ExecuteCommand(Command::selectAll);
    editor().ExecuteCommand(Command(45));
    EXPECT_EQ(alignments(), "lll");
    EXPECT_EQ(looks(), "abcd/ef/ghx");
}

TEST_F(WrittenText, theNextTextBeginsWithItsLook) {
    write("a");
    editor().ExecuteCommand(Command::bold);
    write("b");
    // Gets no content, so the first letter also supplies the style of the paragraph.
    const auto next = std::make_shared<CV3ParaText>();
    next->SetCorners(text->GetCorners(), nullptr);
    startEditing(document, editorFor(insert(next), document, *this));
    write("c");
    // The caret stood behind the bold "b" last, and that style went to the document as the one for
    // new texts.
    EXPECT_TRUE(next->GetContent().characters[0].GetStyle()->IsBold());
    editor().ExecuteCommand(Command::defaultLook);
    EXPECT_FALSE(next->GetContent().characters[0].GetStyle()->IsBold());
}

// Colours that the user drops on a text are set as its fill.
TEST_F(WrittenText, fillColoursTheSelection) {
    // Selects the "c", index 2; "b" at index 1 shows that the colour goes no further.
    write("abc{");
    CV3Fill red;
    red.kind = CV3Fill::solid;
    red.color = CV3Color(RGB(255, 0, 0));
    {
        const CV3UndoStep change(document);
        text->SetFill(red, &place);
    }
    const auto colorOf = [&](size_t at) { return text->GetContent().characters[at].GetStyle()->color.GetRGB(); };
    EXPECT_EQ(colorOf(1), 0);
    EXPECT_EQ(colorOf(2), RGB(255, 0, 0));
    document.TakeBackStep();
    EXPECT_EQ(colorOf(2), 0);
    EXPECT_EQ(text->GetFill().kind, CV3Fill::none);
}

std::vector<uint8_t> copied(const char* format) {
    OpenClipboard(nullptr);
    const BlockLock block(static_cast<HGLOBAL>(GetClipboardData(RegisterClipboardFormat(format))));
    // The block belongs to the clipboard, so its bytes are copied while the clipboard is open.
    std::vector<uint8_t> bytes(block.get(), block.get() + block.size());
    CloseClipboard();
    return bytes;
}
void offer(UINT format, std::span<const uint8_t> bytes) {
    OpenClipboard(nullptr);
    EmptyClipboard();
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    // The lock ends with this statement, before the block is handed over. With no bytes there is
    // nothing to copy, a case that the damaged blocks below begin with.
    if (const BlockLock to(block); !bytes.empty()) std::memcpy(to.get(), bytes.data(), bytes.size());
    // From here on the system owns the block, so it isn't freed here.
    SetClipboardData(format, block);
    CloseClipboard();
}

TEST_F(WrittenText, isCopiedAndPastedWithItsLooks) {
    write("abcяd{{{");
    // The last three letters "cяd" are selected, become bold and are cut. They are then pasted
    // behind "ab" and again before it.
    editor().ExecuteCommand(Command::bold);
    editor().ExecuteCommand(Command::cut);
    EXPECT_EQ(written(), "ab");
    editor().ExecuteCommand(Command::paste);
    write("[");
    editor().ExecuteCommand(Command::paste);
    EXPECT_EQ(written(), "cяdabcяd");
    const auto& characters = text->GetContent().characters;
    EXPECT_TRUE(characters[1].GetStyle()->IsBold());
    EXPECT_FALSE(characters[3].GetStyle()->IsBold());
    // Both copies of "c", at 0 and 5, share one style entry; pasting must not add an equal one.
    EXPECT_EQ(characters[0].style.GetHandle(), characters[5].style.GetHandle());

    // A damaged block pastes nothing, and the selection stays.
    const std::vector<uint8_t> block = copied(V3Formats::text);
    // With everything selected, a paste that took anything from a damaged block would replace the
    // text and be noticed.
    editor().ExecuteCommand(Command::selectAll);
    // Cuts the block off at 0, 37, 74 and so on, always short of its full size.
    for (size_t size = 0; size < block.size(); size += 37) {
        offer(RegisterClipboardFormat(V3Formats::text), std::span(block).first(size));
        editor().ExecuteCommand(Command::paste);
        EXPECT_EQ(written(), "cяdabcяd") << size;
    }
    for (const size_t field : {4, 8, 48, 20 + 3 * 32 + 2 * 612}) { // counts, a handle, a number
        std::vector<uint8_t> wrong = block;
        // Four bytes of FF are the largest number without a sign, or -1 with one.
        std::memset(&wrong[field], 0xFF, 4);
        offer(RegisterClipboardFormat(V3Formats::text), wrong);
        editor().ExecuteCommand(Command::paste);
        EXPECT_EQ(written(), "cяdabcяd") << field;
    }
}

TEST_F(WrittenText, takesPlainText) {
    constexpr std::string_view plain = "one\r\ntwo\nž я \U0001F600\a!\0hidden";
    write("ab<");
    offer(CF_TEXT, {reinterpret_cast<const uint8_t*>(plain.data()), plain.size()});
    editor().ExecuteCommand(Command::paste);
    // The text goes in behind the "a". "\r\n" and "\n" each give one paragraph end, the sign that
    // no character set has becomes "?", and the bell is left out.
    EXPECT_EQ(written(), "aone/two/ž я ?!b");
    expectSoundLayout();
}

// Undoing each step restores the text with all its styles.
TEST_F(WrittenText, staysSoundWhateverIsDone) {
    // The fixed seed gives the same sequence in each run, so a failure can be repeated with the
    // number of its round.
    std::mt19937 random(5);
    const auto upTo = [&](int most) { return int(random() % unsigned(most + 1)); };
    const char* const keys[] = {"a", "b ", "\r", "  word", "-", "+", "<", ">",    "{",
                                "}", "^",  "_",  "[",      "]", "ž", "я", "{{{{", "-----"};
    constexpr Command commands[] = {Command::bold,  Command::center, Command::defaultLook, Command::copy,
                                    Command::paste, Command::cut,    Command::justify,     Command::italic};
    // Letters, starts of paragraphs and the handles of all their styles as numbers. Undo must
    // bring back the same handles, not just styles that look alike.
    const auto state = [&] {
        std::vector<uint32_t> all;
        for (const CV3TextChar& character : text->GetContent().characters)
            all.insert(all.end(), {character.code, character.style.GetHandle()});
        for (const CV3Paragraph& paragraph : text->GetContent().paragraphs)
            all.insert(all.end(), {paragraph.start, paragraph.style.GetHandle()});
        return all;
    };
    std::vector<std::vector<uint32_t>> before; // for each step, the text before it
    for (int i = 0; i < 1500; ++i) {
        const std::vector<uint32_t> now = state();
        const int kind = upTo(30);
        // Goes back by a random number of steps, in about one round of 31, and also when the list
        // comes near the most steps that the document keeps. Otherwise it could drop old steps
        // that `before` still has, and the two would no longer match.
        if (kind == 0 || before.size() > CV3DocData::mostUndoSteps - 4) {
            for (int steps = upTo(int(before.size())); steps > 0; --steps) {
                ASSERT_TRUE(document.TakeBackStep());
                ASSERT_EQ(state(), before.back()) << i;
                before.pop_back();
            }
        } else {
            // Kinds 6 to 30 type keys, and 1 to 5 run a command.
            kind > 5 ? write(keys[upTo(int(std::size(keys)) - 1)])
                     : editor().ExecuteCommand(commands[upTo(int(std::size(commands)) - 1)]);
            // Keeps one entry for each undo step. A round that adds a step stores the text from
            // before it; one that only moves the caret or extends the last step adds nothing, so
            // that step keeps its earlier text.
            before.resize(document.GetUndoStepCount(), now);
        }
        // Stops at the first round that breaks the layout, since later rounds would only repeat
        // the failure.
        ASSERT_NO_FATAL_FAILURE(expectSoundLayout()) << i;
    }
}
} // namespace
