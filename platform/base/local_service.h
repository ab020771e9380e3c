// Sends texts from one program of this user to another one that is running and offers a service under a name. Other
// users have no access, and the service ends with its program.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

class LocalService {
public:
    // Called on the service's own thread. Its result is sent back as the answer.
    using Receive = std::function<std::string(const std::string& text)>;
    // Fails if another program offers it already.
    static Result<LocalService> open(std::string_view name, Receive receive);
    LocalService(LocalService&&) noexcept;
    LocalService& operator=(LocalService&&) noexcept;
    ~LocalService();

    // Returns the service's answer; an error if no program offers the service.
    static Result<std::string> send(std::string_view name, std::string_view text);

private:
    struct State;
    explicit LocalService(std::unique_ptr<State> state);
    std::unique_ptr<State> state;
};

#pragma GCC visibility pop
