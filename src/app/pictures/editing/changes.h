#pragma once

#include "engine/records/graphic_id.h"
#include "engine/records/links.h"
#include "engine/records/placed_graphic.h"
#include "engine/records/rectangles.h"

class XGraphic;

// Changes of placed pictures. The caller holds the Edit, and has the music drawn anew.

// Stores the record. When `to` names another page or cell the picture comes to hang there, behind those that
// it finds, and the key follows. False when there is no room for it.
bool ChangeGraphic(GraphicID& id, const TGRAPHIC& record, const GraphicID& to,
                   LINK_ITEMS_TYPE items = kLinkAll);

// In the window, as the current page is drawn.
EHRECT GetDeviceRect(const XGraphic& graphic);
// Its record once it covers another place of the window. What belongs to an edge that stays keeps its value.
TGRAPHIC WithDeviceRect(const XGraphic& graphic, const EHRECT& device);
