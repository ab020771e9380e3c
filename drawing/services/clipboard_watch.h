// Tells all open documents when the clipboard changes. Does nothing on other threads than the main one, and in programs
// without windows.
#pragma once

void watchClipboard();
void unwatchClipboard();
