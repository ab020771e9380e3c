// The sheet in a window: a ball runs over it, the wheel zooms, bars and arrow keys scroll.
#pragma once

class TestSheet;

int showInWindow(const TestSheet& sheet, bool withBall);
