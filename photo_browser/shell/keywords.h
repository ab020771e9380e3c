// The user's keywords as one text, "Family;Holiday". The set is one of the imaging library.
#pragma once

#include <string>
#include <string_view>

std::string KeywordSetToText(int set);
void KeywordSetFromText(int set, std::string_view text); // adds them

// In the settings. Another program may have changed them meanwhile: the result is what has to be stored.
std::string MergeKeywords(const std::string& own, const std::string& last, const std::string& stored);
