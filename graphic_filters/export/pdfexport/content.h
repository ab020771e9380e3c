// The content stream of a page: numbers with three decimal places, each list followed by its operator.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

class Content {
public:
    void line(std::initializer_list<double> operands, std::string_view operation);
    void line(std::string_view text);
    void add(double number); // followed by a blank
    void add(std::string_view bytes) { text += bytes; }

    // The operators "q" and "Q". restore() ignores calls without save().
    void save();
    void restore();
    void restoreAll();

    std::string take();

private:
    std::string text;
    int depth = 0; // of saved states, also in text that was taken already
};
