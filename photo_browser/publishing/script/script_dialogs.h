// What a running script may ask its user. Everything can be replaced, for programs without windows.
#pragma once

#include <functional>
#include <string>

#include "platform/base/types.h"

struct ScriptFileQuestion {
    std::string path, filter, extension; // proposed; as CFileDialog has them
    bool toSave = false;
};

struct ScriptDialogs {
    std::function<int(const std::string& text, const std::string& caption, UINT type)> ask; // the button's id
    std::function<std::string(const ScriptFileQuestion& question)> chooseFile;              // "" = none
};

ScriptDialogs scriptDialogs(HWND owner); // in windows of the program
