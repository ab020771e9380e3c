// Converts the arguments of a call, and connects script objects with their native objects.
#pragma once

#include <js/CallArgs.h>
#include <jsapi.h>

#include "photo_browser/publishing/script/script_engine.h"

class Arguments final : public ScriptArguments {
public:
    Arguments(JSContext* context, const JS::CallArgs& values)
        : context(context)
        , values(values) {}

    int32_t integer(size_t index) override; // rounds to the nearest integer
    double number(size_t index) override;
    bool boolean(size_t index) override;
    std::string text(size_t index) override;
    ScriptObject& object(size_t index) override;

private:
    [[noreturn]] void refuse(size_t index, const char* wanted) const;
    JSContext* const context;
    const JS::CallArgs& values;
};

std::string textOf(JSContext* context, JS::HandleString string);

// Script objects keep their native object in the first slot. They are recognised by their common finalizer.
bool isNative(JSObject* object);
ScriptObject* nativeOf(JSObject* object);
void keepNative(JSObject* object, std::unique_ptr<ScriptObject> native);
