// For tests: records the messages of objects in one line.
#pragma once

#include <string>
#include <utility>

#include "platform/classes/wnd.h"
#include "platform/windows/test_window.h"

inline std::string heard;
inline void hear(const std::string& what) { heard += (heard.empty() ? "" : " ") + what; }
inline std::string takeHeard() { return std::exchange(heard, {}); }

// A top-level window that contains the others.
struct Ground : CWnd {
    Ground() { Create({.x = 0, .y = 0, .cx = 400, .cy = 300, .style = WS_VISIBLE}); }
};
