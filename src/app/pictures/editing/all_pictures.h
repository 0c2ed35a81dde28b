#pragma once

#include <functional>
#include <string>

#include "engine/records/graphic_id.h"
#include "engine/records/placed_graphic.h"

// Each placed picture of the current document: those of pages, of measures and of shapes.
void ForEachGraphic(const std::function<void(const GraphicID&, const TGRAPHIC&)>& use);

// The files of those that are missing, or of the others: a line for each, and one more where it was found if
// that isn't where the document has it.
std::string ReportGraphics(bool missing);
