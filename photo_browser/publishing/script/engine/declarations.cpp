/*
 * Runs a small script that finds the top-level declarations of another script and changes their
 * keywords. open() compiles it once in a separate realm and keeps the resulting function, which
 * opened() calls for each text. open() must succeed before that, and close() must release both
 * roots before the context is destroyed.
 */
#include "photo_browser/publishing/script/engine/declarations.h"

#include <js/CallAndConstruct.h>
#include <js/CompilationAndEvaluation.h>
#include <js/SourceText.h>
#include <js/String.h>
#include <jsapi.h>
#include <jsfriendapi.h>

namespace {
// Notes where each line starts, so that a line and column of the parser give an offset. As "const"
// becomes "var" with two spaces, the length stays the same, and offsets found in the original text
// hold after earlier replacements: "const a" becomes "var   a". Only statements directly in the
// program body are visited, so declarations in blocks and functions keep their meaning.
constexpr std::u16string_view rewriter = uR"((function (parse) {
    return function (text) {
        var lines = [0], end = /\r\n?|[\n\u2028\u2029]/g;
        while (end.exec(text)) lines.push(end.lastIndex);
        parse(text).body.forEach(function (statement) {
            if (statement.type != 'VariableDeclaration' || statement.kind == 'var') return;
            var at = lines[statement.loc.start.line - 1] + statement.loc.start.column;
            text = text.slice(0, at) + (statement.kind == 'let' ? 'var' : 'var  ') + text.slice(at + statement.kind.length);
        });
        return text;
    };
})(Reflect.parse))";
} // namespace

bool Declarations::open(JSContext* newContext, JS::HandleObject global) {
    static const JSClass worldClass = {"Declarations", JSCLASS_GLOBAL_FLAGS, &JS::DefaultGlobalClassOps};
    context = newContext;
    JS::RealmOptions options;
    options.creationOptions().setNewCompartmentInExistingZone(global);
    world.init(context, JS_NewGlobalObject(context, &worldClass, nullptr, JS::FireOnNewGlobalHook, options));
    rewrite.init(context);
    if (!world) return false;
    const JSAutoRealm realm(context, world);
    JS::SourceText<char16_t> source;
    // Adds Reflect.parse to this realm only. The script needs it as soon as it is evaluated, so it
    // comes first.
    return JS_InitReflectParse(context, world) &&
           source.init(context, rewriter.data(), rewriter.size(), JS::SourceOwnership::Borrowed) &&
           JS::Evaluate(context, JS::CompileOptions(context), source, &rewrite);
}

void Declarations::close() {
    rewrite.reset();
    world.reset();
}

std::u16string Declarations::opened(std::u16string text) {
    const JSAutoRealm realm(context, world);
    JS::RootedValue argument(context), result(context);
    // If the string can't be made, the argument stays undefined, the result is no string and the
    // text is returned as it was.
    if (JSString* string = JS_NewUCStringCopyN(context, text.data(), text.size())) argument.setString(string);
    if (JS_CallFunctionValue(context, world, rewrite, JS::HandleValueArray(argument), &result) && result.isString()) {
        const JS::RootedString string(context, result.toString());
        std::u16string changed(JS_GetStringLength(string), u'\0');
        if (JS_CopyStringChars(context, {changed.data(), changed.size()}, string)) return changed;
    }
    JS_ClearPendingException(context); // the error is reported when the text is evaluated
    return text;
}
