#include "photo_browser/transfer/url.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "platform/base/text.h"

namespace {
struct Scheme {
    std::string_view text;
    UrlParts::Service service;
    uint16_t port;
};
constexpr Scheme schemes[] = {
    {"http://", UrlParts::Http, 80}, {"https://", UrlParts::Https, 443}, {"ftp://", UrlParts::Ftp, 21}};

// Removes the text before the position and returns it. A separator of the given length is removed, too.
std::string takeUntil(std::string& text, size_t position, size_t separator = 0) {
    std::string front = text.substr(0, position);
    text.erase(0, position == std::string::npos ? position : position + separator);
    return front;
}

// Removes and returns the scheme including all slashes behind the colon. Ignores addresses in the query of a relative
// link.
std::string takeScheme(std::string& rest) {
    const size_t colon = rest.find_first_of(":/?#");
    if (colon == 0 || colon == std::string::npos || rest[colon] != ':') return {};
    if (const size_t slash = rest.find('/'); slash != std::string::npos && slash != colon + 1) return {};
    return takeUntil(rest, std::min(rest.find_first_not_of('/', colon + 1), rest.size()));
}

// User names and passwords can contain "@" and, for FTP servers, "?".
void takeLogin(std::string& rest, UrlParts& parts) {
    const size_t at = rest.rfind('@', rest.find_first_of(parts.service == UrlParts::Ftp ? "/" : "/?#"));
    if (at == std::string::npos) return;
    parts.password = takeUntil(rest, at, 1);
    parts.user = takeUntil(parts.password, parts.password.find(':'), 1);
}

void takePort(UrlParts& parts) {
    const size_t colon = parts.server.rfind(':');
    if (colon == std::string::npos || parts.server.ends_with(']')) return; // "[::1]" doesn't contain a port
    const char* const end = parts.server.data() + parts.server.size();
    std::from_chars(parts.server.data() + colon + 1, end, parts.port);
    if (parts.port) parts.server.erase(colon);
}

// Resolves "." and "..", so that each file has only one address. They can't lead out of the server.
std::string withoutSteps(const std::string& object) {
    if (object.find("/.") == std::string::npos) return object;
    std::string result;
    bool isFolder = false;
    for (size_t start = 0; start < object.size();) {
        const size_t end = std::min(object.find('/', start + 1), object.size());
        const std::string_view name = std::string_view(object).substr(start, end - start);
        isFolder = name == "/." || name == "/..";
        if (!isFolder) result += name;
        if (name == "/..") result.erase(std::min(result.rfind('/'), result.size()));
        start = end;
    }
    return result + (isFolder || result.empty() ? "/" : "");
}

std::string hostOf(const UrlParts& parts) {
    return parts.port ? fmt::format("{}:{}", parts.server, parts.port) : parts.server;
}

std::string loginOf(const UrlParts& parts) {
    if (parts.user.empty()) return {};
    return parts.user + (parts.password.empty() ? "" : ":" + parts.password) + "@";
}
} // namespace

bool ParseUrl(const std::string& url, UrlParts& parts) {
    parts = {};
    std::string rest = url;
    parts.scheme = takeScheme(rest);
    const auto* const known =
        std::ranges::find_if(schemes, [&](const Scheme& each) { return equalAsciiNoCase(each.text, parts.scheme); });
    if (known != std::end(schemes)) {
        parts.service = known->service;
        parts.defaultPort = known->port;
    } else if (!parts.scheme.empty()) {
        return false;
    }
    const bool namesServer = !parts.scheme.empty() || rest.starts_with("//"); // "//host/x" uses the scheme of the page
    if (parts.scheme.empty() && namesServer) rest.erase(0, 2);
    takeLogin(rest, parts);
    if (namesServer || !parts.user.empty() || !parts.password.empty())
        parts.server = takeUntil(rest, std::min(rest.find_first_of("/?"), rest.size()));
    takePort(parts);
    parts.object = takeUntil(rest, rest.find('?'), 1);
    parts.query = rest;
    // An empty path stands for "/", except in links that consist only of a query, which refer to their own page.
    if (parts.object.empty() && (!parts.server.empty() || parts.query.empty())) parts.object = "/";
    return true;
}

std::string ResolveUrl(const std::string& base, const UrlParts& link) {
    UrlParts page;
    ParseUrl(base, page);
    const bool isElsewhere = !link.server.empty();
    // The login would be sent unencrypted.
    const bool isReadable = page.service == UrlParts::Https && link.service == UrlParts::Http;
    const bool isSameServer = !isElsewhere || (equalAsciiNoCase(hostOf(link), hostOf(page)) && !isReadable);

    std::string url = !link.scheme.empty() ? link.scheme : !page.scheme.empty() ? page.scheme : "http://";
    url += !link.user.empty() ? loginOf(link) : isSameServer ? loginOf(page) : std::string();
    url += hostOf(isElsewhere ? link : page);
    std::string object = link.object;
    if (!isElsewhere && object.empty())
        object = page.object;
    else if (!isElsewhere && !object.starts_with('/'))
        object.insert(0, page.object, 0, page.object.rfind('/') + 1);
    url += withoutSteps(object);
    if (!link.query.empty()) url += "?" + link.query;
    return url;
}

std::string UrlDecoded(std::string_view text) {
    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        uint8_t byte = 0;
        const char* const digits = text.data() + at + 1;
        if (text[at] == '%' && at + 2 < text.size() &&
            std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
            result += char(byte);
            at += 2;
        } else {
            result += text[at];
        }
    }
    return isUtf8(result) ? result : std::string(text);
}

std::string WithoutLogin(UrlParts parts) {
    parts.user.clear();
    return ResolveUrl({}, parts);
}

bool IsInDomain(std::string_view server, std::string_view domain) {
    if (domain.empty() || equalAsciiNoCase(server, domain)) return true;
    return server.size() > domain.size() && server[server.size() - domain.size() - 1] == '.' &&
           equalAsciiNoCase(server.substr(server.size() - domain.size()), domain);
}
