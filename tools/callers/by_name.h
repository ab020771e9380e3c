// Calls functions like other programs that load a library and look up its functions by name. The public header provides
// the type.
//     CALL(drawing, PtrStackPush)(stack, 5)
#pragma once

#include <gtest/gtest.h>

#include <stdexcept>

#include "platform/base/module.h"

class OpenedLibrary {
public:
    explicit OpenedLibrary(const char* name) {
        const auto opened = loadModule(name);
        if (!opened) throw std::runtime_error(opened.error().text);
        module = *opened;
    }
    template <typename Function>
    Function& find(const std::string& name) const {
        auto* found = procAddress<Function>(module, name.c_str());
        if (!found) throw std::runtime_error(name + " isn't exported");
        return *found;
    }

private:
    HMODULE module = nullptr;
};

#define CALL(library, function) (library).find<decltype(function)>(#function)
