// Changes size, place and state of windows, with all consequences.
#pragma once

#include "platform/windows/host.h"
#include "platform/windows/window_object.h"

// Sets the place, calculates the client area and resizes the surface. Sends no messages and paints nothing.
void adoptPlace(Window& window, const RECT& place);
void sendSize(Window& window);

// The window must be hidden; parent null: it becomes a top-level.
void changeParent(const WindowPointer& window, const WindowPointer& parent);
void raiseInPile(Window& topLevel);                                           // including the windows that it owns
void changeShape(const WindowPointer& window, std::unique_ptr<Region> shape); // null: the whole rectangle

void makeHostSurface(Window& window);
void hideForDestruction(Window& window);

// Called when the desktop has moved or resized a window.
void hostPlaced(HWND window, const RECT& place);
void hostStateChanged(HWND window, SurfaceState state);
