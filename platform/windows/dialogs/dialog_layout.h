// Calculates the positions of a dialog's controls from the sizes of their texts, so that nothing overlaps or is cut off
// in any language. Controls that are stacked share a column of labels, so that their fields are aligned on the left;
// controls that stretch are aligned on the right.
#pragma once

#include <string_view>
#include <vector>

#include "platform/windows/dialogs/dialog_template.h"

class TextRuler {
public:
    virtual ~TextRuler() = default;
    // The text is passed without the "&" of its access key.
    virtual int width(std::string_view text, bool strong) const = 0;
    virtual int lineCount(std::string_view text, int width) const = 0;
};

struct PlacedControl {
    const DialogElement* element;
    RECT place;
};

struct DialogLayout {
    SIZE size; // of the client area
    std::vector<PlacedControl> controls;
};

constexpr SIZE anySize{1 << 20, 1 << 20};

// least: the minimum size of the client area, even if the controls need less. most: its maximum size; if the controls
// need more, those that grow, stretch or stand in columns are made smaller.
DialogLayout layOutDialog(const DialogTemplate& dialog, SIZE least, const TextRuler& ruler, SIZE most = anySize);
