// Works out where the controls of a dialog stand, from the sizes of their texts: nothing overlaps or is cut off in any
// language. Everything under one another shares a column of labels, so that fields begin on one line; what stretches
// ends on one line.
#pragma once

#include <string_view>
#include <vector>

#include "platform/windows/dialogs/dialog_template.h"

class TextRuler {
public:
    virtual ~TextRuler() = default;
    virtual int width(std::string_view text, bool strong) const = 0; // without the "&" of its letter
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

// least: a client area that is filled even when the controls need less. most: where they need more, what grows,
// stretches or stands in columns gives up room.
DialogLayout layOutDialog(const DialogTemplate& dialog, SIZE least, const TextRuler& ruler, SIZE most = anySize);
