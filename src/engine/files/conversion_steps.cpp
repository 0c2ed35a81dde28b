#include "engine/files/conversion_steps.h"

std::span<const ConversionStep> conversion_steps() { return {}; }
