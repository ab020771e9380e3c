// The state while a metafile is played: the objects that its records have created, and the original state of the
// context, which is restored at the end.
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
    // Patterns start at the origin of the device, unless the caller has set another brush origin: so parts of one
    // picture that are played side by side fit together.
    MetaHandleTable(HDC dc, size_t count, POINT origin);
    ~MetaHandleTable();
    MetaHandleTable(const MetaHandleTable&) = delete;

    bool add(MetaObject object); // in the first free place, as old metafiles expect
    bool put(size_t index, MetaObject object);
    bool remove(size_t index);
    bool select(HDC dc, size_t index);
    template <typename Handle>
    Handle get(size_t index) const {
        const Handle* handle = index < objects.size() ? std::get_if<Handle>(&objects[index]) : nullptr;
        return handle ? *handle : nullptr;
    }

    // Sets a clip of the records, intersected with that of the caller. Null: the caller's clip alone.
    void setClip(HDC dc, HRGN region) const;
    void combineClip(HDC dc, HRGN region, int mode) const;
    // Intersects the clip with the caller's again, after a record has changed it directly.
    void keepCallersClip(HDC dc) const;

    // Only states that the metafile itself has saved can be restored. A negative number counts back from the last one.
    void save(HDC dc);
    bool restore(HDC dc, int state);

    // the caller determines where the picture goes, so records that would move it are ignored
    const bool placed;
    int breakExtra = 0; // in logical units, added to each space
    std::unique_ptr<EmfState> enhanced;

private:
    HDC dc;
    std::vector<MetaObject> objects;
    std::vector<int> saved;
    HRGN callersClip = nullptr; // null if the caller had none
    POINT brushOrigin;
    HPEN pen;
    HBRUSH brush;
    HFONT font;
};

// Reads the fields from lfItalic to lfPitchAndFamily, which are stored in the same way in all records.
void readFontKind(ByteReader& in, LOGFONT& font);

// Stored colours may be indices into the selected palette.
COLORREF colorOf(HDC dc, uint32_t stored);

// Plays one record. False if it is damaged or can't be played; the caller then continues with the next one.
bool playOldRecord(HDC dc, MetaHandleTable& table, const MetaRecord& record);
bool playEnhancedRecord(HDC dc, MetaHandleTable& table, const MetaRecord& record);
