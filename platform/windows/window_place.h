// Sizes, places and states of windows, and what follows from their change.
#pragma once

#include "platform/windows/host.h"
#include "platform/windows/window_object.h"

// Takes over the place, works out the client area, and makes the surface as large. Nothing is told or painted.
void adoptPlace(Window& window, const RECT& place);
void sendSize(Window& window);

void changeParent(const WindowPointer& window, const WindowPointer& parent);  // of a hidden window; none: a top-level
void raiseInPile(Window& topLevel);                                           // with the windows that it owns
void changeShape(const WindowPointer& window, std::unique_ptr<Region> shape); // none: the whole rectangle

void makeHostSurface(Window& window);
void hideForDestruction(Window& window);

// What the desktop tells after the fact.
void hostPlaced(HWND window, const RECT& place);
void hostStateChanged(HWND window, SurfaceState state);
