/*
 * Plays and records sound on a thread that takes its orders from a message queue. The public
 * methods wrap the format and the samples in a heap-allocated Order and post its address; run()
 * takes ownership, carries out one order at a time and notifies the owner window when it has
 * ended. While a sound runs, its watcher looks for a waiting order and ends the sound if there is
 * one. The error text and the temporary file of a new recording go back through State, under its
 * lock, so the owner can fetch them after the notification.
 */
#include "imaging_dialogs/sound/sound_thread.h"

#include <algorithm>

#include "imaging_dialogs/sound/pcm.h"
#include "platform/base/file.h"
#include "platform/base/message_queue.h"
#include "platform/windows/window.h"

namespace {
constexpr int pieceMilliseconds = 50; // determines how fast playing can be stopped
constexpr int bufferMilliseconds = 1000;
constexpr int patience = 5000;

// A stop order works just by lying in this range: the watcher sees it waiting and ends the sound,
// and run() then discards it.
const MessageFilter orders{.first = PlayOrder, .last = EndOrder};
} // namespace

struct CVoiceSoundThread::Order {
    SoundFormat format;
    CSoundClip::Samples samples; // null for a new recording
};

struct CVoiceSoundThread::State {
    HWND owner;
    SoundDevice device;
    std::mutex lock;
    std::string failure;
    File recording; // temporary file with the samples of a new recording

    void run();
    void play(const Order& order);
    void record(const Order& order);
    Result<void> recordInto(const Order& order);
    Result<void> recordFile(const SoundFormat& format);
    void dropRecording();
    // Success stores an empty text, so an error of an earlier order doesn't outlive the next one.
    void setFailure(const Result<void>& result) {
        const std::lock_guard guard(lock);
        failure = result ? std::string() : result.error().text;
    }
    template <typename Percent>
    SoundWatcher watcher(const SoundFormat& format, Percent percent);
};

CVoiceSoundThread::CVoiceSoundThread(HWND owner, const std::string& device)
    : state(std::make_shared<State>()) {
    state->owner = owner;
    state->device = {device, pieceMilliseconds};
    // The lambda holds its own reference to State, so State outlives this object if the destructor
    // has to abandon the thread.
    thread = std::make_unique<Thread>(
        "audio notes", [state = state](const std::stop_token&) { state->run(); }, ThreadPriority::aboveNormal);
}

CVoiceSoundThread::~CVoiceSoundThread() {
    thread->queue().post(nullptr, EndOrder);
    if (thread->hasEnded(patience))
        state->dropRecording();
    else
        (void)thread.release();
}

bool CVoiceSoundThread::give(UINT message, const SoundFormat& format, CSoundClip::Samples samples) {
    auto order = std::make_unique<Order>(Order{format, std::move(samples)});
    // If posting fails, the unique_ptr still frees the order. After a successful post the thread
    // may already have deleted it, so nothing may read it here.
    if (!thread->queue().post(nullptr, message, 0, LPARAM(order.get()))) return false;
    (void)order.release(); // the thread owns it now
    return true;
}

bool CVoiceSoundThread::Play(const SoundFormat& format, CSoundClip::Samples samples) {
    return give(PlayOrder, format, std::move(samples));
}
bool CVoiceSoundThread::RecordOver(const SoundFormat& format, CSoundClip::Samples samples) {
    return give(RecordOrder, format, std::move(samples));
}
bool CVoiceSoundThread::RecordNew(const SoundFormat& format) { return give(RecordOrder, format, nullptr); }
void CVoiceSoundThread::Stop() { thread->queue().post(nullptr, StopOrder); }

std::string CVoiceSoundThread::TakeFailure() {
    const std::lock_guard guard(state->lock);
    return std::exchange(state->failure, {});
}

std::vector<uint8_t> CVoiceSoundThread::TakeRecording() {
    std::vector<uint8_t> samples;
    {
        // The lock has to be released before dropRecording(), which locks the same non-recursive
        // mutex. A file that can't be read gives an empty vector.
        const std::lock_guard guard(state->lock);
        if (state->recording.isOpen()) samples = readFile(state->recording.path()).valueOr({});
    }
    state->dropRecording();
    return samples;
}

// ---- on the thread --------------------------------------------------------------------------------------------------

void CVoiceSoundThread::State::run() {
    MessageQueue& queue = MessageQueue::current();
    prepareSound(); // initialised in advance, so that the first sound starts without delay
    PostMessage(owner, ThreadReady);
    for (MSG message; queue.get(message) && message.message != EndOrder;) {
        const std::unique_ptr<Order> order(reinterpret_cast<Order*>(message.lParam));
        if (message.message == PlayOrder) play(*order);
        if (message.message == RecordOrder) record(*order);
    }
    PostMessage(owner, ThreadDone);
}

// Notifies the owner after each half of the buffer, and stops if another order is waiting.
template <typename Percent>
SoundWatcher CVoiceSoundThread::State::watcher(const SoundFormat& format, Percent percent) {
    // At 8000 one-byte samples per second this is 8000 * 1000 / 2000 = 4000 bytes, half a second
    // of sound.
    const uint64_t half = uint64_t(format.samplesPerSecond) * bufferMilliseconds / 2000 * format.bytesPerSample();
    return [this, percent, half, told = uint64_t(0)](const SoundProgress& progress) mutable {
        const uint64_t halves = progress.bytes / std::max<uint64_t>(half, 1);
        if (halves > told) PostMessage(owner, SoundProgressed, progress.bytes, percent(progress.bytes, halves));
        told = halves;
        return !MessageQueue::current().hasMessage(orders);
    };
}

void CVoiceSoundThread::State::play(const Order& order) {
    const uint64_t length = order.samples->size();
    // With 10000 bytes in all, 4000 give 40. The end would give 100 and is capped to 99, the
    // highest value promised to the owner.
    const auto percent = [&](uint64_t bytes, uint64_t) { return LPARAM(std::min<uint64_t>(bytes * 100 / length, 99)); };
    setFailure(playSound(device, order.format, *order.samples, false, watcher(order.format, percent)));
    PostMessage(owner, PlayingEnded);
}

namespace {
// A lap takes 120 halves, or one minute: 1 gives 0, 60 gives 50, 119 gives 99, and 120 starts
// again at 0.
LPARAM lap(uint64_t, uint64_t halves) { // cyclic, since the length of a recording isn't known
    constexpr uint64_t halvesInLap = 120;
    return LPARAM(halves % halvesInLap * 100 / halvesInLap);
}
} // namespace

void CVoiceSoundThread::State::record(const Order& order) {
    const Result<void> result = order.samples ? recordInto(order) : recordFile(order.format);
    setFailure(result);
    // A new recording without any bytes is dropped and reported as -1, even if no error occurred.
    const bool hasTake = recording.isOpen() && recording.size().valueOr(0) > 0;
    if (!hasTake) dropRecording();
    // Samples recorded before an error are kept.
    PostMessage(owner, RecordingEnded, hasTake ? 1 : result && order.samples ? 0 : WPARAM(-1));
}

Result<void> CVoiceSoundThread::State::recordInto(const Order& order) {
    std::vector<uint8_t>& samples = *order.samples;
    if (samples.empty()) return {};
    size_t filled = 0;
    const auto write = [&](std::span<const uint8_t> piece) {
        // Cuts the last piece to the room left: 1000 bytes are filled by pieces of 400, 400 and
        // 200.
        const size_t count = std::min(piece.size(), samples.size() - filled);
        std::copy_n(piece.begin(), count, samples.begin() + ptrdiff_t(filled));
        filled += count;
        return true;
    };
    const auto watch = watcher(order.format, lap);
    return recordSound(device, order.format, write,
                       [&](const SoundProgress& progress) { return watch(progress) && filled < samples.size(); });
}

Result<void> CVoiceSoundThread::State::recordFile(const SoundFormat& format) {
    // Deletes a recording that wasn't fetched, since its path is lost once recording is assigned
    // below.
    dropRecording();
    const Result<std::string> path = createTempFile(tempPath(), "kbl", ".raw");
    if (!path) return path.error();
    Result<File> file = File::open(*path, FileMode::readWrite);
    // The file exists already but recording doesn't know it, so dropRecording() couldn't delete it
    // later.
    if (!file) {
        (void)deleteFile(*path);
        return file.error();
    }
    {
        const std::lock_guard guard(lock);
        recording = std::move(*file);
    }
    const auto write = [&](std::span<const uint8_t> piece) {
        return bool(recording.write(piece.data(), piece.size()));
    };
    const auto watch = watcher(format, lap);
    return recordSound(device, format, write, [&](const SoundProgress& progress) {
        return watch(progress) && progress.bytes < mostSoundBytes / 2;
    });
}

// Called from both threads. It takes the lock itself, so callers must not hold it.
void CVoiceSoundThread::State::dropRecording() {
    const std::lock_guard guard(lock);
    if (recording.isOpen()) (void)deleteFile(recording.path());
    recording = {};
}
