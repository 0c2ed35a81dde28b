#include "app/pictures/placing.h"
#include "app/tools/asks.h"
#include "engine/files/references/xfile.h"
#include "engine/records/tags.h"
#include "engine/score/attached/placed_graphics.h"

bool ChooseShapeGraphic(EHPOINT place, int32_t& number, EPOINT& size) {
    GraphicID id = MakeGraphicID(kShapeGraphicTag, GetNewShapeGraphicCmper(), -2, -1);
    TGRAPHIC record;
    if (id.cmper == 0 || !MakeGraphic(id, place) || !LoadRecord(id, record)) return false;
    number = id.cmper;
    size = {OVPU(record.width), OVPU(record.height)};
    return true;
}
