/*
 * Collects text in memory and moves it to a temporary file whenever the buffer grows too large.
 * open() must succeed before anything is written; after that, position() and overwrite() allow
 * earlier text to be filled in later, and copyTo() passes everything on to the output. The first
 * failure is remembered in `failure` and stops further writes.
 */
#include "graphic_filters/export/psexport/body_file.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "platform/base/places.h"

namespace {
constexpr size_t bufferSize = 1 << 18;

// Writes without exponents: -1.5 becomes -15000 parts and then "-1.5000". Infinite and undefined
// numbers become 0, and tiny negative ones get no minus sign.
void addNumber(std::string& text, double number) {
    constexpr double most = 1e12;
    constexpr int places = 4, unit = 10000;
    const int64_t parts = std::isfinite(number) ? std::llround(std::clamp(number, -most, most) * unit) : 0;
    const auto size = uint64_t(std::abs(parts));
    char digits[32] = "-";
    char* end = std::to_chars(digits + (parts < 0), std::end(digits), size / unit).ptr;
    *end++ = '.';
    // Fills the four places from the right, so that leading zeros stay: 5 parts become "0005".
    uint64_t rest = size % unit;
    for (int i = places - 1; i >= 0; --i, rest /= 10)
        end[i] = char('0' + rest % 10);
    text.append(digits, end + places);
}
} // namespace

int BodyFile::open() {
    const auto path = createTempFile(tempPath(), "ps");
    if (!path) return failure = driverFile;
    auto opened = File::open(*path, FileMode::readWrite);
    (void)deleteFile(*path); // the open file remains usable, and nothing is left if the program is killed
    if (!opened) return failure = driverFile;
    file = std::move(*opened);
    return 0;
}

void BodyFile::add(std::string_view bytes) {
    text += bytes;
    if (text.size() > bufferSize) flush();
}

void BodyFile::line(std::string_view bytes) {
    text += bytes;
    add("\r\n");
}

void BodyFile::points(std::span<const RealPoint> points, std::string_view operation) {
    for (const RealPoint& point : points) {
        text += "  ";
        addNumber(text, point.x);
        text += ' ';
        addNumber(text, point.y);
    }
    text += ' ';
    line(operation);
}

void BodyFile::flush() {
    if (!failure && !file.write(text.data(), text.size())) failure = driverFile;
    // Counted even after a failure, so that position() keeps growing consistently.
    written += text.size();
    text.clear();
}

void BodyFile::overwrite(uint64_t position, std::string_view bytes) {
    // The bytes to replace may still be in the buffer. Afterwards the file must be at its end
    // again, because flush() writes wherever it stands.
    flush();
    if (failure || position + bytes.size() > written) return;
    const bool done = file.seek(int64_t(position)) && file.write(bytes) && file.seek(0, SeekFrom::end);
    if (!done) failure = driverFile;
}

void BodyFile::clear() {
    text.clear();
    written = 0;
    if (!file.setSize(0) || !file.seek(0)) failure = driverFile;
}

int BodyFile::copyTo(OutputFile& output) {
    flush();
    if (failure || !file.seek(0)) return failure = driverFile;
    std::string piece(bufferSize, 0);
    while (written > 0) {
        const auto count = file.read(piece.data(), piece.size());
        if (!count || *count == 0) return failure = driverFile;
        if (output.write(piece.data(), *count)) return failure = driverFile;
        // Counts down to 0, so the text can be copied only once.
        written -= std::min<uint64_t>(written, *count);
    }
    return 0;
}
