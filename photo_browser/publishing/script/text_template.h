// A page with markers, which a script fills with texts.
#pragma once

#include <vector>

#include "photo_browser/publishing/script/script_engine.h"

struct ScriptWorld;

class CScriptTemplate final : public ScriptObject {
public:
    explicit CScriptTemplate(ScriptWorld& world)
        : world(world) {}
    const char* scriptClass() const override { return "CTemplate"; }
    bool Load(const std::string& file, int flags);
    bool Save(const std::string& file, int flags);
    void SetText(const std::string& newText) { text = newText; }
    std::string GetText() const { return text; }

    void RemoveAllReplaces() { replaces.clear(); }
    int AddHeadReplace(const std::string& search, const std::string& replacement);
    int AddTailReplace(const std::string& search, const std::string& replacement); // gives the pair's index
    int SetReplace(const std::string& search, const std::string& replacement);     // changes the first one or adds it
    void RemoveReplace(const std::string& search);
    std::string Replace() const; // each pair sees what those before it have made

private:
    struct Pair {
        std::string search, replacement;
    };
    ScriptWorld& world;
    std::string text;
    std::vector<Pair> replaces;
};

ScriptClass templateClass(ScriptWorld& world);
