// Accesses scanners through SANE, which isn't thread-safe.
#include <sane/sane.h>
#include <sane/saneopts.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <mutex>
#include <optional>

#include "platform/media/scanner.h"

namespace {
// The mutex is recursive because set() holds it while setArea() calls settings(), which locks it
// again; a plain mutex would deadlock there.
std::recursive_mutex& library() {
    static std::recursive_mutex lock;
    return lock;
}
using Guard = std::lock_guard<std::recursive_mutex>;

Error errorOf(SANE_Status status) { return {int(status), sane_strstatus(status)}; }

// An option with its current constraints, since changing one option may change others.
class Option {
public:
    // Names are tried in the order given, and the first one that the device offers as active and
    // settable wins. Numbering starts at 1 because SANE's option 0 holds the number of options,
    // and a null descriptor marks the end. Without a match `about` stays null, so callers must
    // test the option before they use number() or a setter.
    Option(SANE_Handle device, std::initializer_list<const char*> names)
        : device(device) {
        for (const char* name : names)
            for (SANE_Int i = 1; const SANE_Option_Descriptor* found = sane_get_option_descriptor(device, i); ++i) {
                if (!found->name || std::strcmp(found->name, name) != 0) continue;
                // This leaves only the inner loop, so an unusable option still lets the next name
                // have its turn.
                if (!SANE_OPTION_IS_ACTIVE(found->cap) || !SANE_OPTION_IS_SETTABLE(found->cap)) break;
                about = found;
                index = i;
                return;
            }
    }
    explicit operator bool() const { return about; }

    ScanChoice texts() const;
    SANE_Status setText(const std::string& text) const;

    bool isNumber() const { return about && (about->type == SANE_TYPE_INT || about->type == SANE_TYPE_FIXED); }
    bool isInMillimetres() const { return isNumber() && about->unit == SANE_UNIT_MM; }
    double number() const;
    SANE_Status setNumber(double value) const;
    const SANE_Range* range() const {
        return about && about->constraint_type == SANE_CONSTRAINT_RANGE ? about->constraint.range : nullptr;
    }
    // Fixed-point words have 16 fractional bits, so the word 98304 means 1.5. Integer words are
    // taken as they are.
    double fromWord(SANE_Word word) const { return about->type == SANE_TYPE_FIXED ? SANE_UNFIX(word) : word; }
    ScanChoice numbers() const;

private:
    SANE_Handle device;
    const SANE_Option_Descriptor* about = nullptr;
    SANE_Int index = 0;
};

ScanChoice Option::texts() const {
    if (!about || about->type != SANE_TYPE_STRING || about->constraint_type != SANE_CONSTRAINT_STRING_LIST) return {};
    ScanChoice choice;
    for (const SANE_String_Const* each = about->constraint.string_list; *each; ++each)
        choice.values.emplace_back(*each);
    // The extra byte stays zero, so c_str() ends inside the buffer even if the device fills all of
    // the option's size. If reading fails, the values are still offered but the current one stays
    // empty.
    std::string value(size_t(about->size) + 1, '\0');
    if (sane_control_option(device, index, SANE_ACTION_GET_VALUE, value.data(), nullptr) == SANE_STATUS_GOOD)
        choice.value = value.c_str();
    return choice;
}

SANE_Status Option::setText(const std::string& text) const {
    // The buffer has at least the option's full size, since a device may access that many bytes
    // whatever the length of the text. With size 10, "Gray" goes into 11 bytes, the rest of them
    // zero.
    std::string value(std::max(size_t(about->size), text.size()) + 1, '\0');
    std::copy(text.begin(), text.end(), value.begin());
    return sane_control_option(device, index, SANE_ACTION_SET_VALUE, value.data(), nullptr);
}

double Option::number() const {
    // The size is in bytes and can cover several words. One more word is added so that words[0]
    // exists for any size; it stays 0 if the device doesn't answer.
    std::vector<SANE_Word> words(size_t(about->size) / sizeof(SANE_Word) + 1);
    sane_control_option(device, index, SANE_ACTION_GET_VALUE, words.data(), nullptr);
    return fromWord(words[0]);
}

SANE_Status Option::setNumber(double value) const {
    std::vector<SANE_Word> words(size_t(about->size) / sizeof(SANE_Word) + 1);
    // Integer options are rounded rather than cut off: 299.6 becomes 300.
    words[0] = about->type == SANE_TYPE_FIXED ? SANE_Word(SANE_FIX(value)) : SANE_Word(std::lround(value));
    return sane_control_option(device, index, SANE_ACTION_SET_VALUE, words.data(), nullptr);
}

// For options that accept any number, offers the usual ones.
ScanChoice Option::numbers() const {
    if (!isNumber()) return {};
    // The current value goes in first, so it is offered even if the device's own list or the usual
    // numbers lack it. Its text is taken now because sorting moves it away from the front.
    std::vector<long> all{std::lround(number())};
    const std::string value = std::to_string(all[0]);
    if (about->constraint_type == SANE_CONSTRAINT_WORD_LIST) {
        // The first word of a SANE word list is the number of words after it, so {3, 75, 150, 300}
        // has its values at 1 to 3.
        const SANE_Word* words = about->constraint.word_list;
        for (SANE_Word i = 1; i <= words[0]; ++i)
            all.push_back(std::lround(fromWord(words[i])));
    } else if (range()) {
        // A range from 50 to 600 with a current value of 120 gives 75, 100, 120, 150, 200, 300,
        // 400 and 600. Without a constraint only the current value is offered.
        for (const long usual : {75, 100, 150, 200, 300, 400, 600, 1200, 2400, 4800})
            if (usual >= fromWord(range()->min) && usual <= fromWord(range()->max)) all.push_back(usual);
    }
    // Sorting happens on numbers, since as texts "100" would come before "75". It also brings
    // equal values together, which std::unique needs to remove them.
    std::ranges::sort(all);
    all.erase(std::unique(all.begin(), all.end()), all.end());
    ScanChoice choice{{}, value};
    for (const long each : all)
        choice.values.push_back(std::to_string(each));
    return choice;
}

// Devices name their document feeders differently, but all names contain one of these words.
bool takesPaperItself(const std::string& source) {
    return strcasestr(source.c_str(), "feeder") || strcasestr(source.c_str(), "adf") ||
           strcasestr(source.c_str(), "duplex");
}

// Owns an open device handle. The public methods and the destructor take the library's lock, and
// the private ones rely on their caller holding it. A scan that was started stays open across
// calls of scan() until end() is called.
class SaneScanner : public Scanner {
public:
    explicit SaneScanner(SANE_Handle device)
        : device(device) {}
    ~SaneScanner() override {
        const Guard guard(library());
        // The scan must be cancelled while the handle is still valid, so this comes before
        // closing.
        end();
        sane_close(device);
    }

    ScanSettings settings() override;
    Result<void> set(const ScanSettings& wanted) override;
    Result<ScanEnd> scan(ScanReceiver& receiver, const std::stop_token& stop) override;

private:
    Option source() const { return {device, {SANE_NAME_SCAN_SOURCE}}; }
    Option mode() const { return {device, {SANE_NAME_SCAN_MODE}}; }
    // The general resolution is preferred; the horizontal one serves devices that have no usable
    // option of the first name.
    Option resolution() const { return {device, {SANE_NAME_SCAN_RESOLUTION, SANE_NAME_SCAN_X_RESOLUTION}}; }
    SANE_Status setArea(const ScanSettings& wanted);
    Result<ScanEnd> readPage(ScanReceiver& receiver, const std::stop_token& stop);
    Result<void> readFrame(ScanReceiver& receiver, const std::stop_token& stop, bool& isLast);
    void end() {
        // The flag is cleared in the same step, so repeated calls cancel once and a device that
        // was never started isn't cancelled at all.
        if (std::exchange(isRunning, false)) sane_cancel(device);
    }

    const SANE_Handle device;
    bool isRunning = false; // a document feeder must not be cancelled between two pages
    // Kept from the first page of a feeder for the following ones, as it isn't read again while
    // the scan is running. It is 0 if the device has no numeric resolution.
    int dotsPerInch = 0;
};

ScanSettings SaneScanner::settings() {
    const Guard guard(library());
    ScanSettings now{source().texts(), mode().texts(), resolution().numbers()};
    const Option left(device, {SANE_NAME_SCAN_TL_X}), top(device, {SANE_NAME_SCAN_TL_Y});
    const Option right(device, {SANE_NAME_SCAN_BR_X}), bottom(device, {SANE_NAME_SCAN_BR_Y});
    // The area is reported only if all four edges are in millimetres and have a range. setArea()
    // depends on this: it changes nothing while `widest` is 0, and otherwise uses the ranges
    // without testing them.
    for (const Option* edge : {&left, &top, &right, &bottom})
        if (!edge->isInMillimetres() || !edge->range()) return now;
    // A range needn't begin at 0: from 5 to 205 it allows a length of 200.
    const auto length = [](const Option& edge) {
        return edge.fromWord(edge.range()->max) - edge.fromWord(edge.range()->min);
    };
    now.widest = length(right);
    now.longest = length(bottom);
    now.width = right.number() - left.number();
    now.height = bottom.number() - top.number();
    return now;
}

// Options that already have the value aren't set again.
Result<void> SaneScanner::set(const ScanSettings& wanted) {
    const Guard guard(library());
    // A feeder may still be running after its last page, and its options can't be changed until
    // that scan has ended.
    end();
    SANE_Status status = SANE_STATUS_GOOD;
    // After the first failure the remaining changes are skipped, so that status is the one
    // returned. Options that the device lacks and empty choices are passed over without an error.
    const auto change = [&](const Option& option, const ScanChoice& choice, bool isNumber) {
        if (status != SANE_STATUS_GOOD || !option || choice.value.empty()) return;
        // Numbers are compared in their rounded form: a device at 299.6 reports "300" and isn't
        // set again for a wanted "300".
        if ((isNumber ? option.numbers() : option.texts()).value == choice.value) return;
        status = isNumber ? option.setNumber(std::atof(choice.value.c_str())) : option.setText(choice.value);
    };
    // Each option is looked up just before its change, so it has the constraints left by the
    // previous one. The area comes last because its limits may depend on the source, mode and
    // resolution.
    change(source(), wanted.source, false);
    change(mode(), wanted.mode, false);
    change(resolution(), wanted.resolution, true);
    if (status == SANE_STATUS_GOOD) status = setArea(wanted);
    if (status != SANE_STATUS_GOOD) return errorOf(status);
    return {};
}

SANE_Status SaneScanner::setArea(const ScanSettings& wanted) {
    const ScanSettings now = settings();
    // Devices round lengths to their own steps, so 209.8 counts as the wanted 210.
    const auto isNear = [](double one, double other) { return std::abs(one - other) < 0.5; };
    if (now.widest == 0 || wanted.width == 0) return SANE_STATUS_GOOD;
    if (isNear(wanted.width, now.width) && isNear(wanted.height, now.height)) return SANE_STATUS_GOOD;
    // Lengths are distances from the start of each range. The right and bottom edges are limited
    // to what the device allows: a wanted width of 300 becomes 200 if that is the widest.
    const struct {
        const char* name;
        double length;
    } edges[] = {{SANE_NAME_SCAN_TL_X, 0},
                 {SANE_NAME_SCAN_TL_Y, 0},
                 {SANE_NAME_SCAN_BR_X, std::min(wanted.width, now.widest)},
                 {SANE_NAME_SCAN_BR_Y, std::min(wanted.height, now.longest)}};
    for (const auto& edge : edges) {
        const Option option(device, {edge.name});
        // In a range from 5 to 205, a width of 60 puts the right edge at 65.
        const SANE_Status status = option.setNumber(option.fromWord(option.range()->min) + edge.length);
        if (status != SANE_STATUS_GOOD) return status;
    }
    return SANE_STATUS_GOOD;
}

Result<ScanEnd> SaneScanner::scan(ScanReceiver& receiver, const std::stop_token& stop) {
    const Guard guard(library());
    const bool takesNext = takesPaperItself(source().texts().value);
    auto done = readPage(receiver, stop);
    // Returning without end() keeps the feeder's scan open, so the next call continues with the
    // next sheet. Errors, an empty feeder and pages from other sources all end the scan below.
    if (done && *done == ScanEnd::LastPage && takesNext) return ScanEnd::MayHaveMore;
    end();
    return done;
}

Result<ScanEnd> SaneScanner::readPage(ScanReceiver& receiver, const std::stop_token& stop) {
    if (const Option dots = resolution(); !isRunning) // while it is scanning, a device doesn't answer
        dotsPerInch = dots.isNumber() ? int(dots.number() + 0.5) : 0;
    // Each round reads one frame. Grey and RGB pages consist of one, while devices that scan the
    // colours separately deliver several before the last is marked.
    for (bool isLast = false; !isLast;) {
        const SANE_Status status = sane_start(device);
        // Running out of paper is the normal end only after an earlier start. At the very first
        // start it is returned as an error.
        if (status == SANE_STATUS_NO_DOCS && isRunning) return ScanEnd::NoMorePaper;
        // Set before the status is examined, so that scan() also cancels after a failed start.
        isRunning = true;
        if (status != SANE_STATUS_GOOD) return errorOf(status);
        if (auto read = readFrame(receiver, stop, isLast); !read) return read.error();
    }
    return ScanEnd::LastPage;
}

Result<void> SaneScanner::readFrame(ScanReceiver& receiver, const std::stop_token& stop, bool& isLast) {
    SANE_Parameters about;
    // SANE guarantees exact parameters only after sane_start(); before that they are estimates.
    if (const SANE_Status status = sane_get_parameters(device, &about); status != SANE_STATUS_GOOD)
        return errorOf(status);
    isLast = about.last_frame;
    if (about.format > SANE_FRAME_BLUE || about.bytes_per_line < 1) return errorOf(SANE_STATUS_UNSUPPORTED);
    // SANE reports -1 lines if the height isn't known in advance, and the receiver gets that
    // number unchanged.
    const ScanFrame frame{ScanFrame::Samples(about.format), about.depth, about.pixels_per_line, about.lines,
                          size_t(about.bytes_per_line)};
    if (auto begun = receiver.begin(frame, dotsPerInch); !begun) return begun;
    std::vector<SANE_Byte> buffer(1 << 16);
    // A stop takes effect between two reads, so a read that is waiting for the device finishes
    // first. Blocks needn't end at the end of a line.
    while (!stop.stop_requested()) {
        SANE_Int count = 0;
        const SANE_Status status = sane_read(device, buffer.data(), SANE_Int(buffer.size()), &count);
        // The end of the data ends this frame only; readPage() decides whether another one
        // follows.
        if (status == SANE_STATUS_EOF) return {};
        if (status != SANE_STATUS_GOOD) return errorOf(status);
        if (auto added = receiver.add(buffer.data(), size_t(count)); !added) return added;
    }
    return errorOf(SANE_STATUS_CANCELLED);
}

class SaneService : public ScannerService {
public:
    Result<std::vector<ScannerInfo>> find() override;
    Result<std::unique_ptr<Scanner>> open(const std::string& name) override {
        const Guard guard(library());
        if (const SANE_Status status = begin(); status != SANE_STATUS_GOOD) return errorOf(status);
        SANE_Handle device = nullptr;
        if (const SANE_Status status = sane_open(name.c_str(), &device); status != SANE_STATUS_GOOD)
            return errorOf(status);
        return std::unique_ptr<Scanner>(std::make_unique<SaneScanner>(device));
    }

private:
    // Starts the library once and keeps the result, so a failure is also returned by all later
    // calls. The caller must hold the lock.
    SANE_Status begin() {
        if (!started) started = sane_init(nullptr, nullptr);
        return *started;
    }
    std::optional<SANE_Status> started;
};

Result<std::vector<ScannerInfo>> SaneService::find() {
    const Guard guard(library());
    const SANE_Device** devices = nullptr;
    SANE_Status status = begin();
    // False asks for devices on the network too, not just local ones.
    if (status == SANE_STATUS_GOOD) status = sane_get_devices(&devices, false);
    if (status != SANE_STATUS_GOOD) return errorOf(status);
    std::vector<ScannerInfo> found;
    for (; *devices; ++devices)
        found.push_back({(*devices)->name, std::string((*devices)->vendor) + " " + (*devices)->model});
    // Users choose devices by their names, so equal names get a number.
    for (size_t i = 0; i < found.size(); ++i) {
        // This must be a copy: the loop below also renames found[i], and with a reference the
        // later entries would no longer match. Two devices "Flat" become "Flat (a:0)" and "Flat
        // (a:1)", after which neither counts as a duplicate.
        const std::string name = found[i].name;
        if (std::ranges::count(found, name, &ScannerInfo::name) < 2) continue;
        for (ScannerInfo& each : found)
            if (each.name == name) each.name += " (" + each.device + ")";
    }
    return found;
}
} // namespace

extern "C" [[gnu::visibility("default")]] ScannerService* scannerService() {
    // Created at the first call and never destroyed, so it stays usable while other static objects
    // are being destroyed. Callers share it and must not delete it.
    static auto* const service = new SaneService;
    return service;
}
