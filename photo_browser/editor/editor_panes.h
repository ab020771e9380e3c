// Registers the editor pane. To be called before the first one is created.
#pragma once

void RegisterEditorPanes();
