// Typed settings of the drawing programs. A section is a path below their common key; `machine` selects the settings
// for all users. There are no errors: if a value can't be read, the default is returned.
#pragma once

#include <string>

#include "drawing/services/color.h"
#include "platform/graphics/text.h"

#pragma GCC visibility push(default)

std::string GetRegRoot(int machine = 0); // the key's path

void SaveRegInt(const std::string& section, const std::string& name, int value, int machine = 0);
void SaveRegBOOL(const std::string& section, const std::string& name, int value, int machine = 0);
void SaveRegFloat(const std::string& section, const std::string& name, float value, int machine = 0);
void SaveRegString(const std::string& section, const std::string& name, const std::string& text, int machine = 0);
void SaveRegWnd(const std::string& section, const std::string& name, HWND window, int machine = 0);
void SaveRegColor(const std::string& section, const std::string& name, const CColor& color, int machine = 0);
void SaveRegColor(const std::string& section, const std::string& name, uint32_t rgb, int machine = 0);

// The result is limited to the range, unless `low` equals `high`.
int LoadRegInt(const std::string& section, const std::string& name, int missing, int low, int high, int machine = 0);
int LoadRegBOOL(const std::string& section, const std::string& name, int missing, int machine = 0);
float LoadRegFloat(const std::string& section, const std::string& name, float missing, float low, float high,
                   int machine = 0);
std::string LoadRegString(const std::string& section, const std::string& name, const std::string& missing,
                          int machine = 0);
// Restores the stored position and shows the window. Without a stored position it is maximised.
void LoadRegWnd(const std::string& section, const std::string& name, HWND window, int machine = 0);
CColor LoadRegColor(const std::string& section, const std::string& name, const CColor& missing, int machine = 0);

// These do nothing: such settings aren't stored.
inline void SaveRegPoint(const std::string&, const std::string&, POINT, int = 0) {}
inline void SaveRegPoint(const std::string&, const std::string&, int, int, int) {}
inline void SaveRegRect(const std::string&, const std::string&, const RECT&, int = 0) {}
inline void SaveRegRect(const std::string&, const std::string&, int, int, int, int, int) {}
inline void SaveRegFont(const std::string&, const std::string&, const LOGFONT&, int = 0) {}
inline LOGFONT LoadRegFont(const std::string&, const std::string&, const LOGFONT& missing, int = 0) { return missing; }

#pragma GCC visibility pop
