/*
 * Changes a field's text and remembers how to take the changes back. An edit goes through
 * replaceSelection: allowed filters the new text, apply puts it in place of the selection, and
 * remember stores the step. undo and redo move steps between two stacks and replay them with
 * apply, so their offsets fit only as long as the text isn't changed in another way. setText
 * therefore drops the history, as does an edit that isn't undoable.
 */
#include "platform/windows/controls/edit_text.h"

#include "platform/base/text.h"

namespace {
constexpr std::string_view digits = "0123456789";

bool isBlank(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }
} // namespace

// The first and the last separator are the same if there is one, and both npos if there is none.
// "1,5" is a number, "1.000,5" isn't.
bool isNumber(std::string_view text) {
    const bool hasDigit = text.find_first_of(digits) != text.npos;
    return hasDigit && text.find_first_not_of("0123456789.,") == text.npos &&
           text.find_first_of(".,") == text.find_last_of(".,");
}

void EditText::select(size_t from, size_t to) {
    auto border = [&](size_t position) {
        position = std::min(position, text.size());
        // Bytes of the form 10xxxxxx continue a UTF-8 character, so the position goes back to its
        // first byte.
        while (position > 0 && position < text.size() && (uint8_t(text[position]) & 0xC0) == 0x80)
            --position;
        return position;
    };
    anchor = border(from);
    caret = border(to);
}

void EditText::setText(std::string_view next) {
    text = next;
    anchor = caret = 0;
    // "100%" gives the unit "%". digitsOnly has to be set before the text, or no unit is stored.
    if (digitsOnly) unit = next.substr(next.find_last_of(digits) + 1);
    forgetSteps();
}

bool EditText::refuses(std::string_view typed) const {
    return digitsOnly && typed.find_first_not_of(" \t\r\n" + std::string(digits) + unit) != typed.npos;
}

std::string EditText::allowed(std::string_view with, Typed typed, bool& cutOff) const {
    std::string result(with);
    if (upper) result = upperText(result);
    if (lower) result = lowerText(result);
    // Leading line ends are skipped and the rest is cut at the next one, so "\r\nb\r\nc" becomes
    // "b".
    if (!multiLine) {
        result.erase(0, result.find_first_not_of("\r\n"));
        result.resize(std::min(result.size(), result.find_first_of("\r\n")));
    }
    // The rules above hold for text from the program as well, the ones below only for typed text.
    if (typed == Typed::No) return result;
    if (digitsOnly) std::erase_if(result, [](char c) { return c < '0' || c > '9'; });
    if (limit) {
        // The selection is about to be replaced, so its characters don't count. With limit 4, "žl"
        // leaves room for 2, and "uťák" is cut to "uť". A text that already exceeds the limit
        // leaves room 0 instead of wrapping around.
        size_t kept = codePointCount(text) - codePointCount(selected());
        size_t room = limit > kept ? limit - kept : 0;
        if (codePointCount(result) > room) {
            cutOff = true;
            size_t end = 0;
            for (; room > 0; --room)
                end = nextBorder(result, end);
            result.resize(end);
        }
    }
    return result;
}

EditText::Outcome EditText::replaceSelection(std::string_view with, Undoable undoable, Typed typed) {
    Outcome outcome;
    std::string inserted = allowed(with, typed, outcome.cutOff);
    bool refused = inserted.empty() && !with.empty(); // then the selected text isn't deleted, either
    if (refused || (inserted.empty() && !hasSelection())) return outcome;
    // Copies the selected text before apply changes the string that selected() points into.
    Step step{start(), std::string(selected()), std::move(inserted), typed == Typed::Yes};
    outcome.changed = true;
    apply(step.at, step.removed.size(), step.inserted);
    if (undoable == Undoable::Yes)
        remember(std::move(step));
    else
        forgetSteps();
    return outcome;
}

EditText::Outcome EditText::erase(size_t from, size_t to) {
    select(from, to);
    return replaceSelection({});
}

void EditText::apply(size_t at, size_t length, std::string_view with) {
    text.replace(at, length, with);
    anchor = caret = at + with.size();
}

void EditText::remember(Step step) {
    undone.clear();
    if (step.typed && step.removed.empty() && !steps.empty()) {
        Step& last = steps.back();
        // Typing joins the last step if it goes on where that ended, but a blank begins a new one:
        // "two words" makes the steps "two" and " words". inserted[0] exists, because
        // replaceSelection returns early when nothing is removed or inserted.
        if (last.typed && last.at + last.inserted.size() == step.at && !isBlank(step.inserted[0])) {
            last.inserted += step.inserted;
            return;
        }
    }
    steps.push_back(std::move(step));
}

bool EditText::undo() {
    if (steps.empty()) return false;
    Step step = std::move(steps.back());
    steps.pop_back();
    apply(step.at, step.inserted.size(), step.removed);
    // Selects the text that has come back; redo leaves the caret behind its text instead.
    anchor = step.at;
    undone.push_back(std::move(step));
    return true;
}

bool EditText::redo() {
    if (undone.empty()) return false;
    Step step = std::move(undone.back());
    undone.pop_back();
    apply(step.at, step.removed.size(), step.inserted);
    steps.push_back(std::move(step));
    return true;
}

void EditText::forgetSteps() {
    steps.clear();
    undone.clear();
}

size_t EditText::next(size_t position) const {
    // The position may be at the end of the text but not beyond it, where compare throws.
    if (text.compare(position, 2, "\r\n") == 0) return position + 2;
    return nextBorder(text, position);
}

size_t EditText::previous(size_t position) const {
    if (position >= 2 && text.compare(position - 2, 2, "\r\n") == 0) return position - 2;
    return previousBorder(text, position);
}

size_t EditText::nextWord(size_t position) const {
    while (position < text.size() && !isBlank(text[position]))
        position = next(position);
    while (position < text.size() && isBlank(text[position]))
        position = next(position);
    return position;
}

size_t EditText::previousWord(size_t position) const {
    while (position > 0 && isBlank(text[position - 1]))
        position = previous(position);
    while (position > 0 && !isBlank(text[position - 1]))
        position = previous(position);
    return position;
}
