#include <errno.h> // program_invocation_name
#include <xcb/xcb.h>

#include <clocale>
#include <cstdlib>
#include <optional>
#include <string>

#include <QScreen>

#include "platform/desktop/qt_host/end_of_session.h"
#include "platform/desktop/qt_host/qt_host.h"

namespace {
// For one scope only: programs that we start shall find the surroundings of the user.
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

// Qt would end the process.
bool displayAnswers() {
    xcb_connection_t* display = xcb_connect(nullptr, nullptr);
    const bool answers = !xcb_connection_has_error(display);
    xcb_disconnect(display);
    return answers;
}
} // namespace

extern "C" __attribute__((visibility("default"))) Host* createHost(HostClient& client, double* scale) {
    const char* chosen = std::getenv("QT_QPA_PLATFORM");
    const std::string display = chosen && *chosen ? chosen : "xcb";
    if (display.starts_with("xcb") && !displayAnswers()) return nullptr;

    // One pixel of a buffer is one of the screen.
    Setting scaling("QT_ENABLE_HIGHDPI_SCALING", "0"), factor("QT_SCALE_FACTOR", nullptr),
        factors("QT_SCREEN_SCALE_FACTORS", nullptr), platform("QT_QPA_PLATFORM", display.c_str());
    static int count = 1;
    static char* arguments[] = {program_invocation_name, nullptr};
    new QApplication(count, arguments); // lives as long as the process
    // Qt takes the user's number format; files and settings hold decimal points.
    std::setlocale(LC_NUMERIC, "C");
    QApplication::setQuitOnLastWindowClosed(false);

    constexpr double largeFrom = 120;   // dpi
    constexpr int largestDialog = 1500; // pixels across, at the large scale: buttons that nobody can reach help no eyes
    const QScreen* screen = QGuiApplication::primaryScreen();
    const bool isLarge =
        screen && screen->logicalDotsPerInch() >= largeFrom && screen->availableSize().width() >= largestDialog;
    if (scale) *scale = isLarge ? 1.5 : 1;
    watchForTheEnd(client);
    return new QtHost(client);
}
