// The object that defines the named constants for scripts.
#pragma once

#include "photo_browser/publishing/script/script_engine.h"

struct ScriptWorld;

class CScriptApp final : public ScriptObject {
public:
    explicit CScriptApp(ScriptWorld& world)
        : world(world) {}
    const char* scriptClass() const override { return "CKPX"; }
    void InitKPXApp();

private:
    ScriptWorld& world;
};

ScriptClass appClass(ScriptWorld& world);
