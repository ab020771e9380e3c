// Registers the factory of the viewer pane. Must be called before the first pane is created.
#pragma once

void RegisterViewerPanes();
