// The menus below the buttons of a browser's command bar.
#pragma once

class CBrowserReBar;
class CBrowserWnd;

void SetButtonMenus(CBrowserReBar& bar, CBrowserWnd& browser);
