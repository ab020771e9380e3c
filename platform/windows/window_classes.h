// The registered window classes. On the main thread only.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "platform/windows/window_object.h"

class WindowClasses {
public:
    static WindowClasses& instance();
    std::shared_ptr<const WindowClass> find(std::string_view name) const;
    bool add(const WNDCLASS& windowClass); // false: the name is taken
    bool remove(std::string_view name);    // existing windows keep theirs

private:
    std::map<std::string, std::shared_ptr<const WindowClass>, std::less<>> classes; // by folded name
};
