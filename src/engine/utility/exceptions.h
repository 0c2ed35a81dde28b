#pragma once

#include <cstdint>
#include <stdexcept>

// Thrown when a window, a palette or the like can't be made. The event loop and main tell its text.
class KCException : public std::runtime_error {
public:
    explicit KCException(const char* text) : std::runtime_error(text) {}
};

class KCNumericException : public KCException {
public:
    KCNumericException(const char* text, int32_t error) : KCException(text), error_(error) {}
    int32_t error() const { return error_; }

private:
    int32_t error_;
};
