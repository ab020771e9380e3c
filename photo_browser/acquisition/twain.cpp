/*
 * Takes pages from a scanner through the TWAIN manager. Starting goes step by step: open the
 * manager, choose and open a source, agree on the number of pages, enable the source; flags record
 * each step, so that closing can undo them in reverse. Messages of the parent window then tell
 * when pages are ready, and these are posted to that window one after the other. Requests pass
 * through CallSourceManager(), which leaves the result in answer for callers that must tell more
 * than success from failure.
 */
#include "photo_browser/acquisition/twain.h"

#include <charconv>

#include "KPX5Res_program_ids.h"
#include "interface/own_messages.h"
#include "photo_browser/acquisition/scanner_manager.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/scanning.h"
#include "platform/base/memory_block.h"
#include "platform/base/text.h"
#include "platform/windows/window.h"

// Splits the title at its first digit: "Pictures 3.12" gives the name "Pictures", the Info "3.12"
// and the numbers 3 and 12. Without a digit, std::min() turns npos into the length, as substr()
// would throw for npos.
TW_IDENTITY DescribeProgram(const std::string& title) {
    const size_t digit = std::min(title.find_first_of("0123456789"), title.size());
    TW_IDENTITY program;
    program.Manufacturer = "KAVEX software";
    program.ProductName = program.ProductFamily = trimText(title.substr(0, digit));
    TW_VERSION& version = program.Version;
    version.Info = title.substr(digit);
    const char *at = version.Info.data(), *const end = at + version.Info.size();
    // from_chars() leaves a number as it is, here 0, if there are no digits or the value exceeds
    // 65535.
    at = std::from_chars(at, end, version.MajorNum).ptr;
    if (at != end && *at == '.') std::from_chars(at + 1, end, version.MinorNum);
    return program;
}

// During destruction, the virtual DisableSource() that this leads to is the one of this class; an
// override in a derived class is no longer reached.
CTwain::~CTwain() { CloseSourceManager(); }

bool CTwain::CallSourceManager(To to, uint32_t group, uint16_t type, uint16_t message, void* data) {
    // Preset, so that without an entry point callers don't take the answer of an earlier call for
    // this one.
    answer = TWRC_FAILURE;
    if (!entry) return false;
    TW_IDENTITY* const destination = to == To::Source ? &source : nullptr;
    answer = entry(&program, destination, group, type, message, data);
    // Calls entry directly, so that answer survives. Results such as TWRC_XFERDONE come here too
    // and make the method return false.
    if (answer != TWRC_SUCCESS) entry(&program, destination, DG_CONTROL, DAT_STATUS, MSG_GET, &status);
    return answer == TWRC_SUCCESS;
}

// ---- the manager ----------------------------------------------------------------------------------------------------

bool CTwain::OpenSourceManager(HWND parentWindow) {
    if (entry) return true;
    if (!IsWindow(parentWindow)) return false;
    parent = parentWindow;
    entry = given ? given : GetScannerManager();
    if (!entry) return false;
    program = DescribeProgram(GetAppText(KPX5Res_ids::ProgramName));
    managerOpen = CallSourceManager(To::Manager, DG_CONTROL, DAT_PARENT, MSG_OPENDSM, &parent);
    return true;
}

void CTwain::CloseSourceManager() {
    if (!managerOpen) return;
    // The source has to be closed while the manager is still open to take the request.
    CloseSource();
    CallSourceManager(To::Manager, DG_CONTROL, DAT_PARENT, MSG_CLOSEDSM, &parent);
    managerOpen = false;
}

bool CTwain::GetNextSource(TW_IDENTITY& next) {
    return CallSourceManager(To::Manager, DG_CONTROL, DAT_IDENTITY, next.Id == 0 ? MSG_GETFIRST : MSG_GETNEXT, &next);
}

bool CTwain::SelectSourceByName(const std::string& name) {
    // The same record goes back in each round, as its Id tells where the list continues. Without a
    // match, the earlier choice stays.
    for (TW_IDENTITY each; GetNextSource(each);) {
        if (each.ProductName != name) continue;
        source = each;
        sourceChosen = true;
        return true;
    }
    return false;
}

bool CTwain::SelectDefaultSource() {
    sourceChosen = CallSourceManager(To::Manager, DG_CONTROL, DAT_IDENTITY, MSG_GETDEFAULT, &source);
    return sourceChosen;
}

// ---- a source -------------------------------------------------------------------------------------------------------

bool CTwain::OpenSource() {
    if (!managerOpen || (!sourceChosen && !SelectDefaultSource())) return false;
    sourceOpen = CallSourceManager(To::Manager, DG_CONTROL, DAT_IDENTITY, MSG_OPENDS, &source);
    return sourceOpen;
}

void CTwain::CloseSource() {
    if (!sourceOpen) return;
    DisableSource();
    CallSourceManager(To::Manager, DG_CONTROL, DAT_IDENTITY, MSG_CLOSEDS, &source);
    sourceOpen = false;
}

bool CTwain::EnableSource() {
    if (!sourceOpen) return false;
    if (sourceEnabled) return true;
    TW_USERINTERFACE userInterface{.hParent = parent};
    sourceEnabled = CallSourceManager(To::Source, DG_CONTROL, DAT_USERINTERFACE, MSG_ENABLEDS, &userInterface);
    modalUI = !sourceEnabled || userInterface.ModalUI;
    return sourceEnabled;
}

void CTwain::DisableSource() {
    if (!sourceEnabled) return;
    TW_USERINTERFACE userInterface{.hParent = parent};
    CallSourceManager(To::Source, DG_CONTROL, DAT_USERINTERFACE, MSG_DISABLEDS, &userInterface);
    sourceEnabled = TwainAcquireActive = false;
}

bool CTwain::GetCapabilityValue(uint16_t capability, uint32_t& value) {
    TW_CAPABILITY asked{.Cap = capability};
    if (!sourceOpen || !CallSourceManager(To::Source, DG_CONTROL, DAT_CAPABILITY, MSG_GET, &asked)) return false;
    bool isValue = false;
    // The lock ends with this block, before the memory is freed. A container of another type or a
    // smaller one leaves value unchanged.
    if (const BlockLock<TW_ONEVALUE> container(asked.hContainer); container) {
        isValue = asked.ConType == TWON_ONEVALUE && container.size() >= sizeof(TW_ONEVALUE);
        if (isValue) value = container->Item;
    }
    GlobalFree(asked.hContainer);
    return isValue;
}

bool CTwain::SetCapabilityValue(uint16_t capability, uint16_t value, uint16_t itemType) {
    if (!sourceOpen) return false;
    TW_CAPABILITY wanted{capability, TWON_ONEVALUE, GlobalAlloc(GHND, sizeof(TW_ONEVALUE))};
    if (const BlockLock<TW_ONEVALUE> container(wanted.hContainer); container)
        *container.get() = {itemType, value};
    else
        return false;
    const bool isSet = CallSourceManager(To::Source, DG_CONTROL, DAT_CAPABILITY, MSG_SET, &wanted);
    GlobalFree(wanted.hContainer);
    return isSet;
}

// A source may accept only another number, which is then read and confirmed. If it doesn't support this capability, it
// returns one page.
bool CTwain::agreeOnCount(int count) {
    // -1 is sent as 65535 and turned back into -1 at the end. If the source answers
    // TWRC_CHECKSTATUS because it wants 3, for example, 3 is read and set again. If no agreement
    // is reached, transferCount stays as it was.
    uint32_t value = uint16_t(count);
    if (!SetCapabilityValue(CAP_XFERCOUNT, uint16_t(value), TWTY_INT16)) {
        if (answer == TWRC_FAILURE) {
            transferCount = 1;
            return true;
        }
        if (answer != TWRC_CHECKSTATUS || !GetCapabilityValue(CAP_XFERCOUNT, value) ||
            !SetCapabilityValue(CAP_XFERCOUNT, uint16_t(value), TWTY_UINT16))
            return false;
    }
    transferCount = int16_t(value);
    return true;
}

bool CTwain::Acquire(int count) {
    if (!sourceOpen && !OpenSource()) return false;
    // The number is agreed on first, since TWAIN expects capabilities to be set before the source
    // is enabled.
    if (!agreeOnCount(count) || !EnableSource()) return false;
    TwainAcquireActive = true;
    return true;
}

// ---- pages ----------------------------------------------------------------------------------------------------------

bool CTwain::ProcessMessage(MSG message) {
    if (!sourceEnabled) return false;
    TW_EVENT event{&message};
    CallSourceManager(To::Source, DG_CONTROL, DAT_EVENT, MSG_PROCESSEVENT, &event);
    if (answer == TWRC_NOTDSEVENT) return false;
    if (event.TWMessage == MSG_XFERREADY) transferAll();
    if (event.TWMessage == MSG_CLOSEDSREQ && CanCloseSource()) CloseSource();
    return false;
}

void CTwain::transferAll() {
    TW_IMAGEINFO info;
    do {
        // The standard requires this request before each transfer.
        if (!CallSourceManager(To::Source, DG_IMAGE, DAT_IMAGEINFO, MSG_GET, &info)) return ResetTransfers();
    } while (TransferNative());
}

// Returns whether further pages are waiting.
bool CTwain::TransferNative() {
    HGLOBAL page = nullptr;
    CallSourceManager(To::Source, DG_IMAGE, DAT_IMAGENATIVEXFER, MSG_GET, &page);
    // Compares answer, because the call returns false even for a finished page. After a cancelled
    // page, EndTransfer() still moves on to the next one.
    if (answer == TWRC_FAILURE) {
        ResetTransfers();
        return false;
    }
    // Once posted, the page belongs to the receiver, so it's freed here only if posting fails.
    if (answer == TWRC_XFERDONE && page && !PostMessage(parent, MSG_IMAGE_SCANNED, 0, LPARAM(page))) GlobalFree(page);
    return EndTransfer();
}

bool CTwain::EndTransfer() {
    TW_PENDINGXFERS pending;
    // An unknown count, 0xFFFF, also lets another transfer be tried; a failed request ends the
    // loop.
    return CallSourceManager(To::Source, DG_CONTROL, DAT_PENDINGXFERS, MSG_ENDXFER, &pending) && pending.Count != 0;
}

void CTwain::ResetTransfers() {
    TW_PENDINGXFERS pending;
    CallSourceManager(To::Source, DG_CONTROL, DAT_PENDINGXFERS, MSG_RESET, &pending);
}
