// A list of texts as scripts have it.
#pragma once

#include <vector>

#include "photo_browser/publishing/script/script_engine.h"

class CScriptStrings final : public ScriptObject {
public:
    const char* scriptClass() const override { return "CStrings"; }
    size_t textBytes() const override { return bytes; }
    int GetCount() const { return int(lines.size()); }
    int AddHead(const std::string& text);
    int AddTail(const std::string& text);           // gives the text's index
    int Insert(int index, const std::string& text); // -1: there is no such text to stand before
    std::string GetAt(int index) const;
    void Delete(int index);
    std::string GetLines() const;
    void SetLines(const std::string& text);
    void Clear();

private:
    bool has(int index) const { return index >= 0 && index < GetCount(); }
    std::vector<std::string> lines;
    size_t bytes = 0; // of them
};

ScriptClass stringsClass();
