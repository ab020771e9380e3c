/*
 * Connects an open drawing and its view to the editor. The constructor registers one HostState for
 * the document and one for the view, loads the tools and makes a usable layer active. Changes then
 * arrive in the two callbacks, which pass them on to the owner and keep track of whether an object
 * is being turned. Measures() describes the current drag or selection in words, and Apply()
 * carries out a command on the selection or the text being edited. The destructor cuts the
 * callbacks off before it deactivates anything.
 */
#include "photo_browser/editor_views/page_editing.h"

#include <bit>
#include <cmath>

#include <fmt/format.h>

#include "KPX5Res_page_wizard_ids.h"
#include "common/components/drawing_library.h"
#include "common/drawing/layers.h"
#include "common/drawing/mapper.h"
#include "common/drawing/selection.h"
#include "common/drawing/units.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/object_records.h"
#include "drawing/document/undo.h"
#include "drawing/objects/character_sets.h"
#include "drawing/objects/object_cells.h"
#include "drawing/objects/text_engine.h"
#include "drawing/objects/text_layout.h"
#include "drawing/services/open_documents.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/texts/text_commands.h"
#include "interface/font_source.h"
#include "photo_browser/base/application.h"
#include "platform/geometry/plane.h"
#include "platform/windows/window.h"

namespace {
constexpr int documentItems = 140, viewItems = 48;

// Loading takes a moment the first time, so it is done only when pages are edited.
void loadTools() {
    const DrawingLibrary::Call library;
    if (library) library->LoadPluginCategory("KpxToolPlugin");
}

int usualFont() {
    const FontSource fonts;
    LOGFONT own;
    GetFontInfo(GetInterfaceFont(), &own);
    int found = 0;
    // Returns Arial as soon as it turns up, else the interface font, else 0, which is also the
    // result for an empty list. Going backwards, the lowest index wins if the interface font is
    // listed twice.
    for (int i = fonts.count() - 1; i >= 0; --i) {
        const std::string name = fonts.name(i);
        if (name == "Arial") return i;
        if (name == own.lfFaceName) found = i;
    }
    return found;
}

void setUpNewObjects(const HostState& commands) {
    // Items hold integers, so real numbers are passed as their bits: 24 becomes 0x41C00000.
    const auto real = [](float value) { return std::bit_cast<int32_t>(value); };
    const std::pair<int, int32_t> values[] = {
        {ObjectCell::cornerSize, 10000},
        {ObjectCell::cornerKind, 1},
        {ObjectCell::starArms, 5},
        {ObjectCell::starSharpness, real(0.5F)},
        {ObjectCell::fontFace, usualFont()},
        {ObjectCell::fontSize, real(24)},
        {ObjectCell::charSet, KmfGetCurrentUnicodeMappingCharSet()},
        {ObjectCell::lineSpacing, real(1.2F)},
        {ObjectCell::blendSteps, 15},
    };
    for (const auto& [item, value] : values)
        commands.put(item, value);
    for (const int item :
         {int(ObjectCommands::fromCorner), int(TextCommands::editLetters), int(TextCommands::alignLeft)})
        commands.switchOn(item);
}
} // namespace

PageEditing::PageEditing(const Holder<IVnxDocument>& document, const Holder<IVnxView>& view, HostState::Changed changed)
    : document(document)
    , view(view)
    , ofDocument(Holder<HostState>::take(new HostState([this, changed](int item) {
        // A new angle counts as turning only while the ruler has an end point, that is, during a
        // drag.
        if (item == ObjectCommands::angle) isTurning = ofView->point(ViewCommands::rulerEnd);
        if (item == ObjectCommands::selection) ofView->put(ViewCommands::rulerEnd, 0); // the drag was cancelled
        changed(item);
        if (item == ObjectCommands::defaultTool) showLook(); // changes with each new selection
        // Measures() depends on both the selection and the angle, so its text has to be refreshed
        // as well.
        if (item == ObjectCommands::defaultTool || item == ObjectCommands::angle) changed(ObjectCommands::size);
    })))
    , ofView(Holder<HostState>::take(new HostState([this, changed](int item) {
        if (item != ViewCommands::rulerEnd) return;
        isTurning = false;
        changed(ObjectCommands::size);
    }))) {
    // The callbacks use each other's state objects. Registering starts only here in the body, when
    // both exist.
    loadTools();
    Holder<IVnxUIManager> commands, viewCommands;
    document->GetUIManager(commands.out());
    ofDocument->registerIn(*commands, UIStates::document, documentItems, {});
    setUpNewObjects(*ofDocument);

    view->GetViewUIManager(viewCommands.out(), true);
    ofView->registerIn(*viewCommands, UIStates::view, viewItems, {ViewCommands::rulerStart, ViewCommands::rulerEnd});
    for (const int item : {ViewCommands::copy, ViewCommands::cut, ViewCommands::paste})
        ofView->hide(item);
    uint32_t state = 0;
    view->GetDrawState(&state);
    // Adds its flag to the state that was read, so the others keep their values.
    view->SetDrawState(state | showToolMarks);

    activateTopLayer();

    document->Activate();
    if (const auto tools = Holder<IVnxToolHost>::query(document.get())) tools->LoadProviderTools();
    // The tools have set their own listener, which writes to the status row that all documents share.
    int index = -1;
    // Has to follow LoadProviderTools(), or the tools would replace these listeners again.
    commands->FindState(&UIStates::document, &index);
    for (const int item : {ObjectCommands::angle, ObjectCommands::selection})
        commands->SetListener(index, uint32_t(item), ofDocument.get());
    ofDocument->invoke(ObjectCommands::defaultTool);
}

// New objects belong to the topmost layer, but users can't draw in hidden or locked ones. Since the editor has no list
// of layers, this adds a layer if all are hidden or locked. That alone doesn't make the document modified.
void PageEditing::activateTopLayer() const {
    Holder<IVnxVirtualLayers> layers;
    int highest = 0;
    if (FAILED(document->GetVirtualLayers(layers.out())) || FAILED(layers->GetLayerRange(nullptr, &highest))) return;
    IVnxVirtualLayers* asked = layers.get();
    // Tries the layers from the top down and stops at the first accessible one: with highest = 2,
    // the order is 2, 1, 0. It also gives up if a layer can't be made active.
    for (int layer = highest; layer >= 0; --layer)
        if (FAILED(layers->SetActiveLayer(layer)) || KmfIsActiveLayerAccessible(&asked) != 0) return;
    const UndoPause pause(document.get());
    const std::string name = GetAppText(KPX5Res_ids::LayerAbove);
    using Layers = IVnxVirtualLayers;
    // Both arrays are read in parallel: values[i] belongs to ids[i], and the 4 below is their
    // length. The first value is a bare pointer, so name must live until AddLayer() has returned.
    const int ids[] = {Layers::name, Layers::visible, Layers::printable, Layers::locked};
    intptr_t values[] = {reinterpret_cast<intptr_t>(name.c_str()), true, true, false};
    if (FAILED(layers->AddLayer(highest, &highest, ids, values, 4))) return;
    layers->SetActiveLayer(highest);
    // Clears the flag whatever has set it. Called after the user has edited, this would hide
    // unsaved changes.
    document->SetModified(false);
}

PageEditing::~PageEditing() {
    // Must come first: the callbacks capture this, and the calls below may still cause changes.
    // The state objects can outlive this object if someone else holds a reference.
    for (const auto* commands : {&ofDocument, &ofView})
        (*commands)->forget();
    Activate(false); // makes the tools release the view
    document->Deactivate();
}

void PageEditing::showLook() const {
    // Goes on only if the selection tool is active and the selected object has a text that could
    // be edited.
    if (ofDocument->number(ObjectCommands::currentTool) != ObjectCommands::defaultTool ||
        !(ofDocument->value(ObjectCommands::editText) & IVnxUIManager::enabled))
        return;
    Holder<IVnxSelection> selection;
    Holder<IUnknown> selected;
    Holder<IVnxTextEngine> text;
    if (FAILED(document->GetSelection(selection.out())) || !selection->GetFirstPosition() ||
        FAILED(selection->GetObjectAt(selection->GetFirstPosition(), selected.out())))
        return;
    const auto object = Holder<IVnxDrawObject>::query(selected.get());
    ObjectFrame frame;
    if (!object || object->GetFrame(frame.data()) != S_OK || FAILED(KmfCreateTextEngine(text.out()))) return;
    // The text isn't open for editing, so a temporary engine loads it into the object's frame just
    // to publish its look. If any step fails, the values shown before remain.
    const tagTEXTPLACEMENT place = {TextPlace::inFrame, nullptr, frame[0], frame[1], frame[3], 0, 0};
    text->SetDocument(document.get());
    if (SUCCEEDED(text->Load(&place, object->GetStyle(textRole)))) text->PublishLook();
}

void PageEditing::Activate(bool on) const {
    HWND window = nullptr;
    view->GetHWND(&window);
    // The message goes straight to the view, without passing through the window. No window really
    // changes its activation.
    const MSG heard{window, WM_ACTIVATE, WPARAM(on ? WA_ACTIVE : WA_INACTIVE), 0};
    Holder(view)->ProcessMessage(&heard);
}

std::string PageEditing::Measures() const {
    const int tool = ofDocument->number(ObjectCommands::currentTool);
    const POINT *from = ofView->point(ViewCommands::rulerStart), *to = ofView->point(ViewCommands::rulerEnd);
    const bool isSelecting = tool == ObjectCommands::defaultTool;
    // Without a ruler, only the selection tool has something to measure: the selected objects.
    if (tool == ObjectCommands::editObject || (!to && !isSelecting)) return {};
    if (isTurning) { // to either side; the tool counts up to a full turn
        const auto angle = std::bit_cast<float>(ofDocument->number(ObjectCommands::angle));
        // remainder() maps the angle to -180 to 180, and abs() drops the side: 350 becomes -10 and
        // is shown as 10.0°, 190 is shown as 170.0°.
        return fmt::format("{:.1f}°", std::abs(std::remainder(angle, 360.0F)));
    }

    Holder<IVnxSelection> selection;
    const tagSELECTIONINFO* info = nullptr;
    document->GetSelection(selection.out());
    const bool isAny = selection && selection->GetInfo(&info) == S_OK;
    if (!to && !isAny) return {};
    const RECT selected = isAny ? info->bounds : RECT(), area = to ? boxBetween(*from, *to) : selected;
    // An area as large as the selection but elsewhere means that the objects are being moved. If a
    // selection from (0, 0) to (100, 50) is dragged to (30, 20), both measure 100 by 50, so the
    // position is shown instead of the size.
    const bool isMoved =
        to && isSelecting && area != selected && area.width() == selected.width() && area.height() == selected.height();

    Holder<IVnxUnit> unit;
    Holder<IVnxMapper> mapper;
    POINT origin;
    const char* name = "";
    int decimals = 0;
    double shown[2] = {};
    document->GetUnit(unit.out());
    view->GetDefaultMapper(mapper.out());
    mapper->GetSheetUnit(&origin);
    unit->GetAbbreviation(&name);
    unit->GetPrecision(IVnxUnit::fine, nullptr, &decimals);
    const int32_t place[] = {area.left, area.top}, size[] = {area.width(), area.height()};
    // Positions count from the origin of the sheet; sizes don't depend on it.
    unit->ToUnits(isMoved ? place : size, shown, 2, isMoved ? &origin : nullptr, IVnxMapper::alternateXY);
    // Each number is followed by its count of decimals: 21 and 29.7 with one decimal give "21.0 x
    // 29.7" and the unit, a position "21.0, 29.7".
    return fmt::format("{:.{}f}{}{:.{}f} {}", shown[0], decimals, isMoved ? ", " : " x ", shown[1], decimals, name);
}

bool PageEditing::CanApply() const {
    Holder<IVnxSelection> selection;
    const tagSELECTIONINFO* info = nullptr;
    // Refuses only if the selection tool is active and several objects are selected. With nothing
    // selected, or if the selection can't be read, the answer is true.
    return ofDocument->number(ObjectCommands::currentTool) != ObjectCommands::defaultTool ||
           FAILED(document->GetSelection(selection.out())) || selection->GetInfo(&info) != S_OK || info->objects <= 1;
}

void PageEditing::Apply(int item, std::optional<int32_t> value) const {
    if (!CanApply()) return;
    // Extra references, held until the end because the commands below can have side effects.
    // Locals are destroyed in reverse order, so step ends while the document is still referenced.
    const Holder keptDocument(document);
    const Holder keptCommands(ofDocument);
    const bool isOnlySelected = ofDocument->number(ObjectCommands::currentTool) == ObjectCommands::defaultTool &&
                                ofDocument->value(ObjectCommands::editText) & IVnxUIManager::enabled;
    const UndoStep step(keptDocument.get(), nullptr);
    // For a single selected object with a text, the text is opened and selected as a whole, so
    // that the command affects all of it. Afterwards the selection tool returns. All this happens
    // within the one undo step above.
    if (isOnlySelected) {
        ofDocument->invoke(ObjectCommands::editText);
        ofView->invoke(ViewCommands::selectAll);
    }
    // Without a value, the command is only invoked.
    if (value) ofDocument->put(item, *value); // must come last: a text that begins to be edited sets its own value
    keptCommands->invoke(item);
    if (isOnlySelected) keptCommands->invoke(ObjectCommands::defaultTool);
}
