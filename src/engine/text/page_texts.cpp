#include "engine/text/page_texts.h"

#include <cstddef>
#include <cstring>

#include "engine/records/tags.h"
#include "engine/store/parts/linked_fields.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int16_t kIncis = 2;  // that an assignment takes

constexpr LinkedFields kLinkedFieldsOfPageTexts[] = {
    {offsetof(PageTextAssign, x), offsetof(PageTextAssign, y), 1},
    {offsetof(PageTextAssign, rightX), offsetof(PageTextAssign, rightY), 2},
    {offsetof(PageTextAssign, flags), offsetof(PageTextAssign, flags), 2, kLinkPositions,
     kPageTextOwnRightPlace},
    {offsetof(PageTextAssign, flags), offsetof(PageTextAssign, flags), 3, kLinkHiddenFlags, kPageTextHidden},
};

eOtherKey page_text_key(uint16_t page, int16_t index) {
    return {kPageTextTag, page, int16_t(index * kIncis)};
}
int16_t count_of(uint16_t page) { return int16_t(CountOtherIncis(kPageTextTag, page) / kIncis); }

}  // namespace

bool PageTextAssign::LoadPageTextAssign(uint16_t page, int16_t index, int16_t* count) {
    *this = {};
    const int16_t n = count_of(page);
    if (count) *count = n;
    if (index < 0 || index >= n) return false;
    LoadArrayFromOthers(kPageTextTag, page, page_text_key(page, index).inci, this, sizeof *this);
    return true;
}

bool PageTextAssign::LoadPageTextAssign_Tmx370b5(uint16_t page, int16_t index) {
    *this = {};
    OTHERBLOCK old;
    if (!LoadOther(kPageTextTag, page, index, &old)) return false;
    std::memcpy(static_cast<void*>(this), &old, sizeof old);
    return true;
}

bool PageTextAssign::SweepPageTextAssign(uint16_t& page, int16_t& index) {
    eOtherKey key{kPageTextTag, page, int16_t(index * kIncis + kIncis - 1)};
    if (!key.SweepOthers(kPageTextTag)) return false;
    page = key.cmper;
    index = int16_t(key.inci / kIncis);
    return LoadPageTextAssign(page, index);
}

int16_t PageTextAssign::SavePageTextAssign(uint16_t page, int16_t index, bool force,
                                           LINK_ITEMS_TYPE items) const {
    if (index < 0) {
        index = count_of(page);
    } else {
        UnlinkChangedFields(page_text_key(page, index), this, kLinkedFieldsOfPageTexts, force, items);
    }
    SaveArrayToOthers(kPageTextTag, page, page_text_key(page, index).inci, this, sizeof *this, false);
    return index;
}

void PageTextAssign::Delete(uint16_t page, int16_t index) {
    if (index < 0) {
        DeleteOthersMultiple(kPageTextTag, page);
        return;
    }
    for (int16_t inci = kIncis; inci-- > 0;)
        DeleteOther(kPageTextTag, page, int16_t(page_text_key(page, index).inci + inci));
}

LINK_STATE PageTextAssign::GetLinkState(uint16_t page, int16_t index) {
    return GetFieldsLinkState(page_text_key(page, index), kLinkedFieldsOfPageTexts);
}
void PageTextAssign::SetLinkState(LINK_STATE state, uint16_t page, int16_t index, LINK_ITEMS_TYPE items) {
    SetFieldsLinkState(state, page_text_key(page, index), kLinkedFieldsOfPageTexts, items);
}
