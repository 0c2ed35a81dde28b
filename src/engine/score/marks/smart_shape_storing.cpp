#include <algorithm>
#include <cstring>

#include "engine/records/measure_data.h"
#include "engine/records/tags.h"
#include "engine/score/marks/smart_shape.h"
#include "engine/score/marks/smart_shape_fields.h"
#include "engine/score/stored_words.h"
#include "engine/store/current_document.h"
#include "engine/store/parts/link_masks.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace {

constexpr int16_t kIncis = 8;
constexpr size_t kBytes = 92, kBytesWithoutLyrics = 84, kBytesWithoutNotes = 76;
constexpr size_t kWordsOfInci = kOtherSize / sizeof(uint16_t);
using Words = std::array<uint16_t, kIncis * kWordsOfInci>;

Words words_of(const SMARTSHAPE_DATA& shape) {
    return ToStoredWords<Words().size()>(shape, kSmartShapeFields);
}

OTHERBLOCK inci_of(const Words& words, int inci) {
    OTHERBLOCK block;
    std::memcpy(block.words, &words[inci * kWordsOfInci], kOtherSize);
    return block;
}

bool load(SMARTSHAPE& shape, uint16_t number, size_t bytes) {
    Words words{};
    shape = {};
    if (LoadArrayFromOthers(kSmartShapeTag, number, 0, words.data(), bytes) < bytes) return false;
    FromStoredWords(words, shape, kSmartShapeFields);
    shape.number = number;
    // Walks from one end to the other count in 16 bits.
    for (SSENDPT* end : {&shape.start.point, &shape.end.point})
        end->measure = std::min(end->measure, kMostMeasures);
    return true;
}

// ---- What linked parts have for themselves, as records whose bits are set there.

constexpr AdjustmentFlags kOwnFlags{0xFFFF};
constexpr SSCTLPTADJ kOwnControls{-1, -1, -1, -1, kOwnFlags};

// How far an end lies beside its time in a measure is the same everywhere.
SSTERMSEG own_end(bool on_measures) {
    return {{}, {int16_t(on_measures ? 0 : -1), -1, kOwnFlags}, kOwnControls, {-1, -1, kOwnFlags}};
}

SMARTSHAPE_DATA own_items(bool on_measures, LINK_ITEMS_TYPE items) {
    SMARTSHAPE_DATA own;
    if (items != kLinkHiddenFlags) {
        own = {-1, SS_ENGRAVER_SLUR_STATE, own_end(on_measures), own_end(on_measures), kOwnControls};
        own.properties = kBendDirectionMask;
    }
    if (items != kLinkPositions) own.properties |= kShapeHidden;
    return own;
}

bool EqualIgnoringAttachPts(const SSTERMSEG& a, const SSTERMSEG& b, bool on_measures) {
    const bool same_end = on_measures ? a.adjustment.y == b.adjustment.y
                                      : a.point.position == b.point.position && a.adjustment == b.adjustment;
    return same_end && a.controls == b.controls && a.breakAdjustment == b.breakAdjustment;
}

SMARTSHAPE_DATA own_changes(const SMARTSHAPE& stored, const SMARTSHAPE& now) {
    const bool on_measures = now.is_on_measures();
    const uint16_t properties = stored.properties ^ now.properties;
    const bool other_kind = stored.kind != now.kind, other_bend = properties & kBendDirectionMask;
    const bool turned = other_kind || other_bend;
    SMARTSHAPE_DATA own;
    if (other_kind) own.kind = -1;
    if ((stored.flags ^ now.flags) & SS_ENGRAVER_SLUR_STATE) own.flags = SS_ENGRAVER_SLUR_STATE;
    if (turned || !EqualIgnoringAttachPts(stored.start, now.start, on_measures))
        own.start = own_end(on_measures);
    if (turned || !EqualIgnoringAttachPts(stored.end, now.end, on_measures)) own.end = own_end(on_measures);
    if (turned || stored.controls != now.controls) own.controls = kOwnControls;
    own.properties = uint16_t((other_bend ? kBendDirectionMask : 0) | (properties & kShapeHidden));
    return own;
}

// Calls `use` with each inci's key, its bits of these, and all others.
template <class Use>
void for_each_inci(uint16_t number, const SMARTSHAPE_DATA& bits, Use use) {
    const Words words = words_of(bits);
    for (int16_t inci = 0; inci < kIncis; ++inci) {
        const OTHERBLOCK these = inci_of(words, inci);
        OTHERBLOCK others = these;
        for (uint16_t& word : others.words) word = uint16_t(~word);
        use(eOtherKey{kSmartShapeTag, number, inci}, these, others);
    }
}

void set_link_state(uint16_t number, const SMARTSHAPE_DATA& bits, LINK_STATE state) {
    for_each_inci(number, bits, [&](const eOtherKey& key, const OTHERBLOCK& these, const OTHERBLOCK& others) {
        SetOtherLinkState(key, state == kLinked ? nullptr : &these, &others);
    });
}

}  // namespace

bool SMARTSHAPE::Load(uint16_t from) { return load(*this, from, kBytes); }
bool SMARTSHAPE::Load_PreTmxR5(uint16_t from) { return load(*this, from, kBytesWithoutNotes); }
bool SMARTSHAPE::Load_PreTmxR9(uint16_t from) { return load(*this, from, kBytesWithoutLyrics); }

void SMARTSHAPE::Save(uint16_t to, bool force, LINK_ITEMS_TYPE items) const {
    if (!to) return;
    const bool in_part = CurrOrvenaDocClass::CurrentOrvenaPart != 0;
    if (!in_part && force) set_link_state(to, own_items(is_on_measures(), items), kUnlinked);
    if (SMARTSHAPE stored; in_part && !force && stored.Load(to))
        set_link_state(to, own_changes(stored, *this), kUnlinked);
    SaveArrayToOthers(kSmartShapeTag, to, 0, words_of(*this).data(), kBytes);
}

bool SMARTSHAPE::Exist(uint16_t number) { return ExistOther(kSmartShapeTag, number); }
uint16_t SMARTSHAPE::NewSmartShapeNum() { return GetNewOthersCmper(kSmartShapeTag, 1, UINT16_MAX, true); }

bool SMARTSHAPE::Sweep(uint16_t& number, bool forward) {
    eOtherKey key{kSmartShapeTag, number, forward ? kAfterLastInci : int16_t(0)};
    if (!number && !forward) key = {kSmartShapeTag, UINT16_MAX, kAfterLastInci};
    const bool found = key.SweepOthers(kSmartShapeTag, 0, forward);
    number = found ? key.cmper : uint16_t(0);
    return found;
}

LINK_STATE SMARTSHAPE::GetLinkState() const {
    bool linked = true;
    for_each_inci(number, own_items(is_on_measures(), kLinkAll),
                  [&](const eOtherKey& key, const OTHERBLOCK&, const OTHERBLOCK& others) {
                      linked &= GetOtherLinkState(key, nullptr, &others) >= kLinked;
                  });
    return linked ? kLinked : kPartlyLinked;
}

void SMARTSHAPE::SetLinkState(LINK_STATE state, LINK_ITEMS_TYPE items) const {
    if (state == kLinked || state == kUnlinked)
        set_link_state(number, own_items(is_on_measures(), items), state);
}

// ---- centres

bool CENTERSHAPE::LoadCenterSmartShape(uint16_t shape, uint16_t centre) {
    if (shape && centre &&
        LoadArrayFromDetails(kSmartShapeCentreTag, shape, centre, 0, this, sizeof *this) >= sizeof *this)
        return true;
    *this = {};
    return false;
}

void CENTERSHAPE::SaveCenterSmartShape(uint16_t shape, uint16_t centre) const {
    if (shape && centre) SaveArrayToDetails(kSmartShapeCentreTag, shape, centre, 0, this, sizeof *this);
}

void CENTERSHAPE::DeleteCenterSmartShape(uint16_t shape, uint16_t centre) {
    DeleteDetailsMultiple(kSmartShapeCentreTag, shape, centre);
}

uint16_t CENTERSHAPE::NewCenterSmartShapeNum(uint16_t shape) {
    return GetNewDetailsCmp2(kSmartShapeCentreTag, shape, 1);
}

bool CENTERSHAPE::Sweep(uint16_t shape, uint16_t& centre) {
    eDetailKey key{kSmartShapeCentreTag, shape, centre, kAfterLastInci};
    const bool found = shape && key.SweepDetails(kSmartShapeCentreTag, shape);
    centre = found ? key.cmper2 : uint16_t(0);
    return found;
}
