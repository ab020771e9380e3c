// Editing texts on the page.
#include <bit>

#include "common/drawing/draw_device.h"
#include "drawing/document/undo.h"
#include "drawing/objects/object_cells.h"
#include "drawing/plugins/tool_input.h"
#include "drawing_tools/base/test_marks.h"
#include "drawing_tools/texts/last_caret.h"
#include "drawing_tools/texts/test_text.h"
#include "drawing_tools/texts/text_commands.h"
#include "drawing_tools/texts/text_edit_tool.h"
#include "platform/windows/controls/text_clipboard.h"

namespace {

const MarkedTool edit("Text",
                      [](TestPage& page) {
                          addText(page, "One two three four five six seven");
                          page.start<CTextEditTool>();
                          activateView(page);
                      },
                      {60, 60}, {150, 90});

class Writing : public testing::Test {
protected:
    // The click lands just inside the left side of the frame, which begins at 40, so every test
    // starts with the caret before "One".
    Writing() {
        addText(page, "One two three");
        activateView(page);
        tool = page.start<CTextEditTool>();
        page.expectWhole("it begins");
        memoryHost().click(page.window, {42, 60});
    }
    std::string stored() {
        // Typed letters may still be held by the tool alone. The refresh makes it store them
        // before the document is read.
        page.document->RefreshTools();
        return page.characters();
    }
    TextPage page;
    Holder<CTextEditTool> tool;
};

TEST_F(Writing, TakesKeysAsEveryEditorDoes) {
    memoryHost().type("My ");
    memoryHost().press(VK_END);
    // Selects "three", which the next letters replace.
    memoryHost().press(VK_LEFT, MK_CONTROL | MK_SHIFT);
    page.expectWhole("a word is selected");
    memoryHost().type("drei");
    memoryHost().press(VK_RETURN);
    memoryHost().type("v\u010d");
    // Removes the whole letter with its two bytes, so only the "v" remains in the second line.
    memoryHost().press(VK_BACK);
    memoryHost().press(VK_HOME, MK_CONTROL);
    // Deletes the "M". The tab that follows leaves no character, and Ctrl with the space bar
    // inserts the no-break space that the result begins with.
    memoryHost().press(VK_DELETE);
    memoryHost().press(VK_TAB);
    memoryHost().press(VK_SPACE, MK_CONTROL);
    // Without Ctrl this goes to the end of the first line, not of the text. There " word" is
    // typed, Ctrl and backspace remove the word, and the last backspace removes the space.
    memoryHost().press(VK_END);
    memoryHost().type(" word");
    memoryHost().press(VK_BACK, MK_CONTROL);
    memoryHost().press(VK_BACK);
    page.expectWhole("letters came and went");
    EXPECT_EQ(stored(), "\u00a0y One two drei\nv");
}

TEST_F(Writing, LooksAsThePageWill) {
    page.view->SetRedrawQuality(DrawDevice::smooth);
    page.settle();
    memoryHost().press(VK_RIGHT, MK_CONTROL);
    memoryHost().type("more ");
    memoryHost().press(VK_END);
    memoryHost().type(", and lines that break");
    page.settle();
    // Taken while the tool still draws the text. The second picture is taken after the tool has
    // left and shows what the page itself paints.
    const auto written = page.pixels();
    page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
    page.settle();
    const auto painted = page.pixels();
    int different = 0;
    for (int y = 55; y < 195; ++y) // excludes the lines of the frame
        for (int x = 0; x < TestPage::side; ++x)
            different += written[size_t(y * TestPage::side + x)] != painted[size_t(y * TestPage::side + x)];
    // The lower limit proves that the caret was visible in the first picture, so the pictures
    // really come from two different states.
    EXPECT_GT(different, 5);
    EXPECT_LT(different, 25) << "only the caret";
}

// If the frame is too low, the lines below it can be edited, too, and disappear without a trace.
TEST(LowFrames, ShowAllOfTheirText) {
    TextPage page;
    // The frame is 70 pixels wide and 10 high: the text breaks after "Merry", and the second line
    // falls below the frame.
    addText(page, "Merry Christmas", {60, 50, 130, 60});
    activateView(page);
    page.start<CTextEditTool>();
    memoryHost().click(page.window, {62, 55});
    page.commands->invoke(TextCommands::alignRight, 0);
    // Keeps the caret in the first line, outside of the rows that are compared below.
    memoryHost().press(VK_HOME);
    page.settle();
    const auto written = page.pixels();
    // Comes after the first picture, so the selection does not count as a difference. It starts at
    // 77, well below the lower side of the frame at 60.
    memoryHost().drag(page.window, {62, 77}, {230, 100}); // selects the second line
    page.viewCommands->invoke(ViewCommands::copy, 0);
    EXPECT_EQ(clipboardText(), "Christmas");
    page.tools->SendEvent(nullptr, ToolMessage::leave, nullptr);
    page.settle();
    const auto painted = page.pixels();
    int different = 0, dark = 0;
    for (int y = 68; y < 100; ++y)
        for (int x = 0; x < TestPage::side; ++x) {
            const size_t at = size_t(y * TestPage::side + x);
            different += written[at] != painted[at];
            dark += (painted[at] & 0xFF) < 128;
        }
    // Without this check, two empty areas would pass as equal.
    EXPECT_GT(dark, 100);
    EXPECT_LT(different, 5);
}

// While the text overflows its frame, white covers the page there.
TEST(LowFrames, UncoverThePageWhenTheirTextBecomesSmaller) {
    TextPage page;
    // Added first, so the text and its white background lie above it.
    page.addRectangle({60, 90, 130, 130}, blackFill);
    addText(page, "Merry Christmas and a happy new year", {60, 50, 130, 60});
    activateView(page);
    page.start<CTextEditTool>();
    memoryHost().click(page.window, {62, 55});
    page.viewCommands->invoke(ViewCommands::selectAll, 0);
    page.settle();
    // The pixel at (125, 110) is inside the black rectangle and 50 pixels below the frame. If it
    // is bright, the white of the text covers it. One color channel is enough to tell black from
    // white.
    const auto isCovered = [&] { return (page.pixels()[110 * TestPage::side + 125] & 0xFF) > 0x80; };
    EXPECT_TRUE(isCovered());
    // Values of commands are integers, so the size travels as the bits of a float. Letters of 4
    // points are about 3 pixels high instead of 14, and the text no longer reaches the pixel.
    page.commands->invoke(ObjectCell::fontSize, std::bit_cast<int32_t>(4.0f));
    page.settle();
    EXPECT_FALSE(isCovered());
}

TEST_F(Writing, SelectsWithTheMouse) {
    memoryHost().doubleClick(page.window, {80, 60}); // selects "two" without the space behind it
    memoryHost().type("2");
    // The end lies beyond the frame, and the selection still reaches to the last letter.
    memoryHost().drag(page.window, {42, 60}, {230, 230}); // ends outside of the frame
    page.viewCommands->invoke(ViewCommands::copy, 0);
    EXPECT_EQ(clipboardText(), "One 2 three");
    memoryHost().click(page.window, {42, 60});
    // The key is held and the click carries the flag as well, so the test works whichever of the
    // two is looked at.
    memoryHost().holdKey(VK_SHIFT);
    memoryHost().click(page.window, {64, 60}, 1, MK_SHIFT);
    memoryHost().releaseKey(VK_SHIFT);
    page.viewCommands->invoke(ViewCommands::cut, 0);
    EXPECT_EQ(clipboardText(), "One");
    memoryHost().press(VK_END);
    // Four kinds of line ends: the pair \r\n counts as one, and \v, U+2028 and a single \r each
    // become one \n as well.
    setClipboardText("\r\n*\v*\u2028*\r");
    page.viewCommands->invoke(ViewCommands::paste, 0);
    EXPECT_EQ(stored(), " 2 three\n*\n*\n*\n");
    page.expectWhole("lines were pasted");
    // Commands and the clipboard must not take the keyboard away from the page.
    EXPECT_EQ(page.window.handle, GetFocus());
}

TEST_F(Writing, GoesOnAtASideOfASelectionOrInItsPlace) {
    // The second paragraph shows later that a third click selects only the paragraph under the
    // mouse.
    memoryHost().press(VK_END);
    memoryHost().press(VK_RETURN);
    memoryHost().type("four");
    memoryHost().doubleClick(page.window, {80, 60});
    // An arrow key only drops the selection and puts the caret at that side of it. One more step
    // to the right would put the "!" behind the space.
    memoryHost().press(VK_RIGHT);
    memoryHost().type("!");
    memoryHost().doubleClick(page.window, {80, 60});
    memoryHost().press(VK_LEFT);
    memoryHost().type("-");
    EXPECT_EQ(stored(), "One -two! three\nfour");
    memoryHost().doubleClick(page.window, {80, 60});
    // This press follows the double click at the same place, so it counts as the third click.
    memoryHost().buttonDown();
    memoryHost().buttonUp();
    memoryHost().type("All");
    EXPECT_EQ(stored(), "All\nfour") << "a third click marks the paragraph";
}

TEST_F(Writing, IsTakenBackInTheMiddleOfAWord) {
    const char* name = nullptr;
    page.undo->Flush(false);
    // Storing a text that has not changed must not create an undo step, as the next line checks.
    stored();
    EXPECT_EQ(page.undo->GetUndoName(&name), S_FALSE);
    // The letters have not been stored by request yet, but the undo command must already be
    // available for them.
    memoryHost().type("Un");
    EXPECT_EQ(page.undo->GetUndoName(&name), S_OK) << "there is something to take back";
    EXPECT_EQ(page.undo->Undo(), S_OK);
    page.expectWhole("it was taken back");
    EXPECT_EQ(page.characters(), "One two three");
    EXPECT_EQ(page.undo->Redo(), S_OK);
    EXPECT_EQ(page.characters(), "UnOne two three");
    // Undo and redo start the tool anew. The "!" behind "Un" shows that the caret went on from its
    // last position instead of the start of the text.
    memoryHost().type("!");
    EXPECT_EQ(stored(), "Un!One two three") << "the caret stays";

    memoryHost().type("a");
    memoryHost().press(VK_RETURN);
    memoryHost().type("b");
    memoryHost().press(VK_BACK);
    // The first undo restores the "b" that backspace took, the second removes the line break
    // together with the "b", and the third removes the "a". So a deletion and a line break each
    // begin a new step.
    for (const char* before : {"Un!a\nbOne two three", "Un!aOne two three", "Un!One two three"}) {
        page.undo->Undo();
        EXPECT_EQ(page.characters(), before);
    }

    // Long typing is split into several steps: one undo may take fewer than 30 of the 100 letters.
    memoryHost().type(std::string(100, 'x'));
    page.undo->Undo();
    EXPECT_GT(std::ranges::count(page.characters(), 'x'), 70) << "only the last words";
}

TEST_F(Writing, FollowsItsViewAndItsFrame) {
    memoryHost().type("Far ");
    const SIZE way = {20, 15};
    // From here on, each change of the view is followed by a letter, because the tool must draw it
    // at the new position and scale.
    page.view->ScrollBy(&way, 0);
    page.expectWhole("the page scrolled");
    memoryHost().type("a");
    page.expectWhole("and somebody typed");
    page.view->Zoom(IVnxView::zoomIn, nullptr);
    memoryHost().type("b");
    page.expectWhole("the page grew");
    page.view->Zoom(IVnxView::previousZoom, nullptr);
    MoveWindow(page.window, 0, 0, 150, 120, true);
    memoryHost().type("c");
    page.expectWhole("the window became smaller");
    const SIZE away = {400, 300};
    // Moves the text out of the window. The keys then move the caret, and the view has to follow
    // it.
    page.view->ScrollBy(&away, 0);
    page.settle();
    const auto empty = page.pixels();
    memoryHost().press(VK_END);
    memoryHost().press(VK_HOME);
    page.settle();
    EXPECT_FALSE(empty == page.pixels()) << "the page comes back to the caret";
    page.expectWhole("it came back");
    const ObjectFrame moved = frameAround(page.at({10, 20, 170, 170}));
    {
        // Changes the frame behind the back of the running tool, which still holds the text.
        const UndoStep step(page.document.get(), "Move");
        page.selectedObject()->SetFrame(moved.data());
    }
    page.view->DrawDocument(nullptr);
    memoryHost().type("d");
    page.expectWhole("the frame moved");
    EXPECT_EQ(stored(), "dFar abcOne two three");
    // Storing the text must not write the old frame back.
    EXPECT_EQ(page.selectedCorners().first, moved[0]);
}

TEST_F(Writing, LooksAsTheCommandsSay) {
    // A reference, so the checks below see the values as the tool updates them.
    const auto& shown = page.commands->values;
    const auto invoke = [&](int item, int32_t value = 0) { page.commands->invoke(item, value); };
    // Selects "One" with its space; the size of 30 applies to these letters only, and the rest
    // keeps 20.
    memoryHost().press(VK_RIGHT, MK_CONTROL | MK_SHIFT);
    page.switchOn(TextCommands::bold);
    invoke(TextCommands::bold);
    invoke(ObjectCell::fontSize, std::bit_cast<int32_t>(30.0f));
    invoke(TextCommands::alignRight);
    EXPECT_EQ(shown.at(ObjectCell::alignment), int(tagVNXPARAGRAPHSTYLEDATA::right));
    memoryHost().press(VK_END, MK_CONTROL);
    EXPECT_EQ(std::bit_cast<float>(shown.at(ObjectCell::fontSize)), 20) << "as the letters at the caret";
    memoryHost().press(VK_HOME, MK_CONTROL);
    EXPECT_EQ(std::bit_cast<float>(shown.at(ObjectCell::fontSize)), 30);
    page.expectWhole("letters look differently");
}

// The caret was at 2 in every case. An unchanged text keeps it; otherwise it goes behind the part
// that differs. In the case with the shared byte, comparing from the end stops at byte 2, in the
// middle of the new letter, and the position moves on to 3, where "b" begins.
TEST(LastCarets, StandBehindAChange) {
    const struct {
        const char *before, *now;
        uint32_t place;
    } cases[] = {{"One two", "One two", 2},
                 {"One two", "One", 3},
                 {"One", "One two", 7},
                 {"aa", "aaa", 3},
                 {"a\u00e9b", "a\u0169b", 3}, // both characters end with the same byte
                 {"abc", "", 0}};
    for (const auto& [before, now, place] : cases)
        EXPECT_EQ((LastCaret{nullptr, before, 2}.in(now)), place) << before << " " << now;
}

// In the way in which a table edits its cells.
TEST(LentTexts, AreGivenBackWithTheirStyle) {
    TextPage page;
    page.addRectangle({30, 40, 200, 200}, whiteFill);
    const ObjectFrame cell = frameAround(page.at({50, 50, 150, 100}));
    // The three corners are the origin, the end of the upper side and the lower end of the left
    // side. The tool refers to this object and writes the editor and the style into it, so it must
    // live longer than the tool.
    LentText text{.place = {TextPlace::inFrame, nullptr, cell[0], cell[1], cell[3]}};
    const auto tool = Holder<CTextEditTool>::take(new CTextEditTool(text));
    ASSERT_EQ(page.tools->StartTool(tool.get(), {}, nullptr, {}, nullptr), S_OK);
    activateView(page);
    EXPECT_EQ(text.editor, tool.get());
    // The tool provides a style right at the start, even while the text is empty.
    const int32_t empty = text.style;
    EXPECT_NE(empty, -1);
    memoryHost().type("12");
    // The owner asks for the text in this way. A new style appears only if something was typed
    // since the last request.
    text.editor->OnEvent(nullptr, ToolEvent::finishWork, nullptr);
    EXPECT_NE(text.style, empty);
    const int32_t typed = text.style;
    text.editor->OnEvent(nullptr, ToolEvent::finishWork, nullptr);
    EXPECT_EQ(text.style, typed) << "nothing changed since";
    char* const characters = textExtractPlainTextFromHSTYLE(page.document.get(), typed);
    EXPECT_STREQ(characters, "12");
    KmfFreeLoadedString(characters);
    // The tool does not use these keys itself in a lent text, so the owner can move to another
    // cell or end the editing.
    ValueEvent down{.value = downKey}, escape{.value = escapeKey};
    EXPECT_EQ(tool->OnEvent(nullptr, ToolEvent::key, &down), S_FALSE) << "the next cell follows";
    EXPECT_EQ(tool->OnEvent(nullptr, ToolEvent::key, &escape), S_FALSE);
    page.tools->RemoveToolByPointer(tool.get());
    // On its removal the tool withdraws from the lent text and gives up the style. An owner that
    // wants to keep the text must therefore take the style over before that.
    EXPECT_EQ(text.editor, nullptr);
    EXPECT_EQ(text.style, -1);
    Holder<IVnxStyleList> styles;
    page.document->GetStyleTable(styles.out());
    EXPECT_FALSE(styleOf(styles.get(), typed)) << "nobody uses it any more";
}
} // namespace
