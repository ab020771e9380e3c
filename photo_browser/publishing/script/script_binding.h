// Makes table entries for script classes from member functions and fields. Arguments and results are converted
// according to their types:
//
//     {"CRect", make<CScriptRect>, {method<&CScriptRect::Width>("Width")}, {field<&CScriptRect::left>("iLeft")}}
#pragma once

#include <tuple>
#include <type_traits>

#include "photo_browser/publishing/script/script_engine.h"

// Ends the script if it passed an object of another class; the reason names the class that it got.
template <typename Object>
Object& scriptObjectAs(ScriptObject& object) {
    auto* wanted = dynamic_cast<Object*>(&object);
    if (!wanted) throw ScriptStop{std::string("it got a ") + object.scriptClass()};
    return *wanted;
}

// Numbers, booleans and texts are returned by value, objects by reference, so a method works on
// the script's own object and not on a copy.
template <typename Parameter>
decltype(auto) scriptArgument(ScriptArguments& arguments, size_t index) {
    using Type = std::remove_cvref_t<Parameter>;
    // Has to come before the integers, because bool is an integral type too.
    if constexpr (std::is_same_v<Type, bool>)
        return arguments.boolean(index);
    else if constexpr (std::is_integral_v<Type>)
        return Type(arguments.integer(index));
    else if constexpr (std::is_floating_point_v<Type>)
        return Type(arguments.number(index));
    else if constexpr (std::is_same_v<Type, std::string>)
        return arguments.text(index);
    else
        return static_cast<Type&>(scriptObjectAs<Type>(arguments.object(index)));
}

// Converts all arguments from left to right.
template <typename... Parameters>
auto scriptArguments(ScriptArguments& arguments) {
    // The braces matter: they guarantee evaluation from left to right, which the parentheses of a
    // call don't. decltype keeps references in the tuple, so objects aren't copied.
    return [&]<size_t... indices>(std::index_sequence<indices...>) {
        return std::tuple<decltype(scriptArgument<Parameters>(arguments, 0))...>{
            scriptArgument<Parameters>(arguments, indices)...};
    }
    (std::index_sequence_for<Parameters...>());
}

// Gives each method a static function without state, as the table holds plain function pointers.
template <auto method, typename Self, typename Result, typename... Parameters>
struct ScriptMethod {
    static ScriptValue call(ScriptObject& object, ScriptArguments& arguments) {
        Self& self = scriptObjectAs<Self>(object);
        auto values = scriptArguments<Parameters...>(arguments);
        // The values are passed as lvalues, so methods can take them by non-const reference. The
        // tuple keeps them alive during the call.
        const auto run = [&](auto&... value) -> Result { return (self.*method)(value...); };
        if constexpr (std::is_void_v<Result>) {
            std::apply(run, values);
            return {};
        } else {
            return std::apply(run, values);
        }
    }
};

// The unnamed pointer only serves to deduce the types. The number of parameters becomes the
// required number of arguments.
template <auto method, typename Self, typename Result, typename... Parameters>
ScriptFunction methodOf(const char* name, Result (Self::*)(Parameters...)) {
    return {name, sizeof...(Parameters), ScriptMethod<method, Self, Result, Parameters...>::call};
}
// const is part of a member function's type, so such methods need their own overload.
template <auto method, typename Self, typename Result, typename... Parameters>
ScriptFunction methodOf(const char* name, Result (Self::*)(Parameters...) const) {
    return {name, sizeof...(Parameters), ScriptMethod<method, Self, Result, Parameters...>::call};
}
template <auto function>
ScriptFunction method(const char* name) {
    return methodOf<function>(name, function);
}

template <auto member, typename Self, typename Value>
ScriptProperty fieldOf(const char* name, Value Self::*) {
    // The member is a template argument, so the lambdas capture nothing and convert to function
    // pointers.
    return {name,
            [](ScriptObject& self, ScriptArguments&) -> ScriptValue { return scriptObjectAs<Self>(self).*member; },
            [](ScriptObject& self, ScriptArguments& arguments) -> ScriptValue {
                // The conversion runs before the assignment, so the field keeps its value if it
                // throws.
                scriptObjectAs<Self>(self).*member = scriptArgument<Value>(arguments, 0);
                return {};
            }};
}
template <auto member>
ScriptProperty field(const char* name) {
    return fieldOf<member>(name, member);
}

// For classes whose constructor has no parameters.
template <typename Object>
std::unique_ptr<ScriptObject> make() {
    return std::make_unique<Object>();
}
