/*
 * Holds Exif tags in separate lists for image, camera, place, interoperability and thumbnail, and
 * edits them in memory. An ExifTagEntry keeps its numbers as raw bytes in the processor's order,
 * which the factory functions fill and word() reads back. Setting a tag goes through set(), which
 * replaces an entry where it stands or appends a new one, so that a tag doesn't get a second
 * entry.
 */
#include "imaging/core/exif_data.h"

#include <algorithm>
#include <cstring>

#include "imaging/codecs/old_thumbnails.h"
#include "imaging/metadata/exif_tags.h"

namespace {
void set(dsDoubleList<ExifTagEntry>& list, ExifTagEntry entry) {
    const auto old = std::ranges::find(list, entry.tag, &ExifTagEntry::tag);
    if (old == list.end())
        list.push_back(std::move(entry));
    else
        *old = std::move(entry);
}

bool removeTag(dsDoubleList<ExifTagEntry>& list, int tag) {
    const auto old = std::ranges::find(list, tag, &ExifTagEntry::tag);
    if (old == list.end()) return false;
    list.erase(old);
    return true;
}

ExifTagEntry withWords(int tag, ExifType type, std::initializer_list<uint32_t> words) {
    ExifTagEntry entry{uint16_t(tag), type, std::vector<uint8_t>(words.size() * 4)};
    std::memcpy(entry.data.data(), words.begin(), entry.data.size());
    return entry;
}
} // namespace

size_t ExifTagEntry::elementSize(ExifType type) {
    // Indexed by the type's number. Unknown types count as single bytes, so word() can't divide by
    // zero.
    static constexpr uint8_t sizes[] = {1, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8, 4};
    return size_t(type) < std::size(sizes) ? sizes[size_t(type)] : 1;
}

ExifTagEntry ExifTagEntry::text(int tag, std::string_view text) {
    ExifTagEntry entry{uint16_t(tag), ExifType::ascii, {text.begin(), text.end()}};
    // The closing zero is part of the data, as the Exif format demands for text.
    entry.data.push_back(0);
    return entry;
}

ExifTagEntry ExifTagEntry::bytes(int tag, std::string_view bytes) {
    return {uint16_t(tag), ExifType::undefined, {bytes.begin(), bytes.end()}};
}

ExifTagEntry ExifTagEntry::number(int tag, ExifType type, uint32_t value) {
    ExifTagEntry entry = withWords(tag, type, {value});
    // Cutting keeps the low bytes on a little-endian processor: a short 6 goes from 06 00 00 00 to
    // 06 00.
    entry.data.resize(elementSize(type));
    return entry;
}

ExifTagEntry ExifTagEntry::fraction(int tag, uint32_t numerator, uint32_t denominator) {
    return withWords(tag, ExifType::rational, {numerator, denominator});
}

uint32_t ExifTagEntry::word(size_t index) const {
    // Fractions have 8 bytes but are read in halves: for 72/1, word(0) is 72 and word(1) is 1. An
    // index behind the end gives 0.
    const size_t size = std::min<size_t>(elementSize(type), 4);
    uint32_t value = 0;
    if (index < data.size() / size) std::memcpy(&value, data.data() + index * size, size);
    return value;
}

const ExifTagEntry* CImageExifData::find(const dsDoubleList<ExifTagEntry>& list, int tag) {
    const auto found = std::ranges::find(list, tag, &ExifTagEntry::tag);
    return found == list.end() ? nullptr : &*found;
}

void CImageExifData::SetImageTag(ExifTagEntry entry) { set(image, std::move(entry)); }

void CImageExifData::SetExifTag(ExifTagEntry entry) {
    // The first camera tag brings the version tags with it; a caller who doesn't want them must
    // remove them.
    if (exif.empty()) exif = {ExifTagEntry::bytes(36864, "0220"), ExifTagEntry::bytes(40960, "0100")};
    set(exif, std::move(entry));
}

void CImageExifData::standUpright() {
    for (auto* list : {&image, &preview})
        if (find(*list, orientationTag)) set(*list, ExifTagEntry::number(orientationTag, ExifType::shortNumber, 1));
}

void CImageExifData::exchangeResolutions() {
    const ExifTagEntry *across = find(image, resolutionAcrossTag), *down = find(image, resolutionDownTag);
    if (!across || !down) return;
    // Copied before anything is set, because `down` points to the entry that the next line
    // overwrites.
    const ExifTagEntry newAcross{resolutionAcrossTag, down->type, down->data};
    set(image, {resolutionDownTag, across->type, across->data});
    set(image, newAcross);
}

void CImageExifData::takeResolutions(const CImageExifData& other) {
    for (const int tag : {resolutionAcrossTag, resolutionDownTag})
        if (const ExifTagEntry* own = find(other.image, tag)) set(image, *own);
}

void CImageExifData::takeAll(const CImageExifData& other) {
    for (const auto list : {&CImageExifData::image, &CImageExifData::exif, &CImageExifData::gps,
                            &CImageExifData::interoperability, &CImageExifData::preview})
        for (const ExifTagEntry& entry : other.*list)
            set(this->*list, entry);
    // The origin holds the place of the maker note, so it must come from the same data as the
    // note.
    if (other.FindExifTag(makerNoteTag)) origin = other.origin;
}

CImageExifData CImageExifData::adobeColors() const {
    constexpr int indexTag = 1, keptTags[] = {36864, 40960, 40961}; // the versions and the colour space
    const ExifTagEntry* const index = find(interoperability, indexTag);
    // Without an index that begins with R03 the result has no tags at all.
    if (!index || !index->characters().starts_with("R03")) return {};
    CImageExifData own;
    own.origin = origin;
    own.interoperability = {*index};
    std::ranges::copy_if(exif, std::back_inserter(own.exif), [&](const ExifTagEntry& entry) {
        return std::ranges::find(keptTags, entry.tag) != std::end(keptTags);
    });
    return own;
}

void CImageExifData::blankMakersPictures() {
    for (ExifTagEntry& entry : exif)
        if (entry.tag == makerNoteTag) blankPictures(entry.data);
}

bool CImageExifData::RemoveImageTag(int tag) { return removeTag(image, tag); }
bool CImageExifData::RemoveExifTag(int tag) { return removeTag(exif, tag); }
