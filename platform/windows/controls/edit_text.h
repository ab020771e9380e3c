// The text of an edit field with its selection and undo history, independent of any window.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

bool isNumber(std::string_view text); // digits with at most one decimal point, such as a font size

class EditText {
public:
    std::string text;
    size_t anchor = 0, caret = 0; // both ends of the selection
    size_t limit = 0;             // maximum number of characters that can be typed; 0: no limit
    bool digitsOnly = false, upper = false, lower = false, multiLine = false;

    size_t start() const { return std::min(anchor, caret); }
    size_t end() const { return std::max(anchor, caret); }
    bool hasSelection() const { return anchor != caret; }
    std::string_view selected() const { return std::string_view(text).substr(start(), end() - start()); }
    void select(size_t from, size_t to); // positions inside of a character are moved to its border

    enum class Undoable { No, Yes };
    enum class Typed { No, Yes }; // Yes: the limit applies, and consecutive letters are undone together
    struct Outcome {
        bool changed = false, cutOff = false;
    };
    void setText(std::string_view next); // clears the undo history
    // Whether a field for numbers leaves out some of this typed text, so that the user may not mean what remains.
    // Blanks and the unit of the number that was set, as in "100%", don't count.
    bool refuses(std::string_view typed) const;
    Outcome replaceSelection(std::string_view with, Undoable undoable = Undoable::Yes, Typed typed = Typed::No);
    Outcome erase(size_t from, size_t to);

    bool canUndo() const { return !steps.empty(); }
    bool undo();
    bool redo();
    void forgetSteps();

    // "\r\n" counts as one character.
    size_t next(size_t position) const;
    size_t previous(size_t position) const;
    size_t nextWord(size_t position) const;
    size_t previousWord(size_t position) const;

private:
    struct Step {
        size_t at;
        std::string removed, inserted;
        bool typed;
    };
    std::string allowed(std::string_view with, Typed typed, bool& cutOff) const;
    void apply(size_t at, size_t length, std::string_view with);
    void remember(Step step);
    std::vector<Step> steps, undone;
    std::string unit;
};
