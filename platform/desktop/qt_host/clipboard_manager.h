// Hands the clipboard's content over to the desktop when the program ends.
#pragma once

// On X11, clipboard data vanish with their program, so desktops run a clipboard manager. This function asks it to copy
// all that we offer, and waits for that, but only for a short time. Without a clipboard manager it does nothing.
void handOverClipboard();
