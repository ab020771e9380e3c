// One line of what a document paints, word by word. Lines come from outside: after a word that doesn't fit, everything
// gives 0 and failed() is true.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

// An object of PostScript, as far as pictures need it.
struct Value {
    enum Kind { Null, Number, Name, String, Array, Procedure, Dictionary } kind = Null;
    double number = 0;
    std::string text;         // of names and strings
    std::vector<Value> items; // of dictionaries: keys and values in turn

    const Value& operator[](std::string_view key) const; // of a dictionary; Null when there is none
    double numberOr(double other) const { return kind == Number ? number : other; }
    std::vector<double> numbers() const; // of an array; what isn't a number is 0
    bool isTrue() const { return kind == Name && text == "true"; }
};

class EventLine {
public:
    explicit EventLine(std::string_view text)
        : left(text) {}

    bool failed() const { return broken; }
    bool atEnd();
    std::string_view word();
    std::string_view peek(); // the next word stays
    double number();         // a finite one
    int integer(int lowest, int highest);
    Bytes bytes(); // between < and >, in hexadecimal digits
    RealPoint point();
    Matrix linear();               // four numbers
    Matrix matrix();               // six numbers
    std::vector<double> numbers(); // all up to a word that is none

    Value value();
    std::string_view rest(); // without blanks around it

private:
    Value value(int depth);
    Value list(Value::Kind kind, std::string_view end, int depth);
    std::string_view left;
    bool broken = false;
};
