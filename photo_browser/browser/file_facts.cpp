#include "photo_browser/browser/file_facts.h"

#include <condition_variable>
#include <mutex>
#include <vector>

#include "browser_core/formats.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "photo_browser/shell/kpx_app.h"
#include "platform/base/message_queue.h"

namespace {
FileFacts read(const FileQuestion& question) {
    FileFacts facts;
    if (question.size) {
        const int type = KpxGetImageType(question.path.c_str());
        tagKblFileInfo info{};
        if ((type == KpxBitmap || type == KpxAnimatedGif) && KBLGetInfoFile(question.path.c_str(), &info)) {
            facts.width = info.width;
            facts.height = info.height;
            facts.bitsPerPixel = info.bpp;
            facts.memory = int64_t(KBLCalcScanBytes(info.width, info.bpp)) * info.height;
        }
    }
    if (question.shot) facts.shot = ReadShotTexts(question.path);
    return facts;
}
} // namespace

class CFileFactsReader::Worker : public CThread {
public:
    explicit Worker(std::weak_ptr<Answer> answer)
        : receiver(MessageQueue::current())
        , answer(std::move(answer)) {
        Start();
    }
    ~Worker() override { End(); }

    void add(FileQuestion question) {
        const std::lock_guard guard(lock);
        waiting.push_back(std::move(question));
        changed.notify_one();
    }
    void forget() {
        const std::lock_guard guard(lock);
        waiting.clear();
    }

protected:
    int Run() override {
        std::unique_lock guard(lock);
        while (!IsStopRequested()) {
            if (waiting.empty()) {
                changed.wait(guard);
                continue;
            }
            const FileQuestion question = std::move(waiting.back());
            waiting.pop_back();
            guard.unlock();
            receiver.postCall([answer = answer, question, facts = read(question)] {
                if (const auto asker = answer.lock()) (*asker)(question, facts);
            });
            guard.lock();
        }
        return 0;
    }
    void OnStopRequested() override {
        const std::lock_guard guard(lock);
        changed.notify_one();
    }

private:
    MessageQueue& receiver;
    const std::weak_ptr<Answer> answer; // gone with the asker
    std::mutex lock;
    std::condition_variable changed;
    std::vector<FileQuestion> waiting; // the newest last
};

CFileFactsReader::CFileFactsReader(Answer answer)
    : answer(std::make_shared<Answer>(std::move(answer))) {}

// A disk that doesn't answer must not hold up the window: the program waits for such threads at its end.
CFileFactsReader::~CFileFactsReader() {
    answer.reset();
    auto* const program = dynamic_cast<CKpxApp*>(GetApp());
    if (!worker || !program) return;
    worker->RequestStop();
    program->threads.Add(std::move(worker));
}

void CFileFactsReader::Ask(FileQuestion question) {
    if (!worker) worker = std::make_unique<Worker>(answer);
    worker->add(std::move(question));
}

void CFileFactsReader::Forget() {
    if (worker) worker->forget();
}
