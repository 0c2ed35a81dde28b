#include "engine/score/marks/text_blocks.h"

#include <algorithm>
#include <iterator>

#include "engine/records/tags.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr uint16_t kLastBlock = 0xFFFF;

constexpr int16_t old_tag(const char (&letters)[3]) { return int16_t(letters[0] << 8 | letters[1]); }
// By kind.
constexpr int16_t kOldTags[] = {old_tag("ve"), old_tag("ch"), old_tag("se"), old_tag("bl"),
                                old_tag("ss"), old_tag("xp"), old_tag("fi")};

}  // namespace

bool NEWTEXTBLOCK::LoadNEWTEXTBLOCK(uint16_t id) {
    const bool found = ExistTextBlock(id);
    if (found) {
        LoadArrayFromOthers(kTextBlockTag, id, 0, this, sizeof *this);
    } else {
        ClearNEWTEXTBLOCK();
    }
    return found;
}

uint16_t NEWTEXTBLOCK::SaveNEWTEXTBLOCK(uint16_t id) const {
    if (id == 0) id = GetNewTextBlockID();
    if (id != 0) SaveArrayToOthers(kTextBlockTag, id, 0, this, sizeof *this);
    return id;
}

uint16_t NEWTEXTBLOCK::GetNewTextBlockID() { return GetNewOthersCmper(kTextBlockTag, 1, kLastBlock, true); }

uint16_t NEWTEXTBLOCK::Sweep(uint16_t id, bool forward) {
    eOtherKey key{kTextBlockTag, id, forward ? kAfterLastInci : kBeforeFirstInci};
    return key.SweepOthers(kTextBlockTag, 0, forward) ? key.cmper : uint16_t(0);
}

void NEWTEXTBLOCK::SetStandardLayout() {
    shape = 0;
    textX = textY = 0;
    lineSpacing = DefTextLineSpacing;
    layoutFlags = kTextNewPositioning | kTextShowsShape;
    SetWordWrap(DefTextWordWrap);
    SetLineSpacingIsPercent(DefTextLineSpacingIsPercent);
    SetExpandSingleWord(DefTextExpandSingleWord);
    SetJustify(DefTextJustify);
    textTag = kBlockText;
}

int16_t NEWTEXTBLOCK::OldToNewTextTag(int16_t old_tag) {
    const auto* found = std::ranges::find(kOldTags, old_tag);
    return found == std::end(kOldTags) ? int16_t(0) : int16_t(kVerseText + (found - kOldTags));
}
int16_t NEWTEXTBLOCK::NewToOldTextTag(int16_t kind) {
    return kind >= kVerseText && kind <= kFileInfoText ? kOldTags[kind - kVerseText] : int16_t(0);
}
int16_t NEWTEXTBLOCK::GetTextTag() const {
    return NewToOldTextTag(textTag) ? textTag : OldToNewTextTag(textTag);
}
void NEWTEXTBLOCK::SetTextTag(int16_t kind) {
    textTag = kind;
    textTag = GetTextTag();
}

bool NEWTEXTBLOCK::IsFrameDifferent(const NEWTEXTBLOCK& b) const {
    if (shape != b.shape || textX != b.textX || textY != b.textY || frame_inset() != b.frame_inset())
        return true;
    if (shape) return false;
    return width != b.width || height != b.height || frame_line_width() != b.frame_line_width();
}

bool NEWTEXTBLOCK::DeepDiff(const NEWTEXTBLOCK& b) const {
    NEWTEXTBLOCK layout = b;
    layout.rawText = rawText;
    layout.textTag = textTag;
    return layout != *this || (rawText != b.rawText && !CompareRawText(GetTextTag(), rawText, b.rawText));
}

bool NEWTEXTBLOCK::DoesRawTextBlockExist() const {
    return rawText && ::DoesRawTextBlockExist(GetTextTag(), rawText);
}

uint16_t NEWTEXTBLOCK::CopyNEWTEXTBLOCK() const {
    NEWTEXTBLOCK copy = *this;
    if (rawText) copy.rawText = CopyRawTextBlock(GetTextTag(), rawText);
    const uint16_t id = copy.SaveNEWTEXTBLOCK(0);
    if (id == 0) DeleteRawText(GetTextTag(), copy.rawText);
    return id;
}

void NEWTEXTBLOCK::ReverseBytes() { reverse_words(*this); }

bool ExistTextBlock(uint16_t id) { return ExistOther(kTextBlockTag, id); }

uint16_t CopyTextBlock(uint16_t id) {
    NEWTEXTBLOCK block;
    return block.LoadNEWTEXTBLOCK(id) ? block.CopyNEWTEXTBLOCK() : uint16_t(0);
}

bool DeleteTextBlock(uint16_t id) {
    NEWTEXTBLOCK block;
    if (block.LoadNEWTEXTBLOCK(id) && block.rawText) DeleteRawText(block.GetTextTag(), block.rawText);
    return DeleteOthersMultiple(kTextBlockTag, id);
}
