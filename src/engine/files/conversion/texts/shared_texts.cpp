#include <unordered_set>

#include "engine/files/conversion/texts/text_steps.h"
#include "engine/records/text_kinds.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/measure_texts.h"
#include "engine/text/page_texts.h"

namespace {

// Texts were shared by what showed them. Each place but the first gets a copy.
class OwnTexts {
public:
    // The text that a block is to have in place of this one.
    uint16_t own_text(uint16_t text) {
        return own(texts_, text, text, [text] { return CopyRawTextBlock(kBlockText, text); });
    }
    // The block that a page or measure is to show in place of this one.
    uint16_t own_block(uint16_t block) {
        return own(blocks_, block, NEWTEXTBLOCK(block).rawText, [block] { return CopyTextBlock(block); });
    }

private:
    using Numbers = std::unordered_set<uint16_t>;

    template <class Copy>
    uint16_t own(Numbers& used, uint16_t number, uint16_t text, Copy copy) {
        if (number == 0 || used.insert(number).second) return number;
        const size_t length = get_text(kBlockText, text).size();
        if (length > bytes_left_) return number;
        bytes_left_ -= length;
        const uint16_t its_own = copy();
        used.insert(its_own);
        return its_own ? its_own : number;
    }

    Numbers texts_, blocks_;
    size_t bytes_left_ = 64 << 20;  // a long text that many share could fill the memory
};

}  // namespace

void ConvertDuplicateTextBlocks(Conversion&) {
    OwnTexts texts;
    for (uint16_t number = 0; (number = NEWTEXTBLOCK::Sweep(number));) {
        NEWTEXTBLOCK block(number);
        const uint16_t shared = block.rawText;
        block.rawText = texts.own_text(shared);
        if (block.rawText != shared) block.SaveNEWTEXTBLOCK(number);
    }

    PageTextAssign on_page;
    int16_t index = -1;
    for (uint16_t page = 0; on_page.SweepPageTextAssign(page, index);) {
        const uint16_t shared = on_page.textBlock;
        on_page.textBlock = texts.own_block(shared);
        if (on_page.textBlock != shared) on_page.SavePageTextAssign(page, index);
    }

    MeasTextAssign in_measure;
    index = -1;
    for (int16_t staff = 0, measure = 0; MeasTextAssign::SweepAllMeasTextAssign(staff, measure, index);) {
        if (!in_measure.LoadMeasTextAssign(staff, measure, index)) continue;
        const uint16_t shared = in_measure.textBlock;
        in_measure.textBlock = texts.own_block(shared);
        if (in_measure.textBlock != shared) in_measure.SaveMeasTextAssign(staff, measure, index);
    }
}
