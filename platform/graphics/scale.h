// The scale of the screen, set once when a program starts: 1 for 96 dpi, 1.5 for 144 dpi. All pixel numbers in the code
// are for 96 dpi and are converted with px().
#pragma once

#pragma GCC visibility push(default)

double screenScale();
void setScreenScale(double scale); // to be called before the first window is created

// n * scale, with halves rounded up.
int px(int n);

#pragma GCC visibility pop
