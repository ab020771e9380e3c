// The dialogs that a running script can open. Programs without windows can replace them.
#pragma once

#include <functional>
#include <string>

#include "platform/base/types.h"

struct ScriptFileQuestion {
    std::string path, filter, extension; // the proposed file; all as in CFileDialog
    bool toSave = false;
};

// Flag for the type of a message: adds a button that ends the script.
constexpr UINT offersEnd = 0x1000;
constexpr int endScript = 100; // id of that button

struct ScriptDialogs {
    // Returns the id of the pressed button.
    std::function<int(const std::string& text, const std::string& caption, UINT type)> ask;
    std::function<std::string(const ScriptFileQuestion& question)> chooseFile; // returns "" if the user cancels
};

ScriptDialogs scriptDialogs(HWND owner); // the dialogs of this program
