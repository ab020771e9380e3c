// Texts from one program of this user to another that runs already, by the name of a service. Other users can't reach
// it, and it goes with its program.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "platform/base/result.h"

#pragma GCC visibility push(default)

class LocalService {
public:
    // Called on a thread of the service's own. The answer goes back to the sender.
    using Receive = std::function<std::string(const std::string& text)>;
    static Result<LocalService> open(std::string_view name, Receive receive); // fails when another program has it
    LocalService(LocalService&&) noexcept;
    LocalService& operator=(LocalService&&) noexcept;
    ~LocalService();

    // The answer of the program that has the service; an error when there is none.
    static Result<std::string> send(std::string_view name, std::string_view text);

private:
    struct State;
    explicit LocalService(std::unique_ptr<State> state);
    std::unique_ptr<State> state;
};

#pragma GCC visibility pop
