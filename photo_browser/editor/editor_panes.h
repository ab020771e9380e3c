// Tells the program how the panes of this folder are made. Call it before the first one is needed.
#pragma once

void RegisterEditorPanes();
