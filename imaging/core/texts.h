// The texts of the library for users.
#pragma once

#include <string_view>

std::string_view resourceText(int id); // empty if there is no such text
