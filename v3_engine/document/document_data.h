// A document of the earlier version: its pages and what belongs to all of them.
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
    repaint = 0x00100000, // done, and what can be seen has changed
    unknownName = 0xC0100001,
    nameInUse = 0xC0100002,
    emptyName = 0xC0100003,
    onlyLayer = 0xC0100004,
};

// Is told of changes by the document, on the thread that makes them.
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
    virtual void OnPageRemoved(CV3PageNode&) {}                     // stands in no document any more
    virtual void OnGridShown(bool /*shown*/, uint32_t /*style*/) {} // CV3DocumentSettings::GridStyle
    // Around changes of the drawing and of its selection, see CV3Change. In between nobody else may read them. Without
    // a page everything has to be painted again, else what lies in the area.
    virtual void OnChanging() {}
    virtual void OnChanged(const CV3PageNode* /*page*/, const CV3Bounds& /*area*/) {}
    virtual void OnMarksChanged() {} // what views show over the page: of the selection, or of what is edited
};

// A place in the document that has a name.
struct CV3NamedView {
    CV3PageArea area;
    uint32_t value = 0;
    std::string label; // at most 31 letters
};

// Which objects count for the bounds of a page's content.
struct CV3Counted {
    bool ownOnly = false, selectedOnly = false;
    bool unlockedOnly = false, printableOnly = false, visibleOnly = false; // layers
};

// What else its file has, kept for the next one.
struct CV3FileRest {
    struct Creator { // of the document
        uint32_t version = 0x30000, flags = 0;
        uint8_t texts[32] = {};
    } creator;
    std::vector<uint8_t> preview;
    bool isIncomplete = false; // pictures or text styles were damaged: the document must not replace its file
};

// What a clipboard tells of the text on it: which document it came from, by a number that this one drew, and when.
struct CV3TextSource {
    uint32_t document = 0, time = 0;
    bool operator==(const CV3TextSource&) const = default;
};

class V3Editor;
class CV3DocData;
inline void (*showSelectionText)(const CV3DocData& document) = nullptr; // set by those who know all kinds of objects

class CV3DocData final : public CV3Persistent {
public:
    // Without a page setup it is empty, for reading.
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
    // A page that only lies down or stands up keeps its size until it gets one, and nothing else is taken then.
    void SetValues(uint32_t chosen, const CV3DocumentValues& values);
    void ShowGrid(bool shown);
    void SetGridStyle(uint32_t style); // of CV3DocumentSettings
    std::string description;
    CV3FileRest file;
    CV3EmbeddedStorages embedded;
    std::vector<CV3NamedView> namedViews;
    CV3List<CV3Palette> palettes;
    std::shared_ptr<CV3Node<CV3Palette>> currentPalette; // null when there is none

    // Shared by objects, which hold uses of their entries. Both are read before the pages.
    const std::shared_ptr<CV3Pictures>& GetPictures() const { return pictures; }
    const std::shared_ptr<CV3TextStyles>& GetTextStyles() const { return textStyles; }
    // The style of new texts. A document without any gets one with the first call.
    const CV3TextStyle& GetDefaultTextStyle();
    float GetDefaultTextSize() const; // in points, also before there is a style
    void SetDefaultTextStyle(uint32_t handle) { defaultTextStyle = handle, newTextStyle.reset(); }
    // How a new text begins: as somebody last wrote, else by the default.
    const CV3TextStyle& GetNewTextStyle() { return newTextStyle ? *newTextStyle : GetDefaultTextStyle(); }
    void SetNewTextStyle(const CV3TextStyle& style) { newTextStyle = style; }
    CV3TextSource copiedText; // the last one from here

    // The first page carries the guides and objects of all others, and isn't counted.
    CV3List<CV3Page> pages;
    CV3PageNode& GetMasterPage() const { return *pages.GetFirst(); }
    size_t GetPageCount() const { return pages.GetCount() - 1; }
    CV3PageNode& AddPage(CV3PageNode* anchor, bool after); // without an anchor: the first or the last
    // False for the master page and for the last other one. Nothing leads back over a page that is gone.
    bool RemovePage(CV3PageNode& page);
    // With all three parts; empty when the node stands in no layer.
    CV3Place FindPlace(CV3ObjectNode& object) const;
    CV3Place FindPlace(const CV3Object& object) const; // looks at all of them
    // Around the objects of a page and, unless it is left out, of the master page.
    CV3Bounds GetContentBounds(const CV3PageNode& page, CV3Counted counted = {}) const;
    size_t CountObjects(uint16_t tags = 0) const; // of all pages; with tags those that have one of them

    // Directly behind or before another object, or without one as the first or the last of its layer.
    CV3ObjectNode& InsertObject(const CV3Place& layer, std::shared_ptr<CV3Object> object, CV3ObjectNode* anchor,
                                bool after);
    // All objects of another document's page, with what belongs to them. Without a layer they go to those of their
    // names, which are made where they are missing.
    void TakeObjects(CV3DocData& from, const CV3PageNode& fromPage, CV3PageNode& page, CV3LayerNode* layer);
    // The other one stands where this one stood, in its group too. The way back keeps the old one.
    void ReplaceObject(const CV3Place& place, std::shared_ptr<CV3Object> with);
    // What the object can become stands in its place and directly behind it. False when it stays.
    bool ConvertToCurves(const CV3Place& place);
    // A group left with one member goes too.
    void RemoveObject(CV3Place place);
    CV3Selection selection{*this};

    // One layer is a layer of that name on every page; the master page's are asked for names and order.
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
    // False when it is current already, or unknown.
    bool SetCurrentLayer(const std::string& name, Notify notify = Notify::listeners);

    // Held by nobody: a listener leaves before it ends.
    void AddListener(CV3DocumentListener& listener) { listeners.push_back(&listener); }
    void AddFirstListener(CV3DocumentListener& listener) { listeners.insert(listeners.begin(), &listener); }
    bool HasListeners() const { return !listeners.empty(); }
    void RemoveListener(CV3DocumentListener& listener) { std::erase(listeners, &listener); }

    // A new document is worth saving before anything in it changed, but needs no question before it closes.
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

    // Changes run within a CV3Change, and within a CV3UndoStep when they can be taken back.
    void BeginChange();
    void EndChange(const CV3PageNode* page, const CV3Bounds& area);
    void BeginUndoStep() { ++openSteps; }
    void EndUndoStep();
    // What is done in the open step becomes a part of the one before it, as letters that are typed one after the other.
    void ContinueLastStep() { continuesStep = true; }
    // Another number whenever a step has been filed or taken back.
    uint32_t GetUndoNumber() const { return undoNumber; }
    // Whoever changes something files the way back only while the document wants to know it.
    bool IsRecordingUndo() const { return openSteps > 0; }
    void AddUndoRecord(CV3UndoRecord record) { undoRecords.push_back(std::move(record)); }
    std::vector<CV3UndoRecord> TakeUndoRecords() { return std::exchange(undoRecords, {}); } // of the step that is open
    static constexpr size_t mostUndoSteps = 20;
    size_t GetUndoStepCount() const { return undoSteps.size(); }
    bool TakeBackStep(); // the last one; false when there is none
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
        for (CV3DocumentListener* listener : std::vector(listeners)) // they may leave meanwhile, others too
            if (std::ranges::find(listeners, listener) != listeners.end()) (listener->*event)(values...);
    }

    std::shared_ptr<CV3Pictures> pictures = std::make_shared<CV3Pictures>();
    std::shared_ptr<CV3TextStyles> textStyles = std::make_shared<CV3TextStyles>();
    uint32_t defaultTextStyle = 0;
    std::optional<CV3TextStyle> newTextStyle;
    std::vector<CV3TextStyleUse> ownTextStyles; // the document's uses
    std::string keptLists[3];                   // whole records that nobody here understands
    std::vector<CV3DocumentListener*> listeners;
    bool isModified = false, isNew = false;
    int openChanges = 0, openSteps = 0;
    bool continuesStep = false;
    uint32_t undoNumber = 0;
    std::vector<CV3UndoRecord> undoRecords;           // of the open step
    std::deque<std::vector<CV3UndoRecord>> undoSteps; // from the oldest to the last

public:
    // Null while nobody edits by hand. See v3_engine/editing/editor.h; it goes before all that it edits.
    std::shared_ptr<V3Editor> editor;
};
