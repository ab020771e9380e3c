// The engine: one context with one global object, and the natives that its objects stand for.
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

    // Whose time it is while this lives. Natives may take long; what they call back is the script's again.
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

    static JSFinalizeOp finalizer() { return finalize; } // of all objects with a native
    static Engine& of(JSContext* context) { return *static_cast<Engine*>(JS_GetContextPrivate(context)); }

private:
    using Clock = std::chrono::steady_clock;
    // A class as the engine knows it. Its address stays, since objects refer to it.
    struct KnownClass {
        const ScriptClass* own;
        JSClass js;
        JS::PersistentRootedObject prototype;
    };
    // A property without a native, as prototypes have it, is undefined, and takes no value that can't be converted.
    enum class Kind { function, property };
    struct KnownFunction {
        ScriptFunction function;
        const KnownClass* owner;
        Kind kind = Kind::function;
    };
    class Run; // one evaluate() or call(), also inside of each other

    Worker change(Worker next); // gives the one before
    bool makeGlobal();
    bool makeClass(const ScriptClass& own);
    JSObject* makeFunction(const KnownClass& owner, const ScriptFunction& function, Kind kind);
    JSObject* wrap(std::unique_ptr<ScriptObject> native);
    bool toScript(ScriptValue value, JS::MutableHandleValue out);
    ScriptObject* receiver(const JS::CallArgs& arguments, const KnownClass& owner,
                           std::unique_ptr<ScriptObject>& temporary);
    bool callNative(const JS::CallArgs& arguments);
    bool stop(std::string reason); // false, as natives answer it
    bool onInterrupt();
    bool usesTooMuch();
    static void weigh(JSObject* object, size_t bytes); // the texts of its native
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

    std::optional<ScriptError> stopped; // why the running script was ended
    bool heapIsFull = false;
    int depth = 0;
    Worker worker = Worker::native;
    std::chrono::nanoseconds changed{}, inScripts{}; // until then; of this thread, which a busy machine lets wait
    Clock::time_point measured;
    size_t leastMemory = 0; // of the process since it was measured
};
