// File types of a dialog as a text: pairs of a description and masks, each followed by "|".
#pragma once

#include <string>

// Adds a type in front that contains the masks of all others.
std::string withAllTypes(std::string filter);
// Returns the number, from 1, of the first type that has the file's extension; 0 = none.
int typeOfExtension(const std::string& filter, const std::string& file);
