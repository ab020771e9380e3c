// Enables the commands of a document and its view that can be applied to the selection.
#pragma once

#include "drawing_tools/standard/command_set.h"

class IVnxSelection;

void enableCommands(IVnxSelection& selection, const CommandSet& ofDocument, const CommandSet& ofView);
void enableMoveToLayer(IVnxSelection& selection, const CommandSet& ofView); // also depends on the layers
