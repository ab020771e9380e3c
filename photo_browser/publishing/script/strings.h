// The class for lists of texts in scripts.
#pragma once

#include <vector>

#include "photo_browser/publishing/script/script_engine.h"

class CScriptStrings final : public ScriptObject {
public:
    const char* scriptClass() const override { return "CStrings"; }
    size_t textBytes() const override { return bytes; }
    int GetCount() const { return int(lines.size()); }
    int AddHead(const std::string& text);
    int AddTail(const std::string& text);           // returns the index of the new text
    int Insert(int index, const std::string& text); // inserts before that text; returns -1 if it doesn't exist
    std::string GetAt(int index) const;
    void Delete(int index);
    std::string GetLines() const;
    void SetLines(const std::string& text);
    void Clear();

private:
    bool has(int index) const { return index >= 0 && index < GetCount(); }
    std::vector<std::string> lines;
    size_t bytes = 0; // memory of the texts
};

ScriptClass stringsClass();
