#include <errno.h> // program_invocation_name
#include <xcb/xcb.h>

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <optional>
#include <string>

#include <QAbstractNativeEventFilter>
#include <QScreen>

#include "platform/desktop/qt_host/end_of_session.h"
#include "platform/desktop/qt_host/qt_host.h"
#include "platform/desktop/qt_host/x11.h"

namespace {
// Sets an environment variable for one scope only, so that programs that we start get the user's environment.
class Setting {
public:
    Setting(const char* name, const char* value)
        : name(name) {
        if (const char* old = std::getenv(name)) before = old;
        value ? setenv(name, value, 1) : unsetenv(name);
    }
    ~Setting() { before ? setenv(name, before->c_str(), 1) : unsetenv(name); }

private:
    const char* name;
    std::optional<std::string> before;
};

// Checked first, since Qt would end the process if there is no display.
bool displayAnswers() {
    xcb_connection_t* display = xcb_connect(nullptr, nullptr);
    const bool answers = !xcb_connection_has_error(display);
    xcb_disconnect(display);
    return answers;
}

// Drops presses that arrive when their window is already hidden. Qt would store a pointer to that window, and use it
// after the window was deleted, when the next one is hidden. Presses on tips are meant for the windows below.
class PressFilter : public QAbstractNativeEventFilter {
    bool nativeEventFilter(const QByteArray&, void* event, qintptr*) override {
        const uint32_t pressed = x11::windowOfPress(event);
        return pressed && std::ranges::any_of(QGuiApplication::allWindows(), [&](const QWindow* window) {
                   return window->handle() && window->winId() == pressed && !window->isVisible() &&
                          window->type() != Qt::ToolTip;
               });
    }
};
} // namespace

extern "C" __attribute__((visibility("default"))) Host* createHost(HostClient& client, double* scale) {
    const char* chosen = std::getenv("QT_QPA_PLATFORM");
    const std::string wanted = chosen ? chosen : "";
    // Under Wayland, the host works only through XWayland.
    const std::string display = wanted.empty() || wanted.starts_with("wayland") ? "xcb" : wanted;
    if (display.starts_with("xcb") && !displayAnswers()) return nullptr;

    // Without the session manager: if it crashes, Qt ends the process, and unsaved pictures would be lost. At the next
    // login it would start the program with options of its own.
    Setting session("SESSION_MANAGER", nullptr);
    // Switches Qt's scaling off: a pixel of a buffer is a pixel of the screen.
    Setting scaling("QT_ENABLE_HIGHDPI_SCALING", "0"), factor("QT_SCALE_FACTOR", nullptr),
        factors("QT_SCREEN_SCALE_FACTORS", nullptr), platform("QT_QPA_PLATFORM", display.c_str());
    static int count = 1;
    static char* arguments[] = {program_invocation_name, nullptr};
    new QApplication(count, arguments); // never destroyed
    // Qt sets the user's number format, but files and settings need decimal points.
    std::setlocale(LC_NUMERIC, "C");
    QApplication::setQuitOnLastWindowClosed(false);

    constexpr double largeFrom = 120; // dots per inch from which the large scale is used
    // Size of the largest dialogs at the large scale: on smaller screens their buttons would be out of reach.
    constexpr QSize largestDialog(1500, 920);
    const QScreen* screen = QGuiApplication::primaryScreen();
    const QSize room = screen ? screen->availableSize() : QSize();
    const bool isLarge = room.width() >= largestDialog.width() && room.height() >= largestDialog.height() &&
                         screen->logicalDotsPerInch() >= largeFrom;
    if (scale) *scale = isLarge ? 1.5 : 1;
    qApp->installNativeEventFilter(new PressFilter);
    watchForTheEnd(client);
    return new QtHost(client);
}
