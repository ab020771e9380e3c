// Applies each effect and enhancement of the imaging library by its name.
#pragma once

#include <string>
#include <vector>

int runEffect(const std::vector<std::string>& arguments); // NAME IN OUT [NUMBER...]; without a name, lists all effects
