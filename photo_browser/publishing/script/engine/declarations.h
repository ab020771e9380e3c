// Replaces const and let by var in declarations at the top level of scripts. Templates declare their options with const
// and let, and each run declares them again, which would make the whole script fail.
#pragma once

#include <string>

#include <js/RootingAPI.h>
#include <js/Value.h>

class Declarations {
public:
    bool open(JSContext* context, JS::HandleObject global); // creates a realm of its own that scripts can't access
    void close();
    // Returns the text with var in place of const and let. Lines and columns don't change. A text that can't be parsed
    // is returned unchanged.
    std::u16string opened(std::u16string text);

private:
    JSContext* context = nullptr;
    JS::PersistentRootedObject world;
    JS::PersistentRootedValue rewrite;
};
