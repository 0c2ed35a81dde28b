#pragma once

#include <memory>

#include "engine/records/graphic_id.h"
#include "engine/records/points.h"

class XFile;

// Places a new picture on a page, in a measure or in a shape of the current document, as the key says, with
// its upper left corner at a place in the window. The key gets its index. Without a file the person is asked
// for one. False when none is chosen, or it holds no picture that can be read; the person is told.
bool MakeGraphic(GraphicID& id, EHPOINT place, std::unique_ptr<XFile> file = nullptr);
