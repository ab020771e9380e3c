// The places of pens, brushes and fonts in a metafile that is being recorded. Equal objects share a place. If there are
// too many, the least recently used one is replaced.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

class RecordedObjects {
public:
    struct Selection {
        int pen = -1, brush = -1, font = -1; // selected in the player; -1: its initial object
    };
    Selection selected;

    void save() { saved.push_back(selected); }
    // Returns how many states to go back, as a negative number; 0 if there is no such state.
    int restore(int state) {
        const int index = state < 0 ? int(saved.size()) + state : state - 1;
        if (index < 0 || size_t(index) >= saved.size()) return 0;
        const int back = index - int(saved.size());
        selected = saved[size_t(index)];
        saved.resize(size_t(index));
        return back;
    }

    struct Place {
        int index = 0;
        bool isNew = false;
        bool replaces = false; // the previous object must be deleted first
    };
    Place find(uint32_t kind, const std::vector<uint8_t>& description) {
        const auto same = std::ranges::find_if(
            objects, [&](const Object& object) { return object.kind == kind && object.description == description; });
        if (same != objects.end()) {
            same->lastUse = ++uses;
            return {int(same - objects.begin())};
        }
        Place place{freePlace(), true};
        place.replaces = objects[size_t(place.index)].kind != 0;
        objects[size_t(place.index)] = Object{kind, description, ++uses};
        return place;
    }
    void remove(int place) { objects[size_t(place)] = {}; }
    size_t count() const { return objects.size(); }

private:
    struct Object {
        uint32_t kind = 0; // 0 = free
        std::vector<uint8_t> description;
        uint64_t lastUse = 0;
    };

    // The first free place: players of old metafiles always use that one.
    int freePlace() {
        constexpr size_t kept = 64;
        auto place = std::ranges::find_if(objects, [](const Object& object) { return object.kind == 0; });
        if (place == objects.end() && objects.size() >= kept)
            for (auto one = objects.begin(); one != objects.end(); ++one)
                if (!isInUse(int(one - objects.begin())) && (place == objects.end() || one->lastUse < place->lastUse))
                    place = one;
        if (place == objects.end()) place = objects.insert(objects.end(), Object());
        return int(place - objects.begin());
    }
    bool isInUse(int place) const {
        const auto has = [place](const Selection& one) {
            return one.pen == place || one.brush == place || one.font == place;
        };
        return has(selected) || std::ranges::any_of(saved, has);
    }

    std::vector<Object> objects;
    std::vector<Selection> saved;
    uint64_t uses = 0;
};
