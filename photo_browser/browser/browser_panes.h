// Registers the factories of the browser and tree panes. Must be called before the first pane is created.
#pragma once

void RegisterBrowserPanes();
