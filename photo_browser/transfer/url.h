// Parses and builds addresses of web and FTP servers.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/types.h"

struct UrlParts {
    enum Service { NoService = 0, Ftp = 1, Http = 3, Https = 4107 };

    Service service = NoService;
    std::string scheme;         // as written, including colon and slashes: "http://"
    std::string user, password; // as written; to be decoded with UrlDecoded()
    std::string server;
    std::string object; // the path; begins with "/" if there is a server
    std::string query;  // without the "?"
    uint16_t port = 0;  // 0 if the address doesn't contain a port
    uint16_t defaultPort = 0;
};

// An address without scheme and user consists only of path and query, like relative links, unless it begins with "//".
// Returns false if the scheme isn't supported.
bool ParseUrl(const std::string& url, UrlParts& parts);

// Returns the absolute address of a link on the page `base`. The page's login is kept only for links to the same
// server.
std::string ResolveUrl(const std::string& base, const UrlParts& link);

// Converts "%40" to "@". Returns the original if the result isn't valid text.
std::string UrlDecoded(std::string_view text);
std::string WithoutLogin(UrlParts parts); // returns the complete address
// Whether the server is the domain or below it; "" contains all servers.
bool IsInDomain(std::string_view server, std::string_view domain);
