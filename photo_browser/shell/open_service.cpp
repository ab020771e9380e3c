#include "photo_browser/shell/open_service.h"

#include "interface/own_messages.h"
#include "photo_browser/base/main_frame_services.h"
#include "platform/base/path.h"
#include "platform/base/thread.h"
#include "platform/windows/window.h"

namespace {
constexpr const char *serviceName = "KPX", *greeting = "System", *accepted = "ok";

std::string receive(const std::string& text) {
    if (text == greeting) return accepted;
    const auto request = OpenService::Parse(text);
    const HWND frame = request && GetMainFrame() ? GetMainFrame()->FrameWindow() : nullptr;
    if (!frame) return {};
    auto path = std::make_unique<std::string>(request->path);
    if (PostMessage(frame, request->message, WPARAM(path.get()))) path.release(); // now the receiver's
    return accepted;
}
} // namespace

Result<void> OpenService::Start() {
    otherInstance = LocalService::send(serviceName, greeting).valueOr({}) == accepted;
    if (otherInstance) return {};
    auto opened = LocalService::open(serviceName, receive);
    if (!opened) return opened.error();
    service = std::move(opened).value();
    return {};
}

bool OpenService::HandOver(const std::string& path) const {
    return otherInstance && LocalService::send(serviceName, "[Open][\"" + path + "\"]").valueOr({}) == accepted;
}

void OpenService::Stop() { service.reset(); }

std::optional<OpenService::Request> OpenService::Parse(const std::string& command) {
    const size_t start = command.find('"');
    const size_t end = start == std::string::npos ? start : command.rfind('"');
    if (end == std::string::npos || end <= start + 1) return {};
    const std::string path = command.substr(start + 1, end - start - 1);
    const std::string verbs = command.substr(0, start);
    if (verbs.find("[Open]") != std::string::npos) return Request{MSG_OPEN_PATH, path};
    if (verbs.find("[Browse]") != std::string::npos) return Request{MSG_BROWSE_PATH, path::withSeparator(path)};
    if (verbs.find("[BrowseNew]") != std::string::npos)
        return Request{MSG_BROWSE_PATH_IN_NEW, path::withSeparator(path)};
    return {};
}
