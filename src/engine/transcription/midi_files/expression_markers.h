#pragma once

#include <cstdint>
#include <optional>
#include <string>

// What a text expression tells a program for practising, as the text of a marker. Nothing for one that isn't
// there.
std::optional<std::string> MarkerOfExpression(int16_t number);
