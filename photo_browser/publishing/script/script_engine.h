// A script engine as its host sees it: native classes in tables, values by their types. The engine itself is a plug-in,
// opened when somebody chooses the first template.
//
// One engine on a thread at a time, used by that thread alone.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "platform/base/types.h"

#pragma GCC visibility push(default)

// What an object of a script stands for. It belongs to the script and goes some time after its last use.
class ScriptObject {
public:
    virtual ~ScriptObject() = default;
    virtual const char* scriptClass() const = 0;
    // What its texts take. They count like the script's own; asked after each call, so it mustn't take long.
    virtual size_t textBytes() const { return 0; }
};

inline size_t bytesOf(const std::string& text) { return sizeof text + text.capacity(); }

// A null object is the script's null. Texts are UTF-8; bytes that are none come back as they were.
using ScriptValue = std::variant<std::monostate, bool, int32_t, double, std::string, std::unique_ptr<ScriptObject>>;

// Thrown by native functions: the script ends at this point, and can't catch it.
struct ScriptStop {
    std::string reason;
    bool isForUsers = false; // else the native's name is put in front
};

// What a script hands over. A value that can't be converted throws ScriptStop.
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
    size_t arguments; // with fewer it isn't called; more are ignored
    ScriptValue (*call)(ScriptObject& self, ScriptArguments& arguments);
};

struct ScriptProperty {
    const char* name;
    ScriptValue (*get)(ScriptObject& self, ScriptArguments& arguments);
    ScriptValue (*set)(ScriptObject& self, ScriptArguments& arguments); // what can't be converted changes nothing
};

struct ScriptClass {
    const char* name;
    std::function<std::unique_ptr<ScriptObject>()> make;
    std::vector<ScriptFunction> functions;
    std::vector<ScriptProperty> properties = {};
};

struct ScriptError {
    std::string text, file; // the name that the text was evaluated under; may be empty
    int line = -1;          // from 0
    bool wasThrown = false; // by the script, else it was stopped
};

struct ScriptOutcome {
    std::optional<ScriptError> error;
    bool isTrue = false; // the value as a truth and as a text
    std::string text;
};

struct ScriptSetting {
    std::vector<ScriptClass> classes;   // the first has the global functions
    std::function<std::string()> pulse; // about twenty times a second while a script runs; a reason ends it
    std::string tooMuchMemory;          // the reason for that
    size_t memoryLimit = size_t(256) << 20;
};

class ScriptEngine {
public:
    virtual ~ScriptEngine() = default;
    virtual ScriptOutcome evaluate(const std::string& text, const std::string& file) = 0;
    virtual ScriptOutcome call(const std::string& function, std::vector<ScriptValue> arguments) = 0;
    virtual bool define(const std::string& name, ScriptValue value, bool constant) = 0; // a global variable
    virtual void collect() = 0;         // frees the objects that no script can reach any more
    virtual double seconds() const = 0; // that scripts have run since the last evaluate() or call(), without natives
};

// What the plug-in exports, under the name "openScriptEngine". Null: there can't be one now.
using OpenScriptEngine = ScriptEngine*(ScriptSetting&& setting);

#pragma GCC visibility pop
