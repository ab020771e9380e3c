#pragma once

#include <cstdint>
#include <string>

std::string sizeText(uint64_t bytes); // "8.4 MB"
