// Makes names of one text known to the next. What a text declares with const or let is closed to later texts, which
// then fail as a whole when they declare it again: templates name their options so, and each run declares them anew.
#pragma once

#include <string>

#include <js/RootingAPI.h>
#include <js/Value.h>

class Declarations {
public:
    bool open(JSContext* context, JS::HandleObject global); // in a world of its own, which scripts can't reach
    void close();
    // With var in their place; lines and columns stay. A text that can't be parsed stays as it is.
    std::u16string opened(std::u16string text);

private:
    JSContext* context = nullptr;
    JS::PersistentRootedObject world;
    JS::PersistentRootedValue rewrite;
};
