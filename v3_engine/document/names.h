// Names that old versions gave in the language of their users.
#pragma once

#include <string>

class CV3Archive;

// With neutral names the first layer gets the name that it has today.
void exchangeLayerName(CV3Archive& archive, std::string& name);
