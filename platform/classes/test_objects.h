// For tests: what objects heard, in one line.
#pragma once

#include <string>
#include <utility>

#include "platform/classes/wnd.h"
#include "platform/windows/test_window.h"

inline std::string heard;
inline void hear(const std::string& what) { heard += (heard.empty() ? "" : " ") + what; }
inline std::string takeHeard() { return std::exchange(heard, {}); }

// A top-level to stand in.
struct Ground : CWnd {
    Ground() { Create({.x = 0, .y = 0, .cx = 400, .cy = 300, .style = WS_VISIBLE}); }
};
