#pragma once

#include <functional>

#include "engine/records/graphic_id.h"
#include "engine/records/placed_graphic.h"

// Each placed picture of the current document: those of pages, of measures and of shapes.
void ForEachGraphic(const std::function<void(const GraphicID&, const TGRAPHIC&)>& use);
