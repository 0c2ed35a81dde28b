#include "app/editing/care/text_references.h"

#include <ranges>
#include <vector>

#include "engine/libraries/definitions/record_changes.h"
#include "engine/score/marks/expressions.h"
#include "engine/score/marks/text_blocks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_record.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/caret_text.h"
#include "engine/text/measure_texts.h"
#include "engine/text/page_texts.h"

namespace {

// Whether a reference to the block is to go. An empty one is deleted by that.
bool drop_text_block(uint16_t block, bool remove_empty) {
    if (!remove_empty) return !ExistTextBlock(block);
    if (GetVisibleTextLength(block)) return false;
    if (block) DeleteTextBlock(block);
    return true;
}

void check_name_references(bool remove_empty) {
    const auto check = [=](auto& named) {
        for (int16_t* name : {&named.fullNameBlock, &named.abbrevNameBlock})
            if (*name && drop_text_block(uint16_t(*name), remove_empty)) *name = 0;
    };
    for (const OtherTag tag : {kStaffTag, kStaffStyleTag})
        ChangeRecords<STAFFSPEC_BASE>(tag, kFirstRecordOnly, check);
    ChangeRecords<NEWGROUP>(kStaffGroupTag, kFirstRecordOnly, check);
}

void check_page_texts(bool remove_empty) {
    std::vector<eOtherKey> dropped;
    ChangeRecords<PageTextAssign>(kPageTextTag, kRecordsInARow,
                                  [&](PageTextAssign& text, const eOtherKey& key) {
                                      if (drop_text_block(text.textBlock, remove_empty))
                                          dropped.push_back(key);
                                  });
    for (const eOtherKey& key : dropped | std::views::reverse)
        PageTextAssign::Delete(key.cmper, int16_t(key.inci / int(sizeof(PageTextAssign) / kOtherSize)));
}

void check_measure_texts(bool remove_empty) {
    std::vector<eDetailKey> dropped;
    ChangeRecords<MeasTextAssign>(kMeasureTextTag, kRecordsInARow,
                                  [&](MeasTextAssign& text, const eDetailKey& key) {
                                      if (drop_text_block(text.textBlock, remove_empty))
                                          dropped.push_back(key);
                                  });
    for (const eDetailKey& key : dropped | std::views::reverse) {
        MeasTextAssign::Delete(int16_t(key.cmper1), int16_t(key.cmper2), key.inci);
        MSPEC measure;
        if (eDetailKey().SweepDetails(kMeasureTextTag, 0, key.cmper2) ||
            !measure.LoadMSPEC(int16_t(key.cmper2)))
            continue;
        set_bits(measure.flags2, kHasMeasureText, false);
        measure.SaveMSPEC();
    }
}

}  // namespace

int32_t GetVisibleTextLength(uint16_t id) {
    NEWTEXTBLOCK block;
    if (!id || !block.LoadNEWTEXTBLOCK(id)) return 0;
    int32_t length = 0;
    for (CaretTextReader piece(get_text(block.GetTextTag(), block.rawText), {}); piece.next();)
        length += piece.insert.tag ? 1 : int32_t(piece.characters.size());
    return length;
}

void CheckTextReferences(bool remove_empty, bool with_expressions) {
    if (!remove_empty)
        ChangeRecords<NEWTEXTBLOCK>(kTextBlockTag, kFirstRecordOnly, [](NEWTEXTBLOCK& block) {
            if (!block.DoesRawTextBlockExist()) block.rawText = 0;
        });
    check_name_references(remove_empty);
    check_page_texts(remove_empty);
    check_measure_texts(remove_empty);
    if (with_expressions)
        ChangeRecords<TextExprDef>(kTextExpressionTag, kFirstRecordOnly, [](TextExprDef& expression) {
            if (!ExistTextBlock(expression.text_block())) expression.content = 0;
        });
}
