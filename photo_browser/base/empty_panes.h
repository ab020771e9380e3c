// Panes without content: they fill their place in the window's colour and answer all questions with nothing.
#pragma once

#include "photo_browser/base/panes.h"

std::unique_ptr<Pane> CreateEmptyPane(PaneKind kind, HWND parent);
