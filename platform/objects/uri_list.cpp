#include "platform/objects/uri_list.h"

#include <unistd.h>

#include <cctype>
#include <cstdlib>

namespace {
constexpr std::string_view scheme = "file://";

// The percent sign isn't among these, so a literal one is written as "%25" and survives decoding.
bool isPlain(char c) {
    return std::isalnum(static_cast<unsigned char>(c)) ||
           std::string_view("/-_.~!$&'()*+,;=:@").find(c) != std::string_view::npos;
}

bool isHere(std::string_view host) {
    char name[256] = {};
    gethostname(name, sizeof name - 1);
    return host.empty() || host == "localhost" || host == name;
}

std::string decoded(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // An incomplete or invalid escape, such as "%4" at the end, is kept as plain text.
        if (text[i] == '%' && i + 2 < text.size() && std::isxdigit(static_cast<unsigned char>(text[i + 1])) &&
            std::isxdigit(static_cast<unsigned char>(text[i + 2]))) {
            result += char(std::strtol(std::string(text.substr(i + 1, 2)).c_str(), nullptr, 16));
            i += 2;
        } else {
            result += text[i];
        }
    }
    return result;
}
} // namespace

std::string uriList(std::span<const std::string> paths, std::string_view lineEnd) {
    std::string result;
    for (const std::string& path : paths) {
        if (!result.empty()) result += lineEnd;
        result += scheme;
        for (char c : path) {
            if (isPlain(c)) {
                result += c;
                continue;
            }
            constexpr char digits[] = "0123456789ABCDEF";
            const auto byte = static_cast<unsigned char>(c);
            // A space, 0x20, becomes "%20": the high four bits give the first digit, the low four
            // the second.
            result += {'%', digits[byte >> 4], digits[byte & 15]};
        }
    }
    return result;
}

std::vector<std::string> pathsInUriList(std::string_view text, std::string (*pathOf)(const std::string& address)) {
    std::vector<std::string> paths;
    while (!text.empty()) {
        const size_t end = std::min(text.find_first_of("\r\n"), text.size());
        std::string_view line = text.substr(0, end);
        // After "\r\n" the second character yields one more line, an empty one, which adds nothing
        // unless pathOf returns a path for it.
        text.remove_prefix(std::min(end + 1, text.size()));
        if (!line.starts_with(scheme)) { // perhaps a comment or an empty line
            if (std::string path = pathOf ? pathOf(std::string(line)) : ""; !path.empty())
                paths.push_back(std::move(path));
            continue;
        }
        line.remove_prefix(scheme.size());
        const size_t root = line.find('/');
        if (root == line.npos || !isHere(line.substr(0, root))) continue;
        std::string path = decoded(line.substr(root));
        // "%00" decodes to a null character, at which system calls would end the path and so reach
        // another file.
        if (path.find('\0') == path.npos) paths.push_back(std::move(path));
    }
    return paths;
}
