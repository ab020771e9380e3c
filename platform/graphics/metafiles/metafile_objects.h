// What the playing of a metafile remembers from record to record: the objects that records made, and what the context
// had before, which it gets back at the end.
#pragma once

#include <memory>
#include <variant>
#include <vector>

#include "platform/base/reader.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/text.h"

struct EmfState;

using MetaObject = std::variant<std::monostate, HPEN, HBRUSH, HFONT, HRGN, HPALETTE>;

struct MetaHandleTable {
    // Patterns start at the origin in device pixels, unless the caller has chosen another point for them: parts of one
    // picture that are played side by side then join.
    MetaHandleTable(HDC dc, size_t count, POINT origin);
    ~MetaHandleTable();
    MetaHandleTable(const MetaHandleTable&) = delete;

    bool add(MetaObject object); // in the first free place, as old metafiles count
    bool put(size_t index, MetaObject object);
    bool remove(size_t index);
    bool select(HDC dc, size_t index);
    template <typename Handle>
    Handle get(size_t index) const {
        const Handle* handle = index < objects.size() ? std::get_if<Handle>(&objects[index]) : nullptr;
        return handle ? *handle : nullptr;
    }

    // Clips of the records work within the clip that the caller had. Null: the caller's own.
    void setClip(HDC dc, HRGN region) const;
    void combineClip(HDC dc, HRGN region, int mode) const;
    void keepCallersClip(HDC dc) const; // after the records have set one by themselves

    // Only states that the metafile itself saved may be restored; a negative number counts back.
    void save(HDC dc);
    bool restore(HDC dc, int state);

    // The caller chose where the picture goes; records that would move it away don't count.
    const bool placed;
    int breakExtra = 0; // logical units added to each blank
    std::unique_ptr<EmfState> enhanced;

private:
    HDC dc;
    std::vector<MetaObject> objects;
    std::vector<int> saved;
    HRGN callersClip = nullptr; // null: none
    POINT brushOrigin;
    HPEN pen;
    HBRUSH brush;
    HFONT font;
};

// Italic to pitch: what descriptions of fonts have in common between their sizes and the name.
void readFontKind(ByteReader& in, LOGFONT& font);

// Colours may name an entry of the selected palette.
COLORREF colorOf(HDC dc, uint32_t stored);

// Makes the calls of a record; false when it is damaged or can't be done, and playing goes on with the next.
bool playOldRecord(HDC dc, MetaHandleTable& table, const MetaRecord& record);
bool playEnhancedRecord(HDC dc, MetaHandleTable& table, const MetaRecord& record);
