// A number field for an item of a UI manager. Items contain integers, lengths in document units, or the bits of a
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
        degrees, // a float, like `points`
        points
    };
    int control; // its ID in the dialog
    int item;
    Kind kind;
    float least, most; // of the shown value; lengths are in millimetres
};

class ValueField : public CNumberEdit {
public:
    explicit ValueField(const ValueLook& look)
        : look(look) {}
    const ValueLook look;

    enum class Enter { takesOver, pressesOk };
    void place(HWND dialog, const LengthUnit& shownIn, Enter enter); // to be called again after a change of the unit
    void show(int32_t data);
    bool PreTranslateMessage(MSG& message) override;
    bool isChosen(); // to be called within EN_CHANGE: true if the user has finished editing and the value has changed
    int32_t data();

private:
    LengthUnit unit;
    std::string known;            // the text that show() has set
    std::optional<int32_t> given; // its exact value, until the user changes it
};
