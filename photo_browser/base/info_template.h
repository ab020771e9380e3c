// Texts with places for what is known of a picture: "{NAME}.{EXT}, {W} x {H}". "{{" writes one brace.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "platform/base/types.h"

class InfoTemplate {
public:
    enum class Tokens { anyCase, upperCase, lowerCase }; // how the names are written that count

    // Reads the file once for any number of texts; without a path only the callback knows tokens.
    explicit InfoTemplate(const std::string& path, Tokens tokens = Tokens::anyCase);

    // Asked for names that are not in the table; nothing: the token leaves no trace.
    using Callback = std::function<std::string(std::string_view name)>;
    std::string Expand(std::string_view text, const Callback& callback = {}) const;

private:
    void readFile(const std::string& path);
    void readPicture(const std::string& path);
    void readShot(const std::string& path);

    std::map<std::string, std::string> values; // a name without a value writes nothing
    Tokens tokens;
};
