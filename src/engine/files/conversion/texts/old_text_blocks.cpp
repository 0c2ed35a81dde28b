#include "engine/files/conversion/texts/old_text_blocks.h"

#include "engine/files/conversion/early/record_moves.h"
#include "engine/files/conversion/texts/text_steps.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/records/text_kinds.h"
#include "engine/records/units.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"

using namespace conversion;

std::string WithoutCommands(std::string_view text, int16_t font) {
    const TypedRun run{font, std::string(text)};
    return MakeCaretText({&run, 1}, font);
}

uint16_t CreateOldTextBlock(const ORVENAFONT& font, std::string_view text, JUSTIFY justification) {
    const uint16_t number = free_number(kOldTextBlockTag);
    if (number == 0) return 0;
    OldTextBlock block;
    block.text = CreateRawTextBlock(CreateFontFormatString(font.id) + CreateSizeFormatString(font.size) +
                                        CreateEfxFormatString(font.effects) + std::string(text),
                                    kBlockText);
    if (block.text == 0) return 0;
    block.flags = kOldNewPositioning;
    if (justification != kJustifyLeft) {
        OldTextLayout layout;
        layout.flags |= uint16_t(justification);
        block.layout = free_number(kOldTextLayoutTag);
        if (block.layout) SaveOther(kOldTextLayoutTag, block.layout, 0, &layout);
    }
    SaveOther(kOldTextBlockTag, number, 0, &block);
    return number;
}

int16_t GetOldPagePercent(uint16_t page) {
    constexpr int16_t kPercentTag = 263;
    constexpr uint16_t kHasPercent = 0x0800;
    OTHERBLOCK record, percent;
    LoadOther(kPageTag, page, 0, &record);
    if (!(record.words[5] & kHasPercent) || !LoadOther(kPercentTag, page, 0, &percent)) return 100;
    const auto value = int16_t(percent.words[0]);
    return value > 0 ? value : int16_t(100);
}

TextHeights GetFontAscentDescent(const ORVENAFONT& font, int16_t page_percent) {
    const CFontMetrics& metrics = MetricsOf(font);
    float size = float(font.size * kOvpuPerPoint.value);
    if (font.effects & kFontAbsolute) size *= 100.f / float(page_percent);
    return {saturated<int16_t>(rounded(metrics.ascent(size))),
            saturated<int16_t>(rounded(metrics.descent(size) + metrics.leading(size)))};
}

namespace {

// The shapes that a text flows in become one.
class JoinedShapes {
public:
    void join(OldTextLayout& layout) {
        EGraphicsPath path;
        if (path.LoadShape(int16_t(layout.shape)))
            for (eOtherKey key; key.SweepOthers(kShapeListTag, layout.moreShapes);) append_list(path, key);
        layout.shape = uint16_t(path.SaveShape(0));
        layout.moreShapes = 0;
    }

private:
    static constexpr int16_t kShapeListTag = 248;

    void append_list(EGraphicsPath& path, const eOtherKey& key) {
        OTHERBLOCK shapes;
        LoadOther(key, &shapes);
        for (const uint16_t shape : shapes.words) {
            if (shape == 0 || instructions_left_ <= 0) return;
            const EGraphicsPath other{int16_t(shape)};
            instructions_left_ -= 1 + other.instructions.count();
            path.AppendPath(other);
        }
    }

    int32_t instructions_left_ = 1 << 20;  // lists that many layouts share could fill the memory
};

}  // namespace

// Fields that had no meaning until now get one.
void ConvertTextBlocks(Conversion&) {
    change_others<OldTextBlock>(
        kOldTextBlockTag, [](OldTextBlock& block) { block = {.text = block.text, .layout = block.layout}; });
    for (eOtherKey key; key.SweepOthers(kPageTextTag);) {
        OldPageText text;
        LoadOther(key, &text);
        text.firstPage = text.lastPage = int16_t(key.cmper);
        text.flags = 0;
        SaveOther(key.tag, key.cmper, key.inci, &text);
    }
    change_others(kPageTag, [](OTHERBLOCK& page) { page.words[5] &= 0xFAFF; });
    JoinedShapes shapes;
    change_others<OldTextLayout>(kOldTextLayoutTag, [&shapes](OldTextLayout& layout) {
        if (layout.moreShapes) shapes.join(layout);
    });
}

void ConvertTextBlocksAgain(Conversion&) {
    constexpr int16_t kOldEntryTextTag = 1077;
    for (eOtherKey key; key.SweepOthers(kOldTextBlockTag); key.inci = kAfterLastInci) {
        OldTextBlock old;
        LoadOther(kOldTextBlockTag, key.cmper, 0, &old);
        OldTextLayout layout;
        if (!LoadOther(kOldTextLayoutTag, old.layout, 0, &layout)) layout = {};

        NEWTEXTBLOCK block;
        block.rawText = old.text;
        block.width = old.width;
        block.height = old.height;
        block.shape = layout.shape;
        block.lineSpacing = layout.lineSpacing;
        block.textX = layout.textX;
        block.textY = layout.textY;
        block.layoutFlags = layout.flags & (OldTextLayout().flags | 3);
        block.SetPositioning((old.flags & kOldNewPositioning) != 0);
        block.SaveNEWTEXTBLOCK(key.cmper);
    }
    SweepDeleteOthers(kOldTextBlockTag);
    SweepDeleteOthers(kOldTextLayoutTag);
    SweepDeleteDetails(kOldEntryTextTag);
}
