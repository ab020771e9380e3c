/*
 * Lets callers read and change one object through small format objects. A getter first checks in a
 * table whether the kind has the look, then wraps a LookPlace, a pair of functions that read and
 * write this look in the object. These functions share ownership of the object and fetch the look
 * anew at each call, so they hold no reference that a change could leave dangling. Writing goes
 * through change(), which tells the document, and passes null for the undo place.
 */
#include "v3_engine/document/object_interface.h"

#include <cstring>
#include <optional>

#include "platform/base/exported.h"
#include "platform/objects/component.h"
#include "v3_engine/document/change.h"
#include "v3_engine/geometry/mapper.h"

namespace {
// Bits that are combined in Row::looks; 7 is 1 + 2 + 4.
enum Looks : uint8_t { fillLook = 1, penLook = 2, shadowLook = 4, allLooks = 7 };
struct Row {
    uint16_t typeCode;
    IV3Object::Kind kind;
    uint8_t looks; // those that callers can query
};
// A new kind needs a row here, or GetKind() fails for it. A look that is missing in its row is
// refused by give(): type 9 has only a shadow, type 19 none of the three.
constexpr Row rows[] = {
    {8, IV3Object::rectangle, allLooks},      {9, IV3Object::bitmap, shadowLook}, {14, IV3Object::line, allLooks},
    {16, IV3Object::ellipse, allLooks},       {17, IV3Object::star, allLooks},    {18, IV3Object::polygon, allLooks},
    {19, IV3Object::paragraphText, 0},        {20, IV3Object::table, allLooks},   {21, IV3Object::embedded, allLooks},
    {27, IV3Object::artisticText, allLooks},  {29, IV3Object::metafile, 0},       {30, IV3Object::group, 0},
    {31, IV3Object::combinedGroup, allLooks}, {32, IV3Object::blend, allLooks},
};
// Null for a type code without a row. The callers treat this differently: GetKind() fails, while
// give() then refuses no look.
const Row* rowOf(const CV3Object& object) {
    for (const Row& row : rows)
        if (row.typeCode == object.GetTypeCode()) return &row;
    return nullptr;
}

// The values with which a transparency starts when a caller asks for one that the object lacks.
// Its kind is solid, but the stops and the picture values are filled in as well.
CV3Fill usualTransparency() {
    CV3Fill fill;
    fill.kind = CV3Fill::solid;
    fill.centerX = fill.centerY = 50;
    fill.steps = 20;
    fill.color = CV3Color(RGB(128, 128, 128));
    fill.stops = {{CV3Color(RGB(255, 255, 255)), 0}, {CV3Color(), 100}};
    fill.picture.percentX = fill.picture.percentY = 200;
    fill.picture.tileWidth = fill.picture.tileHeight = 50000;
    fill.picture.keepsAspect = 0;
    return fill;
}

// Within a CV3Change, so that no other thread reads the object and it is repainted.
template <typename Change>
void change(CV3Object& object, const Change& action) {
    // Stays empty for an object without a document; the action then runs on its own. Otherwise the
    // change is open until this function returns, so it encloses the whole action.
    std::optional<CV3Change> open;
    if (CV3DocData* document = object.GetDocument()) open.emplace(*document);
    action();
}

class ObjectInterface final : public Component<IV3Object> {
public:
    explicit ObjectInterface(std::shared_ptr<CV3Object> object)
        : object(std::move(object)) {}

    HRESULT GetKind(int32_t* kind, uint32_t (*info)[4]) override {
        if (!kind) return E_INVALIDARG;
        // Done before the kind is looked up, so `info` is zeroed even if the call fails. An
        // unknown kind gives 0, which is no value of Kind, as these start at 3.
        if (info) std::memset(info, 0, sizeof *info);
        const Row* row = rowOf(*object);
        *kind = row ? row->kind : 0;
        return row ? S_OK : E_FAIL;
    }

    HRESULT GetFill(IV3FillFormat** fill, uint32_t flags) override {
        return give(fill, fillLook, flags, [&] { return createFormat(fillPlace(ofLetters(flags)), pictures()); });
    }
    HRESULT GetPen(IV3PenFormat** pen, uint32_t flags) override {
        return give(pen, penLook, flags, [&] { return createFormat(penPlace(ofLetters(flags))); });
    }
    HRESULT GetShadow(IV3ShadowFormat** shadow, uint32_t flags) override {
        return give(shadow, shadowLook, flags, [&] { return createFormat(shadowPlace(ofLetters(flags))); });
    }

    // Doesn't use give(), because the table has no bit for transparency: objects of all kinds can
    // have one. Flags are not refused here either, and without `makesMissing` an object that has
    // none yields S_FALSE and null.
    HRESULT GetTransparency(IV3FillFormat** fill, uint32_t flags) override {
        if (!fill) return E_INVALIDARG;
        *fill = nullptr;
        return exported(
            [&] {
                if (!object->GetTransparency()) {
                    if (!(flags & makesMissing)) return S_FALSE;
                    const CV3Fill usual = usualTransparency();
                    change(*object, [&] { object->SetTransparency(&usual, nullptr); });
                }
                // The transparency may be removed while a caller still holds the format. Reading
                // then returns the static empty fill, because the function must return a reference
                // to something that outlives the call.
                const LookPlace<CV3Fill> place = {[held = object]() -> const CV3Fill& {
                                                      static const CV3Fill none;
                                                      return held->GetTransparency() ? *held->GetTransparency() : none;
                                                  },
                                                  [held = object](const CV3Fill& to) {
                                                      change(*held, [&] { held->SetTransparency(&to, nullptr); });
                                                  }};
                *fill = createFormat(place, pictures()).release();
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

    HRESULT SetUserData(const void* data, uint32_t size) override {
        // Null and 0 are accepted only together. Data with size 0 is refused, and so is null with
        // a size.
        if ((data == nullptr) != (size == 0)) return E_INVALIDARG;
        return exported(
            [&] {
                object->userData = std::string(static_cast<const char*>(data), size);
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT GetUserData(void* buffer, uint32_t* size) override {
        if (!buffer && !size) return E_INVALIDARG;
        const std::string& data = object->userData;
        // The size is reported even when there is no data. S_FALSE comes only if a buffer was
        // given and nothing could be copied into it; a mere query of the size returns S_OK with 0.
        if (size) *size = uint32_t(data.size());
        if (buffer) std::memcpy(buffer, data.data(), data.size());
        return buffer && data.empty() ? S_FALSE : S_OK;
    }

    HRESULT GetBounds(const CV3Mapper* mapper, RulerRect* rect) override {
        if (!mapper || !rect) return E_INVALIDARG;
        // The result lists left, right, top, bottom, so both horizontal values come first.
        const CV3Bounds& bounds = object->GetBounds();
        *rect = {mapper->ToRulerX(bounds.left), mapper->ToRulerX(bounds.right), mapper->ToRulerY(bounds.top),
                 mapper->ToRulerY(bounds.bottom)};
        return S_OK;
    }

private:
    std::shared_ptr<CV3Pictures> pictures() const {
        const CV3DocData* document = object->GetDocument();
        return document ? document->GetPictures() : nullptr;
    }
    // The letters are the default for an object that has a letter look; `ofObject` selects its own
    // look instead. For other objects this is false whatever the flags are.
    bool ofLetters(uint32_t flags) const { return object->GetLetterLook() && !(flags & ofObject); }

    // Shared by the three getters of looks. `make` runs only after all checks, and `out` is null
    // by then, so it stays null unless a format was created.
    template <typename Interface, typename Make>
    HRESULT give(Interface** out, Looks look, uint32_t flags, const Make& make) {
        if (!out) return E_INVALIDARG;
        *out = nullptr;
        const Row* row = rowOf(*object);
        // Flags have a meaning only where there are letters. A rectangle asked with `ofObject`
        // therefore yields S_FALSE, although the same call with 0 succeeds.
        const bool known = flags == 0 || object->GetLetterLook();
        if (!known || (row && !(row->looks & look))) return S_FALSE;
        return exported(
            [&] {
                *out = make().release();
                return S_OK;
            },
            E_OUTOFMEMORY);
    }

    // Returns access to one part of the object's look, or of the look of its letters, which is always changed as a
    // whole. The object's own look is changed without that of the letters.
    template <typename Look, typename Get, typename Set>
    LookPlace<Look> place(bool letters, Look CV3LetterLook::*part, Get get, Set set) const {
        if (!letters)
            return {[held = object, get]() -> const Look& { return (*held.*get)(); },
                    [held = object, set](const Look& to) { change(*held, [&] { set(*held, to); }); }};
        return {[held = object, part]() -> const Look& { return held->GetLetterLook()->*part; },
                [held = object, part](const Look& to) {
                    // SetLetterLook() takes all three parts, so the present look is copied and one
                    // part replaced. Starting from an empty look would reset the other two.
                    CV3LetterLook changed = *held->GetLetterLook();
                    changed.*part = to;
                    change(*held, [&] { held->SetLetterLook(changed, nullptr); });
                }};
    }
    LookPlace<CV3Fill> fillPlace(bool letters) const {
        // The qualified name calls the function of the base class even if the kind overrides
        // SetFill(). A plain call would run the override, which may do more than change the
        // object's own fill. The pen and the shadow below follow the same rule.
        return place(letters, &CV3LetterLook::fill, &CV3Object::GetFill,
                     [](CV3Object& o, const CV3Fill& to) { o.CV3Object::SetFill(to, nullptr); });
    }
    LookPlace<CV3Pen> penPlace(bool letters) const {
        return place(letters, &CV3LetterLook::pen, &CV3Object::GetPen,
                     [](CV3Object& o, const CV3Pen& to) { o.CV3Object::SetPen(to, nullptr); });
    }
    LookPlace<CV3Shadow> shadowPlace(bool letters) const {
        return place(letters, &CV3LetterLook::shadow, &CV3Object::GetShadow,
                     [](CV3Object& o, const CV3Shadow& to) { o.CV3Object::SetShadow(to, nullptr); });
    }

    // Copied into each LookPlace, so a format can still be used after this interface was released.
    std::shared_ptr<CV3Object> object;
};
} // namespace

Holder<IV3Object> createObjectInterface(std::shared_ptr<CV3Object> object) {
    return Holder<IV3Object>::take(new ObjectInterface(std::move(object)));
}
