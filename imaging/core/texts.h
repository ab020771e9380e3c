// Texts that users see.
#pragma once

#include <string_view>

std::string_view resourceText(int id); // empty when there is none
