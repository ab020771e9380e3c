// Which commands of a document and its view make sense for what is selected.
#pragma once

#include "drawing_tools/standard/command_set.h"

class IVnxSelection;

void enableCommands(IVnxSelection& selection, const CommandSet& ofDocument, const CommandSet& ofView);
void enableMoveToLayer(IVnxSelection& selection, const CommandSet& ofView); // it depends on the layers too
