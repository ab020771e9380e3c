/*
 * Sends files over FTP with a control connection for commands and a passive data connection for
 * each file. Logon() opens the control connection and must come first. Commands other than QUIT go
 * through sendCommand(), and their replies must be read with readReply() before the next command,
 * or they would be taken for the answer to that one; an accepted STOR has two. When sending or
 * reading fails on the control connection, it is closed, so that later commands end with NoAnswer
 * until a new Logon().
 */
#include "photo_browser/transfer/ftp_client.h"

#include <fmt/format.h>

#include <array>
#include <cerrno>
#include <charconv>
#include <optional>

#include "platform/base/file.h"

using Problem = CFTPClient::CFTPErrorException;

namespace {
constexpr int preliminary = 1, done = 2;

// Cancelling is checked first, as it doesn't depend on the proxy. EINVAL stands for a name that
// can't be resolved; `proxyError` tells whether it was the proxy's name or the host's.
Problem::Code reasonOf(const Error& error, ProxyError proxyError) {
    if (error.code == ECANCELED) return Problem::Cancelled;
    switch (proxyError) {
    case ProxyError::None: return error.code == EINVAL ? Problem::HostUnknown : Problem::HostNotReached;
    case ProxyError::NotReached: return error.code == EINVAL ? Problem::ProxyUnknown : Problem::ProxyNotReached;
    case ProxyError::Refused: return Problem::ProxyNotReached;
    case ProxyError::UnknownMethod: return Problem::ProxyMethod;
    case ProxyError::OtherVersion:
    case ProxyError::LoginMissing: return Problem::ProxyVersion;
    case ProxyError::LoginRefused: return Problem::ProxyLogin;
    case ProxyError::UnknownHost: return Problem::HostUnknown;
    }
    return Problem::Failed;
}

// Returns the port from "227 Entering Passive Mode (10,0,0,5,19,137)": the last two numbers. The address is ignored,
// since a malicious server could name a computer in the user's own network.
std::optional<uint16_t> passivePort(std::string_view reply) {
    const size_t start = reply.find('(');
    if (start == std::string_view::npos || reply.find(')', start) == std::string_view::npos) return {};
    std::array<uint8_t, 6> numbers{};
    const char *next = reply.data() + start, *const end = reply.data() + reply.size();
    for (uint8_t& number : numbers) {
        // `next` stands on the separator before each number. Reading into a uint8_t rejects 256
        // and more, and the comparison with `end` makes sure that a character is left for the
        // following check. In the example, 19 and 137 give 19 * 256 + 137 = 5001.
        if (*next != '(' && *next != ',') return {};
        const auto read = std::from_chars(next + 1, end, number);
        if (read.ec != std::errc() || read.ptr == end) return {};
        next = read.ptr;
    }
    if (*next != ')') return {};
    return uint16_t(numbers[4] << 8 | numbers[5]);
}
} // namespace

CFTPClient::CFTPClient(Callback& callback, Patience patience)
    : callback(callback)
    , patience(std::move(patience)) {}

void CFTPClient::stopIfCancelled() const {
    if (patience.cancelled.stop_requested()) throw Problem(Problem::Cancelled);
}

// ---- commands -------------------------------------------------------------------------------------------------------

void CFTPClient::sendCommand(const std::string& text, const std::string& shown) {
    stopIfCancelled();
    // File names can contain line breaks. The text behind them would be another command.
    if (text.find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos) throw Problem(Problem::FileFailed);
    if (!control) throw Problem(Problem::NoAnswer);
    callback.ShowLine(shown);
    if (!control->send(text + "\r\n")) {
        // If the transfer was cancelled, that is reported instead of a missing answer.
        stopIfCancelled();
        control.Close();
        throw Problem(Problem::NoAnswer);
    }
}

FtpReply CFTPClient::readReply() {
    if (!control) throw Problem(Problem::NoAnswer);
    auto reply = replies.Read(*control.operator->(), [this](const std::string& line) { callback.ShowLine(line); });
    if (reply) return std::move(*reply);
    // A reply that came later would be taken for the one to the next command, so this connection
    // can't be used any longer.
    control.Close();
    throw Problem(reply.error().code == ECANCELED ? Problem::Cancelled : Problem::NoAnswer);
}

bool CFTPClient::Command(const std::string& text) {
    sendCommand(text, text);
    return readReply().kind == done;
}

void CFTPClient::Quit() {
    if (!control) return;
    callback.ShowLine("QUIT");
    (void)control->send("QUIT\r\n"); // the reply isn't needed
    control.Close();
}

// ---- login ----------------------------------------------------------------------------------------------------------

void CFTPClient::connect(const FtpLogonRequest& request) {
    const ProxySettings& proxy = request.proxy;
    if (proxy.kind != NoProxy || request.firewall != NoFirewall)
        callback.ShowLine(
            fmt::format("PROXY: {}{}:{}", proxy.user.empty() ? "" : proxy.user + ":***@", proxy.host, proxy.port));
    callback.ShowLine(fmt::format("FTP: ftp://{}:***@{}:{}", request.user, request.host, request.port));
    if (request.firewall < NoFirewall || request.firewall >= FirewallKindCount) throw Problem(Problem::Failed);

    const bool toFirewall = request.firewall != NoFirewall;
    control = CProxySocket(proxy, patience);
    // Buffered replies and the transfer type belong to the former connection. A new one starts in
    // text mode.
    replies = {};
    isBinary = false;
    const auto connected =
        control.Connect(toFirewall ? proxy.host : request.host, toFirewall ? proxy.port : request.port);
    if (!connected) throw Problem(reasonOf(connected.error(), control.GetProxyError()));
}

void CFTPClient::Logon(const FtpLogonRequest& request) {
    connect(request);
    // If the greeting is already a refusal, such as "421 Too many", no logon runs. The refusal
    // then counts for whoever was contacted first, the firewall or the server.
    auto end = request.firewall != NoFirewall ? FtpLogonEnd::RefusedByFirewall : FtpLogonEnd::RefusedByServer;
    if (readReply().kind == done)
        end = RunFtpLogon(request, [this](const std::string& command, const std::string& shown) {
            sendCommand(command, shown);
            return readReply().kind;
        });
    if (end == FtpLogonEnd::LoggedOn) return;
    throw Problem(end == FtpLogonEnd::RefusedByFirewall ? Problem::ProxyLogin : Problem::LoginRefused);
}

// ---- files ----------------------------------------------------------------------------------------------------------

void CFTPClient::makeBinary() {
    // The type lasts for the whole connection, so it is sent once. In text mode, the server could
    // convert line ends and damage pictures.
    if (!isBinary && !Command("TYPE I")) throw Problem(Problem::Failed);
    isBinary = true;
}

bool CFTPClient::Exists(const std::string& remoteName) {
    makeBinary(); // many servers tell no sizes otherwise
    sendCommand("SIZE " + remoteName, "SIZE " + remoteName);
    return readReply().text.starts_with("213"); // some servers accept unknown commands with other codes
}

uint16_t CFTPClient::openPassive() {
    makeBinary();
    sendCommand("PASV", "PASV");
    const FtpReply reply = readReply();
    const auto port = reply.kind == done ? passivePort(reply.text) : std::nullopt;
    if (!port) throw Problem(Problem::Failed);
    return *port;
}

void CFTPClient::Transfer(const std::string& remoteName, const std::string& localPath) {
    // Check this before the server truncates its file.
    if (!File::open(localPath)) throw Problem(Problem::FileFailed);
    const uint16_t port = openPassive();
    CProxySocket data;
    if (!data.ConnectBeside(control, port)) {
        stopIfCancelled();
        throw Problem(Problem::FileFailed);
    }
    sendCommand("STOR " + remoteName, "STOR " + remoteName);
    if (readReply().kind != preliminary) throw Problem(Problem::FileFailed);
    const bool hasArrived = sendFile(data, localPath) && awaitArrival(data);
    data.Close();
    stopIfCancelled();
    // The reply is read even if the file hasn't arrived, hence the order of the two conditions.
    // Otherwise it would be left over for the next command.
    if (readReply().kind != done || !hasArrived) throw Problem(Problem::FileFailed);
}

bool CFTPClient::sendFile(const CProxySocket& data, const std::string& localPath) {
    auto file = File::open(localPath);
    if (!file) return false;
    // Without a known size, the progress is 100 from the first part on.
    const uint64_t size = file->size().valueOr(0);
    std::string part(256 * 1024, 0);
    int shown = -1;
    for (uint64_t sent = 0;;) {
        const auto count = file->read(part.data(), part.size());
        if (!count) return false;
        if (*count == 0) return bool(data->finishSending());
        if (!data->send(part.data(), *count)) return false;
        sent += *count;
        // The limit of 100 matters if the file grows meanwhile. For 3,000,000 bytes, a first part
        // of 262,144 gives 8 percent.
        const int percent = size ? int(std::min<uint64_t>(sent * 100 / size, 100)) : 100;
        if (std::exchange(shown, percent) != percent) callback.ShowProgress(percent);
    }
}

// Waits until the server has received everything. Its reply comes only then, which can take longer than a single
// timeout on slow connections. The arrival is checked separately, since some servers report success even if the
// connection was interrupted.
bool CFTPClient::awaitArrival(const CProxySocket& data) {
    size_t before = 0, left = data->bytesOnTheirWay();
    // Data that `replies` already holds wouldn't be noticed by waiting at the socket, so it is
    // asked first. After each wait without an answer, the rest must have shrunk: 300, then 200
    // goes on, while 200, then 200 gives up with false. If nothing was left both times, the file
    // counts as arrived.
    while (!replies.HasData() && !control->waitForData() && !patience.cancelled.stop_requested()) {
        before = std::exchange(left, data->bytesOnTheirWay());
        if (left >= before) return left == 0;
    }
    return bool(data->waitForArrival());
}
