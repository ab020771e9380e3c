// The selected objects, all on the same page and on layers that are visible and not locked. A group is selected with
// all its members. A blend is selected if both its ends are; ends can only be selected one by one if the blend is in no
// group.
#pragma once

#include <optional>
#include <vector>

#include "v3_engine/document/place.h"
#include "v3_engine/geometry/points.h"

struct V3Pointer;

class CV3Selection {
public:
    explicit CV3Selection(CV3DocData& document)
        : document(document) {}
    CV3Selection(const CV3Selection&) = delete;

    bool IsEmpty() const { return objects.empty(); }
    const std::shared_ptr<CV3PageNode>& GetPage() const; // null if nothing is selected
    size_t GetCount(const CV3PageNode& page) const;
    // In the order in which they were selected. Their nodes have the tag `selected`.
    const std::vector<CV3Place>& GetObjects() const { return objects; }

    // Whether the previous selection is removed or kept. On another page it is always removed.
    enum class Others { leave, stay };
    void Select(const CV3Place& object, Others others = Others::stay);
    void Deselect(const CV3Place& object); // also deselects the groups around it
    void Clear();
    void SelectAll(const std::shared_ptr<CV3PageNode>& page);
    void Invert(const std::shared_ptr<CV3PageNode>& page); // does nothing if the selection is on another page
    // Objects that are entirely in the rectangle, which is in document units.
    void SelectInside(const std::shared_ptr<CV3PageNode>& page, const RECT& rect, Others others);
    // Selects the object under the pointer. If that is selected already, `deselects` removes it from the selection, or
    // with Others::leave clears the selection; `keeps` changes nothing. A click beside all objects changes nothing.
    enum class Again { deselects, keeps };
    void Click(const std::shared_ptr<CV3PageNode>& page, const V3Pointer& pointer, Others others, Again again);

    // Called by the document when objects were added, removed, or joined other groups.
    void Refresh();
    void Forget(CV3ObjectNode& object);
    void ForgetClosedLayers();

    // The frame at its new position while the selection is being dragged.
    std::optional<Frame> draggedFrame;
    // The part of the only selected object that is being edited. Views then draw another frame around the object, or
    // only the marks of the editor.
    enum class Edited { nothing, text, cells, shape };
    Edited edited = Edited::nothing;

private:
    void add(CV3ObjectNode& object);
    void remove(CV3ObjectNode& object);
    void makeRoom(const CV3PageNode& page, Others others);
    void clear();

    CV3DocData& document;
    std::vector<CV3Place> objects;
};
