// Panes without content, filled with the window colour. Their functions do nothing and return empty results.
#pragma once

#include "photo_browser/base/panes.h"

std::unique_ptr<Pane> CreateEmptyPane(PaneKind kind, HWND parent);
