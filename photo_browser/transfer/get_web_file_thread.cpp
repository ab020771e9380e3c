/*
 * Downloads one web address at a time into a temporary file and hands the finished file to a
 * callback of the order. Start() passes the order to the thread, where fetch() makes one Attempt
 * per address until there is no further redirect. The web client calls the Attempt back with the
 * answer and its bytes; a refusal there is kept in `problem` and thrown once the client has
 * returned. Run() turns such problems into the final status. `state` and `isNew` are shared with
 * the owner under `lock`, while `order` is replaced only after the thread has ended.
 */
#include "photo_browser/transfer/get_web_file_thread.h"

#include <fmt/format.h>

#include <optional>

#include "photo_browser/base/file_helpers.h"
#include "photo_browser/shell/kpx_app.h"
#include "platform/base/path.h"
#include "platform/base/temp_folder.h"
#include "platform/base/text.h"

namespace {
constexpr uint64_t largestPage = 32 << 20;
// Applies even if the user hasn't set a limit, since some servers send data endlessly.
constexpr uint64_t largestFile = 2ull << 30;

// Thrown on the thread and caught in Run(). `isUnwanted` separates files that were turned down
// from downloads that went wrong.
struct Problem {
    std::string text;
    bool isUnwanted = false;
};
const Problem badSize{"Bad size.", true}, badType{"Bad type.", true}, badDomain{"Bad URL.", true};

// Encodes characters that aren't allowed in addresses.
std::string encoded(const std::string& url) {
    std::string result;
    // "%" isn't in the list, so escapes that are already there stay as they are. Other bytes are
    // encoded singly: "ä" in UTF-8 becomes "%C3%A4".
    for (const char letter : url)
        if (letter > ' ' && letter < 127 && std::string_view("\"<>\\^`{|}").find(letter) == std::string_view::npos)
            result += letter;
        else
            result += fmt::format("%{:02X}", uint8_t(letter));
    return result;
}

uint16_t portOf(const UrlParts& parts) { return parts.port ? parts.port : parts.defaultPort; }

bool isMeantFor(const WebLogin& login, const std::string& domain, const UrlParts& target) {
    UrlParts home;
    if (login.user.empty() || !ParseUrl(login.address, home)) return false;
    // The login would be sent unencrypted.
    if (home.service == UrlParts::Https && target.service != UrlParts::Https) return false;
    // Top-level domains such as "org" contain servers of many owners.
    if (domain.find('.') != std::string::npos && IsInDomain(home.server, domain))
        return IsInDomain(target.server, domain);
    // The port numbers matter only if one side has an unusual one. A login for HTTP on port 80
    // also fits HTTPS on port 443 of the same server, but one for port 8080 doesn't fit port 8081.
    const bool hasUsualPorts = portOf(home) == home.defaultPort && portOf(target) == target.defaultPort;
    return equalAsciiNoCase(home.server, target.server) && (hasUsualPorts || portOf(home) == portOf(target));
}

// The comparison is case-sensitive, so OnAnswer() passes the type in lower case. An empty list
// accepts nothing.
bool isAccepted(std::string_view type, std::string_view accept) {
    type = trimText(type.substr(0, type.find(';')));
    for (size_t end; !accept.empty(); accept.remove_prefix(std::min(end + 1, accept.size()))) {
        end = std::min(accept.find(','), accept.size());
        const std::string_view kind = trimText(accept.substr(0, end));
        if (kind.ends_with("/*") ? type.starts_with(kind.substr(0, kind.size() - 1)) : kind == type) return true;
    }
    return false;
}
} // namespace

// ---- called by the owner --------------------------------------------------------------------------------------------

CGetWebFileThread::~CGetWebFileThread() {
    // Must come first, since Run() uses the folder and the members. In the destructor of the base
    // class it would be too late, as the members are gone by then.
    End();
    DeleteFolderTree(folder);
}

bool CGetWebFileThread::Start(WebFileOrder wanted) {
    {
        const std::lock_guard guard(lock);
        if (state.status != Idle) return false;
        state.url = wanted.url;
    }
    // Run() publishes the final status before it calls `order.ended`, so the thread may still be
    // using `order` when the status already allows a new start.
    End(); // the last download is over, so this returns soon
    order = std::move(wanted);
    // A stop source can't be reset after a request, so each download needs a new one.
    stop = {};
    show(Starting);
    CThread::Start();
    return true;
}

bool CGetWebFileThread::HasNewStatus() const {
    const std::lock_guard guard(lock);
    return isNew;
}

bool CGetWebFileThread::IsOver() const {
    const std::lock_guard guard(lock);
    return state.isOver();
}

// Marks the status as seen. Only the latest one is kept, so a slow poller can miss steps in
// between.
CGetWebFileThread::State CGetWebFileThread::GetStatus() {
    const std::lock_guard guard(lock);
    isNew = false;
    return state;
}

void CGetWebFileThread::Reset() {
    const std::lock_guard guard(lock);
    if (!state.isOver()) return;
    state.status = Idle;
    state.error.clear();
    isNew = true;
}

void CGetWebFileThread::OnStopRequested() { stop.request_stop(); }

// Sets the fields under one lock, so that the owner never sees a new status with an old error.
// Unlike tell(), it works after a cancellation too, which Run() needs for the final status.
void CGetWebFileThread::show(Status status, const std::string& error, bool isUnwanted) {
    const std::lock_guard guard(lock);
    state.status = status;
    state.error = error;
    state.isUnwanted = isUnwanted;
    isNew = true;
}

void CGetWebFileThread::tell(Status status) {
    if (stop.stop_requested()) throw Problem{"User canceled."};
    show(status);
}

// ---- on the thread --------------------------------------------------------------------------------------------------

int CGetWebFileThread::Run() {
    // `Problem` isn't derived from std::exception and needs its own handler. `Finished` is shown
    // after fetch() has returned, so the order's callback has succeeded by then.
    try {
        fetch();
        show(Finished);
    } catch (const Problem& problem) {
        show(Failed, problem.text, problem.isUnwanted);
    } catch (const std::exception& error) {
        show(Failed, error.what());
    }
    if (order.ended) order.ended();
    return 0;
}

// A single request and the handling of its response.
struct CGetWebFileThread::Attempt : WebReceiver {
    // Each address gets a new object, so `received`, `answer` and `problem` start afresh. `file`
    // is shared and ends up with the last address.
    Attempt(CGetWebFileThread& thread, WebFile& file)
        : thread(thread)
        , order(thread.order)
        , file(file) {}

    // Returns true after a redirect; `url` is then the new address.
    bool run(std::string& url) {
        thread.tell(Starting);
        UrlParts parts;
        if (!ParseUrl(url, parts)) throw Problem{"Cannot parse url."};
        // Checked for the first address as well as for each redirect, before anything is sent.
        if (!IsInDomain(parts.server, order.domain)) throw badDomain;
        if (parts.service != UrlParts::Http && parts.service != UrlParts::Https) throw Problem{"Unsupported protocol."};
        file.url = WithoutLogin(parts);

        const std::string address = encoded(file.url);
        WebRequest request{.url = address,
                           .accept = order.accept,
                           .referer = address,
                           .agent = order.userAgent,
                           .way = order.way,
                           .proxy = order.proxy};
        request.patience.cancelled = thread.stop.get_token();
        // A login in the address takes precedence over the one in the order. It is decoded because
        // it may contain escapes, for example "%61nna" for "anna".
        if (!parts.user.empty()) {
            request.user = UrlDecoded(parts.user);
            request.password = UrlDecoded(parts.password);
        } else if (isMeantFor(order.login, order.domain, parts)) {
            request.user = order.login.user;
            request.password = order.login.password;
        }
        thread.tell(Connecting);
        const auto result = thread.client->get(request, *this);
        // The order of these checks matters. The callbacks also break off the transfer for
        // refusals and redirects, so `result` alone wouldn't tell the real reason. A stop is
        // checked before `result` to report it as canceled instead of as a network error.
        if (problem) throw Problem(*problem);
        if (isRedirected()) return follow(url);
        if (thread.stop.stop_requested()) throw Problem{"User canceled."};
        if (!result) throw Problem{result.error().text};
        finish();
        return false;
    }

    bool isRedirected() const { return answer.code / 100 == 3 && !answer.location.empty(); }

    bool follow(std::string& url) const {
        UrlParts link;
        if (!ParseUrl(answer.location.substr(0, answer.location.find('#')), link)) throw Problem{"Cannot parse url."};
        url = ResolveUrl(url, link);
        return true;
    }

    void finish() {
        thread.tell(Closing);
        // Needed although OnAnswer() has checked the length, because the server may not have
        // announced one.
        if (!isPage && received < order.minimumSize) throw badSize;
        // Not marked as unwanted, so that it counts as missed.
        if (!isPage && received == 0) throw Problem{badSize.text};
        if (const auto closed = local.close(); !closed) throw Problem{closed.error().text};
    }

    bool OnAnswer(const WebAnswer& given) override {
        answer = given;
        if (isRedirected()) return false;
        if (answer.code != 200) return refuse({fmt::format("Query error ({} {})", answer.code, answer.reason)});
        file.contentType = lowerText(answer.contentType);
        isPage = file.contentType.find("text/htm") != std::string::npos;
        if (!isPage && !isAccepted(file.contentType, order.accept)) return refuse(badType);
        if (isPage)
            mostBytes = largestPage;
        else if (order.maximumSize)
            mostBytes = std::min(order.maximumSize, largestFile);
        // An unknown length counts as the minimum, so that it passes the lower limit here.
        // finish() checks the real size.
        const uint64_t length = answer.length.value_or(order.minimumSize);
        if (length > mostBytes || (!isPage && length < order.minimumSize)) return refuse(badSize);
        auto opened = File::open(file.path, FileMode::create);
        if (!opened) return refuse({"Cannot open local file."});
        local = std::move(*opened);
        // Not tell(), which could throw through the web client that is calling.
        thread.show(Receiving);
        return true;
    }

    bool OnBytes(std::string_view bytes) override {
        received += bytes.size();
        // Checked before writing, so the file never grows beyond the limit, whatever length was
        // announced.
        if (received > mostBytes) return refuse(badSize);
        const auto written = local.write(bytes);
        return written || refuse({written.error().text});
    }

    // Returns false so that the callbacks can pass it on directly to stop the transfer.
    bool refuse(Problem found) {
        problem = std::move(found);
        return false;
    }

    CGetWebFileThread& thread;
    const WebFileOrder& order;
    WebFile& file;
    File local;
    WebAnswer answer;
    std::optional<Problem> problem;
    bool isPage = false;
    uint64_t received = 0, mostBytes = largestFile;
};

void CGetWebFileThread::fetch() {
    constexpr int mostRedirects = 20;
    if (!client) {
        auto opened = openWebClient();
        if (!opened) throw Problem{opened.error().text};
        client = std::move(*opened);
    }
    // The folder is private, so the file can have the normal permissions of the user's pictures.
    if (folder.empty()) folder = createTempFolder("KWD").valueOr({});
    if (folder.empty()) throw Problem{"Cannot open local file."};
    // Deletes the file however fetch() is left, also by an exception. The Attempt with its open
    // File is destroyed earlier. Errors are ignored because the callback may have moved the file
    // away.
    struct Temporary {
        ~Temporary() { (void)deleteFile(path); }
        const std::string path;
    } const temporary{path::join(folder, "file")};

    WebFile file{.path = temporary.path};
    std::string url = order.url;
    // Allows 20 redirects: the 21st finds `redirects` at 20 and throws.
    for (int redirects = 0; Attempt(*this, file).run(url); ++redirects)
        if (redirects == mostRedirects) throw Problem{"Too many redirects."};
    if (!order.use) return;
    if (const auto used = order.use(file); !used) throw Problem{used.error().text};
}

void LeaveThread(std::unique_ptr<CThread> thread) {
    if (!thread) return;
    thread->RequestStop();
    // Without this application object, the thread is destroyed on return, and ~CGetWebFileThread()
    // ends it first.
    if (auto* const program = dynamic_cast<CKpxApp*>(GetApp())) program->threads.Add(std::move(thread));
}
