/*
 * Fetches one URL after the other with curl and passes the answers on to a receiver. get() sets
 * the options of the easy handle, then run() drives it through the multi handle, whose waiting can
 * be interrupted from another thread. Meanwhile curl calls onHeader() and onBytes(), which hand
 * the data to the Reception of this request; it collects the headers and notes when the server was
 * last heard. Both handles live as long as the client, so that connections and cookies serve later
 * requests.
 */
#include <curl/curl.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <chrono>
#include <new>

#include "platform/base/web_client.h"
#include "platform/base/web_service/system_proxy.h"

namespace {
using Clock = std::chrono::steady_clock;

std::string_view trimmed(std::string_view text) {
    const size_t start = text.find_first_not_of(" \t\r\n");
    // Text of blanks alone must end here, since substr() throws if it starts at npos.
    if (start == std::string_view::npos) return {};
    return text.substr(start, text.find_last_not_of(" \t\r\n") - start + 1);
}

// Only the letters of `header` are made lower case, so `name` must be given in lower case.
bool isNamed(std::string_view header, std::string_view name) {
    return std::ranges::equal(header, name, {},
                              [](char letter) { return letter >= 'A' && letter <= 'Z' ? letter + 32 : letter; });
}

template <typename Number>
std::optional<Number> numberIn(std::string_view text) {
    Number number = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be a number that fits: "12x", an empty text and an overflow all give no
    // value.
    if (read.ec != std::errc() || read.ptr != text.data() + text.size()) return {};
    return number;
}

// Passes one answer from curl to the receiver.
class Reception {
public:
    explicit Reception(WebReceiver& receiver)
        : receiver(receiver) {}

    // Each answer begins with a status line, also one that only requests a login, which curl handles itself.
    void takeHeader(std::string_view line) {
        lastHeard = Clock::now();
        if (line.starts_with("HTTP/")) {
            // Headers of an earlier answer, such as one that requests a login, must not mix with
            // those of the final one.
            answer = {};
            // "HTTP/1.1 203 Not Quite" gives the code 203 and the reason "Not Quite". A line
            // without a space leaves `rest` empty and the code 0; min() keeps substr() from
            // throwing.
            const std::string_view rest = trimmed(line.substr(std::min(line.find(' '), line.size())));
            answer.code = numberIn<int>(rest.substr(0, 3)).value_or(0);
            answer.reason = trimmed(rest.substr(std::min<size_t>(3, rest.size())));
            return;
        }
        const size_t colon = line.find(':');
        if (colon == std::string_view::npos) return;
        const std::string_view name = line.substr(0, colon), value = trimmed(line.substr(colon + 1));
        if (isNamed(name, "location")) answer.location = value;
        if (isNamed(name, "content-type")) answer.contentType = value;
        if (isNamed(name, "content-length")) answer.length = numberIn<uint64_t>(value);
    }

    // Called for each block of bytes and once more by get() at the end, but the receiver hears of
    // the answer only the first time. Later calls just repeat whether it has refused.
    bool tellAnswer() {
        if (!std::exchange(isTold, true)) isRefused = !receiver.OnAnswer(answer);
        return !isRefused;
    }

    bool takeBytes(std::string_view bytes) {
        if (tellAnswer()) isRefused = !receiver.OnBytes(bytes);
        // Taken after the receiver has returned, so that the time it spends on the bytes doesn't
        // count as silence of the server.
        lastHeard = Clock::now();
        return !isRefused;
    }

    int silence() const {
        return int(std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - lastHeard).count());
    }

    bool isRefused = false;

private:
    WebReceiver& receiver;
    WebAnswer answer;
    bool isTold = false;
    Clock::time_point lastHeard = Clock::now();
};

size_t onHeader(char* line, size_t size, size_t count, void* reception) {
    static_cast<Reception*>(reception)->takeHeader({line, size * count});
    return size * count;
}

size_t onBytes(char* bytes, size_t size, size_t count, void* reception) {
    // A count other than the one given makes curl end the transfer with a write error; get()
    // recognizes the refusal by isRefused.
    return static_cast<Reception*>(reception)->takeBytes({bytes, size * count}) ? size * count : 0;
}

class Headers {
public:
    ~Headers() { curl_slist_free_all(list); }
    void add(const char* name, const std::string& value) {
        // A line break in the value would begin another header, so such a header is left out as a
        // whole.
        if (value.empty() || value.find_first_of("\r\n") != std::string::npos) return;
        // If memory runs out, curl returns null and leaves the old list intact, so that one is
        // kept.
        if (curl_slist* longer = curl_slist_append(list, (name + (": " + value)).c_str())) list = longer;
    }
    curl_slist* list = nullptr;
};

class CurlClient : public WebClient {
public:
    CurlClient() {
        constexpr long bufferBytes = 100 * 1024;
        if (!easy || !multi) throw std::bad_alloc();
        curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, problem);
        curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(easy, CURLOPT_HTTPAUTH, long(CURLAUTH_BASIC | CURLAUTH_DIGEST));
        // Without this, curl may use signals for timeouts, which doesn't go with several threads.
        curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(easy, CURLOPT_BUFFERSIZE, bufferBytes);
        // Keeps cookies in memory: many servers redirect in circles until they get theirs back.
        curl_easy_setopt(easy, CURLOPT_COOKIEFILE, "");
        // Requests unpacked data, and unpacks the answers of servers that pack them nevertheless.
        curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "identity");
        curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, onHeader);
        curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, onBytes);
    }
    ~CurlClient() override {
        curl_easy_cleanup(easy);
        curl_multi_cleanup(multi);
    }

    Result<void> get(const WebRequest& request, WebReceiver& receiver) override {
        Reception reception(receiver);
        Headers headers;
        headers.add("Accept", request.accept);
        headers.add("Referer", request.referer);
        headers.add("User-Agent", request.agent);
        setUp(request, reception);
        curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers.list);
        curl_multi_add_handle(multi, easy);
        const CURLcode code = run(reception, request.patience);
        // Also breaks off a transfer that run() has given up; the handle must be removed before
        // the next request can add it again.
        curl_multi_remove_handle(multi, easy);
        // curl doesn't copy the list, which `headers` frees on return, so the handle must not keep
        // pointing to it.
        curl_easy_setopt(easy, CURLOPT_HTTPHEADER, nullptr);
        // An answer without content hasn't been reported yet.
        if (code == CURLE_OK && reception.tellAnswer()) return {};
        // Checked before curl's own code, since a refusal appears there as a write error, or as
        // success if tellAnswer() was refused just now.
        if (reception.isRefused || code == CURLE_ABORTED_BY_CALLBACK)
            return Error{ECANCELED, "the download was stopped"};
        if (code == CURLE_OPERATION_TIMEDOUT) return Error{ETIMEDOUT, "the server doesn't answer"};
        return Error{-1, *problem ? problem : curl_easy_strerror(code)};
    }

private:
    // Sets every option that requests may use, so that none is left from the previous one; null restores curl's
    // default.
    void setUp(const WebRequest& request, Reception& reception) {
        const bool hasLogin = !request.user.empty();
        *problem = 0;
        curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
        curl_easy_setopt(easy, CURLOPT_HEADERDATA, &reception);
        curl_easy_setopt(easy, CURLOPT_WRITEDATA, &reception);
        curl_easy_setopt(easy, CURLOPT_USERNAME, hasLogin ? request.user.c_str() : nullptr);
        curl_easy_setopt(easy, CURLOPT_PASSWORD, hasLogin ? request.password.c_str() : nullptr);

        const std::string proxy = request.way == WebRequest::AsSystem       ? systemProxy(request.url)
                                  : request.way == WebRequest::ThroughProxy ? request.proxy
                                                                            : "";
        // Null lets curl look for a proxy in the environment. That is wanted only if the system
        // was asked and named none; the other ways must not be changed by such variables.
        const bool asksEnvironment = request.way == WebRequest::AsSystem && proxy.empty();
        curl_easy_setopt(easy, CURLOPT_PROXY, asksEnvironment ? nullptr : proxy.c_str());
        curl_easy_setopt(easy, CURLOPT_NOPROXY, asksEnvironment ? nullptr : "");
    }

    CURLcode run(const Reception& reception, const Patience& patience) {
        constexpr int longestNap = 1'000;
        // Ends the poll below at once when another thread cancels. A wakeup that comes before the
        // poll isn't lost: the next poll then returns immediately.
        const std::stop_callback wake(patience.cancelled, [this] { curl_multi_wakeup(multi); });
        for (;;) {
            int running = 0, left = 0;
            if (curl_multi_perform(multi, &running) != CURLM_OK) return CURLE_OUT_OF_MEMORY;
            while (const CURLMsg* message = curl_multi_info_read(multi, &left))
                if (message->msg == CURLMSG_DONE) return message->data.result;
            // Comes after the messages were read, so a transfer that is already complete still
            // counts as such.
            if (patience.cancelled.stop_requested()) return CURLE_ABORTED_BY_CALLBACK;
            // The patience limits the silence, not the whole download. With 30'000 ms and 29'400
            // ms of silence, the poll lasts at most 600 ms; with 5'000 ms of silence, longestNap
            // limits it to 1'000.
            const int rest = patience.milliseconds - reception.silence();
            if (rest <= 0) return CURLE_OPERATION_TIMEDOUT;
            curl_multi_poll(multi, nullptr, 0, std::min(rest, longestNap), nullptr);
        }
    }

    CURL* const easy = curl_easy_init();
    CURLM* const multi = curl_multi_init();
    char problem[CURL_ERROR_SIZE] = {};
};
} // namespace

extern "C" [[gnu::visibility("default")]] WebClient* newWebClient() {
    // curl must be initialized before any handle is made. The static does that once, even if
    // several threads come here together.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (started != CURLE_OK) throw std::bad_alloc();
    return new CurlClient;
}
