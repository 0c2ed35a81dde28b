#include "engine/score/marks/smart_shape.h"

#include <utility>

#include "engine/records/connection_styles.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/line_styles.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"

namespace {

enum AdjustmentBits : uint16_t {
    SS_CONTEXT_ENTCNCT_MASK = 0x00FF,
    kMadeBelow = 0x0100,
    kMadeAbove = 0x0200,
    SSENDPTADJ_ON = 0x4000,
};

// Of two bits, one alone says something.
SMARTDIR direction_of(uint16_t bits, uint16_t below, uint16_t above) {
    return SMARTDIR(int((bits & above) != 0) - int((bits & below) != 0));
}

bool starts_horizontal(PRESET_SMART_SHAPE kind, uint16_t line_style) {
    const ShapeKind& traits = GetShapeKind(kind);
    if (traits.has(kKindIsHairpin)) return DefCrescHorizontal;
    if (traits.newStyle && traits.has(kKindMayBeHorizontal)) return SSLINESTYLE(line_style).has(SLS_MAKEHORZ);
    return traits.has(kKindStartsHorizontal);
}

void clear_adjustments(SSTERMSEG& end) { end = {.point = end.point}; }

int middle_height(const SMARTSHAPE& shape) {
    const int start = shape.start.adjustment.y;
    return shape.has(kHorizontalShape) ? start : (start + shape.end.adjustment.y) / 2;
}

void take_time(SSTERMSEG& end, const SSTERMSEG& other) {
    end.point.measure = other.point.measure;
    end.point.position = other.point.position;
}

int16_t highest_note_id(int32_t number) {
    const HENTRY entry(number);
    for (int i = entry.numNotes; i-- > 0;)
        if (entry.notes[i].id()) return int16_t(entry.notes[i].id());
    return kNoNoteID;
}

}  // namespace

bool SS_CONTEXT::InvertEntryConnectContext() {
    constexpr std::pair<int16_t, int16_t> kBelowAndAbove[] = {{kStemBottomRight, kStemTopRight},
                                                              {kStemBottomLeft, kStemTopLeft},
                                                              {kEntryBottomLeft, kEntryTopRight}};
    for (const auto& [below, above] : kBelowAndAbove) {
        const SS_CONTEXT under{kShapeBelow, below}, over{kShapeAbove, above};
        if (*this != under && *this != over) continue;
        *this = *this == under ? over : under;
        return true;
    }
    return false;
}

bool AdjustmentFlags::is_on() const { return (bits & SSENDPTADJ_ON) != 0; }
void AdjustmentFlags::set_on(bool on) { set_bits(bits, SSENDPTADJ_ON, on); }

SS_CONTEXT AdjustmentFlags::GetContext() const {
    return {direction_of(bits, kMadeBelow, kMadeAbove), int16_t(bits & SS_CONTEXT_ENTCNCT_MASK)};
}

void AdjustmentFlags::SetContext(SS_CONTEXT context) {
    set_field<0, 8>(bits, context.connection);
    set_bits(bits, kMadeBelow, context.direction < 0);
    set_bits(bits, kMadeAbove, context.direction > 0);
}

int16_t SS_ENTRY_ENDPT::GetPitch() const {
    HENTRY stored;
    if (!stored.LoadEntry(entry)) return -1;
    const FETCH_TCD_PARAMS params(staff, measure, stored);
    const int index = std::max<int>(GetNoteOffset(stored, note), 0);
    return params.key.ConvertNoteToMIDIKeyNumber(stored.notes[index], params);
}

SMARTSHAPE::SMARTSHAPE(PRESET_SMART_SHAPE preset_kind, uint16_t line_style) {
    kind = int16_t(preset_kind);
    flags = kPresetShape | kContinuesAtMeasureEdge;
    flags |= starts_horizontal(preset_kind, line_style) ? kHorizontalShape : kBreakHeightSloped;
    set_bits(flags, kSlurAlongItsLine, IsSmartShapeSlur());
    if (GetShapeKind(preset_kind).newStyle) lineStyle = line_style;
}

SMARTSHAPE_TYPE SMARTSHAPE::GetSmartShapeType() const {
    return {has(kPresetShape), preset(), has(kPresetShape) ? int16_t(0) : kind};
}

bool SMARTSHAPE::CanForceHorizontal() const { return !is_on_entries() && has(kKindMayBeHorizontal); }

// ---- ends

SS_MEAS_ENDPT SMARTSHAPE::GetMeasStartPt() const {
    return {start.point.staff, start.point.measure, ODU(start.point.position)};
}
SS_MEAS_ENDPT SMARTSHAPE::GetMeasEndPt() const {
    return {end.point.staff, end.point.measure, ODU(end.point.position)};
}
SS_ENTRY_ENDPT SMARTSHAPE::GetEntryStartPt() const {
    return {start.point.staff, start.point.measure, start.point.position, startNote};
}
SS_ENTRY_ENDPT SMARTSHAPE::GetEntryEndPt() const {
    return {end.point.staff, end.point.measure, end.point.position, endNote};
}
SS_LYRIC_ENDPT SMARTSHAPE::GetLyricStartPt() const {
    return {start.point.staff, start.point.measure, start.point.position, startLyric,
            startLyric ? startLyricTag : int16_t(0)};
}
SS_LYRIC_ENDPT SMARTSHAPE::GetLyricEndPt() const {
    return {end.point.staff, end.point.measure, end.point.position, endLyric,
            endLyric ? endLyricTag : int16_t(0)};
}

void SMARTSHAPE::SetMeasStartPt(const SS_MEAS_ENDPT& point) {
    start.point = {point.staff, point.measure, point.position.value};
}
void SMARTSHAPE::SetMeasEndPt(const SS_MEAS_ENDPT& point) {
    end.point = {point.staff, point.measure, point.position.value};
}
void SMARTSHAPE::SetEntryStartPt(const SS_ENTRY_ENDPT& point) {
    start.point = {point.staff, point.measure, point.entry};
    startNote = point.note;
}
void SMARTSHAPE::SetEntryEndPt(const SS_ENTRY_ENDPT& point) {
    end.point = {point.staff, point.measure, point.entry};
    endNote = point.note;
}
void SMARTSHAPE::SetLyricStartPt(const SS_LYRIC_ENDPT& point) {
    start.point = {point.staff, point.measure, point.entry};
    startLyric = point.lyric;
    startLyricTag = point.tag;
}
void SMARTSHAPE::SetLyricEndPt(const SS_LYRIC_ENDPT& point) {
    end.point = {point.staff, point.measure, point.entry};
    endLyric = point.lyric;
    endLyricTag = point.tag;
}

void SMARTSHAPE::SwapSmartShapeEnds() {
    std::swap(start, end);
    std::swap(startNote, endNote);
    std::swap(startLyric, endLyric);
    std::swap(startLyricTag, endLyricTag);
    controls = {};
    for (SSTERMSEG* side : {&start, &end})
        *side = {side->point, is_on_entries() ? SSENDPTADJ() : side->adjustment};
}

void SMARTSHAPE::SyncVertical() {
    if (is_on_entries()) return;
    end.adjustment.y = start.adjustment.y;
    end.breakAdjustment.flags.SetContext({});
    end.breakAdjustment.flags.set_on(false);
}

ODU SMARTSHAPE::time_of_end(bool at_start) const {
    const SS_ENTRY_ENDPT point = at_start ? GetEntryStartPt() : GetEntryEndPt();
    if (is_on_measures()) return (at_start ? GetMeasStartPt() : GetMeasEndPt()).position;
    int16_t layer, voice;
    if (!GetEndPointLayer(point, layer, voice)) return 0;
    TGRAF frame;
    frame.fre_elDur(frame.fetch_GHFRAME(point.staff, point.measure, layer, true, nullptr, true), true);
    const TENTRY* entry = frame.entry(frame.SearchTGF(point.entry));
    return entry ? entry->elldur : ODU(0);
}

bool SMARTSHAPE::VerifySmartShapeEntry(bool at_start) const {
    int16_t layer, voice;
    return !is_on_entries() || GetEndPointLayer(at_start ? GetEntryStartPt() : GetEntryEndPt(), layer, voice);
}

bool GetEndPointLayer(const SS_ENTRY_ENDPT& end, int16_t& layer, int16_t& voice) {
    for (layer = 0; layer < kLayers; ++layer) {
        int32_t first, last;
        if (!GetFramesEntryBounds(end.staff, end.measure, layer, first, last)) continue;
        for (EntryWalk walk(first, last); walk.next();) {
            if (walk.entry.entnum != end.entry) continue;
            voice = (walk.entry.flags & kVoice2) != 0;
            return true;
        }
    }
    layer = voice = 0;
    return false;
}

// ---- looks

SMARTDIR SMARTSHAPE::GetSmartShapeFreezeDir() const {
    if (!is_on_entries()) return kShapeAutomatic;
    return has(kKindIsBend) ? bend_direction() : slur_direction();
}

SMARTDIR SMARTSHAPE::slur_direction() const {
    return IsSmartShapeSlur() ? GetShapeKind(preset()).direction : kShapeAutomatic;
}

void SMARTSHAPE::set_slur_direction(SMARTDIR direction) {
    if (direction < kShapeBelow) return;
    constexpr PRESET_SMART_SHAPE kSolid[] = {kSlurDownShape, kSlurShape, kSlurUpShape};
    constexpr PRESET_SMART_SHAPE kDashed[] = {kDashedSlurDownShape, kDashedSlurShape, kDashedSlurUpShape};
    const int index = std::min(direction, kShapeAbove) - kShapeBelow;
    kind = int16_t(is_dashed_slur() ? kDashed[index] : kSolid[index]);
    flags |= kPresetShape;
}

SMARTDIR SMARTSHAPE::bend_direction() const { return direction_of(properties, kBendGoesDown, kBendGoesUp); }

void SMARTSHAPE::set_bend_direction(SMARTDIR direction) {
    set_bits(properties, kBendGoesDown, direction == kShapeBelow);
    set_bits(properties, kBendGoesUp, direction == kShapeAbove);
}

void SMARTSHAPE::SetEngraverSlurStatus(uint32_t state) {
    flags = (flags & ~SS_ENGRAVER_SLUR_STATE) | (state & SS_ENGRAVER_SLUR_STATE);
}

void SMARTSHAPE::SetSlurAvoidAcciStatus(uint32_t state) {
    flags = (flags & ~SS_SLUR_AVOID_ACCI_STATE) | (state & SS_SLUR_AVOID_ACCI_STATE);
}

bool SMARTSHAPE::AlignSmartShape(const SMARTSHAPE& other, SS_ALIGN align) {
    if (is_on_entries() || other.is_on_entries()) return false;
    const SMARTSHAPE before = *this;
    if (align == kAlignShapeStart || align == kAlignShapeBothEnds) take_time(start, other.start);
    if (align == kAlignShapeEnd || align == kAlignShapeBothEnds) take_time(end, other.end);
    if (align == kAlignShapeStartHeight || align == kAlignShapeBothHeights)
        start.adjustment.y = other.start.adjustment.y;
    if (align == kAlignShapeEndHeight || align == kAlignShapeBothHeights)
        end.adjustment.y = other.end.adjustment.y;
    if (align == kAlignShapeMiddleHeight) {
        const int lift = middle_height(other) - middle_height(*this);
        for (SSTERMSEG* side : {&start, &end})
            side->adjustment.y = saturated<int16_t>(side->adjustment.y + lift);
    }
    return *this != before;
}

bool SMARTSHAPE::HasManualPositioning() const {
    return start != SSTERMSEG{.point = start.point} || end != SSTERMSEG{.point = end.point};
}

bool SMARTSHAPE::ResetManualPositioning() {
    const bool slur = IsEntryBasedSlur() && !IsNoteBasedSmartShape();
    if (!slur && !IsLyricBasedSmartShape()) return false;
    const SMARTSHAPE before = *this;
    clear_adjustments(start);
    clear_adjustments(end);
    if (!slur) return *this != before;

    SetEngraverSlurStatus(kEngraverSlurOn);
    SetSlurAvoidAcciStatus(kSlurAvoidsAccidentals);
    controls = {};
    set_slur_direction(kShapeAutomatic);
    bool changed = *this != before;
    for (uint16_t centre = 0; CENTERSHAPE::Sweep(number, centre);) {
        CENTERSHAPE record;
        record.LoadCenterSmartShape(number, centre);
        changed |= record != CENTERSHAPE();
        CENTERSHAPE().SaveCenterSmartShape(number, centre);
    }
    return changed;
}

bool SMARTSHAPE::BendHatToBendCurve(bool to_hat) {
    if (preset() != (to_hat ? kBendCurveShape : kBendHatShape)) return false;
    if (STAFFSPEC(start.point.staff, start.point.measure, time_of_end(true)).is_tablature() == to_hat)
        return false;
    const bool on_notes = !to_hat && is_on_entries();
    kind = to_hat ? kBendHatShape : kBendCurveShape;
    lineStyle = to_hat ? uint16_t(0) : gSSLineStyleCmp_TabBendCurve;
    startNote = on_notes ? highest_note_id(start.point.position) : int16_t(kNoNoteID);
    endNote = on_notes ? highest_note_id(end.point.position) : int16_t(kNoNoteID);
    return true;
}
