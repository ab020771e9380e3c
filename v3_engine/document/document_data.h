// The data of a document of the earlier version: its pages, and all that they share.
#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "v3_engine/base/palette.h"
#include "v3_engine/base/progress.h"
#include "v3_engine/document/document_settings.h"
#include "v3_engine/document/embedded_storages.h"
#include "v3_engine/document/selection.h"
#include "v3_engine/document/text_style.h"
#include "v3_engine/document/undo_record.h"

enum class LayerResult : uint32_t {
    done = 0,
    repaint = 0x00100000, // done, and the page looks different now
    unknownName = 0xC0100001,
    nameInUse = 0xC0100002,
    emptyName = 0xC0100003,
    onlyLayer = 0xC0100004,
};

// Notified of changes of the document, on the thread that makes them.
class CV3DocumentListener {
public:
    virtual ~CV3DocumentListener() = default;
    virtual void OnLayerAdded(const std::string&) {}
    virtual void OnLayerDeleting(const std::string&) {}
    virtual void OnLayerDeleted(const std::string&) {}
    virtual void OnCurrentLayerChanging(const std::string&) {} // the old name
    virtual void OnCurrentLayerSet(const std::string&) {}
    virtual void OnLayerRenamed(const std::string&, const std::string&) {}
    virtual void OnLayerChanged(const std::string&, LayerResult) {}
    virtual void OnPageAdded(CV3PageNode&) {}
    virtual void OnPageRemoving(CV3PageNode&) {}
    virtual void OnPageRemoved(CV3PageNode&) {}                     // the page isn't in the document any more
    virtual void OnGridShown(bool /*shown*/, uint32_t /*style*/) {} // CV3DocumentSettings::GridStyle
    // Called before and after changes of the drawing or its selection, see CV3Change. In between, no other thread may
    // read them. Without a page everything has to be repainted, else the area on that page.
    virtual void OnChanging() {}
    virtual void OnChanged(const CV3PageNode* /*page*/, const CV3Bounds& /*area*/) {}
    virtual void OnMarksChanged() {} // the marks that views draw over the page, for the selection or an editor
};

// An area of a page that has a name.
struct CV3NamedView {
    CV3PageArea area;
    uint32_t value = 0;
    std::string label; // at most 31 letters
};

// Which objects count for the bounds of a page's content.
struct CV3Counted {
    bool ownOnly = false, selectedOnly = false;
    bool unlockedOnly = false, printableOnly = false, visibleOnly = false; // settings of the layers
};

// Other contents of the file, kept for the next save.
struct CV3FileRest {
    struct Creator { // the program that created the document
        uint32_t version = 0x30000, flags = 0;
        uint8_t texts[32] = {};
    } creator;
    std::vector<uint8_t> preview;
    bool isIncomplete = false; // pictures or text styles were damaged, so the document must not overwrite its file
};

// Identifies a text on the clipboard: the random number of the document that it was copied from, and the time.
struct CV3TextSource {
    uint32_t document = 0, time = 0;
    bool operator==(const CV3TextSource&) const = default;
};

class V3Editor;
class CV3DocData;
inline void (*showSelectionText)(const CV3DocData& document) = nullptr; // set in v3_engine/editing/upward_calls.cpp

class CV3DocData final : public CV3Persistent {
public:
    // An empty document, to be read from a file.
    CV3DocData() = default;
    explicit CV3DocData(const CV3PageSetup& setup);
    CV3DocData(const CV3DocData&) = delete;

    static constexpr uint16_t typeCode = 2;
    uint16_t GetTypeCode() const override { return typeCode; }
    uint16_t GetVersion() const override { return 8; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    CV3DocumentSettings settings;
    const CV3Measure& GetMeasure() const { return settings.measure; }
    CV3DocumentValues GetValues() const;
    // If the orientation is chosen without a size, only the orientation, paper and unit are taken over.
    void SetValues(uint32_t chosen, const CV3DocumentValues& values);
    void ShowGrid(bool shown);
    void SetGridStyle(uint32_t style); // of CV3DocumentSettings
    std::string description;
    CV3FileRest file;
    CV3EmbeddedStorages embedded;
    std::vector<CV3NamedView> namedViews;
    CV3List<CV3Palette> palettes;
    std::shared_ptr<CV3Node<CV3Palette>> currentPalette; // null when there is none

    // Shared by the objects, each of which counts as a use. Both are read before the pages.
    const std::shared_ptr<CV3Pictures>& GetPictures() const { return pictures; }
    const std::shared_ptr<CV3TextStyles>& GetTextStyles() const { return textStyles; }
    // The style of new texts. If the document has no style, the first call adds one.
    const CV3TextStyle& GetDefaultTextStyle();
    float GetDefaultTextSize() const; // in points; adds no style
    void SetDefaultTextStyle(uint32_t handle) { defaultTextStyle = handle, newTextStyle.reset(); }
    // The style with which a new text begins: the one in which the user last typed, else the default.
    const CV3TextStyle& GetNewTextStyle() { return newTextStyle ? *newTextStyle : GetDefaultTextStyle(); }
    void SetNewTextStyle(const CV3TextStyle& style) { newTextStyle = style; }
    CV3TextSource copiedText; // the text that was last copied from this document

    // The first page is the master page, whose guides and objects all others show. It isn't counted.
    CV3List<CV3Page> pages;
    CV3PageNode& GetMasterPage() const { return *pages.GetFirst(); }
    size_t GetPageCount() const { return pages.GetCount() - 1; }
    // Without an anchor: as the first page (`after`) or the last one.
    CV3PageNode& AddPage(CV3PageNode* anchor, bool after);
    // Returns false for the master page and for the only other one. This can't be undone, and clears all undo steps.
    bool RemovePage(CV3PageNode& page);
    // The page, layer and node of the object; all are null if the node is in no layer.
    CV3Place FindPlace(CV3ObjectNode& object) const;
    CV3Place FindPlace(const CV3Object& object) const; // slower, since it searches all objects
    // Around the objects of a page and, unless `ownOnly` is set, of the master page.
    CV3Bounds GetContentBounds(const CV3PageNode& page, CV3Counted counted = {}) const;
    size_t CountObjects(uint16_t tags = 0) const; // on all pages; with tags, only objects that have one of them

    // Inserts the object directly above the anchor (`after`) or below it. Without an anchor it becomes the lowest one
    // of its layer (`after`) or the topmost one.
    CV3ObjectNode& InsertObject(const CV3Place& layer, std::shared_ptr<CV3Object> object, CV3ObjectNode* anchor,
                                bool after);
    // Moves all objects of another document's page here, with the pictures and text styles that they use. Without a
    // layer they go to the layers of the same names, which are added if missing.
    void TakeObjects(CV3DocData& from, const CV3PageNode& fromPage, CV3PageNode& page, CV3LayerNode* layer);
    // Puts another object in the place of this one, also in its group. Undo restores the old one.
    void ReplaceObject(const CV3Place& place, std::shared_ptr<CV3Object> with);
    // Replaces the object by the simpler objects that it consists of, in the same place and directly above. False: it
    // can't be converted.
    bool ConvertToCurves(const CV3Place& place);
    // Also removes its group if only one member would be left.
    void RemoveObject(CV3Place place);
    CV3Selection selection{*this};

    // A layer exists under the same name on every page. The master page determines the names and their order.
    const CV3Layer::Settings* FindLayer(std::string_view name) const;
    std::vector<std::string> GetLayerNames() const;
    enum class Notify { listeners, nobody };
    LayerResult AddLayer(const CV3Layer::Settings& layer, bool front, Notify notify = Notify::listeners);
    LayerResult InsertLayer(const CV3Layer::Settings& layer, const std::string& anchor, bool after,
                            Notify notify = Notify::listeners);
    struct LayerChange {
        bool keepsName = false, keepsSwitches = false;
    };
    LayerResult ModifyLayer(const std::string& name, const CV3Layer::Settings& to, LayerChange change,
                            Notify notify = Notify::listeners);
    LayerResult DeleteLayer(const std::string& name, Notify notify = Notify::listeners);
    const std::string& GetCurrentLayer() const { return settings.layer; }
    // Returns false if it is the current layer already, or unknown.
    bool SetCurrentLayer(const std::string& name, Notify notify = Notify::listeners);

    // Listeners aren't owned: they must remove themselves before they are destroyed.
    void AddListener(CV3DocumentListener& listener) { listeners.push_back(&listener); }
    void AddFirstListener(CV3DocumentListener& listener) { listeners.insert(listeners.begin(), &listener); }
    bool HasListeners() const { return !listeners.empty(); }
    void RemoveListener(CV3DocumentListener& listener) { std::erase(listeners, &listener); }

    // A new document is worth saving although it isn't modified, so it can be closed without a question.
    bool IsModified() const { return isModified; }
    bool IsWorthSaving() const { return isModified || isNew; }
    void SetModified(bool modified) {
        isModified = modified;
        isNew = false;
        if (onModified) onModified(modified);
    }
    std::function<void(bool modified)> onModified; // may be empty

    void ShowStatus(int pane, const std::string& text) const { // numbers: v3_engine/editing/status_texts.h
        if (const auto host = getNotifySink()) host->ShowStatusText(pane, text.c_str());
    }
    void ShowMarks() { tell(Notify::listeners, &CV3DocumentListener::OnMarksChanged); }

    // All changes must be made within a CV3Change, or a CV3UndoStep if they can be undone.
    void BeginChange();
    void EndChange(const CV3PageNode* page, const CV3Bounds& area);
    void BeginUndoStep() { ++openSteps; }
    void EndUndoStep();
    // Adds the open undo step to the one before it, as for letters that are typed in a row.
    void ContinueLastStep() { continuesStep = true; }
    // Changes whenever a step was completed or undone.
    uint32_t GetUndoNumber() const { return undoNumber; }
    // Undo records are only added while this is true.
    bool IsRecordingUndo() const { return openSteps > 0; }
    void AddUndoRecord(CV3UndoRecord record) { undoRecords.push_back(std::move(record)); }
    std::vector<CV3UndoRecord> TakeUndoRecords() { return std::exchange(undoRecords, {}); } // of the step that is open
    static constexpr size_t mostUndoSteps = 20;
    size_t GetUndoStepCount() const { return undoSteps.size(); }
    bool TakeBackStep(); // undoes the last step; false if there is none
    void ClearUndo();

private:
    void exchangeTextStyles(CV3Archive& archive);
    void exchangePages(CV3Archive& archive);
    void exchangeNamedViews(CV3Archive& archive);
    void finishLoading();
    void putIn(const CV3Place& place, size_t index);
    void takeOut(const CV3Place& place);
    void putInPlace(const CV3Place& place, std::shared_ptr<CV3Object> object);
    void placeMarginGuides();
    LayerResult insertLayer(const CV3Layer::Settings& layer, const std::string* anchor, bool after, Notify notify);
    template <typename Event, typename... Values>
    void tell(Notify notify, Event event, Values&&... values) {
        if (notify == Notify::nobody) return;
        for (CV3DocumentListener* listener : std::vector(listeners)) // they may remove themselves or others
            if (std::ranges::find(listeners, listener) != listeners.end()) (listener->*event)(values...);
    }

    std::shared_ptr<CV3Pictures> pictures = std::make_shared<CV3Pictures>();
    std::shared_ptr<CV3TextStyles> textStyles = std::make_shared<CV3TextStyles>();
    uint32_t defaultTextStyle = 0;
    std::optional<CV3TextStyle> newTextStyle;
    std::vector<CV3TextStyleUse> ownTextStyles; // uses that belong to the document itself
    std::string keptLists[3];                   // whole records that this engine doesn't know, kept for saving
    std::vector<CV3DocumentListener*> listeners;
    bool isModified = false, isNew = false;
    int openChanges = 0, openSteps = 0;
    bool continuesStep = false;
    uint32_t undoNumber = 0;
    std::vector<CV3UndoRecord> undoRecords;           // of the open step
    std::deque<std::vector<CV3UndoRecord>> undoSteps; // the oldest first

public:
    // Null while nothing is edited by hand, see v3_engine/editing/editor.h. It is the last member, so that it is
    // destroyed before all that it edits.
    std::shared_ptr<V3Editor> editor;
};
