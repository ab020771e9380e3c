// Expands placeholders for data of a picture: "{NAME}.{EXT}, {W} x {H}". "{{" stands for one brace.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

enum class InfoTokens { anyCase, upperCase, lowerCase }; // how placeholders must be written to be recognised

// Called for unknown names. The returned text replaces the placeholder.
using InfoTokenCallback = std::function<std::string(std::string_view name)>;

// Expands several texts and reads the file only once. With an empty path, all names are passed to the callback.
std::vector<std::string> ExpandInfoTemplate(const std::string& path, const std::vector<std::string>& texts,
                                            InfoTokens tokens = InfoTokens::anyCase,
                                            const InfoTokenCallback& callback = {});
