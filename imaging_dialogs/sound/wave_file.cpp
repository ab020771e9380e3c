/*
 * Turns WAV files into samples and texts and back. When reading, the chunks are collected first,
 * then the format is checked, and only then are the samples unpacked: directly if they are plain,
 * with AdpcmBlocks and decodeAdpcm() for 4-bit IMA ADPCM, and otherwise by decodeSound(). When
 * writing, anything that was compressed becomes IMA ADPCM, whatever it was before. So a file that
 * is read and built again may lose chunks or change its compression.
 */
#include "imaging_dialogs/sound/wave_file.h"

#include <algorithm>

#include "KXL5Res_sound_ids.h"
#include "imaging_dialogs/base/imaging_dialog.h"
#include "imaging_dialogs/sound/ima_adpcm.h"
#include "imaging_dialogs/sound/pcm.h"
#include "platform/base/numbers.h"
#include "platform/base/reader.h"
#include "platform/base/text.h"

namespace ids = KXL5Res_ids;

namespace {
enum FormatTag : uint16_t { plainTag = 1, floatTag = 3, adpcmTag = 17, extensibleTag = 0xFFFE };

// Items with these ids, in upper or lower case, are kept as text. Others keep their bytes, which
// buildWave() doesn't write.
constexpr std::string_view textIds[] = {"INAM", "IGNR", "ICRD", "ICMT", "IART", "ICOP", "IARL", "ICMS", "ICRP", "IDIM",
                                        "IDPI", "IENG", "IKEY", "ILGT", "IMED", "IPLT", "IPRD", "ISBJ", "ISFT", "ISHP",
                                        "ISRC", "ISRF", "ITCH", "ever", "erel", "etim", "ecor", "emdl"};

Error failure(UINT text) { return {-1, ownText(text)}; }

// The spans point into the file, which must outlive them. If "fmt " or "data" occurs twice, the
// last one counts, while the items of all lists are collected.
struct Chunks {
    std::span<const uint8_t> format, data;
    uint32_t frames = 0; // number of frames according to the file; 0 if it isn't stored
    std::vector<SoundItem> items;
};

// Stops at the first item whose size exceeds the list and keeps those before it; a broken text
// doesn't make the sound unreadable.
void readItems(std::span<const uint8_t> list, std::vector<SoundItem>& items) {
    ByteReader reader(list);
    const std::string_view kind = reader.text(4);
    if (!equalNoCase(kind, "INFO") && !equalNoCase(kind, "exif")) return;
    while (reader.left() > 8) {
        SoundItem item{std::string(reader.text(4)), {}, {}};
        const uint32_t size = reader.u32();
        const std::string_view value = reader.text(size);
        if (reader.failed()) return;
        if (std::ranges::any_of(textIds, [&](std::string_view id) { return equalNoCase(id, item.id); }))
            item.text = value.substr(0, value.find('\0'));
        else
            item.bytes.assign(value.begin(), value.end());
        items.push_back(std::move(item));
        if (size % 2 && reader.left()) reader.skip(1);
    }
}

Result<Chunks> readChunks(std::span<const uint8_t> file) {
    ByteReader reader(file);
    if (reader.text(4) != "RIFF") return failure(ids::NoSoundFile);
    reader.u32(); // ignored, since many programs write a wrong size
    if (reader.text(4) != "WAVE") return failure(ids::NoWaveFile);
    Chunks chunks;
    while (reader.left() > 0) {
        const std::string_view id = reader.text(4);
        const uint32_t size = reader.u32();
        const std::span<const uint8_t> bytes = reader.bytes(size);
        if (reader.failed()) return failure(ids::SoundDamaged);
        if (size % 2 && reader.left()) reader.skip(1);
        if (equalNoCase(id, "fmt ")) chunks.format = bytes;
        if (equalNoCase(id, "data")) chunks.data = bytes;
        if (equalNoCase(id, "fact")) chunks.frames = ByteReader(bytes).u32();
        if (equalNoCase(id, "LIST")) readItems(bytes, chunks.items);
    }
    return chunks;
}

// The format must have at least one channel, since plain data are cut to whole frames: 10 bytes of
// 16-bit stereo become 8. The returned format may differ from the one in the header, as 4-bit
// ADPCM becomes 16-bit samples.
Result<DecodedSound> unpack(std::span<const uint8_t> file, const Chunks& chunks, const SoundFormat& format, int tag,
                            size_t blockBytes) {
    const bool isPlain = tag == plainTag && (format.bitsPerSample == 8 || format.bitsPerSample == 16);
    if (isPlain) {
        const size_t whole = chunks.data.size() - chunks.data.size() % format.bytesPerSample();
        return DecodedSound{format, {chunks.data.begin(), chunks.data.begin() + ptrdiff_t(whole)}};
    }
    if (tag != adpcmTag || format.bitsPerSample != 4) return decodeSound(file, mostSoundBytes);
    const AdpcmBlocks blocks{format.channels, blockBytes};
    if (!blocks.isGood()) return failure(ids::SoundDamaged);
    DecodedSound sound{{format.channels, format.samplesPerSecond, 16}, decodeAdpcm(chunks.data, blocks)};
    // The last block may be padded.
    const size_t said = size_t(chunks.frames) * sound.format.bytesPerSample();
    if (said > 0 && said < sound.samples.size()) sound.samples.resize(said);
    return sound;
}

class Writer {
public:
    void text(std::string_view value) { bytes.insert(bytes.end(), value.begin(), value.end()); }
    void number(uint32_t value, int width) {
        for (int i = 0; i < width; ++i)
            bytes.push_back(uint8_t(value >> 8 * i));
    }
    // The size is known only after fill() has run, so its four bytes are reserved and then
    // overwritten by index, as the vector may have moved. Calls may be nested: the fill byte of an
    // inner chunk isn't part of its own size but counts in the outer one.
    template <typename Fill>
    void chunk(std::string_view id, const Fill& fill) {
        text(id);
        const size_t at = bytes.size();
        number(0, 4);
        fill();
        const size_t size = bytes.size() - at - 4;
        for (int i = 0; i < 4; ++i)
            bytes[at + size_t(i)] = uint8_t(size >> 8 * i);
        if (size % 2) bytes.push_back(0);
    }
    std::vector<uint8_t> bytes;
};

void writeFormat(Writer& file, const SoundFormat& format, const AdpcmBlocks* blocks) {
    const auto rate = uint32_t(format.samplesPerSecond);
    const auto align = uint32_t(blocks ? blocks->bytes : format.bytesPerSample());
    file.number(blocks ? adpcmTag : plainTag, 2);
    file.number(uint32_t(format.channels), 2);
    file.number(rate, 4);
    // Average bytes per second: for blocks of 512 bytes with 1017 frames at 22050 Hz, 512 * 22050
    // / 1017 = 11100. The product may exceed 32 bits and is therefore calculated with 64.
    file.number(blocks ? uint32_t(uint64_t(align) * rate / blocks->frames()) : rate * align, 4);
    file.number(align, 2);
    file.number(uint32_t(blocks ? 4 : format.bitsPerSample), 2);
    if (!blocks) return;
    file.number(2, 2);
    file.number(uint32_t(blocks->frames()), 2);
}

// Texts from all lists end up in one "INFO" list. Without a text, no list is written at all.
void writeItems(Writer& file, const std::vector<SoundItem>& items) {
    if (std::ranges::all_of(items, [](const SoundItem& item) { return item.text.empty(); })) return;
    file.chunk("LIST", [&] {
        file.text("INFO");
        for (const SoundItem& item : items)
            if (!item.text.empty()) file.chunk(item.id, [&] { file.text(item.text + '\0'); });
    });
}
} // namespace

Result<WaveFile> readWave(std::span<const uint8_t> file) {
    const Result<Chunks> chunks = readChunks(file);
    if (!chunks) return chunks.error();
    ByteReader reader(chunks->format);
    const uint16_t tag = reader.u16(), channels = reader.u16();
    const uint32_t rate = reader.u32();
    reader.u32();
    const uint16_t blockBytes = reader.u16(), bits = reader.u16();
    constexpr uint32_t highestRate = 10'000'000;
    constexpr uint16_t mostChannels = 64;
    // Checked before unpack(), which divides by the size of a frame. The limits also keep the byte
    // rate of 16-bit sound within 32 bits: 10,000,000 * 64 channels * 2 bytes = 1,280,000,000.
    if (reader.failed() || channels == 0 || channels > mostChannels || rate == 0 || rate > highestRate ||
        chunks->data.empty())
        return failure(ids::SoundDamaged);
    Result<DecodedSound> sound = unpack(file, *chunks, {channels, int(rate), bits}, tag, blockBytes);
    if (!sound || sound->samples.empty()) return failure(ids::SoundDamaged);
    const bool isPacked = tag != plainTag && tag != floatTag && tag != extensibleTag;
    return WaveFile{sound->format, std::move(sound->samples), isPacked, chunks->items};
}

Result<std::vector<uint8_t>> buildWave(const WaveFile& wave) {
    const SoundFormat& format = wave.format;
    const AdpcmBlocks blocks = AdpcmBlocks::usual(format);
    std::vector<uint8_t> packed;
    // The encoder gets 16-bit samples, so 8-bit ones are widened first. The rate stays the same,
    // so the number of frames for "fact" can be taken from the original samples. It lets readers
    // cut the padding of the last block.
    if (wave.isPacked) {
        const Result<std::vector<uint8_t>> wide =
            convertSamples(wave.samples, format, {format.channels, format.samplesPerSecond, 16});
        if (!wide) return wide.error();
        packed = encodeAdpcm(*wide, blocks);
    }
    const std::vector<uint8_t>& data = wave.isPacked ? packed : wave.samples;
    Writer file;
    file.chunk("RIFF", [&] {
        file.text("WAVE");
        file.chunk("fmt ", [&] { writeFormat(file, format, wave.isPacked ? &blocks : nullptr); });
        if (wave.isPacked)
            file.chunk("fact", [&] { file.number(uint32_t(wave.samples.size() / format.bytesPerSample()), 4); });
        writeItems(file, wave.items);
        file.chunk("data", [&] { file.bytes.insert(file.bytes.end(), data.begin(), data.end()); });
    });
    return file.bytes;
}
