// What a page shows, as text: numbers with three places, then the operator that takes them.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

class Content {
public:
    void line(std::initializer_list<double> operands, std::string_view operation);
    void line(std::string_view text);
    void add(double number); // with a blank behind it
    void add(std::string_view bytes) { text += bytes; }

    // The operators "q" and "Q". What was never saved isn't restored.
    void save();
    void restore();
    void restoreAll();

    std::string take();

private:
    std::string text;
    int depth = 0; // what is taken counts as well
};
