// The hourglass that replaces the cursor while the program is busy. Waits can be nested. If an exception leaves some of
// them open, they end with the message handler that has thrown it.
#pragma once

#pragma GCC visibility push(default)

// Each call of BeginWaitCursor() needs one of EndWaitCursor(). For the length of a scope, use CWaitCursor.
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

int waitCursors();              // the number of open waits
void setWaitCursors(int count); // set to 0 while a dialog asks the user something
bool showWaitCursor();          // false: there is no open wait
