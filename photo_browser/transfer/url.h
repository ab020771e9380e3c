// Addresses of the web and of file servers, taken apart and put together again.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

struct UrlParts {
    enum Service { NoService = 0, Ftp = 1, Http = 3, Https = 4107 };

    Service service = NoService;
    std::string scheme;         // as written, with its colon and slashes: "http://"
    std::string user, password; // as written: see UrlDecoded()
    std::string server;
    std::string object; // begins with "/" behind a server; "/" when the address names nothing else
    std::string query;  // without its "?"
    uint16_t port = 0;  // as written; 0: none
    uint16_t defaultPort = 0;
};

// Without a scheme and a user all of it is the object, as in links on a page. False: it has a scheme of another kind.
bool ParseUrl(const std::string& url, UrlParts& parts);

// The whole address of a link that stands on the page at that address. A login goes on to the same server only.
std::string ResolveUrl(const std::string& base, const UrlParts& link);

// "%40" is an "@". What is no text afterwards stays as it was.
std::string UrlDecoded(std::string_view text);
std::string WithoutLogin(UrlParts parts);                          // the whole address
bool IsInDomain(std::string_view server, std::string_view domain); // is it, or lies below it; "" holds all
