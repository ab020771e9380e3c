// The JavaScript engine: a context with a single global object, and the native objects that script objects stand for.
#pragma once

#include <chrono>
#include <deque>
#include <map>

#include <js/Class.h>
#include <js/RootingAPI.h>
#include <jsapi.h>

#include "photo_browser/publishing/script/engine/declarations.h"
#include "photo_browser/publishing/script/script_engine.h"

class Engine final : public ScriptEngine {
public:
    explicit Engine(ScriptSetting&& setting);
    ~Engine() override;
    Engine(const Engine&) = delete;
    bool open();

    ScriptOutcome evaluate(const std::string& text, const std::string& file) override;
    ScriptOutcome call(const std::string& function, std::vector<ScriptValue> arguments) override;
    bool define(const std::string& name, ScriptValue value, bool constant) override;
    void collect() override;
    double seconds() const override;

    // While a Shift exists, CPU time counts for its worker. Native functions may take long, but scripts that they call
    // back are measured again.
    enum class Worker { script, native };
    class Shift {
    public:
        Shift(Engine& engine, Worker worker)
            : engine(engine)
            , before(engine.change(worker)) {}
        ~Shift() { engine.change(before); }
        Shift(const Shift&) = delete;

    private:
        Engine& engine;
        const Worker before;
    };

    static JSFinalizeOp finalizer() { return finalize; } // shared by all objects with a native object
    static Engine& of(JSContext* context) { return *static_cast<Engine*>(JS_GetContextPrivate(context)); }

private:
    using Clock = std::chrono::steady_clock;
    // A class that is registered in the engine. Objects refer to it, so its address mustn't change.
    struct KnownClass {
        const ScriptClass* own;
        JSClass js;
        JS::PersistentRootedObject prototype;
    };
    // Errors in functions end the script. Errors in properties don't: on objects without a native object, such as
    // prototypes, they are undefined, and values that can't be converted are ignored.
    enum class Kind { function, property };
    struct KnownFunction {
        ScriptFunction function;
        const KnownClass* owner;
        Kind kind = Kind::function;
    };
    class Run; // one evaluate() or call(); may be nested

    Worker change(Worker next); // returns the previous one
    bool makeGlobal();
    bool makeClass(const ScriptClass& own);
    JSObject* makeFunction(const KnownClass& owner, const ScriptFunction& function, Kind kind);
    JSObject* wrap(std::unique_ptr<ScriptObject> native);
    bool toScript(ScriptValue value, JS::MutableHandleValue out);
    ScriptObject* receiver(const JS::CallArgs& arguments, const KnownClass& owner,
                           std::unique_ptr<ScriptObject>& temporary);
    bool callNative(const JS::CallArgs& arguments);
    bool stop(std::string reason); // always returns false, which native functions return to end the script
    bool onInterrupt();
    bool usesTooMuch();
    static void weigh(JSObject* object, size_t bytes); // updates the memory used by the texts of the native object
    ScriptOutcome outcome(bool done, JS::HandleValue value);
    ScriptError takeError();

    static bool construct(JSContext* context, unsigned count, JS::Value* values);
    static bool native(JSContext* context, unsigned count, JS::Value* values);
    static void finalize(JS::GCContext* context, JSObject* object);
    static void onCollection(JSContext* context, JSGCStatus status, JS::GCReason reason, void* engine);

    const ScriptSetting setting;
    JSContext* context = nullptr;
    std::deque<KnownClass> classes;
    std::deque<KnownFunction> functions;
    JS::PersistentRootedObject global;
    Declarations declarations;

    std::optional<ScriptError> stopped; // why the running script was stopped
    bool heapIsFull = false;
    int depth = 0;
    Worker worker = Worker::native;
    // CPU time of this thread: at the last change of `worker`, and the total spent in scripts until then.
    std::chrono::nanoseconds changed{}, inScripts{};
    Clock::time_point measured;
    size_t leastMemory = 0; // lowest memory use of the process since the last exact measurement
};
