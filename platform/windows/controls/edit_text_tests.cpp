/*
 * Tests the editing rules and the line layout without creating a window. The EditText tests enter
 * text with replaceSelection, either at once or letter by letter through type, and compare the
 * text, selection and outcome. The EditLines test lays out the same texts in a reused object and
 * in a fresh one, which must agree.
 */
#include "platform/windows/controls/edit_text.h"

#include <gtest/gtest.h>

#include "platform/graphics/text.h"
#include "platform/windows/controls/edit_lines.h"

namespace {
// Each byte is an edit of its own, as with a keyboard, so the text has to be ASCII.
void type(EditText& edit, std::string_view text) {
    for (char c : text)
        edit.replaceSelection({&c, 1}, EditText::Undoable::Yes, EditText::Typed::Yes);
}
} // namespace

TEST(EditText, UndoGoesBackWordByWordAndForthAgain) {
    EditText edit;
    edit.setText("old ");
    edit.select(4, 4);
    // setText leaves the caret at 0, hence the select before. The nine letters are remembered as
    // two steps, "two" and " words".
    type(edit, "two words");
    edit.select(0, 4);
    // Not marked as typed, so this is a third step, and three calls of undo lead back to "old ".
    edit.replaceSelection("new ");
    EXPECT_EQ(edit.text, "new two words");
    const char* steps[] = {"old two words", "old two", "old "};
    for (const char* expected : steps) {
        EXPECT_TRUE(edit.undo());
        EXPECT_EQ(edit.text, expected);
    }
    EXPECT_FALSE(edit.undo());
    while (edit.redo()) {
    }
    EXPECT_EQ(edit.text, "new two words");
    EXPECT_TRUE(edit.undo());
    // The undo has selected "old " again, so the "!" replaces it. This new step discards the one
    // that could be redone.
    type(edit, "!");
    EXPECT_FALSE(edit.redo()) << "it belonged to another text";
    edit.replaceSelection("x", EditText::Undoable::No);
    EXPECT_FALSE(edit.canUndo());
}

TEST(EditText, TypedTextObeysTheRulesOfItsField) {
    const struct {
        const char *name, *before, *typed, *after;
        size_t limit;
        bool digits, upper, cutOff;
    } cases[] = {
        {"characters are counted, not bytes", "žl", "uťák", "žluť", 4, false, false, true},
        {"no limit", "a", "bcdefgh", "abcdefgh", 0, false, false, false},
        {"digits", "1", "2a3", "123", 0, true, false, false},
        {"capitals", "A", "bč", "ABČ", 0, false, true, false},
        {"one line", "a", "\r\nb\r\nc", "ab", 0, false, false, false},
    };
    for (const auto& test : cases) {
        EditText edit;
        edit.setText(test.before);
        // select moves 99 to the end of the text, where the typing goes on.
        edit.select(99, 99);
        edit.limit = test.limit;
        edit.digitsOnly = test.digits;
        edit.upper = test.upper;
        auto outcome = edit.replaceSelection(test.typed, EditText::Undoable::Yes, EditText::Typed::Yes);
        EXPECT_EQ(edit.text, test.after) << test.name;
        EXPECT_EQ(outcome.cutOff, test.cutOff) << test.name;
    }
}

TEST(EditText, RefusedLettersLeaveTheSelectionAlone) {
    EditText edit;
    edit.digitsOnly = true;
    edit.setText("12");
    edit.select(0, 2);
    // The filter leaves nothing of "x", which counts as refused and not as a deletion of the
    // selection.
    EXPECT_FALSE(edit.replaceSelection("x", EditText::Undoable::Yes, EditText::Typed::Yes).changed);
    EXPECT_EQ(edit.text, "12");
    EXPECT_EQ(edit.selected(), "12");
}

TEST(EditText, MovesOverWholeCharactersAndLineEnds) {
    EditText edit;
    edit.multiLine = true;
    // The bytes are: "ž" 0-1, the line end 2-3, "end" 4-6, the blank 7 and "of" 8-9.
    edit.setText("ž\r\nend of");
    EXPECT_EQ(edit.next(0), 2u);
    EXPECT_EQ(edit.next(2), 4u);
    EXPECT_EQ(edit.previous(4), 2u);
    EXPECT_EQ(edit.nextWord(4), 8u);
    EXPECT_EQ(edit.previousWord(9), 8u);
    edit.select(1, 4); // both positions lie inside of characters
    EXPECT_EQ(edit.start(), 0u);
}

TEST(EditLines, AreTheSameHoweverTheTextCameAbout) {
    const HFONT font = GetInterfaceFont();
    EditLines growing;
    for (const char* text : {"", "one", "one\ntwo words", "one\ntwo words\r", "one\ntwo words\r\n\nthree and more",
                             "one\ntwo other\r\n\nthree and more", "one\ntwo", "one\ntwo\n", "another\ntwo\nthree"})
        for (const int width : {50, 50, 0}) {
            EditLines fresh;
            growing.layOut(text, font, true, width, 0);
            fresh.layOut(text, font, true, width, 0);
            const auto places = [](const EditLines& lines) {
                std::vector<std::pair<size_t, size_t>> all;
                for (const EditLines::Line& line : lines.all())
                    all.emplace_back(line.start, line.end);
                return all;
            };
            EXPECT_EQ(places(growing), places(fresh)) << text;
        }
}
