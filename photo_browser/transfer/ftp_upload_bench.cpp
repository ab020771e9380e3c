// Compares uploads to a local server with those of curl. The server discards the data.
#include <benchmark/benchmark.h>

#include "photo_browser/transfer/ftp_upload.h"
#include "photo_browser/transfer/test_peer.h"
#include "platform/base/process.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
// Stop as the answer turns any question into an exception, so ownUpload returns false instead of
// repeating a file forever.
struct SilentWatcher : UploadWatcher {
    void ShowLine(const std::string&) override {}
    void ShowProgress(int) override {}
    UploadAnswer Ask(UploadQuestion, const std::string&) override { return UploadAnswer::Stop; }
    void ShowSkipped() override {}
    void ShowFirstDone() override {}
};

bool ownUpload(const std::string& path, uint16_t port) {
    SilentWatcher watcher;
    try {
        RunFtpUpload({{.host = "127.0.0.1", .port = port, .user = "anna"}, "", CollectUpload({path}, "", {})}, watcher);
        return true;
    } catch (const CFTPClient::CFTPErrorException&) {
        return false;
    }
}

bool curl(const std::string& path, uint16_t port) {
    // --disable-epsv makes curl ask for the data connection with PASV instead of trying EPSV
    // first.
    const auto process = Process::start("/usr/bin/curl", {"-s", "--disable-epsv", "-u", "anna:secret", "-T", path,
                                                          "ftp://127.0.0.1:" + std::to_string(port) + "/"});
    return process && process->wait() && process->exitCode() == 0;
}

// Both ways run through the same loop, so they differ only in the function that sends the file.
void upload(benchmark::State& state, bool (*way)(const std::string&, uint16_t)) {
    const TestFolder folder;
    const std::string path = folder.path + "/film.mp4";
    // Written before the loop, so it isn't part of the measured time. An error here keeps the loop
    // from running.
    if (!replaceFile(path, std::string(500'000'000, 'x'))) state.SkipWithError("no film");
    for (auto _ : state) {
        // A new server for each round; its start and end are measured for both ways alike.
        TestFtpServer server;
        server.keepsFiles = false;
        if (!way(path, server.port())) state.SkipWithError("not sent");
    }
}
BENCHMARK_CAPTURE(upload, own, ownUpload)
    ->Name("a film of 500 MB uploaded, limit 1.3")
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
// Real time is needed here, since curl works in another process, whose CPU time the benchmark's
// own thread doesn't show.
BENCHMARK_CAPTURE(upload, curl, curl)->Name("curl")->UseRealTime()->Unit(benchmark::kMillisecond);
} // namespace
