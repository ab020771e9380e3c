// Texts are typed along lines that the user has drawn, or that grow with the text.
#include <random>

#include "platform/classes/device_contexts.h"
#include "platform/desktop/memory_host.h"
#include "platform/geometry/plane.h"
#include "v3_engine/editing/heading_editor.h"
#include "v3_engine/editing/test_hand.h"

namespace {
using Command = V3TextCommand;

class Headings : public OldPage {
protected:
    // The tool is active from the beginning, so the first click or drag of a test creates the
    // text.
    Headings() { startEditing(document, editorFor(V3Making::artisticText, document, *this)); }
    const CV3ArtText* heading() const {
        const CV3ObjectNode* node = (*(*page)->layers.GetFirst())->objects.GetLast();
        return node ? dynamic_cast<const CV3ArtText*>(node->object.get()) : nullptr;
    }
    std::string text() const {
        // "none" means that there is no text object, "" that there is one without letters.
        std::string letters = heading() ? heading()->GetTextStyle()->ToLetters(heading()->GetText()) : "none";
        for (size_t end = 0; (end = letters.find("\r\n")) != std::string::npos;)
            letters.replace(end, 2, "/");
        return letters;
    }
    // The cast to a reference throws if the current editor isn't one for texts.
    void run(Command command) { dynamic_cast<V3Writing&>(*document.editor).ExecuteCommand(command); }
};

TEST_F(Headings, standOnTheLineThatWasDrawn) {
    // Ctrl levels the line, so it ends at 91 and not at 92.
    drag("11", "92", MK_CONTROL);
    EXPECT_EQ(text(), "none");
    write("Nad\rpis--");
    EXPECT_EQ(text(), "Nad/p");
    EXPECT_EQ(textOf(heading()->GetNodes()), "11-91");
    drag("91", "95");
    write("ů");
    EXPECT_EQ(text(), "Nad/pů");
    EXPECT_EQ(textOf(heading()->GetNodes()), "11-95");
    // Taken back in turn are the ů, the drag of the node, which leaves the letters alone, the two
    // deletions together, "pis", and finally "Nad" with its line end and the text object itself.
    for (const char* before : {"Nad/p", "Nad/p", "Nad/pis", "Nad/", "none"}) {
        document.TakeBackStep();
        EXPECT_EQ(text(), before);
    }
}

TEST_F(Headings, growFromAClickAndGoWithTheirLetters) {
    click("33");
    write("W");
    const auto length = [&] { return heading()->GetNodes().back().point.x - at("33").x; };
    const LONG one = length();
    write("W");
    EXPECT_GT(one, 0);
    // The end of the path is rounded to whole units, hence the tolerance of 1.
    EXPECT_NEAR(length(), 2 * one, 1);
    // The emptied text keeps its path while it is being edited, so it can grow again. It is
    // removed only when the editing stops.
    write("--");
    EXPECT_EQ(text(), "");
    write("WW");
    EXPECT_NEAR(length(), 2 * one, 1);
    write("--");
    stopEditing(document);
    EXPECT_EQ(text(), "none");
}

TEST_F(Headings, followKeys) {
    drag("11", "91");
    write("x");
    // In "ab\rcd[-" the bracket leads to the start of the second line, where the hyphen deletes
    // the line end before it. In "abcd{{x" the braces select "cd", which the x replaces.
    const struct {
        const char *keys, *text;
    } cases[] = {
        {"abc<<x", "axbc"},     {"ab\rcd^x", "abx/cd"}, {"ab\rcd[-", "abcd"},      {"ab\rcd^+", "abcd"},
        {"ab\rc^[_x", "ab/xc"}, {"abcd{{x", "abx"},     {"ab\r\rc^^]x", "abx//c"}, {"a\tb\x1B", "a b"},
    };
    for (const auto& [keys, expected] : cases) {
        // With everything selected, the next keys replace what the previous case has left.
        run(Command::selectAll);
        write(keys);
        EXPECT_EQ(text(), expected) << keys;
    }
}

// All letters of the text must be in one character set.
TEST_F(Headings, takeOnlyLettersOfOneSet) {
    drag("11", "91");
    write("aя");
    const int beeps = memoryHost().beeps;
    write("ž");
    EXPECT_EQ(text(), "aя");
    EXPECT_EQ(memoryHost().beeps, beeps + 1);
    // The brace selects the я, so the ž only has to share a set with the a.
    write("{ž");
    EXPECT_EQ(text(), "až");
}

// On a vertical line, as on any other.
TEST_F(Headings, areSelectedByMouseCopiedAndRestyled) {
    drag("51", "59");
    write("one two");
    const CV3PathLetters letters(*heading()->GetTextStyle());
    const auto places = letters.PlaceWithEnds(heading()->GetText(), heading()->GetPath(), nullptr);
    // Aims at the middle of the letter's cell, halfway between opposite corners, so that it hits
    // rotated letters too.
    const auto send = [&](UINT message, size_t letter) {
        const auto cell = letters.GetCell(places[letter]);
        const POINT pixel = mapper.DocToDevicePoint(halfway(cell[0], cell[2]));
        input.Process({window, message, MK_LBUTTON, LPARAM(pixel.y << 16 | pixel.x)});
    };
    // The double click selects the word with the space after it, which is why "two" remains and
    // "one " is pasted later.
    send(WM_LBUTTONDBLCLK, 1);
    send(WM_LBUTTONUP, 1);
    run(Command::cut);
    EXPECT_EQ(text(), "two");
    write("]");
    run(Command::paste);
    EXPECT_EQ(text(), "twoone ");
    run(Command::bold);
    run(Command::center);
    EXPECT_TRUE(heading()->GetTextStyle()->IsBold());
    EXPECT_EQ(heading()->GetTextStyle()->GetAlignment(), CV3TextStyle::centered);
    // Each of the two commands is a step of its own.
    document.TakeBackStep();
    document.TakeBackStep();
    EXPECT_FALSE(heading()->GetTextStyle()->IsBold());
    EXPECT_EQ(text(), "twoone ");
}

TEST_F(Headings, staySoundWhateverIsDone) {
    // The fixed seed makes each run repeat the same actions, so a failure can be reproduced.
    std::mt19937 random(7);
    const auto any = [&](const auto& from) { return from[random() % std::size(from)]; };
    constexpr const char* keys[] = {"a", "bc ", "\r", "-", "+", "<", ">", "{", "}", "^", "_", "[", "]", "ž", "-----"};
    constexpr const char* places[] = {"11", "22", "91", "52", "33", "95"};
    constexpr Command commands[] = {Command::bold,  Command::center, Command::defaultLook, Command::copy,
                                    Command::paste, Command::cut,    Command::justify,     Command::selectAll};
    const CClientDC dc(window);
    for (int i = 0; i < 1000; ++i) {
        // Undoing can remove the text and Escape or other actions can end its editing, so a new
        // one is begun whenever no text editor is left.
        if (!dynamic_cast<V3Writing*>(document.editor.get())) {
            startEditing(document, editorFor(V3Making::artisticText, document, *this));
            drag("11", any(places));
            write("x");
        }
        // Of ten actions, about one is a drag, one an undo, two are commands and six are keys.
        switch (random() % 10) {
        case 0: drag(any(places), any(places)); break;
        case 1: document.TakeBackStep(); break;
        case 2:
        case 3: run(any(commands)); break;
        default: write(any(keys));
        }
        // Drawing uses the caret and the selection as indices into the cells, so it would expose
        // places left behind by an earlier action.
        if (document.editor) document.editor->DrawMarks(dc, mapper);
    }
}
} // namespace
