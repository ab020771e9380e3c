#include "platform/desktop/qt_host/end_of_session.h"

#include <sys/socket.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>

#include <QCoreApplication>
#include <QEvent>
#include <QSocketNotifier>

namespace {
HostClient* told = nullptr;
int signalled[2]; // a pipe: the signal handler writes to the first end, the main thread reads from the second

// Handles the event in place of Qt, which would close one window after the other and stop at the first that refuses.
class QuitFilter : public QObject {
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (watched != qApp || event->type() != QEvent::Quit) return false;
        told->endAsked(false);
        return true;
    }
};

QtMessageHandler before = nullptr;

// When the display is lost, Qt ends the process. It writes a message before, which is the only opportunity to save
// anything.
void onMessage(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    before(type, context, text);
    if (!text.startsWith(QLatin1String("The X11 connection broke"))) return;
    told->endAsked(true);
    std::_Exit(EXIT_FAILURE); // skips destructors, since other threads still use the static objects
}

void onSignal(int) {
    const char note = 0;
    (void)!write(signalled[0], &note, 1);
}
} // namespace

void watchForTheEnd(HostClient& client) {
    told = &client;
    qApp->installEventFilter(new QuitFilter);
    before = qInstallMessageHandler(onMessage);
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, signalled) != 0) return;
    auto* notifier = new QSocketNotifier(signalled[1], QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, [notifier] {
        notifier->setEnabled(false);
        told->endAsked(false);
    });
    struct sigaction action = {};
    action.sa_handler = onSignal;
    action.sa_flags = SA_RESTART | SA_RESETHAND; // a second signal ends a program that hangs
    for (const int signal : {SIGTERM, SIGHUP, SIGINT})
        sigaction(signal, &action, nullptr);
}
