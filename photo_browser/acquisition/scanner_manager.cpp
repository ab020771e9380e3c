/*
 * Plays the part of a TWAIN source manager: entry passes each request to a single ScannerManager,
 * which finds the method for its group, type and message in a table. Opening the manager searches
 * for scanners, opening a source only records it, and enabling it shows its dialog. From then on
 * processEvent tells the application when the dialog has a page, and imageInfo, transfer and
 * endTransfer hand it over. A failing request leaves a condition code behind, which the next
 * status request collects.
 */
#include "photo_browser/acquisition/scanner_manager.h"

#include <algorithm>
#include <map>

#include "photo_browser/acquisition/scan_dialog.h"
#include "photo_browser/acquisition/scanner_search.h"
#include "platform/base/memory_block.h"
#include "platform/graphics/gdi.h"
#include "platform/media/scanner.h"

namespace {
// TWAIN reads this value as "more pages, number unknown", so an exact count must stay below it.
constexpr uint16_t unknownCount = 0xFFFF;

struct OpenSource {
    ScannerInfo scanner;
    // -1 stands for any number of pages.
    int wantedPages = -1;
    std::unique_ptr<CScanDialog> dialog; // exists while the source is enabled
};

class ScannerManager {
public:
    uint16_t answer(TW_IDENTITY* source, uint32_t group, uint16_t type, uint16_t message, void* data);

private:
    using Run = uint16_t (ScannerManager::*)(TW_IDENTITY* source, void* data);
    struct Operation {
        uint32_t group;
        uint16_t type, message;
        Run run;
    };
    static const Operation operations[];

    // Lets a handler record the condition and return in one statement. Results such as TWRC_CANCEL
    // or TWRC_ENDOFLIST aren't failures and leave the status alone.
    uint16_t fail(uint16_t condition) {
        status = condition;
        return TWRC_FAILURE;
    }
    // Returns null for a null source and for one that isn't open. The pointer stays valid while
    // other sources are opened or closed, because a map doesn't move its elements.
    OpenSource* find(const TW_IDENTITY* source) {
        const auto found = source ? sources.find(source->Id) : sources.end();
        return found == sources.end() ? nullptr : &found->second;
    }
    // Null means either that the source isn't open or that it isn't enabled; callers treat both as
    // a wrong order of calls.
    CScanDialog* dialogOf(const TW_IDENTITY* source) {
        OpenSource* const found = find(source);
        return found ? found->dialog.get() : nullptr;
    }
    uint16_t give(size_t index, void* data) const;

    uint16_t openManager(TW_IDENTITY*, void* data);
    // Keeps the scanner list and the open sources; opening the manager again replaces the list.
    uint16_t closeManager(TW_IDENTITY*, void*) { return TWRC_SUCCESS; }
    uint16_t first(TW_IDENTITY*, void* data) { return give(0, data); }
    // Because Ids start at 1, the Id of the previous source is also the index of the next: after
    // Id 1, give(1) fills in the second scanner with Id 2. The Id is passed by value, so it
    // survives when give clears the record.
    uint16_t next(TW_IDENTITY*, void* data) { return give(static_cast<TW_IDENTITY*>(data)->Id, data); }
    uint16_t openSource(TW_IDENTITY*, void* data);
    uint16_t closeSource(TW_IDENTITY*, void* data);
    uint16_t getStatus(TW_IDENTITY*, void* data);
    uint16_t getCapability(TW_IDENTITY* source, void* data);
    uint16_t setCapability(TW_IDENTITY* source, void* data);
    uint16_t enable(TW_IDENTITY* source, void* data);
    uint16_t disable(TW_IDENTITY* source, void* data);
    uint16_t processEvent(TW_IDENTITY* source, void* data);
    uint16_t imageInfo(TW_IDENTITY* source, void* data);
    uint16_t transfer(TW_IDENTITY* source, void* data);
    uint16_t endTransfer(TW_IDENTITY* source, void* data);
    uint16_t resetTransfers(TW_IDENTITY* source, void* data);

    std::vector<ScannerInfo> scanners; // the Id of a source is its index + 1
    // Holds just the sources that are open, by Id.
    std::map<uint32_t, OpenSource> sources;
    // The condition of the last failure. A request that succeeds doesn't reset it; only getStatus
    // does.
    uint16_t status = TWCC_SUCCESS;
};

// Each handler casts data to the record that belongs to its row, so a row and the cast in its
// method must be changed together.
const ScannerManager::Operation ScannerManager::operations[] = {
    {DG_CONTROL, DAT_PARENT, MSG_OPENDSM, &ScannerManager::openManager},
    {DG_CONTROL, DAT_PARENT, MSG_CLOSEDSM, &ScannerManager::closeManager},
    {DG_CONTROL, DAT_IDENTITY, MSG_GETFIRST, &ScannerManager::first},
    {DG_CONTROL, DAT_IDENTITY, MSG_GETDEFAULT, &ScannerManager::first},
    {DG_CONTROL, DAT_IDENTITY, MSG_GETNEXT, &ScannerManager::next},
    {DG_CONTROL, DAT_IDENTITY, MSG_OPENDS, &ScannerManager::openSource},
    {DG_CONTROL, DAT_IDENTITY, MSG_CLOSEDS, &ScannerManager::closeSource},
    {DG_CONTROL, DAT_STATUS, MSG_GET, &ScannerManager::getStatus},
    {DG_CONTROL, DAT_CAPABILITY, MSG_GET, &ScannerManager::getCapability},
    {DG_CONTROL, DAT_CAPABILITY, MSG_SET, &ScannerManager::setCapability},
    {DG_CONTROL, DAT_USERINTERFACE, MSG_ENABLEDS, &ScannerManager::enable},
    {DG_CONTROL, DAT_USERINTERFACE, MSG_DISABLEDS, &ScannerManager::disable},
    {DG_CONTROL, DAT_EVENT, MSG_PROCESSEVENT, &ScannerManager::processEvent},
    {DG_IMAGE, DAT_IMAGEINFO, MSG_GET, &ScannerManager::imageInfo},
    {DG_IMAGE, DAT_IMAGENATIVEXFER, MSG_GET, &ScannerManager::transfer},
    {DG_CONTROL, DAT_PENDINGXFERS, MSG_ENDXFER, &ScannerManager::endTransfer},
    {DG_CONTROL, DAT_PENDINGXFERS, MSG_RESET, &ScannerManager::resetTransfers},
};

uint16_t ScannerManager::answer(TW_IDENTITY* source, uint32_t group, uint16_t type, uint16_t message, void* data) {
    for (const Operation& each : operations)
        if (each.group == group && each.type == type && each.message == message) return (this->*each.run)(source, data);
    return fail(TWCC_BADPROTOCOL);
}

uint16_t ScannerManager::getStatus(TW_IDENTITY*, void* data) {
    // Reading resets the condition, so a second request in a row reports TWCC_SUCCESS.
    static_cast<TW_STATUS*>(data)->ConditionCode = std::exchange(status, TWCC_SUCCESS);
    return TWRC_SUCCESS;
}

// ---- sources --------------------------------------------------------------------------------------------------------

uint16_t ScannerManager::openManager(TW_IDENTITY*, void* data) {
    // The result has two layers: an empty optional means that the user cancelled, an empty Result
    // that the search failed. A successful search with no scanners is accepted here, and
    // MSG_GETFIRST then answers TWRC_ENDOFLIST.
    auto found = SearchScanners(*static_cast<HWND*>(data));
    if (!found) return TWRC_CANCEL;
    if (!*found) return fail(TWCC_BUMMER);
    scanners = std::move(**found);
    return TWRC_SUCCESS;
}

uint16_t ScannerManager::give(size_t index, void* data) const {
    if (index >= scanners.size()) return TWRC_ENDOFLIST;
    auto& source = *static_cast<TW_IDENTITY*>(data);
    // Clears everything the caller left in the record, so that the fields not set below are empty.
    source = {};
    source.Id = uint32_t(index + 1);
    source.ProductName = source.ProductFamily = scanners[index].name;
    return TWRC_SUCCESS;
}

uint16_t ScannerManager::openSource(TW_IDENTITY*, void* data) {
    const auto& source = *static_cast<TW_IDENTITY*>(data);
    // The name selects the device while the Id becomes the key, so callers must keep using the
    // identity they opened. Opening the same Id twice is refused.
    const auto found = std::ranges::find(scanners, source.ProductName, &ScannerInfo::name);
    if (found == scanners.end() || sources.contains(source.Id)) return fail(TWCC_NODS);
    sources[source.Id].scanner = *found; // the device is opened by the dialog
    return TWRC_SUCCESS;
}

uint16_t ScannerManager::closeSource(TW_IDENTITY*, void* data) {
    // Erasing the entry also destroys its dialog if the source is still enabled.
    return sources.erase(static_cast<TW_IDENTITY*>(data)->Id) ? uint16_t(TWRC_SUCCESS) : fail(TWCC_SEQERROR);
}

// The number of pages is the only supported capability.
uint16_t ScannerManager::getCapability(TW_IDENTITY* source, void* data) {
    auto& asked = *static_cast<TW_CAPABILITY*>(data);
    const OpenSource* const open = find(source);
    if (!open || asked.Cap != CAP_XFERCOUNT) return fail(TWCC_BUMMER);
    asked.ConType = TWON_ONEVALUE;
    // By the rules of TWAIN, the application frees this container. If the allocation fails, the
    // lock below is empty and the request fails.
    asked.hContainer = GlobalAlloc(GHND, sizeof(TW_ONEVALUE));
    const BlockLock<TW_ONEVALUE> container(asked.hContainer);
    if (!container) return fail(TWCC_BUMMER);
    *container.get() = {TWTY_INT16, uint16_t(open->wantedPages)};
    return TWRC_SUCCESS;
}

uint16_t ScannerManager::setCapability(TW_IDENTITY* source, void* data) {
    const auto& wanted = *static_cast<TW_CAPABILITY*>(data);
    OpenSource* const open = find(source);
    const BlockLock<TW_ONEVALUE> container(wanted.hContainer);
    const bool isCount = wanted.Cap == CAP_XFERCOUNT && wanted.ConType == TWON_ONEVALUE;
    // The size is checked before Item is read, because the block comes from the application and
    // may be too small.
    if (!open || !isCount || !container || container.size() < sizeof(TW_ONEVALUE)) return fail(TWCC_BUMMER);
    // The count travels as an unsigned 16-bit pattern: -1 is sent as 65535, and the cast turns it
    // back into -1.
    open->wantedPages = int16_t(container->Item);
    return TWRC_SUCCESS;
}

uint16_t ScannerManager::enable(TW_IDENTITY* source, void* data) {
    auto& wanted = *static_cast<TW_USERINTERFACE*>(data);
    OpenSource* const open = find(source);
    if (!open || open->dialog) return fail(TWCC_SEQERROR);
    // The dialog gets the page count here, so a count that is set later has no effect until the
    // source is enabled again.
    open->dialog = std::make_unique<CScanDialog>(open->scanner, open->wantedPages, wanted.hParent);
    if (!open->dialog->Create(wanted.hParent)) {
        // Without this the source would count as enabled, and a second attempt would be refused
        // with TWCC_SEQERROR.
        open->dialog = nullptr;
        return fail(TWCC_BUMMER);
    }
    ShowWindow(*open->dialog, SW_SHOW);
    // Tells the application that the dialog isn't modal; its own message loop must keep running
    // and offer its messages to processEvent.
    wanted.ModalUI = false;
    return TWRC_SUCCESS;
}

uint16_t ScannerManager::disable(TW_IDENTITY* source, void*) {
    OpenSource* const open = find(source);
    if (!open || !open->dialog) return fail(TWCC_SEQERROR);
    // The source stays open and keeps its page count, so it can be enabled again.
    open->dialog = nullptr;
    return TWRC_SUCCESS;
}

// ---- pages ----------------------------------------------------------------------------------------------------------

uint16_t ScannerManager::processEvent(TW_IDENTITY* source, void* data) {
    auto& event = *static_cast<TW_EVENT*>(data);
    const CScanDialog* const dialog = dialogOf(source);
    // Any other message, including input for the dialog's controls, is left to the application to
    // dispatch.
    if (!dialog || event.pEvent->message != CScanDialog::GetNotice()) return TWRC_NOTDSEVENT;
    // A waiting page goes before the end of the session; otherwise the application would be asked
    // to close the source while pages are still left.
    if (dialog->GetPage())
        event.TWMessage = MSG_XFERREADY;
    else if (dialog->IsFinished())
        event.TWMessage = MSG_CLOSEDSREQ;
    return TWRC_DSEVENT;
}

uint16_t ScannerManager::imageInfo(TW_IDENTITY* source, void* data) {
    // Bitmaps store pixels per metre, TWAIN wants them per inch: 11811 * 0.0254 is about 300 dpi.
    // The height is made positive because a negative biHeight only marks a bitmap stored from top
    // to bottom.
    constexpr double metresPerInch = 0.0254;
    const CScanDialog* const dialog = dialogOf(source);
    // Only looks at the page. It remains in the dialog until transfer takes it.
    const BlockLock<BITMAPINFOHEADER> page(dialog ? dialog->GetPage() : nullptr);
    if (!page) return fail(TWCC_SEQERROR);
    *static_cast<TW_IMAGEINFO*>(data) = {.XResolution = page->biXPelsPerMeter * metresPerInch,
                                         .YResolution = page->biYPelsPerMeter * metresPerInch,
                                         .ImageWidth = page->biWidth,
                                         .ImageLength = std::abs(page->biHeight),
                                         .BitsPerPixel = page->biBitCount};
    return TWRC_SUCCESS;
}

uint16_t ScannerManager::transfer(TW_IDENTITY* source, void* data) {
    CScanDialog* const dialog = dialogOf(source);
    if (!dialog || !dialog->GetPage()) return fail(TWCC_SEQERROR);
    *static_cast<HGLOBAL*>(data) = dialog->TakePage();
    return TWRC_XFERDONE;
}

uint16_t ScannerManager::endTransfer(TW_IDENTITY* source, void* data) {
    const CScanDialog* const dialog = dialogOf(source);
    if (!dialog) return fail(TWCC_SEQERROR);
    // Reports the pages still waiting. The cap keeps a large count from looking like the unknown
    // one: 70000 pages are reported as 65534.
    static_cast<TW_PENDINGXFERS*>(data)->Count = uint16_t(std::min<size_t>(dialog->CountPages(), unknownCount - 1));
    return TWRC_SUCCESS;
}

uint16_t ScannerManager::resetTransfers(TW_IDENTITY* source, void* data) {
    CScanDialog* const dialog = dialogOf(source);
    if (!dialog) return fail(TWCC_SEQERROR);
    // Discards the waiting pages but keeps the dialog, so the source remains enabled.
    dialog->DropPages();
    static_cast<TW_PENDINGXFERS*>(data)->Count = 0;
    return TWRC_SUCCESS;
}

// The first parameter, the calling application, is ignored: all callers in the process share one
// list of scanners and one status.
uint16_t entry(TW_IDENTITY*, TW_IDENTITY* source, uint32_t group, uint16_t type, uint16_t message, void* data) {
    // Never destroyed: the dialogs are destroyed with their owner windows.
    static auto* const manager = new ScannerManager;
    return manager->answer(source, group, type, message, data);
}
} // namespace

TwainEntry* GetScannerManager() { return canScan() ? &entry : nullptr; }
