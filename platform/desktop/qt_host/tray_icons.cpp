/*
 * Keeps one Qt tray icon for each number handed out and reports clicks on it to the client under
 * that number. Numbers count up from 1 and aren't given out again, so 0 can mean failure, and a
 * change that comes after the removal finds nothing.
 */
#include "platform/desktop/qt_host/tray_icons.h"

#include <QCursor>
#include <QIcon>
#include <QPixmap>

#include "platform/desktop/qt_host/cursors.h"

uint64_t TrayIcons::add(const HostBuffer& picture, const std::string& tip) {
    if (!QSystemTrayIcon::isSystemTrayAvailable()) return 0;
    const uint64_t number = ++last;
    auto icon = std::make_unique<QSystemTrayIcon>();
    QObject::connect(icon.get(), &QSystemTrayIcon::activated, [this, number](QSystemTrayIcon::ActivationReason reason) {
        // Buttons are 1, 2 for the context menu and 3 for the middle one; a double click arrives
        // as 1.
        const int button = reason == QSystemTrayIcon::Context ? 2 : reason == QSystemTrayIcon::MiddleClick ? 3 : 1;
        const QPoint at = QCursor::pos();
        client.trayClicked(number, button, reason == QSystemTrayIcon::DoubleClick, {at.x(), at.y()});
    });
    QSystemTrayIcon& added = *icon;
    icons.emplace(number, std::move(icon));
    change(number, picture, tip);
    added.show();
    return number;
}

void TrayIcons::change(uint64_t icon, const HostBuffer& picture, const std::string& tip) {
    auto found = icons.find(icon);
    if (found == icons.end()) return;
    // Without pixels the old picture stays; the tip is replaced either way.
    if (picture.pixels) found->second->setIcon(QIcon(QPixmap::fromImage(imageWithAlpha(picture))));
    found->second->setToolTip(QString::fromStdString(tip));
}
