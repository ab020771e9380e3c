/*
 * Reads picture sizes and shot texts on a work queue and hands them to the asker's callback. Ask()
 * queues a job that holds the callback weakly; work() fills in the facts and deliver() passes them
 * on with the question. After Forget(), waiting jobs find their callback expired and do nothing.
 */
#include "photo_browser/browser/file_facts.h"

#include "browser_core/formats.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/metadata/photograph.h"
#include "platform/base/work_queue.h"

namespace {
FileFacts read(const FileQuestion& question) {
    FileFacts facts;
    if (question.size) {
        const int type = KpxGetImageType(question.path.c_str());
        tagKblFileInfo info{};
        if ((type == KpxBitmap || type == KpxAnimatedGif) && KblGetShownInfo(question.path.c_str(), &info)) {
            facts.width = info.width;
            facts.height = info.height;
            facts.bitsPerPixel = info.bpp;
            // Widened before multiplying: 40000 bytes a row times 60000 rows is 2400000000, more
            // than a 32-bit int holds.
            facts.memory = int64_t(KBLCalcScanBytes(info.width, info.bpp)) * info.height;
        }
    }
    if (question.shot) facts.shot = ReadShotTexts(question.path);
    return facts;
}

// A separate queue, so that a disk that doesn't respond blocks only these columns.
WorkQueue& reader() {
    static WorkQueue& queue = WorkQueue::lasting("file facts", 1);
    return queue;
}
} // namespace

class CFileFactsReader::Question final : public Job {
public:
    Question(std::weak_ptr<Answer> answer, FileQuestion question)
        : answer(std::move(answer))
        , question(std::move(question)) {}
    void work() override {
        if (!answer.expired()) facts = read(question);
    }
    void deliver() override {
        // The lock keeps the callback alive until the call returns, even if it calls Forget().
        if (const auto asker = answer.lock()) (*asker)(question, facts);
    }

private:
    const std::weak_ptr<Answer> answer; // expires when the receiver is destroyed or doesn't need the result any more
    const FileQuestion question;
    FileFacts facts;
};

CFileFactsReader::CFileFactsReader(Answer answer)
    : answer(std::make_shared<Answer>(std::move(answer))) {}

void CFileFactsReader::Ask(FileQuestion question) {
    reader().add(std::make_unique<Question>(answer, std::move(question)), WorkQueue::Lane::urgent);
}

// The copy is a new object, so earlier questions' weak pointers expire, while later questions
// reach the same callback.
void CFileFactsReader::Forget() { answer = std::make_shared<Answer>(*answer); }
