// A number field for an item of a UI manager. Items hold whole numbers, lengths of the document, or the bits of a
// float.
#pragma once

#include <optional>

#include "interface/number_edit.h"
#include "tools/KVect5/values/length_unit.h"

struct ValueLook {
    enum Kind {
        length,
        number,
        part,    // a float, shown in percent
        angle,   // a float in radians, shown in degrees
        degrees, // a float, as the next one
        points
    };
    int control; // in its dialog
    int item;
    Kind kind;
    float least, most; // as shown; of lengths in millimetres
};

class ValueField : public CNumberEdit {
public:
    explicit ValueField(const ValueLook& look)
        : look(look) {}
    const ValueLook look;

    enum class Enter { takesOver, pressesOk };
    void place(HWND dialog, const LengthUnit& shownIn, Enter enter); // again when the unit changes
    void show(int32_t data);
    bool PreTranslateMessage(MSG& message) override;
    bool isChosen(); // within EN_CHANGE: the user has made up his mind, and for something else
    int32_t data();

private:
    LengthUnit unit;
    std::string known;            // the text of the last value
    std::optional<int32_t> given; // what that stands for, unless the user chose it
};
