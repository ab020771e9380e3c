// The file types of a dialog as one text: pairs of description and masks, "|" behind each.
#pragma once

#include <string>

// With a type in front that stands for all of them.
std::string withAllTypes(std::string filter);
// The number, from 1, of the first type whose masks have the extension of the file; 0 = none.
int typeOfExtension(const std::string& filter, const std::string& file);
