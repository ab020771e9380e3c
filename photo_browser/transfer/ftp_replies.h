// Reads the replies of an FTP server, for example "226 Transfer complete". They can have several lines.
#pragma once

#include <functional>
#include <string>

#include "platform/base/socket.h"

struct FtpReply {
    int kind = 0;     // the first digit; 0 if the reply is invalid
    std::string text; // the last line
};

class FtpReplyReader {
public:
    using ShowLine = std::function<void(const std::string& line)>;

    Result<FtpReply> Read(const Socket& socket, const ShowLine& show);
    bool HasData() const { return !received.empty(); } // whether further data has arrived together with the last reply

private:
    Result<std::string> readLine(const Socket& socket);

    std::string received;
};
