// Compares downloads from a local server with those of curl.
#include <benchmark/benchmark.h>

#include "photo_browser/transfer/web_crawl.h"
#include "platform/base/process.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/base/time.h"

namespace {
constexpr int pictureCount = 300;

// The server runs in a separate process, since it would only reach half the speed in this one.
constexpr const char* serverScript = R"(
import functools, http.server, os, sys, threading, time
sys.stderr = open(os.devnull, "w")
handler = functools.partial(http.server.SimpleHTTPRequestHandler, directory=sys.argv[2])
server = http.server.ThreadingHTTPServer(("127.0.0.1", int(sys.argv[1])), handler)
threading.Thread(target=server.serve_forever, daemon=True).start()
parent = os.getppid()
while os.getppid() == parent:
    time.sleep(0.1)
)";

struct Site {
    Site() {
        std::string page;
        for (int i = 1; i <= pictureCount; ++i) {
            const std::string name = std::to_string(i) + ".jpg";
            page += "<img src=" + name + ">";
            write(name, std::string(1'000'000, 'x'));
        }
        write("index.html", page);
        write("large.jpg", std::string(500'000'000, 'x'));
        // The socket is closed immediately, so the port is free for the server.
        const SocketAddress address = Socket::listen({0x7F000001, 0})->ownAddress();
        url = "http://127.0.0.1:" + std::to_string(address.port) + "/";
        (void)Process::start("/usr/bin/python3", {"-c", serverScript, std::to_string(address.port), folder.path});
        for (int i = 0; i < 100 && !Socket::connect(address); ++i)
            Sleep(50);
    }
    void write(const std::string& name, const std::string& content) const {
        if (!replaceFile(folder.path + "/" + name, content)) std::abort();
    }
    const TestFolder folder;
    std::string url;
};

bool ownDownload(const std::string& url, const std::string& folder) {
    Event something;
    CrawlOrder order{.url = url, .folder = folder, .kinds = {&jpegPictures}};
    order.files.way = WebRequest::Direct;
    WebCrawl crawl(std::move(order), [&] { something.set(); });
    while (crawl.Step())
        something.wait(10'000);
    return crawl.GetSavedCount() == (url.ends_with('/') ? pictureCount : 1);
}

bool curl(const std::string& url, const std::string& folder) {
    const std::string pictures = url.ends_with('/') ? url + "[1-" + std::to_string(pictureCount) + "].jpg" : url;
    const auto process = Process::start(
        "/usr/bin/curl", {"-s", "-Z", "--parallel-max", "4", "--remote-name-all", "--output-dir", folder, pictures});
    return process && process->wait() && process->exitCode() == 0;
}

void download(benchmark::State& state, bool (*way)(const std::string&, const std::string&), const char* object) {
    static const Site site;
    for (auto _ : state) {
        const TestFolder folder;
        if (!way(site.url + object, folder.path)) state.SkipWithError("not everything came");
    }
}
BENCHMARK_CAPTURE(download, ownLarge, ownDownload, "large.jpg")
    ->Name("a picture of 500 MB downloaded, limit 1.3")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(download, curlLarge, curl, "large.jpg")->Name("curl")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(download, ownSite, ownDownload, "")
    ->Name("a page with 300 pictures of 1 MB downloaded, limit 1.3")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(download, curlSite, curl, "")->Name("curl")->UseRealTime()->Unit(benchmark::kMillisecond);
} // namespace
