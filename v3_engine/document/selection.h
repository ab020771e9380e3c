// What is selected: objects of one page, picked on layers that can be seen and aren't locked. A group is selected with
// all its members, and a blend when both its ends are; only the ends of a blend that lies in no group can be selected
// alone.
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
    const std::shared_ptr<CV3PageNode>& GetPage() const; // null while nothing is selected
    size_t GetCount(const CV3PageNode& page) const;
    // In the order in which they were selected. Their nodes have the tag "selected".
    const std::vector<CV3Place>& GetObjects() const { return objects; }

    enum class Others { leave, stay }; // what was selected before; on another page it always leaves
    void Select(const CV3Place& object, Others others = Others::stay);
    void Deselect(const CV3Place& object); // with the groups around it
    void Clear();
    void SelectAll(const std::shared_ptr<CV3PageNode>& page);
    void Invert(const std::shared_ptr<CV3PageNode>& page); // does nothing while another page has the selection
    void SelectInside(const std::shared_ptr<CV3PageNode>& page, const RECT& rect, Others others); // document units
    // A click on what is selected deselects it, with all others if they don't stay, or leaves all as it is. Beside all
    // objects it changes nothing.
    enum class Again { deselects, keeps };
    void Click(const std::shared_ptr<CV3PageNode>& page, const V3Pointer& pointer, Others others, Again again);

    // For the document: objects have come, gone, or joined other groups.
    void Refresh();
    void Forget(CV3ObjectNode& object);
    void ForgetClosedLayers();

    // While the selection is dragged: where its frame would be.
    std::optional<Frame> draggedFrame;
    // Something inside of the only selected object, which then has another frame, or just the marks of its editor.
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
