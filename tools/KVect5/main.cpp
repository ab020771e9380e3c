// Shows a drawing in a window, for trying the tools that edit drawings:
//   KVect5 [FILE] [--tool {CLASS}] [--picture FILE] [--scale 1.5] [--light]
// --tool starts the tool with this class ID, with all objects of the first page selected. --picture runs without a
// display and saves a picture of the window.
#include <cstdio>

#include "drawing/services/library.h"
#include "platform/base/path.h"
#include "platform/classes/win_app.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"
#include "platform/windows/theme.h"
#include "platform/windows/window.h"
#include "tools/KVect5/drawing_window.h"

namespace {
class Program : public CWinApp {
public:
    ~Program() override { KmfDone(0); }

private:
    bool InitInstance() override {
        std::string file, picture, tool;
        double scale = 0;
        for (size_t i = 0; i < arguments.size(); ++i) {
            const std::string value = i + 1 < arguments.size() ? arguments[i + 1] : "";
            if (arguments[i] == "--light")
                setTheme(lightTheme());
            else if (arguments[i] == "--scale")
                scale = std::atof(value.c_str()), ++i;
            else if (arguments[i] == "--tool")
                tool = value, ++i;
            else if (arguments[i] == "--picture")
                picture = value, ++i;
            else
                file = path::normalized(arguments[i]);
        }
        if (!picture.empty()) memoryHost();
        GetSystemMetrics(SM_CXSCREEN); // initialises the desktop, which sets the scale of the screen
        if (scale > 0) setScreenScale(scale);
        SetResourceModule(LoadResourceLibrary("KVect5"));
        if (FAILED(KmfInit(0, 0, nullptr))) return false;
        window = std::make_unique<DrawingWindow>();
        mainWindow = window.get();
        if (!window->create()) return false;
        if (!window->open(file)) return std::printf("%s can't be opened\n", file.c_str()), false;
        ShowWindow(*window, SW_SHOW);
        if (!tool.empty() && !window->start(tool)) std::printf("%s is no tool for this drawing\n", tool.c_str());
        SetFocus(window->page);
        if (picture.empty()) {
            window->tellMissingPages();
            return true;
        }
        window->page.view->Synchronize();
        memoryHost().pump();
        hasPicture = memoryHost().savePicture(*window, picture);
        return false;
    }
    int ExitInstance() override {
        window.reset();
        return hasPicture ? 0 : exitCode;
    }
    std::unique_ptr<DrawingWindow> window;
    bool hasPicture = false;
};
} // namespace

int main(int count, char** arguments) { return Program().Main(count, arguments); }
