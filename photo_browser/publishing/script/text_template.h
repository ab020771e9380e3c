// The class for pages with markers, which scripts replace by texts.
#pragma once

#include <vector>

#include "photo_browser/publishing/script/script_engine.h"

struct ScriptWorld;

class CScriptTemplate final : public ScriptObject {
public:
    explicit CScriptTemplate(ScriptWorld& world)
        : world(world) {}
    const char* scriptClass() const override { return "CTemplate"; }
    size_t textBytes() const override { return bytesOf(text) + replaceBytes; }
    bool Load(const std::string& file, int flags);
    bool Save(const std::string& file, int flags);
    void SetText(const std::string& newText) { text = newText; }
    std::string GetText() const { return text; }

    void RemoveAllReplaces();
    int AddHeadReplace(const std::string& search, const std::string& replacement);
    int AddTailReplace(const std::string& search, const std::string& replacement); // returns the index of the new pair
    // Changes the first pair with this text, or adds one.
    int SetReplace(const std::string& search, const std::string& replacement);
    void RemoveReplace(const std::string& search);
    std::string Replace() const; // applies all pairs in their order

private:
    struct Pair {
        std::string search, replacement;
        size_t bytes() const { return bytesOf(search) + bytesOf(replacement); }
    };
    ScriptWorld& world;
    std::string text;
    std::vector<Pair> replaces;
    size_t replaceBytes = 0;
};

ScriptClass templateClass(ScriptWorld& world);
