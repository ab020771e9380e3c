/*
 * Holds one shared pointer to the main frame without owning it.
 */
#include "photo_browser/base/main_frame_services.h"

namespace {
MainFrameServices* mainFrame = nullptr;
}

MainFrameServices* GetMainFrame() { return mainFrame; }
void SetMainFrame(MainFrameServices* frame) { mainFrame = frame; }
