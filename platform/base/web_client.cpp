/*
 * Loads the module "WebService" once, at the first call, and lets its exported function make each
 * client; a failure to load is remembered too.
 */
#include "platform/base/web_client.h"

#include "platform/base/module.h"

Result<std::unique_ptr<WebClient>> openWebClient() {
    static const Result<HMODULE> module = loadModule("WebService");
    if (!module) return module.error();
    auto* const make = procAddress<NewWebClient>(*module, "newWebClient");
    if (!make) return Error{-1, "the part that reads from the web is damaged"};
    return std::unique_ptr<WebClient>(make());
}
