// Texts with places for what is known of a picture: "{NAME}.{EXT}, {W} x {H}". "{{" writes one brace.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

enum class InfoTokens { anyCase, upperCase, lowerCase }; // how the names are written that count

// Asked for names that nobody else knows. What it answers takes their place.
using InfoTokenCallback = std::function<std::string(std::string_view name)>;

// Reads the file once for all texts; without a path only the callback knows names.
std::vector<std::string> ExpandInfoTemplate(const std::string& path, const std::vector<std::string>& texts,
                                            InfoTokens tokens = InfoTokens::anyCase,
                                            const InfoTokenCallback& callback = {});
