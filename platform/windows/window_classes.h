// The registered window classes. For the main thread only.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "platform/windows/window_object.h"

class WindowClasses {
public:
    static WindowClasses& instance();
    std::shared_ptr<const WindowClass> find(std::string_view name) const;
    bool add(const WNDCLASS& windowClass); // false: there is already a class with this name
    bool remove(std::string_view name);    // existing windows keep the class alive

private:
    std::map<std::string, std::shared_ptr<const WindowClass>, std::less<>> classes; // by folded name
};
