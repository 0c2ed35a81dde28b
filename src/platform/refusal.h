#pragma once

#include <stdexcept>

#include "platform/windows/alerts.h"

namespace platform {

// Thrown where an act can't be done for a reason that a person understands: in place of its own words for
// failures the safety net of handlers shows this alert.
class Refusal : public std::runtime_error {
public:
    explicit Refusal(const Alert& alert) : std::runtime_error(alert.text), alert(alert) {}

    const Alert alert;
};

}  // namespace platform
