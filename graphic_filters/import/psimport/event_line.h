// Parses a line of the output of psimport.ps. Documents can write such lines too; after the first syntax error, all
// functions return 0 or nothing, and failed() is true.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "graphic_filters/driver_support/operation.h"
#include "platform/geometry/outline.h"

// A PostScript object, as far as pictures need them.
struct Value {
    enum Kind { Null, Number, Name, String, Array, Procedure, Dictionary } kind = Null;
    double number = 0;
    std::string text;         // for names and strings
    std::vector<Value> items; // for dictionaries: keys and values in turn

    // For dictionaries; returns a Null value if the key is missing.
    const Value& operator[](std::string_view key) const;
    double numberOr(double other) const { return kind == Number ? number : other; }
    std::vector<double> numbers() const; // for arrays; elements that aren't numbers are 0
    bool isTrue() const { return kind == Name && text == "true"; }
};

class EventLine {
public:
    explicit EventLine(std::string_view text)
        : left(text) {}

    bool failed() const { return broken; }
    bool atEnd();
    std::string_view word();
    std::string_view peek(); // returns the next word without removing it
    double number();         // always finite
    int integer(int lowest, int highest);
    Bytes bytes(); // hexadecimal digits between < and >
    RealPoint point();
    Matrix linear();               // four numbers
    Matrix matrix();               // six numbers
    std::vector<double> numbers(); // up to the first word that isn't a number

    Value value();
    std::string_view rest(); // without blanks at the ends

private:
    Value value(int depth);
    Value list(Value::Kind kind, std::string_view end, int depth);
    std::string_view left;
    bool broken = false;
};
