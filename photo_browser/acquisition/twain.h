// The program's side of scanning: lists the image sources, opens one with its own dialog, and posts each page to the
// parent window as MSG_IMAGE_SCANNED. That window hands on all messages that it gets to ProcessMessage().
#pragma once

#include "photo_browser/acquisition/twain_records.h"

TW_IDENTITY DescribeProgram(const std::string& title); // "Pictures 3.12": its name and version

class CTwain {
public:
    CTwain() = default; // with the scanners of this computer
    explicit CTwain(TwainEntry* entry)
        : given(entry) {}
    virtual ~CTwain();
    CTwain(const CTwain&) = delete;
    CTwain& operator=(const CTwain&) = delete;

    bool OpenSourceManager(HWND parentWindow); // false: there is none, or no window
    bool IsOpen() const { return entry; }
    bool GetNextSource(TW_IDENTITY& source); // the first one when its Id is 0; false at the end
    bool SelectSourceByName(const std::string& name);
    bool Acquire(int count); // -1: as many as the user wants. True: the source is at work
    bool ProcessMessage(MSG message);
    bool IsSourceEnabled() const { return sourceEnabled; }
    uint16_t GetAnswer() const { return answer; } // to the last call: a TwainAnswer
    int GetTransferCount() const { return transferCount; }

protected:
    virtual void DisableSource();
    virtual bool CanCloseSource() { return true; }

private:
    enum class To { Manager, Source };
    bool CallSourceManager(To to, uint32_t group, uint16_t type, uint16_t message, void* data);
    bool SelectDefaultSource();
    bool OpenSource();
    void CloseSource();
    void CloseSourceManager();
    bool EnableSource();
    bool GetCapabilityValue(uint16_t capability, uint32_t& value);
    bool SetCapabilityValue(uint16_t capability, uint16_t value, uint16_t itemType);
    bool agreeOnCount(int count);
    void transferAll();
    bool TransferNative();
    bool EndTransfer();
    void ResetTransfers();

    TwainEntry* const given = nullptr;
    TwainEntry* entry = nullptr;
    TW_IDENTITY program, source;
    TW_STATUS status; // of the last call that failed
    uint16_t answer = TWRC_SUCCESS;
    HWND parent = nullptr;
    bool sourceChosen = false, managerOpen = false, sourceOpen = false, sourceEnabled = false, modalUI = true;
    int transferCount = -1;
};
