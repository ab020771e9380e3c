// An FTP client that sends files. It blocks the calling thread; the Patience object limits the waiting time and can
// cancel it.
#pragma once

#include <memory>
#include <stdexcept>

#include "photo_browser/transfer/ftp_logon.h"
#include "photo_browser/transfer/ftp_replies.h"

class CFTPClient {
public:
    class CFTPErrorException : public std::runtime_error {
    public:
        enum Code {
            Failed = 0x100,
            NoAnswer = 0x202,
            ProxyUnknown = 0x300,
            ProxyNotReached = 0x301, // also if it refuses the connection
            ProxyMethod = 0x302,
            ProxyVersion = 0x303, // also if it requires a login
            ProxyLogin = 0x304,   // also for the firewall's login
            HostUnknown = 0x400,
            HostNotReached = 0x401,
            LoginRefused = 0x402,
            FileFailed = 0x600, // only this file or folder has failed; the connection can still be used
            Cancelled = 0x700
        };
        explicit CFTPErrorException(Code code)
            : runtime_error("the file server can't be used")
            , code(code) {}
        const Code code;
    };

    class Callback { // called on the thread that uses the client
    public:
        virtual ~Callback() = default;
        virtual void ShowLine(const std::string& line) = 0; // without passwords
        virtual void ShowProgress(int percent) = 0;         // of the current file
    };

    // The following functions throw a CFTPErrorException.
    explicit CFTPClient(Callback& callback, Patience patience = {});
    void Logon(const FtpLogonRequest& request);
    bool Command(const std::string& text);      // returns whether the server has executed it
    bool Exists(const std::string& remoteName); // also false if the server can't tell
    // Replaces an existing file on the server.
    void Transfer(const std::string& remoteName, const std::string& localPath);
    void Quit();

private:
    void connect(const FtpLogonRequest& request);
    void sendCommand(const std::string& text, const std::string& shown);
    FtpReply readReply();
    void makeBinary();
    uint16_t openPassive();
    bool sendFile(const CProxySocket& data, const std::string& localPath);
    bool awaitArrival(const CProxySocket& data);
    void stopIfCancelled() const;

    Callback& callback;
    const Patience patience;
    CProxySocket control;
    FtpReplyReader replies;
    bool isBinary = false;
};
