// What a file server answers: "226 Transfer complete", over several lines where it has more to say.
#pragma once

#include <functional>
#include <string>

#include "platform/base/socket.h"

struct FtpReply {
    int kind = 0;     // the first digit; 0: it makes no sense
    std::string text; // the last line
};

class FtpReplyReader {
public:
    using ShowLine = std::function<void(const std::string& line)>;

    Result<FtpReply> Read(const Socket& socket, const ShowLine& show);
    bool HasData() const { return !received.empty(); } // has come together with an earlier reply

private:
    Result<std::string> readLine(const Socket& socket);

    std::string received;
};
