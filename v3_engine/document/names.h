// Names that old versions stored in the language of their users.
#pragma once

#include <string>

class CV3Archive;

// Reads or writes the name of a layer. With ArchiveContext::neutralNames, a localised name of the first layer is
// written as the present standard name.
void exchangeLayerName(CV3Archive& archive, std::string& name);
