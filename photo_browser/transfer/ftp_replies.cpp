/*
 * Cuts the bytes from a socket into lines and puts lines together into one reply. What arrives
 * after a line's end stays in the reader for the next call, so a connection needs the same reader
 * throughout.
 */
#include "photo_browser/transfer/ftp_replies.h"

#include <algorithm>
#include <cerrno>

namespace {
constexpr size_t longestLine = 8'192, mostLines = 2'000;

bool isDigit(char letter) { return letter >= '0' && letter <= '9'; }
} // namespace

Result<std::string> FtpReplyReader::readLine(const Socket& socket) {
    size_t end = 0;
    while ((end = received.find('\n')) == std::string::npos) {
        // Checked only while the line's end is missing, so a line can be longer by one part: at
        // most 8192 + 1024 bytes.
        if (received.size() > longestLine) return Error{EMSGSIZE, "the server says too much"};
        char part[1024];
        const auto count = socket.receive(part, sizeof part);
        if (!count) return count.error();
        if (*count == 0) return Error{ECONNRESET, "the server has ended the connection"};
        received.append(part, *count);
    }
    std::string line = received.substr(0, end);
    received.erase(0, end + 1);
    std::erase(line, '\r');
    return line;
}

Result<FtpReply> FtpReplyReader::Read(const Socket& socket, const ShowLine& show) {
    std::string code; // marks the last line of a reply with several lines
    for (size_t count = 0; count < mostLines; ++count) {
        const auto line = readLine(socket);
        if (!line) return line.error();
        show(*line);
        // After "230-Welcome", code is "230 " with the space, so "230-More" is only shown and "230
        // Done" ends the reply.
        if (count == 0 && line->size() > 3 && (*line)[3] == '-') {
            code = line->substr(0, 3) + ' ';
        } else if (code.empty() || line->starts_with(code)) {
            const bool isReply = line->size() >= 3 && std::all_of(line->begin(), line->begin() + 3, isDigit);
            return FtpReply{isReply ? (*line)[0] - '0' : 0, *line};
        }
    }
    return Error{EMSGSIZE, "the server says too much"};
}
