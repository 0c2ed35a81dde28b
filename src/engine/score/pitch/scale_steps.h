#pragma once

#include <cstdint>

// What the sources of this folder count with.
namespace scale_steps {

constexpr int kTones = 7;
constexpr int16_t kHighestKey = 127;

// Never negative.
constexpr int modulo(int value, int size) { return (value % size + size) % size; }

}  // namespace scale_steps
