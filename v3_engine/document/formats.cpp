/*
 * Gives other programs access to the fill, pen and shadow of an object through COM interfaces.
 * Each setter copies the current look, changes one part and puts the whole look back through its
 * LookPlace, while getters read the look at the moment of the call. Lengths pass through the
 * caller's mapper, which turns them into the whole numbers that a look stores. CopyTo() uses only
 * the public interface of its target, so this may be another implementation, and runs its steps
 * through Copying.
 */
#include "v3_engine/document/formats.h"

#include "imaging/core/image_sources.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"
#include "v3_engine/geometry/mapper.h"

namespace {
// Reads and changes single fields of a look.
template <typename Interface, typename Look>
class Format : public Component<Interface> {
protected:
    explicit Format(LookPlace<Look> place)
        : place(std::move(place)) {}

    const Look& look() const { return place.get(); }
    template <typename Change>
    HRESULT change(const Change& apply) {
        return exported(
            [&] {
                // The change is applied to a copy, which is stored only if it succeeds. A step
                // that fails halfway therefore leaves the look as it was.
                Look changed = look();
                const HRESULT result = apply(changed);
                if (result >= 0) place.set(changed);
                return result;
            },
            E_FAIL);
    }
    // The type comes from the field alone, because type_identity_t keeps the value out of the
    // deduction. So a caller may pass {} for a list, as ClearStops() does.
    template <typename Field>
    HRESULT set(Field Look::*field, std::type_identity_t<Field> value) {
        return change([&](Look& changed) {
            changed.*field = value;
            return S_OK;
        });
    }
    // Enumerations such as the kind of a fill also leave as int, the type that the interfaces use.
    template <typename Field>
    HRESULT get(Field Look::*field, int* out) const {
        if (!out) return E_INVALIDARG;
        *out = int(look().*field);
        return S_OK;
    }
    // The field holds whole numbers, so a length that is read back may differ a little from the
    // one that was set.
    HRESULT setLength(int32_t Look::*field, const CV3Mapper* mapper, double value) {
        return mapper ? set(field, mapper->FromUnitsX(value)) : E_INVALIDARG;
    }
    HRESULT getLength(int32_t Look::*field, const CV3Mapper* mapper, double* out) const {
        if (!mapper || !out) return E_INVALIDARG;
        *out = mapper->ToUnitsX(look().*field);
        return S_OK;
    }

public:
    HRESULT SetColor(const CV3ColorValue* color) override {
        return color ? set(&Look::color, CV3Color(*color)) : E_INVALIDARG;
    }
    HRESULT GetColor(CV3ColorValue* color) override {
        if (!color) return E_INVALIDARG;
        *color = look().color.GetInfo();
        return S_OK;
    }

private:
    LookPlace<Look> place;
};

// Copies values one after the other, and stops at the first error.
template <typename Source, typename Target>
class Copying {
public:
    Copying(Source& source, Target& target)
        : source(source)
        , target(target) {}
    // Takes a getter and a setter of the same value type. The setter gets the value only if the
    // getter succeeded, since both are separate steps.
    template <typename Value>
    Copying& value(HRESULT (Source::*get)(Value*), HRESULT (Target::*set)(Value)) {
        Value found{};
        return then([&] { return (source.*get)(&found); }).then([&] { return (target.*set)(found); });
    }
    Copying& color() {
        CV3ColorValue found;
        return then([&] { return source.GetColor(&found); }).then([&] { return target.SetColor(&found); });
    }
    template <typename Step>
    Copying& then(const Step& step) {
        // A step runs at once or not at all. Codes above zero also count as success, and after an
        // error `result` keeps that first error to the end of the chain. Values that were already
        // copied stay in the target.
        if (result >= 0) result = step();
        return *this;
    }
    HRESULT result = S_OK;

private:
    Source& source;
    Target& target;
};

// A fill refers to its picture in the document's shared list instead of holding the pixels, so
// this format needs that list besides the place of the fill.
class FillFormat final : public Format<IV3FillFormat, CV3Fill> {
public:
    FillFormat(LookPlace<CV3Fill> place, std::shared_ptr<CV3Pictures> pictures)
        : Format(std::move(place))
        , pictures(std::move(pictures)) {}

    HRESULT SetKind(int kind) override {
        // The kind goes through a method of CV3Fill instead of set(), so whatever else that method
        // adjusts is stored in the same change.
        return change([&](CV3Fill& fill) {
            fill.SetKind(CV3Fill::Kind(kind));
            return S_OK;
        });
    }
    HRESULT SetParam1(int value) override { return set(&CV3Fill::centerX, value); }
    HRESULT SetParam2(int value) override { return set(&CV3Fill::centerY, value); }
    HRESULT SetParam3(int value) override { return set(&CV3Fill::angle, value); }
    HRESULT SetParam4(int value) override { return set(&CV3Fill::steps, value); }
    HRESULT GetKind(int* kind) override { return get(&CV3Fill::kind, kind); }
    HRESULT GetParam1(int* value) override { return get(&CV3Fill::centerX, value); }
    HRESULT GetParam2(int* value) override { return get(&CV3Fill::centerY, value); }
    HRESULT GetParam3(int* value) override { return get(&CV3Fill::angle, value); }
    HRESULT GetParam4(int* value) override { return get(&CV3Fill::steps, value); }

    HRESULT SetBitmap(HBITMAP bitmap, int tile, const CV3Mapper* mapper, const double* size) override {
        // Only tiles have a size of their own. For a single picture both pointers may be null, as
        // they aren't read.
        if (tile && (!mapper || !size)) return E_INVALIDARG;
        return change([&](CV3Fill& fill) {
            const CV3PictureUse added = addPicture(pictures, OwnedImage(KBLCreateImageAttach(bitmap)));
            // This is checked before the fill is touched, so a bitmap that can't be added leaves
            // the old picture in use.
            if (added.GetHandle() == 0) return E_FAIL;
            fill.picture.image = added;
            fill.picture.valueA = 0;
            fill.picture.isTiled = tile;
            // Without tiles the former tile size stays in the fill, but GetBitmap() reports 0 for
            // both sides as long as isTiled is 0.
            if (tile) {
                fill.picture.keepsAspect = 0;
                fill.picture.tileWidth = mapper->FromUnitsX(size[0]);
                fill.picture.tileHeight = mapper->FromUnitsY(size[1]);
            }
            return S_OK;
        });
    }
    HRESULT GetBitmap(HBITMAP* bitmap, int* tile, const CV3Mapper* mapper, double* size) override {
        // Each result is optional, and only the size needs the mapper.
        if (size && !mapper) return E_INVALIDARG;
        const CV3Fill::Bitmap& picture = look().picture;
        if (bitmap) {
            const CV3Picture* entry = picture.image.GetEntry();
            // The caller gets a bitmap of its own, made from a copy, so the picture in the list
            // stays whole. A fill without a picture gives a null bitmap and still succeeds.
            const HIMAGE copy = entry ? KBLCreateImageFrom(entry->value.GetImage(), 0) : 0;
            *bitmap = copy ? KBLDeleteImageDetach(copy) : nullptr;
        }
        if (tile) *tile = picture.isTiled;
        if (size) {
            size[0] = picture.isTiled ? mapper->ToUnitsX(picture.tileWidth) : 0;
            size[1] = picture.isTiled ? mapper->ToUnitsY(picture.tileHeight) : 0;
        }
        return S_OK;
    }

    HRESULT AddStop(const CV3ColorValue* color, int position) override {
        if (!color) return E_INVALIDARG;
        return change([&](CV3Fill& fill) {
            insertStop(fill.stops, CV3Color(*color), position, SamePosition::keepBoth);
            return S_OK;
        });
    }
    HRESULT ClearStops() override { return set(&CV3Fill::stops, {}); }

    // Each setter of the target is a change of its own. For a fill with three stops and no picture
    // that makes ten: five numbers, the colour, clearing the stops and adding three.
    HRESULT CopyTo(IV3FillFormat* target, const CV3Mapper* mapper) override {
        if (!target || !mapper) return E_INVALIDARG;
        Copying<IV3FillFormat, IV3FillFormat> copying(*this, *target);
        copying.value(&IV3FillFormat::GetKind, &IV3FillFormat::SetKind)
            .value(&IV3FillFormat::GetParam1, &IV3FillFormat::SetParam1)
            .value(&IV3FillFormat::GetParam2, &IV3FillFormat::SetParam2)
            .value(&IV3FillFormat::GetParam3, &IV3FillFormat::SetParam3)
            .value(&IV3FillFormat::GetParam4, &IV3FillFormat::SetParam4)
            .color();
        if (look().picture.image.GetEntry())
            copying.then([&] {
                HBITMAP bitmap = nullptr;
                int tile = 0;
                double size[2];
                const HRESULT result = GetBitmap(&bitmap, &tile, mapper, size);
                // The bitmap isn't deleted here, since SetBitmap() wraps it in an image that it
                // owns. For a picture without tiles the size is 0 by 0 and isn't used.
                return result < 0 ? result : target->SetBitmap(bitmap, tile, mapper, size);
            });
        // AddStop() only adds, so the stops that the target had would otherwise mix with the new
        // ones.
        copying.then([&] { return target->ClearStops(); });
        const std::vector<CV3ColorStop> stops = look().stops;
        // In reverse order, since AddStop() inserts a stop before those at the same position.
        for (size_t i = stops.size(); i-- > 0;)
            copying.then([&] {
                // With A at 0 and B and C both at 50, the calls add C, B and A. B lands before C,
                // and the order is A, B, C again.
                const CV3ColorValue color = stops[i].color.GetInfo();
                return target->AddStop(&color, stops[i].position);
            });
        return copying.result;
    }

private:
    std::shared_ptr<CV3Pictures> pictures;
};

class PenFormat final : public Format<IV3PenFormat, CV3Pen> {
public:
    explicit PenFormat(LookPlace<CV3Pen> place)
        : Format(std::move(place)) {}

    HRESULT SetStyle(int style) override { return set(&CV3Pen::style, style); }
    HRESULT SetWidth(double width, const CV3Mapper* mapper) override {
        return setLength(&CV3Pen::width, mapper, width);
    }
    // Cap and join have no fields of their own: they are stored as the start and end arrow of the
    // pen, and GetCap() and GetJoin() read them from there.
    HRESULT SetCap(int cap) override { return set(&CV3Pen::startArrow, cap); }
    HRESULT SetJoin(int join) override { return set(&CV3Pen::endArrow, join); }
    HRESULT GetStyle(int* style) override { return get(&CV3Pen::style, style); }
    HRESULT GetWidth(const CV3Mapper* mapper, double* width) override {
        return getLength(&CV3Pen::width, mapper, width);
    }
    HRESULT GetCap(int* cap) override { return get(&CV3Pen::startArrow, cap); }
    HRESULT GetJoin(int* join) override { return get(&CV3Pen::endArrow, join); }

    HRESULT CopyTo(const CV3Mapper* mapper, IV3PenFormat* target) override {
        if (!target || !mapper) return E_INVALIDARG;
        // The width can't go through value(), since its getter and setter also take the mapper.
        // Both use the same one: if it turns a stored 25 into 2.5 units, a target of this class
        // turns 2.5 back into 25.
        double width = 0;
        return Copying<IV3PenFormat, IV3PenFormat>(*this, *target)
            .value(&IV3PenFormat::GetStyle, &IV3PenFormat::SetStyle)
            .then([&] { return GetWidth(mapper, &width); })
            .then([&] { return target->SetWidth(width, mapper); })
            .value(&IV3PenFormat::GetCap, &IV3PenFormat::SetCap)
            .value(&IV3PenFormat::GetJoin, &IV3PenFormat::SetJoin)
            .color()
            .result;
    }
};

class ShadowFormat final : public Format<IV3ShadowFormat, CV3Shadow> {
public:
    explicit ShadowFormat(LookPlace<CV3Shadow> place)
        : Format(std::move(place)) {}

    // The enumeration has to be named here, since an int doesn't convert to it by itself.
    // GetKind() turns it back into an int.
    HRESULT SetKind(int kind) override { return set(&CV3Shadow::kind, CV3Shadow::OffsetKind(kind)); }
    HRESULT SetParam1(int type) override { return set(&CV3Shadow::type, type); }
    HRESULT SetParam2(const CV3Mapper* mapper, double offsetX) override {
        return setLength(&CV3Shadow::offsetX, mapper, offsetX);
    }
    HRESULT SetParam3(const CV3Mapper* mapper, double offsetY) override {
        return setLength(&CV3Shadow::offsetY, mapper, offsetY);
    }
    HRESULT SetParam4(int strength) override { return set(&CV3Shadow::strength, strength); }
    HRESULT GetKind(int* kind) override { return get(&CV3Shadow::kind, kind); }
    HRESULT GetParam1(int* type) override { return get(&CV3Shadow::type, type); }
    HRESULT GetParam2(const CV3Mapper* mapper, double* offsetX) override {
        return getLength(&CV3Shadow::offsetX, mapper, offsetX);
    }
    HRESULT GetParam3(const CV3Mapper* mapper, double* offsetY) override {
        return getLength(&CV3Shadow::offsetY, mapper, offsetY);
    }
    HRESULT GetParam4(int* strength) override { return get(&CV3Shadow::strength, strength); }

    HRESULT CopyTo(const CV3Mapper* mapper, IV3ShadowFormat* target) override {
        if (!target || !mapper) return E_INVALIDARG;
        // One variable is enough for both offsets because steps run at once: the horizontal one is
        // written before the vertical one is read. Reading both first would give the target the
        // vertical offset twice.
        double offset = 0;
        return Copying<IV3ShadowFormat, IV3ShadowFormat>(*this, *target)
            .value(&IV3ShadowFormat::GetKind, &IV3ShadowFormat::SetKind)
            .value(&IV3ShadowFormat::GetParam1, &IV3ShadowFormat::SetParam1)
            .then([&] { return GetParam2(mapper, &offset); })
            .then([&] { return target->SetParam2(mapper, offset); })
            .then([&] { return GetParam3(mapper, &offset); })
            .then([&] { return target->SetParam3(mapper, offset); })
            .value(&IV3ShadowFormat::GetParam4, &IV3ShadowFormat::SetParam4)
            .color()
            .result;
    }
};
} // namespace

// The type of the place selects the overload. The format shares ownership of the picture list, so
// SetBitmap() can still add to it when the caller has let go of its own pointer.
Holder<IV3FillFormat> createFormat(LookPlace<CV3Fill> place, std::shared_ptr<CV3Pictures> pictures) {
    return Holder<IV3FillFormat>::take(new FillFormat(std::move(place), std::move(pictures)));
}
Holder<IV3PenFormat> createFormat(LookPlace<CV3Pen> place) {
    return Holder<IV3PenFormat>::take(new PenFormat(std::move(place)));
}
Holder<IV3ShadowFormat> createFormat(LookPlace<CV3Shadow> place) {
    return Holder<IV3ShadowFormat>::take(new ShadowFormat(std::move(place)));
}
