// Notifies all open documents of changes to the clipboard. Does nothing on other threads than the main thread, and in
// programs without windows.
#pragma once

void watchClipboard();
void unwatchClipboard();
