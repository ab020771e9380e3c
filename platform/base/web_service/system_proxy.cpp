/*
 * Takes the first proxy that GIO's resolver names for a URL; a failed lookup counts as none.
 */
#include "platform/base/web_service/system_proxy.h"

#include <gio/gio.h>

std::string systemProxy(const std::string& url) {
    char** const found = g_proxy_resolver_lookup(g_proxy_resolver_get_default(), url.c_str(), nullptr, nullptr);
    std::string proxy = found && *found ? *found : "";
    g_strfreev(found);
    if (proxy.starts_with("direct:")) return {};
    if (proxy.starts_with("socks:")) return "socks5" + proxy.substr(5); // GIO doesn't tell the version
    return proxy;
}
