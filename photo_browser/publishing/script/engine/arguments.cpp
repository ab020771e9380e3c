/*
 * Turns the values of a script call into native types, and ties native objects to script objects
 * through a reserved slot. A value that can't be converted throws ScriptStop, which
 * Engine::callNative() catches and turns into an error with the name of the function. That method
 * also refuses calls with too few arguments, so indices below the declared number are valid.
 */
#include "photo_browser/publishing/script/engine/arguments.h"

#include <cmath>

#include <js/Conversions.h>
#include <js/Object.h>
#include <js/String.h>

#include "photo_browser/publishing/script/engine/engine.h"
#include "photo_browser/publishing/script/engine/texts.h"

constexpr size_t longestText = 16 << 20; // for a single call, since its conversion can't be interrupted

void Arguments::refuse(size_t index, const char* wanted) const {
    throw ScriptStop{"argument " + std::to_string(index + 1) + " is no " + wanted};
}

double Arguments::number(size_t index) {
    double result = 0;
    // The conversion can run a valueOf() of the script, so its time counts as script time. The
    // same holds for toString() in text().
    const Engine::Shift shift(Engine::of(context), Engine::Worker::script);
    if (!JS::ToNumber(context, values[unsigned(index)], &result)) refuse(index, "number");
    return result;
}

int32_t Arguments::integer(size_t index) {
    // Halves are rounded up: 2.5 becomes 3 and -2.5 becomes -2.
    const double rounded = std::floor(number(index) + 0.5);
    // Written as a negation so that NaN is refused too, for which both comparisons are false.
    if (!(rounded >= INT32_MIN && rounded <= INT32_MAX)) refuse(index, "whole number");
    return int32_t(rounded);
}

bool Arguments::boolean(size_t index) { return JS::ToBoolean(values[unsigned(index)]); }

std::string Arguments::text(size_t index) {
    const Engine::Shift shift(Engine::of(context), Engine::Worker::script);
    const JS::RootedString string(context, JS::ToString(context, values[unsigned(index)]));
    if (!string) refuse(index, "text");
    // Checked before textOf() copies the text.
    if (JS_GetStringLength(string) > longestText) refuse(index, "text of a sensible length");
    return textOf(context, string);
}

ScriptObject& Arguments::object(size_t index) {
    const JS::HandleValue value = values[unsigned(index)];
    ScriptObject* native = value.isObject() && isNative(&value.toObject()) ? nativeOf(&value.toObject()) : nullptr;
    if (!native) refuse(index, "object of the right class");
    return *native;
}

std::string textOf(JSContext* context, JS::HandleString string) {
    std::u16string units(JS_GetStringLength(string), u'\0');
    if (!JS_CopyStringChars(context, {units.data(), units.size()}, string)) throw ScriptStop{"out of memory"};
    return nativeText(units);
}

bool isNative(JSObject* object) {
    const JSClass* known = JS::GetClass(object);
    return known->cOps && known->cOps->finalize == Engine::finalizer();
}

// Gives null if nothing has been stored yet, for example when making the native object failed.
ScriptObject* nativeOf(JSObject* object) { return JS::GetMaybePtrFromReservedSlot<ScriptObject>(object, 0); }

// From here on the script object owns the native one, and its finalizer deletes it. An earlier one
// in the slot wouldn't be deleted, so this is for new objects only.
void keepNative(JSObject* object, std::unique_ptr<ScriptObject> native) {
    JS::SetReservedSlot(object, 0, JS::PrivateValue(native.release()));
}
