/*
 * Reads stream content from memory or from its parts in the file, and keeps the children of a
 * storage sorted and unique by name. Lookup, insertion and removal share the binary search in
 * placeOf(), so they depend on the order of compareElementNames(). Trees made by copy() share
 * their contents until ownContent() gives a writer its own. Deleted nodes are marked, since open
 * objects may still hold them.
 */
#include "platform/objects/compound_node.h"

#include <algorithm>
#include <cstring>

#include "platform/base/numbers.h"
#include "platform/base/text.h"

HRESULT StreamContent::read(uint64_t offset, void* buffer, size_t count, size_t& done) const {
    done = 0;
    if (damaged) return STG_E_DOCFILECORRUPT;
    if (offset >= size) return S_OK;
    count = size_t(std::min<uint64_t>(count, size - offset));
    if (!source) {
        std::memcpy(buffer, memory.data() + offset, count);
        done = count;
        return S_OK;
    }
    // Finds the first part that starts after the offset, then steps back to the one containing it.
    // With parts starting at 0 and 512, offset 600 leads to the second part with 88 bytes skipped;
    // in later parts nothing is skipped.
    auto part = std::upper_bound(parts.begin(), parts.end(), offset,
                                 [](uint64_t wanted, const Part& each) { return wanted < each.start; });
    if (part != parts.begin()) --part;
    for (; done < count && part != parts.end(); ++part) {
        const uint64_t skipped = offset + done - part->start;
        const size_t wanted = size_t(std::min<uint64_t>(count - done, part->length - skipped));
        size_t had = 0;
        const HRESULT result = source->read(part->offset + skipped, static_cast<uint8_t*>(buffer) + done, wanted, had);
        done += had;
        if (FAILED(result)) return result;
        if (had != wanted) return STG_E_READFAULT; // the file was truncated
    }
    return S_OK;
}

// The starts are running totals, which the search in read() relies on. Adding 512 bytes at 512 and
// 512 at 1024 gives one part of 1024 bytes; a further piece at 4096 gets a part with start 1024.
void StreamContent::addPart(uint64_t offset, uint64_t length) {
    if (!parts.empty() && parts.back().offset + parts.back().length == offset)
        parts.back().length += length;
    else
        parts.push_back({parts.empty() ? 0 : parts.back().start + parts.back().length, offset, length});
}

namespace {
auto placeOf(const std::vector<std::shared_ptr<CompoundNode>>& children, std::u16string_view name) {
    return std::lower_bound(children.begin(), children.end(), name, [](const auto& child, std::u16string_view wanted) {
        return compareElementNames(child->name, wanted) < 0;
    });
}
} // namespace

std::shared_ptr<CompoundNode> CompoundNode::findShared(std::u16string_view wanted) const {
    auto place = placeOf(children, wanted);
    return place != children.end() && compareElementNames((*place)->name, wanted) == 0 ? *place : nullptr;
}

CompoundNode* CompoundNode::find(std::u16string_view wanted) const { return findShared(wanted).get(); }

void CompoundNode::add(std::shared_ptr<CompoundNode> child) {
    // The old child must go before the place is searched, because erasing it moves the later ones.
    remove(child->name);
    children.insert(placeOf(children, child->name), std::move(child));
}

bool CompoundNode::remove(std::u16string_view wanted) {
    auto place = placeOf(children, wanted);
    if (place == children.end() || compareElementNames((*place)->name, wanted) != 0) return false;
    (*place)->markRemoved();
    children.erase(place);
    return true;
}

void CompoundNode::markRemoved() {
    removed = true;
    for (const auto& child : children)
        child->markRemoved();
}

std::shared_ptr<CompoundNode> CompoundNode::copy() const {
    auto result = std::make_shared<CompoundNode>(*this);
    // A copy is a live node even if the original was deleted.
    result->removed = false;
    for (auto& child : result->children)
        child = child->copy();
    return result;
}

HRESULT CompoundNode::ownContent(StreamContent*& out) {
    // A use count above 1 means that something else, such as a copied tree, refers to the same
    // bytes. The new content is put in place only after a complete read, so a failure leaves the
    // node as it was.
    if (content->source || content.use_count() > 1) {
        auto own = std::make_shared<StreamContent>();
        if (!tryResize(own->memory, size_t(content->size))) return STG_E_INSUFFICIENTMEMORY;
        size_t done = 0;
        const HRESULT result = content->read(0, own->memory.data(), own->memory.size(), done);
        if (FAILED(result)) return result;
        own->size = content->size;
        content = std::move(own);
    }
    out = content.get();
    return S_OK;
}

int compareElementNames(std::u16string_view a, std::u16string_view b) {
    if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
    auto capital = [](char16_t unit) -> char32_t {
        if (unit < 0x80) return unit >= 'a' && unit <= 'z' ? unit - 32u : unit;
        // Surrogates leave the text empty and so keep their value. A unit whose capital form isn't
        // exactly one unit stays unchanged too.
        std::string text;
        if (unit < 0xD800 || unit > 0xDFFF) appendCodePoint(text, unit);
        text = upperText(text);
        size_t position = 0;
        const char32_t upper = text.empty() ? 0 : nextCodePoint(text, position);
        return upper && upper < 0x10000 && position == text.size() ? upper : unit;
    };
    for (size_t i = 0; i < a.size(); ++i) {
        if (a[i] == b[i]) continue;
        const char32_t first = capital(a[i]), second = capital(b[i]);
        if (first != second) return first < second ? -1 : 1;
    }
    return 0;
}
