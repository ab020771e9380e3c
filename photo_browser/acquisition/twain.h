// A TWAIN client: lists the sources, opens one with its dialog, and posts each page to the parent window as
// MSG_IMAGE_SCANNED. The parent must pass all its messages to ProcessMessage().
#pragma once

#include "photo_browser/acquisition/twain_records.h"

TW_IDENTITY DescribeProgram(const std::string& title); // title: for example "Pictures 3.12"

class CTwain {
public:
    CTwain() = default; // uses the scanners of this computer
    explicit CTwain(TwainEntry* entry)
        : given(entry) {}
    virtual ~CTwain();
    CTwain(const CTwain&) = delete;
    CTwain& operator=(const CTwain&) = delete;

    // Returns false if there is no source manager or the window doesn't exist.
    bool OpenSourceManager(HWND parentWindow);
    bool IsOpen() const { return entry; }
    bool GetNextSource(TW_IDENTITY& source); // source.Id 0: returns the first one; returns false after the last one
    bool SelectSourceByName(const std::string& name);
    bool Acquire(int count); // count: -1 for any number. Returns whether the source was started
    bool ProcessMessage(MSG message);
    bool IsSourceEnabled() const { return sourceEnabled; }
    uint16_t GetAnswer() const { return answer; } // TwainAnswer of the last call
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
    TW_STATUS status; // of the last failed call
    uint16_t answer = TWRC_SUCCESS;
    HWND parent = nullptr;
    bool sourceChosen = false, managerOpen = false, sourceOpen = false, sourceEnabled = false, modalUI = true;
    int transferCount = -1;
};
