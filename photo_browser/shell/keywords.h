// Converts the user's keywords between a set of the imaging library and one text, "Family;Holiday".
#pragma once

#include <string>
#include <string_view>

std::string KeywordSetToText(int set);
void KeywordSetFromText(int set, std::string_view text); // adds them to the set

bool LoadKeywords(); // creates the program's keyword set from the settings
void SaveKeywords(); // to be called after each dialog that may have changed the set

// Merges the own keywords with those in the settings, which another program may have changed since they were read.
// Returns the text to be stored.
std::string MergeKeywords(const std::string& own, const std::string& last, const std::string& stored);
