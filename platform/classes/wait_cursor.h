// The hourglass over the program's windows while it is busy. Waits may nest, and those that an exception leaves behind
// end with the handler it came from.
#pragma once

#pragma GCC visibility push(default)

// Each call of the first needs one of the second; where the wait is as long as a block, take a CWaitCursor.
void BeginWaitCursor();
void EndWaitCursor();

class CWaitCursor {
public:
    CWaitCursor() { BeginWaitCursor(); }
    ~CWaitCursor() { EndWaitCursor(); }
    CWaitCursor(const CWaitCursor&) = delete;
    CWaitCursor& operator=(const CWaitCursor&) = delete;
};

#pragma GCC visibility pop

int waitCursors();              // how many are running
void setWaitCursors(int count); // 0 also while a dialog asks the user something
bool showWaitCursor();          // false: none is running
