/*
 * Runs scripts of templates in SpiderMonkey and gives them native classes, within limits on memory
 * and time. evaluate() and call() open a Run, which enters the realm and starts a Ticker; its
 * ticks lead to onInterrupt(), where the limits are checked. Calls from scripts arrive in native()
 * or construct(), which find their description in a reserved slot of the function. A stop is noted
 * in `stopped` and ends the script without an exception it could catch. An engine belongs to the
 * thread that opened it, and a thread can have only one.
 */
#include "photo_browser/publishing/script/engine/engine.h"

#include <cmath>
#include <condition_variable>
#include <ctime>
#include <limits>
#include <malloc.h>
#include <mutex>
#include <thread>

#include <js/CompilationAndEvaluation.h>
#include <js/ContextOptions.h>
#include <js/Conversions.h>
#include <js/ErrorReport.h>
#include <js/Exception.h>
#include <js/GCAPI.h>
#include <js/Initialization.h>
#include <js/Interrupt.h>
#include <js/MemoryFunctions.h>
#include <js/MemoryMetrics.h>
#include <js/Object.h>
#include <js/SourceText.h>
#include <jsfriendapi.h>

#include "photo_browser/publishing/script/engine/arguments.h"
#include "photo_browser/publishing/script/engine/texts.h"
#include "platform/base/memory_use.h"

namespace {
using namespace std::chrono_literals;

constexpr uint32_t heapLimit = 64u << 20; // for cells only; usesTooMuch() measures the memory that these refer to
constexpr size_t stackQuota = 1 << 20;
// Each tick makes a running regular expression start again; at the fifth it fails.
constexpr auto tick = 50ms, betweenMeasures = 100ms;
constexpr size_t worthMeasuring = 128 << 20;

// JS_Init() can be called only once, and JS_ShutDown() must be called before the process ends.
struct Library {
    const bool ready = JS_Init();
    ~Library() {
        if (ready) JS_ShutDown();
    }
};
bool startLibrary() {
    // Made at the first call and destroyed when the process ends. Later calls get the same result,
    // even if it was a failure.
    static const Library library;
    return library.ready;
}
// Counts only the processor time of the calling thread, so waiting isn't charged to scripts. It
// has to be called on the thread of the engine.
std::chrono::nanoseconds timeOfThread() {
    timespec used{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
    return std::chrono::seconds(used.tv_sec) + std::chrono::nanoseconds(used.tv_nsec);
}

thread_local bool threadHasEngine = false;
thread_local size_t bytesOfNatives = 0; // memory of their texts

// Interrupts running scripts at each tick, which calls onInterrupt().
class Ticker {
public:
    explicit Ticker(JSContext* context)
        : thread([this, context](std::stop_token end) {
            std::unique_lock lock(mutex);
            // The wait ends with false after each tick and with true as soon as the end is
            // requested, so a finished run needn't wait for the next tick.
            while (!wake.wait_for(lock, end, tick, [&] { return end.stop_requested(); }))
                JS_RequestInterruptCallback(context);
        }) {}

private:
    // The thread is declared last: it starts when the mutex and the condition exist, and its
    // destructor stops and joins it before they are destroyed.
    std::mutex mutex;
    std::condition_variable_any wake;
    std::jthread thread;
};
} // namespace

// The frame of a run. Natives may start another run inside one; only the outermost resets the
// limits and has a ticker, so nested runs can't gain time or clear a stop.
class Engine::Run {
public:
    explicit Run(Engine& engine)
        : engine(engine)
        , realm(engine.context, engine.global)
        , shift(engine, Worker::script) {
        if (engine.depth++ > 0) return;
        engine.stopped.reset();
        engine.heapIsFull = false;
        engine.inScripts = {};
        engine.measured = Clock::now();
        engine.leastMemory = memoryInUse();
        ticker.emplace(engine.context);
    }
    ~Run() { --engine.depth; }
    Run(const Run&) = delete;

private:
    Engine& engine;
    JSAutoRealm realm;
    Shift shift;
    std::optional<Ticker> ticker;
};

Engine::Engine(ScriptSetting&& setting)
    : setting(std::move(setting)) {}

Engine::~Engine() {
    // Without a context nothing was opened. The flag of the thread is left alone then, since it
    // may belong to another engine.
    if (!context) return;
    // All persistent roots must be gone before the context is destroyed. That runs the remaining
    // finalizers, which still need the classes, so these are destroyed later as members.
    declarations.close();
    global.reset();
    for (KnownClass& known : classes)
        known.prototype.reset();
    JS_DestroyContext(context);
    threadHasEngine = false;
}

// If a step fails, the rest is skipped and the destructor cleans up what exists. The self-hosted
// code has to be there before the first global object, and the declarations need that object for
// their zone.
bool Engine::open() {
    if (threadHasEngine || !startLibrary()) return false;
    context = JS_NewContext(heapLimit);
    if (!context) return false;
    threadHasEngine = true;
    JS_SetContextPrivate(context, this);
    JS_SetNativeStackQuota(context, stackQuota);
    JS::ContextOptionsRef(context).setWasm(false).setAsmJS(false);
    JS_SetGCCallback(context, onCollection, this);
    return JS::InitSelfHostedCode(context) && makeGlobal() && declarations.open(context, global) &&
           JS_AddInterruptCallback(context, [](JSContext* running) { return of(running).onInterrupt(); });
}

bool Engine::makeGlobal() {
    static const JSClass globalClass = {"Cglobal", JSCLASS_GLOBAL_FLAGS, &JS::DefaultGlobalClassOps};
    JS::RealmOptions options;
    options.creationOptions().setToSourceEnabled(true).setDefineSharedArrayBufferConstructor(false);
    global.init(context, JS_NewGlobalObject(context, &globalClass, nullptr, JS::FireOnNewGlobalHook, options));
    if (!global) return false;
    const JSAutoRealm realm(context, global);
    for (const ScriptClass& own : setting.classes)
        if (!makeClass(own)) return false;
    return true;
}

bool Engine::makeClass(const ScriptClass& own) {
    static const JSClassOps operations = {.finalize = finalize};
    // Script functions and objects point to this entry and to its JSClass, so entries must never
    // move in memory.
    KnownClass& known = classes.emplace_back();
    known.own = &own;
    // The first slot holds the native object, the second its reported bytes. Finalizers must run
    // on the thread of the engine, because they change the thread-local bytesOfNatives.
    known.js = {own.name, JSCLASS_HAS_RESERVED_SLOTS(2) | JSCLASS_FOREGROUND_FINALIZE, &operations};
    // The first class of the setting describes the global object: its members are defined there
    // directly, and it gets no constructor.
    const bool isGlobal = classes.size() == 1;
    known.prototype.init(context, isGlobal ? global.get() : JS_NewPlainObject(context));
    if (!known.prototype) return false;
    for (const ScriptFunction& function : own.functions) {
        const JS::RootedObject object(context, makeFunction(known, function, Kind::function));
        if (!object || !JS_DefineProperty(context, known.prototype, function.name, object, JSPROP_ENUMERATE))
            return false;
    }
    for (const ScriptProperty& property : own.properties) {
        // Getter and setter are ordinary native functions with 0 and 1 arguments. Their kind makes
        // callNative() ignore wrong use instead of stopping the script.
        const JS::RootedObject get(context, makeFunction(known, {property.name, 0, property.get}, Kind::property));
        const JS::RootedObject set(context, makeFunction(known, {property.name, 1, property.set}, Kind::property));
        if (!get || !set || !JS_DefineProperty(context, known.prototype, property.name, get, set, JSPROP_ENUMERATE))
            return false;
    }
    if (isGlobal) return true;
    JSFunction* constructor = js::NewFunctionWithReserved(context, construct, 0, JSFUN_CONSTRUCTOR, own.name);
    if (!constructor) return false;
    const JS::RootedObject object(context, JS_GetFunctionObject(constructor));
    js::SetFunctionNativeReserved(object, 0, JS::PrivateValue(&known));
    // Links both in each direction, so that objects made with new find the methods of the
    // prototype.
    return JS_LinkConstructorAndPrototype(context, object, known.prototype) &&
           JS_DefineProperty(context, global, own.name, object, 0);
}

JSObject* Engine::makeFunction(const KnownClass& owner, const ScriptFunction& function, Kind kind) {
    JSFunction* made = js::NewFunctionWithReserved(context, native, unsigned(function.arguments), 0, function.name);
    if (!made) return nullptr;
    JSObject* object = JS_GetFunctionObject(made);
    functions.push_back({function, &owner, kind});
    // Points to the new entry, so adding further functions must not move the earlier ones.
    js::SetFunctionNativeReserved(object, 0, JS::PrivateValue(&functions.back()));
    return object;
}

// ---- natives ----------------------------------------------------------------------------------------------------

void Engine::finalize(JS::GCContext*, JSObject* object) {
    weigh(object, 0);
    delete nativeOf(object);
}

// Reports how much memory the native object holds now. The collector must be told to remove
// exactly what was added before, which is why the second slot remembers the number.
void Engine::weigh(JSObject* object, size_t bytes) {
    constexpr unsigned slot = 1; // holds the number of bytes that was reported last
    const JS::Value known = JS::GetReservedSlot(object, slot);
    const size_t before = known.isNumber() ? size_t(known.toNumber()) : 0;
    if (bytes == before) return;
    JS::RemoveAssociatedMemory(object, before, JS::MemoryUse::Embedding1);
    JS::AddAssociatedMemory(object, bytes, JS::MemoryUse::Embedding1); // tells the garbage collector about it
    JS::SetReservedSlot(object, slot, JS::NumberValue(double(bytes)));
    // May be a negative change: from 100 to 40 bytes the unsigned difference wraps around, and the
    // sum still ends up 60 lower.
    bytesOfNatives += bytes - before;
}

bool Engine::construct(JSContext* context, unsigned count, JS::Value* values) {
    const JS::CallArgs arguments = JS::CallArgsFromVp(count, values);
    const auto& known = *static_cast<KnownClass*>(js::GetFunctionNativeReserved(&arguments.callee(), 0).toPrivate());
    if (!arguments.isConstructing()) {
        JS_ReportErrorUTF8(context, "%s must be called with new", known.own->name);
        return false;
    }
    const JS::RootedObject object(context, JS_NewObjectForConstructor(context, &known.js, arguments));
    if (!object) return false;
    try {
        // If make() throws, the slot stays empty and the finalizer deletes null. Exceptions are
        // caught here because they must not pass through the frames of the script engine.
        keepNative(object, known.own->make());
    } catch (const ScriptStop& problem) {
        return of(context).stop(problem.reason);
    } catch (const std::exception& problem) {
        return of(context).stop(problem.what());
    }
    arguments.rval().setObject(*object);
    return true;
}

bool Engine::native(JSContext* context, unsigned count, JS::Value* values) {
    // Time in native functions isn't charged to the script. Conversions of arguments switch back
    // while they may run script code.
    const Shift shift(of(context), Worker::native);
    return of(context).callNative(JS::CallArgsFromVp(count, values));
}

// Returns the native object that the function is called on. For the global object, a temporary one is created.
ScriptObject* Engine::receiver(const JS::CallArgs& arguments, const KnownClass& owner,
                               std::unique_ptr<ScriptObject>& temporary) {
    JS::RootedObject self(context);
    if (!arguments.computeThis(context, &self)) return nullptr;
    // Happens for functions of the global object, and for methods called without an object, as
    // after "var f = picture.show; f()".
    if (self == global) {
        temporary = owner.own->make();
        return temporary.get();
    }
    // The prototypes are plain objects without a native one, so a method called on a prototype
    // gets null.
    return isNative(self) ? nativeOf(self) : nullptr;
}

bool Engine::callNative(const JS::CallArgs& arguments) {
    // Read before rval() is used, because the result shares its place with the callee.
    const auto& known = *static_cast<KnownFunction*>(js::GetFunctionNativeReserved(&arguments.callee(), 0).toPrivate());
    const auto name = [&] { return std::string(known.owner->own->name) + "." + known.function.name; };
    try {
        // Lives until the end of the call, so self stays valid for temporary objects too.
        std::unique_ptr<ScriptObject> temporary;
        ScriptObject* self = receiver(arguments, *known.owner, temporary);
        arguments.rval().setUndefined();
        // For a property true is returned, so reading it gives undefined and the script goes on.
        // stop() returns false, which ends the script.
        if (!self) return known.kind == Kind::property || stop(name() + ": called on something else");
        if (arguments.length() < known.function.arguments) return stop(name() + ": too few arguments");
        Arguments converted(context, arguments);
        ScriptValue result = known.function.call(*self, converted);
        // The call may have changed the texts of the object, so they are weighed again. A
        // temporary object has no script object to charge.
        if (!temporary) weigh(&arguments.thisv().toObject(), self->textBytes());
        return toScript(std::move(result), arguments.rval());
    } catch (const ScriptStop& problem) {
        // A failed conversion can leave an exception pending, which must not remain when a
        // property reports success.
        JS_ClearPendingException(context);
        return known.kind == Kind::property ||
               stop(problem.isForUsers ? problem.reason : name() + ": " + problem.reason);
    } catch (const std::exception& problem) {
        return stop(name() + ": " + problem.what());
    }
}

JSObject* Engine::wrap(std::unique_ptr<ScriptObject> native) {
    for (const KnownClass& known : classes) {
        // Classes are found by name. If none matches, the result is null, and toScript() passes
        // null to the script.
        if (std::string_view(known.own->name) != native->scriptClass()) continue;
        JSObject* object = JS_NewObjectWithGivenProto(context, &known.js, known.prototype);
        if (!object) return nullptr;
        // Weighed first, as the native object is moved away in the next step.
        weigh(object, native->textBytes());
        keepNative(object, std::move(native));
        return object;
    }
    return nullptr;
}

bool Engine::toScript(ScriptValue value, JS::MutableHandleValue out) {
    if (const auto* truth = std::get_if<bool>(&value)) {
        out.setBoolean(*truth);
    } else if (const auto* integer = std::get_if<int32_t>(&value)) {
        out.setInt32(*integer);
    } else if (const auto* number = std::get_if<double>(&value)) {
        out.setNumber(*number);
    } else if (const auto* text = std::get_if<std::string>(&value)) {
        const std::u16string units = scriptText(*text);
        JSString* string = JS_NewUCStringCopyN(context, units.data(), units.size());
        if (!string) return false;
        out.setString(string);
    } else if (auto* object = std::get_if<std::unique_ptr<ScriptObject>>(&value)) {
        out.setObjectOrNull(*object ? wrap(std::move(*object)) : nullptr);
    } else {
        out.setUndefined();
    }
    return true;
}

// ---- limits -----------------------------------------------------------------------------------------------------

bool Engine::stop(std::string reason) {
    // Only the first reason is kept, with the place in the script where it arose. Later stops are
    // mostly consequences of it.
    if (!stopped) {
        stopped = ScriptError{.text = std::move(reason)};
        JS::AutoFilename file;
        unsigned line = 0;
        if (JS::DescribeScriptedCaller(context, &file, &line)) {
            stopped->file = file.get() ? file.get() : "";
            stopped->line = int(line);
        }
    }
    JS_ClearPendingException(context); // scripts could catch a pending exception and continue
    return false;
}

// Closes the current span and returns the previous worker, so that it can be restored. If a script
// runs for 4 ms, a native for 6 and the script again for 1, inScripts grows by 5.
Engine::Worker Engine::change(Worker next) {
    const std::chrono::nanoseconds now = timeOfThread();
    if (worker == Worker::script) inScripts += now - changed;
    changed = now;
    return std::exchange(worker, next);
}

double Engine::seconds() const {
    // Adds the span that is still running, which change() hasn't counted yet.
    const auto running = worker == Worker::script ? timeOfThread() - changed : std::chrono::nanoseconds();
    return std::chrono::duration<double>(inScripts + running).count();
}

bool Engine::onInterrupt() {
    // A late tick or a collection between runs can ask for an interrupt when there is nothing to
    // stop.
    if (depth == 0) return true;
    // Refuses again, in case an earlier refusal got lost, for example in a property that ignores
    // errors or while the declarations were rewritten.
    if (stopped) return false;
    try {
        if (heapIsFull || usesTooMuch()) return stop(setting.tooMuchMemory);
        // An empty reason means that the script may go on.
        if (std::string reason = setting.pulse(); !reason.empty()) return stop(std::move(reason));
    } catch (const std::exception& problem) {
        return stop(problem.what());
    }
    return true;
}

// When the heap is nearly full, garbage is collected again and again, and it takes minutes until the script really runs
// out of memory. So it is stopped earlier.
void Engine::onCollection(JSContext* context, JSGCStatus status, JS::GCReason, void* data) {
    auto& engine = *static_cast<Engine*>(data);
    // The limit is 64 MB, so the script is stopped when 56 MB are still in use after a collection.
    if (status != JSGC_END || JS_GetGCParameter(context, JSGC_BYTES) < heapLimit / 8 * 7) return;
    engine.heapIsFull = true;
    // A script can't be ended during a collection, so this only asks for onInterrupt(), which
    // finds heapIsFull.
    JS_RequestInterruptCallback(context);
}

// Long texts, arrays and buffers are outside of the heap. Measuring them exactly is slow, so it is done only when the
// whole process has grown, which pictures can cause, too.
bool Engine::usesTooMuch() {
    if (bytesOfNatives > setting.memoryLimit) return true;
    const size_t now = memoryInUse();
    leastMemory = std::min(leastMemory, now);
    // If the process used 300 MB at its lowest, scripts are measured from 428 MB on, and at most
    // every 100 ms.
    if (now < leastMemory + worthMeasuring || Clock::now() < measured + betweenMeasures) return false;
    struct NoVisitor final : JS::ObjectPrivateVisitor {
        NoVisitor()
            : ObjectPrivateVisitor([](JSObject*, nsISupports**) { return false; }) {}
        // Native objects count as 0 here, as bytesOfNatives is added to the sum below.
        size_t sizeOfIncludingThis(nsISupports*) override { return 0; }
    } visitor;
    JS::ServoSizes sizes;
    const auto sizeOfBlock = [](const void* block) { return malloc_usable_size(const_cast<void*>(block)); };
    if (!JS::AddServoSizeOf(context, sizeOfBlock, &visitor, &sizes)) return false;
    measured = Clock::now();
    // The next measurement needs another 128 MB of growth, counted from here.
    leastMemory = now;
    return sizes.gcHeapUsed + sizes.mallocHeap + sizes.nonHeap + bytesOfNatives > setting.memoryLimit;
}

// ---- runs -------------------------------------------------------------------------------------------------------

ScriptError Engine::takeError() {
    // A stop leaves no exception behind, so its reason has to be looked up first.
    if (stopped) return *stopped;
    JS::ExceptionStack exception(context);
    if (!JS_IsExceptionPending(context) || !JS::StealPendingExceptionStack(context, &exception)) return {.text = "?"};
    JS::ErrorReportBuilder report(context);
    // Without side effects, so that describing a thrown object doesn't run code of the script.
    if (!report.init(context, exception, JS::ErrorReportBuilder::NoSideEffects)) {
        JS_ClearPendingException(context);
        return {.text = "?"};
    }
    const char* file = report.report()->filename;
    return {report.toStringResult().c_str(), file ? file : "", int(report.report()->lineno), true};
}

ScriptOutcome Engine::outcome(bool done, JS::HandleValue value) {
    ScriptOutcome result;
    JS::RootedString text(context);
    if (done) {
        result.isTrue = JS::ToBoolean(value);
        // This can run a toString() of the script and fail, which then counts as an error of the
        // whole run. An undefined result leaves the text empty instead of giving "undefined".
        if (!value.isUndefined()) text = JS::ToString(context, value);
        done = value.isUndefined() || text;
    }
    if (!done)
        result.error = takeError();
    else if (text)
        result.text = textOf(context, text);
    return result;
}

ScriptOutcome Engine::evaluate(const std::string& text, const std::string& file) {
    // Comes first, because rewriting the declarations already runs in the script engine and needs
    // the limits. It lasts until outcome() has converted the result.
    const Run run(*this);
    JS::CompileOptions options(context);
    options.setFileAndLine(file.c_str(), 0);
    // The source only borrows these units, so they must live until the evaluation is over.
    const std::u16string units = declarations.opened(scriptText(text));
    JS::SourceText<char16_t> source;
    JS::RootedValue value(context);
    const bool done = source.init(context, units.data(), units.size(), JS::SourceOwnership::Borrowed) &&
                      JS::Evaluate(context, options, source, &value);
    return outcome(done, value);
}

ScriptOutcome Engine::call(const std::string& function, std::vector<ScriptValue> arguments) {
    const Run run(*this);
    JS::RootedValue callee(context), value(context);
    if (!JS_GetProperty(context, global, function.c_str(), &callee)) return outcome(false, value);
    // Reported as an error of its own, so that a template without the function gets a clear
    // message.
    if (!callee.isObject() || !JS::IsCallable(&callee.toObject()))
        return {.error = ScriptError{.text = function + " is missing"}};
    // Keeps the converted arguments alive, since converting the next one can start a collection.
    JS::RootedValueVector converted(context);
    if (!converted.resize(arguments.size())) return outcome(false, value);
    for (size_t i = 0; i < arguments.size(); ++i)
        if (!toScript(std::move(arguments[i]), converted[i])) return outcome(false, value);
    const bool done = JS_CallFunctionValue(context, global, callee, converted, &value);
    return outcome(done, value);
}

bool Engine::define(const std::string& name, ScriptValue value, bool constant) {
    // Runs no script, so it enters the realm without a Run and its limits.
    const JSAutoRealm realm(context, global);
    JS::RootedValue converted(context);
    return toScript(std::move(value), &converted) &&
           JS_DefineProperty(context, global, name.c_str(), converted,
                             JSPROP_ENUMERATE | (constant ? JSPROP_READONLY : 0));
}

void Engine::collect() {
    const JSAutoRealm realm(context, global);
    JS_GC(context);
}

// The caller owns the engine and must destroy it on the same thread. Null means that the library
// or the context couldn't be set up, or that the thread already has an engine.
extern "C" [[gnu::visibility("default")]] ScriptEngine* openScriptEngine(ScriptSetting&& setting) {
    auto engine = std::make_unique<Engine>(std::move(setting));
    return engine->open() ? engine.release() : nullptr;
}
