// What a running script may ask its user. Everything can be replaced, for programs without windows.
#pragma once

#include <functional>
#include <string>

#include "platform/base/types.h"

struct ScriptFileQuestion {
    std::string path, filter, extension; // proposed; as CFileDialog has them
    bool toSave = false;
};

// In the type of a message: a button more, which ends the script.
constexpr UINT offersEnd = 0x1000;
constexpr int endScript = 100; // its id

struct ScriptDialogs {
    std::function<int(const std::string& text, const std::string& caption, UINT type)> ask; // the button's id
    std::function<std::string(const ScriptFileQuestion& question)> chooseFile;              // "" = none
};

ScriptDialogs scriptDialogs(HWND owner); // in windows of the program
