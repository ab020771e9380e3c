/*
 * Keeps one class table and one text library for the whole engine. EngineClass constructors fill
 * the table and the two exported functions answer from it, while engineText() loads its library on
 * the first call.
 */
#include "v3_engine/base/engine.h"

#include "common/language/language_files.h"
#include "platform/base/places.h"
#include "platform/objects/class_server.h"
#include "platform/windows/resources.h"

namespace {
ClassServer& server() {
    // Created on first use, so static objects in other source files can register their classes in
    // any order.
    static ClassServer classes;
    return classes;
}
} // namespace

EngineClass::EngineClass(const CLSID& id, Make make) { server().add(id, make); }

std::string engineText(uint32_t id) {
    // A failed search is kept too: later calls return an empty text without looking again.
    static const HMODULE texts = [] {
        const auto file = LanguageFiles(programFolder()).find("Ie5kmf3xRes");
        return file ? LoadResourceLibrary(*file) : nullptr;
    }();
    return texts ? LoadString(texts, id) : std::string();
}

#pragma GCC visibility push(default)
extern "C" {
HRESULT DllGetClassObject(const CLSID* id, const IID* interfaceId, void** out) {
    const HRESULT result = server().getClassObject(id, interfaceId, out);
    // Never unloaded from now on: objects and callbacks may be in use anywhere.
    if (result == S_OK) server().count(true);
    return result;
}
HRESULT DllCanUnloadNow() { return server().canUnload(); }
}
#pragma GCC visibility pop
