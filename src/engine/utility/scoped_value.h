#pragma once

#include <utility>

// A variable has another value until the end of the scope.
template <class Value>
class StValue {
public:
    StValue(Value& variable, Value value) : variable_(variable), before_(std::exchange(variable, value)) {}
    ~StValue() { variable_ = before_; }
    StValue(const StValue&) = delete;
    StValue& operator=(const StValue&) = delete;

private:
    Value& variable_;
    Value before_;
};
