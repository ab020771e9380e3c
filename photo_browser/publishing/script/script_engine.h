// The interface between a script engine and its host. Tables describe the native classes, and values are converted
// according to their types. The engine is a plug-in, loaded when the user chooses the first template.
//
// A thread can have one engine at a time, which must be used on that thread only.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

// The native object behind an object of a script. The script owns it and destroys it some time after the last use.
class ScriptObject {
public:
    virtual ~ScriptObject() = default;
    virtual const char* scriptClass() const = 0;
    // The memory of its texts, which counts for the script's limit. Called after each function call, so it has to be
    // fast.
    virtual size_t textBytes() const { return 0; }
};

inline size_t bytesOf(const std::string& text) { return sizeof text + text.capacity(); }

// A null pointer is null in scripts. Texts are UTF-8, but invalid bytes are preserved.
using ScriptValue = std::variant<std::monostate, bool, int32_t, double, std::string, std::unique_ptr<ScriptObject>>;

// Thrown by native functions to end the script. Scripts can't catch it.
struct ScriptStop {
    std::string reason;
    bool isForUsers = false; // false: the name of the function is put before the reason
};

// The arguments of a call. The functions throw ScriptStop if a value can't be converted.
class ScriptArguments {
public:
    virtual int32_t integer(size_t index) = 0;
    virtual double number(size_t index) = 0;
    virtual bool boolean(size_t index) = 0;
    virtual std::string text(size_t index) = 0;
    virtual ScriptObject& object(size_t index) = 0;

protected:
    ~ScriptArguments() = default;
};

struct ScriptFunction {
    const char* name;
    size_t arguments; // the required number: fewer end the script, others are ignored
    ScriptValue (*call)(ScriptObject& self, ScriptArguments& arguments);
};

struct ScriptProperty {
    const char* name;
    ScriptValue (*get)(ScriptObject& self, ScriptArguments& arguments);
    ScriptValue (*set)(ScriptObject& self, ScriptArguments& arguments); // ignores values that can't be converted
};

struct ScriptClass {
    const char* name;
    std::function<std::unique_ptr<ScriptObject>()> make;
    std::vector<ScriptFunction> functions;
    std::vector<ScriptProperty> properties = {};
};

struct ScriptError {
    std::string text, file; // file: the name passed to evaluate(), which may be empty
    int line = -1;          // starting from 0
    bool wasThrown = false; // true: an error of the script, false: it was stopped
};

struct ScriptOutcome {
    std::optional<ScriptError> error;
    bool isTrue = false; // the result, converted to a boolean and a text
    std::string text;
};

struct ScriptSetting {
    std::vector<ScriptClass> classes; // the first one has the global functions
    // Called about 20 times a second while a script runs; returns "" or a reason to end it.
    std::function<std::string()> pulse;
    std::string tooMuchMemory; // the reason to end it if memoryLimit is exceeded
    size_t memoryLimit = size_t(256) << 20;
};

class ScriptEngine {
public:
    virtual ~ScriptEngine() = default;
    virtual ScriptOutcome evaluate(const std::string& text, const std::string& file) = 0;
    virtual ScriptOutcome call(const std::string& function, std::vector<ScriptValue> arguments) = 0;
    virtual bool define(const std::string& name, ScriptValue value, bool constant) = 0; // defines a global variable
    virtual void collect() = 0;                                                         // collects garbage
    // Time spent in scripts since the last evaluate() or call(), without native functions.
    virtual double seconds() const = 0;
};

// The function that the plug-in exports as "openScriptEngine". Returns null if no engine can be created now.
using OpenScriptEngine = ScriptEngine*(ScriptSetting&& setting);

#pragma GCC visibility pop
