#include "platform/windows/control_classes.h"

#include "platform/windows/control.h"

void registerControls() {
    registerStatic();
    registerButton();
    registerEdit();
    registerListBox();
    registerScrollBar();
    registerTrackBar();
    registerUpDown();
    registerProgress();
}
