// The scale of the screen, fixed when a program starts: 1 at 96 dpi, 1.5 at 144. Every pixel number in the code means
// 96 dpi and goes through px().
#pragma once

#pragma GCC visibility push(default)

double screenScale();
void setScreenScale(double scale); // before the first window

// n * scale, half up.
int px(int n);

#pragma GCC visibility pop
