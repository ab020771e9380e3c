// A value, or an error with a code and a plain text. The function that detects an error writes its text; all others
// pass it on unchanged.
#pragma once

#include <cassert>
#include <optional>
#include <string>
#include <utility>
#include <variant>

struct Error {
    int code = -1; // defined by the function that returns it; errno for errors of the system
    std::string text;
};

template <typename T>
class [[nodiscard]] Result {
public:
    Result(T value)
        : content(std::in_place_index<0>, std::move(value)) {}
    Result(Error error)
        : content(std::in_place_index<1>, std::move(error)) {}

    explicit operator bool() const { return content.index() == 0; }
    T& value() & { return std::get<0>(content); }
    const T& value() const& { return std::get<0>(content); }
    // By value, so that "for (x : *list())" keeps the list alive.
    T value() && { return std::get<0>(std::move(content)); }
    T& operator*() & { return value(); }
    const T& operator*() const& { return value(); }
    T operator*() && { return std::move(*this).value(); }
    T* operator->() { return &value(); }
    const T* operator->() const { return &value(); }
    T valueOr(T other) && { return *this ? std::move(*this).value() : std::move(other); }
    const Error& error() const { return std::get<1>(content); }

private:
    std::variant<T, Error> content;
};

template <>
class [[nodiscard]] Result<void> {
public:
    Result() = default;
    Result(Error error)
        : failure(std::move(error)) {}
    explicit operator bool() const { return !failure; }
    const Error& error() const { return *failure; }

private:
    std::optional<Error> failure;
};
