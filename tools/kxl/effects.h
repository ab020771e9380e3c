// Tries every effect and enhancement of the imaging library by its name.
#pragma once

#include <string>
#include <vector>

int runEffect(const std::vector<std::string>& arguments); // NAME IN OUT [NUMBER...]; without a name a list of them
