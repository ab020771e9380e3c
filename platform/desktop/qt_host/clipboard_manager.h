// Leaves the clipboard's contents to the desktop when the program ends.
#pragma once

// A selection dies with its program, so desktops run a keeper. Ours is asked to read all that we offer; this waits for
// it, but not long. Without a keeper nothing happens.
void handOverClipboard();
