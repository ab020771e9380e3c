/*
 * Shows the icons of windows in the desktop's notification area through the host, and turns clicks
 * on them into window messages. Requests and clicks meet in one table: a request finds its icon by
 * window and ID and passes the host's number on, while a click arrives with that number and is
 * traced back to the window.
 */
#include "platform/shell/tray_icon.h"

#include <map>

#include "platform/base/text.h"
#include "platform/windows/host.h"
#include "platform/windows/icon.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"

namespace {
constexpr size_t longestTip = 63;

struct TrayIcon {
    uint64_t number = 0; // assigned by the host
    UINT message = 0;
    HICON icon = nullptr; // a copy, because the caller may destroy its icon
    std::string tip;
};

class TrayIcons {
public:
    static TrayIcons& instance() {
        // Not deleted at exit, so the host's listener can't meet a destroyed table.
        static auto* all = new TrayIcons;
        return *all;
    }

    // A second icon with the same window and ID is refused, and the first stays as it was.
    bool add(const NOTIFYICONDATA& data) {
        Key key{data.hWnd, data.uID};
        if (!IsWindow(data.hWnd) || icons.contains(key)) return false;
        hostListeners().trayClicked = [](uint64_t number, int button, bool twice, POINT) {
            instance().clicked(number, button, twice);
        };
        TrayIcon icon;
        take(icon, data);
        Pixels pixels = GetIconPixels(icon.icon);
        icon.number = host().addTrayIcon(picture(pixels), icon.tip);
        // The icon isn't in the table yet, so its copy must be destroyed here.
        if (!icon.number) {
            DestroyIcon(icon.icon);
            return false;
        }
        icons.emplace(key, icon);
        return true;
    }

    // Members without their flag keep the old value: with NIF_ICON alone, the old tip is sent to
    // the host again.
    bool change(const NOTIFYICONDATA& data) {
        auto found = icons.find({data.hWnd, data.uID});
        if (found == icons.end()) return false;
        take(found->second, data);
        Pixels pixels = GetIconPixels(found->second.icon);
        host().changeTrayIcon(found->second.number, picture(pixels), found->second.tip);
        return true;
    }

    bool remove(const NOTIFYICONDATA& data) {
        auto found = icons.find({data.hWnd, data.uID});
        if (found == icons.end()) return false;
        host().removeTrayIcon(found->second.number);
        DestroyIcon(found->second.icon);
        icons.erase(found);
        return true;
    }

private:
    using Key = std::pair<HWND, UINT>;

    static void take(TrayIcon& icon, const NOTIFYICONDATA& data) {
        if (data.uFlags & NIF_MESSAGE) icon.message = data.uCallbackMessage;
        if (data.uFlags & NIF_TIP) icon.tip = cutText(data.szTip, longestTip);
        if (!(data.uFlags & NIF_ICON)) return;
        // Frees the copy from an earlier call before its handle is overwritten.
        DestroyIcon(icon.icon);
        icon.icon = CopyIcon(data.hIcon);
    }

    static HostBuffer picture(const Pixels& pixels) {
        if (!pixels) return {};
        return {pixels->row(0), pixels->rowBytes, pixels->width, pixels->height};
    }

    void clicked(uint64_t number, int button, bool twice) {
        static constexpr UINT downs[] = {WM_LBUTTONDOWN, WM_RBUTTONDOWN, WM_MBUTTONDOWN};
        static constexpr UINT ups[] = {WM_LBUTTONUP, WM_RBUTTONUP, WM_MBUTTONUP};
        // Buttons 1, 2 and 3 are left, right and middle, and become the indexes 0 to 2 below.
        if (button < 1 || button > 3) return;
        // The messages are posted, so a window that removes its icon in response can't disturb
        // this loop.
        for (const auto& [key, icon] : icons) {
            if (icon.number != number || !icon.message) continue;
            // The desktop reports a click only once, when the button is released.
            PostMessage(key.first, icon.message, key.second,
                        twice && button == 1 ? WM_LBUTTONDBLCLK : downs[button - 1]);
            PostMessage(key.first, icon.message, key.second, ups[button - 1]);
            return;
        }
    }

    std::map<Key, TrayIcon> icons;
};
} // namespace

bool Shell_NotifyIcon(UINT action, const NOTIFYICONDATA& data) {
    switch (action) {
    case NIM_ADD: return TrayIcons::instance().add(data);
    case NIM_MODIFY: return TrayIcons::instance().change(data);
    case NIM_DELETE: return TrayIcons::instance().remove(data);
    default: return false;
    }
}
