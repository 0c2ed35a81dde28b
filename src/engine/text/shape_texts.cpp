#include "engine/graphics/asks.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/aligned_text.h"
#include "engine/text/text_objects.h"
#include "engine/utility/scoped_value.h"

EFRECT draw_shape_text(const ShapeText& text) {
    const EPOINT at{OVPU(text.at.x), OVPU(text.at.y)};
    const std::string_view stored = get_text(int16_t(text.kind), uint16_t(text.block));
    if (!stored.data()) return EFRECT(at.x, at.y, at.x, at.y);
    ALIGNED_TEXT_BLOCK block;
    block.LoadAlignedTextBlock(stored, at.x, at.y, HRZALIGN(text.horizontal), VRTALIGN(text.vertical),
                               OrvenaFonts[kFontTextBlocks], kColorOfBlock, JUSTIFY(text.justify));
    block.AdjustOffset(0, at.y - (block.m_Offset.y + block.GetFirstBaseline()));
    block.m_Rotation = text.rotation;
    block.m_RotationOrigin = at;
    const StValue part_of_shape(gIllustratorOpts, {});
    if (!GState::CurGState.bounds_only) block.Draw();
    return block.GetBoundRect();
}
