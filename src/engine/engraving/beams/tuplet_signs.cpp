#include "engine/engraving/beams/tuplet_signs.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>

#include "engine/engraving/beams/beams.h"
#include "engine/engraving/beams/tuplet_brackets.h"
#include "engine/engraving/notes/small_notes.h"
#include "engine/engraving/notes/stems.h"
#include "engine/engraving/part_listener.h"
#include "engine/engraving/shapes/slur_connections.h"
#include "engine/engraving/staff_frames.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/context.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/display/object_marks.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "engine/records/far_limits.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/page_tables.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/beat_chart.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/texts/numbers.h"

namespace {

constexpr OVPU kNumberGap = 9;  // between number and bracket
constexpr OVPU kForSlur = kStaffSpace * 3 / 4;
constexpr OVPU kBeforeNote = 3;  // between a figure and a small note

// A figure of the number, with a small note behind it.
struct NumberPiece {
    std::string figures;
    ODU note;  // 0 = none
};
struct NumberPieces {
    NumberPiece pieces[2];
};
NumberPieces pieces_of(const TupletData& tuplet) {
    const auto figure = [](uint16_t n) { return std::to_string(n); };
    const auto beside_note = [&](uint16_t n) { return n == 1 ? std::string() : figure(n); };
    const ODU duration = ODU(tuplet.symbolicDur), other = ODU(tuplet.refDur);
    const std::string ratio = figure(tuplet.symbolicNum) + ':' + figure(tuplet.refNum);
    switch (tuplet.number_style()) {
        case kTupletNumber:
            return {{{figure(tuplet.symbolicNum), 0}, {}}};
        case kTupletRatio:
            return {{{ratio, 0}, {}}};
        case kTupletRatioAndNote:
            if (duration == other) return {{{ratio, other}, {}}};
            [[fallthrough]];
        case kTupletRatioAndNotes:
            return {{{beside_note(tuplet.symbolicNum), duration}, {':' + beside_note(tuplet.refNum), other}}};
        default:
            return {};
    }
}
// Answers the x after it.
OVPU draw_number(const NumberPieces& number, OVPU x, OVPU y, bool draw) {
    OFIX end = x;
    for (const auto& [figures, note] : number.pieces) {
        if (!figures.empty()) end = GetGraphicsContext().EGC_StringOFIX(figures, end, y, !draw);
        if (note > 0) end = DrawSingleEntry(note, end + ScaledWithFonts(kBeforeNote), y, draw);
    }
    return to_ovpu(end);
}
// How high it stands. The ink counts: bounds of figures reach around the whole line of text.
OVPU height_of(const NumberPieces& number) {
    const ACTIVEFONT& font = GetGraphicsContext().font;
    const CFontMetrics& metrics = font.RealizeFont();
    const double share =
        -metrics.font().box(metrics.GetGlyphIndex('0')).top / std::max(metrics.font().ascent(), 1e-6);
    OVPU height = 0;
    for (const auto& [figures, note] : number.pieces) {
        if (!figures.empty()) height = std::max(height, OVPU(font.metrics().ascent * share));
        if (note > 0) height = std::max(height, kSmallNoteHeight);
    }
    return height;
}

// Bounds lie on the page as it is drawn.
ERECT to_music(EBOUNDRECT r) {
    ScaleRect(r, 10000, rounded(100 * GState::CurGState.document_scaling));
    return GetRectOVPU(r);
}

OVPU ovpu_with_fonts(OVPU v) { return to_ovpu(ScaledWithFonts(v)); }

// The signs that a staff has in a measure so far. Longer tuplets stand beyond the shorter ones that they
// hold.
struct DrawnSign {
    int16_t first, last;  // entries
    bool above;
    EPOINT left, right;  // of its line, or of the number's middle
};
using DrawnSigns = std::vector<DrawnSign>;

// Words stand below, so a sign at the stems goes above the notes, as in all vocal music. A lower voice of two
// has no room there.
TUPLETDEF off_words(TUPLETDEF look, const TENTRY& start) {
    const bool is_voice = start.flags & (kStemFrozen | kVoice2 | kLaunchesVoice2);
    if (look.placement() == kTupletStemSide && CanFlipTuplet(look) && start.flags & kHasLyrics && !is_voice)
        look.set_placement(kTupletAbove);
    return look;
}

// One tuplet while it is drawn. x counts from the start of the measure's music, in `bracket` and in bounds
// from the left edge of the page.
class TupletSign {
public:
    TupletSign(STGRAF& staff, const TupletRec& tuplet, OVPU notehead_width);
    void draw(OVPU reference, DrawnSigns& others);

private:
    bool stands_above() const;
    bool in_beam() const {
        return tuplet_.hasBeam && first_ >= tuplet_.beam.first && last_ <= tuplet_.beam.last;
    }
    TupletBracket bracket_shape() const;
    int16_t outer_note(int16_t from, bool forwards) const;
    OVPU place_of(ODU time) const;
    OVPU centre_of_time() const;
    void place_number();
    void keep_in_bracket();

    void follow_beam();
    void follow_notes();
    void clear_notes();
    void clear_single_note();
    void place_by_reference(OVPU reference);
    bool holds_short_slur() const;
    bool is_over_short_slur(const SMARTSHAPE& slur, int16_t first) const;
    void clear_inner_signs(const DrawnSigns& others);
    void leave_staff();
    void report(uint32_t object, const EBOUNDRECT& bounds, bool upwards, OVPU pushed) const;

    template <class Visit>
    void for_bounds(Visit visit) const {
        for (int16_t i = first_; i >= 0 && i <= last_; i = frame_.NextEntryVoice(i))
            if (!IsEmpty(frame_.entry(i)->bounds)) visit(to_music(frame_.entry(i)->bounds));
    }
    OVPU outwards(OVPU v) const { return above_ ? v : -v; }
    OVPU number_centre() const { return number_.x + number_width_ / 2 + origin_; }
    // The baseline of a number whose middle lies at y.
    OVPU baseline(OVPU y) const { return y - number_height_ / 2; }
    OVPU beam_at(OVPU x) const {
        return slopevert(beam_.run, beam_.rise, to_ovpu(beam_.x) + origin_, to_ovpu(beam_.y), x);
    }

    const STGRAF& staff_;
    const LTGRAF& frame_;
    const TupletRec& tuplet_;
    const TUPLETDEF look_;
    const int16_t first_, last_;
    const TENTRY& start_;
    const OVPU notehead_width_;
    const OVPU origin_ = GState::CurGState.music_left;
    const bool by_notes_;  // placed when all notes are drawn
    const bool flat_;
    const bool above_;
    const TupletBracket shape_;
    const bool on_beam_;  // bracket and number follow the beam
    BeamLine beam_;       // its outer edge

    OVPU left_, right_;
    const NumberPieces pieces_;
    const OVPU number_width_, number_height_;
    EPOINT number_;  // its baseline
    TupBracketPos bracket_;
};

TupletSign::TupletSign(STGRAF& staff, const TupletRec& tuplet, OVPU notehead_width)
    : staff_(staff),
      frame_(staff.frame()),
      tuplet_(tuplet),
      look_(off_words(tuplet.definition, *frame_.entry(tuplet.first))),
      first_(tuplet.first),
      last_(std::max(tuplet.last, tuplet.first)),
      start_(*frame_.entry(first_)),
      notehead_width_(notehead_width),
      by_notes_(CanFlipTuplet(look_)),
      flat_(look_.tupFlags & kTupletLevel),
      above_(stands_above()),
      shape_(bracket_shape()),
      on_beam_(look_.placement() == kTupletStemSide && in_beam()),
      pieces_(pieces_of(look_)),
      number_width_(draw_number(pieces_, 0, 0, false)),
      number_height_(height_of(pieces_)) {
    if (on_beam_) {
        beam_ = start_.IsUpstem() ? tuplet_.beam.upStems : tuplet_.beam.downStems;
        if (!start_.IsUpstem()) beam_.y -= beam_thickness(beam_);
    }
    left_ = start_.hpos;
    right_ = (last_ > first_ ? frame_.entry(last_)->hpos : start_.hpos) + notehead_width;
    if (look_.tupFlags & kTupletFullDuration)
        right_ = std::max(right_, place_of(start_.elldur + tuplet_.span) - notehead_width / 2);
    left_ += OVPU(look_.tupHorz), right_ += OVPU(look_.tupHorz);
    place_number();
    bracket_.left.x = left_ + origin_ + OVPU(look_.brackHorz) + OVPU(look_.leftExtend);
    bracket_.right.x = right_ + origin_ + OVPU(look_.brackHorz) + OVPU(look_.rightExtend);
}

bool TupletSign::stands_above() const {
    const TupletPlace place = look_.placement();
    const bool stem_up = start_.IsUpstem();
    if (place != kTupletStemSide && place != kTupletNoteSide) return place != kTupletBelowNotes;
    int balance = 0;  // up stems, less down stems
    if (look_.tupStyle & kTupletFollowsNotes)
        for (int16_t i = first_; i >= 0 && i <= last_; i = frame_.NextEntryVoice(i)) {
            const TENTRY& entry = *frame_.entry(i);
            if (entry.is_note() && !entry.IsGraceNote() && entry.duration < kWholeNote)
                balance += entry.IsUpstem() ? 1 : -1;
        }
    const bool stems_up = balance ? balance > 0 : stem_up;
    return stems_up == (place == kTupletStemSide);
}

// A beam can stand for the bracket.
TupletBracket TupletSign::bracket_shape() const {
    const TupletPlace place = look_.placement();
    const bool beam_side = place == kTupletStemSide || (place == kTupletAbove && start_.IsUpstem()) ||
                           (place == kTupletBelowNotes && !start_.IsUpstem());
    const TupletAutoBracket automatic = look_.GetAutoBracketStyle();
    const bool omitted =
        automatic == kTupletBracketUnlessBeamed || (automatic == kTupletBracketUnlessBeamSide && beam_side);
    return omitted && in_beam() ? kNoTupletBracket : look_.bracket();
}

// ---- left and right

// Where a time of the measure lies: between the entries around it.
OVPU TupletSign::place_of(ODU time) const {
    const TENTRY* before = &start_;
    for (int16_t i = first_; i >= 0; i = frame_.NextEntryVoice(i)) {
        const TENTRY& entry = *frame_.entry(i);
        if (entry.IsGraceNote()) continue;
        if (entry.elldur > time + ODU(1))
            return before->hpos + scaled(entry.hpos - before->hpos, (time - before->elldur).value,
                                         (entry.elldur - before->elldur).value);
        before = &entry;
    }
    if (time <= before->elldur + ODU(1)) return before->hpos;
    return std::max(OduToOvpu(staff_.staff, staff_.measure, time, staff_.system, kFromMusicStart),
                    before->hpos);
}

// The middle of an odd number of notes is the middle one, that of an even number lies between two.
OVPU TupletSign::centre_of_time() const {
    const int n = look_.symbolicNum;
    const auto place = [&](int note) { return place_of(start_.elldur + scaled(tuplet_.span, note, n)); };
    const OVPU x = n % 2 ? place(n / 2) : (place(n / 2 - 1) + place(n / 2)) / 2;
    // Over stems, or over heads.
    if (on_beam_) return x + (start_.IsUpstem() ? notehead_width_ : OVPU());
    return x + notehead_width_ / 2;
}

void TupletSign::place_number() {
    const bool by_time = (look_.tupFlags & kTupletMetricCentre) && look_.symbolicNum > 0;
    const OVPU centre = by_time ? centre_of_time() + OVPU(look_.tupHorz) : (left_ + right_) / 2;
    number_.x = centre - number_width_ / 2;
    if (shape_ != kNoTupletBracket && (look_.tupStyle & kTupletBreaksBracket)) keep_in_bracket();
    if (look_.tupStyle & kTupletIgnoresOffsets) return;
    if (start_.IsUpstem() && look_.tupVert >= 0) number_.x += ovpu_with_fonts(TUPNUpstemOffset);
    if (!start_.IsUpstem() && (look_.tupVert < 0 || on_beam_))
        number_.x += ovpu_with_fonts(TUPNDownstemOffset);
}

// Something of the line remains on both sides.
void TupletSign::keep_in_bracket() {
    const OVPU least = kNumberGap + ovpu_with_fonts(kStaffSpace / 2);
    const OVPU lowest = left_ + least, highest = right_ - least - number_width_;
    number_.x = lowest < highest ? std::clamp(number_.x, lowest, highest) : (lowest + highest) / 2;
}

// ---- up and down

int16_t TupletSign::outer_note(int16_t from, bool forwards) const {
    for (int16_t i = from; i >= first_ && i <= last_;
         i = forwards ? frame_.NextEntryVoice(i) : frame_.PrevEntryVoice(i))
        if (frame_.entry(i)->is_note()) return i;
    return from;
}

void TupletSign::follow_beam() {
    const OVPU distance = outwards(OVPU(look_.tupVert));
    bracket_.left.y = beam_at(bracket_.left.x) + distance;
    bracket_.right.y = flat_ ? bracket_.left.y : beam_at(bracket_.right.x) + distance;
    number_.y = baseline(bracket_.height(number_centre()));
    bracket_.raise(outwards(OVPU(look_.brackVert)));
}

// Parallel to the line from the first to the last note.
void TupletSign::follow_notes() {
    const TENTRY &first = *frame_.entry(outer_note(first_, true)),
                 &last = *frame_.entry(outer_note(last_, false));
    const ERECT box = to_music(first.bounds);
    const OVPU edge = above_ ? box.top : box.bottom;
    const OVPU run = last.hpos - first.hpos, rise = flat_ ? OVPU() : HighNote(last) - HighNote(first);
    const auto line = [&](OVPU x) {
        return within_limits(slopevert(run, rise, (box.left + box.right) / 2, edge, x));
    };
    bracket_.left.y = line(bracket_.left.x);
    bracket_.right.y = line(bracket_.right.x);
    bracket_.ProcessMaxSlope(above_);
    clear_notes();
}

// Off all notes with their stems and beams.
void TupletSign::clear_notes() {
    OVPU push = OVPU::min();
    for_bounds([&](const ERECT& r) {
        const OVPU edge = outwards(above_ ? r.top : r.bottom);
        for (const OVPU x : {r.left, r.right}) push = std::max(push, edge - outwards(bracket_.height(x)));
    });
    if (push == OVPU::min()) push = 0;
    bracket_.raise(outwards(push + OVPU(look_.tupVert)));
    number_.y = baseline(bracket_.height(number_centre()));
    bracket_.raise(outwards(OVPU(look_.brackVert)));
}

void TupletSign::clear_single_note() {
    OVPU edge = OVPU::min();
    for_bounds([&](const ERECT& r) { edge = std::max(edge, outwards(above_ ? r.top : r.bottom)); });
    if (edge == OVPU::min()) edge = outwards(above_ ? HighNote(start_) : LowNote(start_));
    const OVPU y = outwards(edge + OVPU(look_.tupVert));
    number_.y = baseline(y);
    bracket_.left.y = bracket_.right.y = y + outwards(OVPU(look_.brackVert));
}

void TupletSign::place_by_reference(OVPU reference) {
    const OVPU distance = OVPU(look_.tupVert), further = distance + OVPU(look_.brackVert);
    OVPU rise;
    if (on_beam_) {
        const bool up = start_.IsUpstem();
        const OVPU ascent = OVPU(GetGraphicsContext().font.metrics().ascent);
        number_.y =
            beam_at((bracket_.left.x + bracket_.right.x) / 2) + (up ? distance : -(distance + ascent));
        bracket_.left.y = beam_at(bracket_.left.x) + (up ? further : -further);
        rise = beam_at(bracket_.right.x) - beam_at(bracket_.left.x);
    } else {
        number_.y = reference + distance;
        bracket_.left.y = reference + further;
    }
    bracket_.right.y = bracket_.left.y + (flat_ ? OVPU() : rise + OVPU(look_.slope));
}

// Half a space beside its outer lines. The number stays on the bracket's line.
void TupletSign::leave_staff() {
    const OVPU half_space = to_ovpu(start_.lineSpacing) / 2;
    const OVPU top = to_ovpu(start_.staffTop) + half_space, bottom = to_ovpu(start_.staffBottom) - half_space;
    const OVPU before = bracket_.height(number_centre());
    bracket_.leave_band(top, bottom, above_);
    if (shape_ != kNoTupletBracket) number_.y += bracket_.height(number_centre()) - before;
    const OVPU low = number_.y, high = low + number_height_;
    if (low < top && high > bottom) number_.y += bracket_.left.y >= top ? top - low : bottom - high;
}

// Between the notes and this sign.
bool TupletSign::holds_short_slur() const {
    for (int16_t first = first_; first >= 0 && first < last_; first = frame_.NextEntryVoice(first)) {
        const TENTRY& start = *frame_.entry(first);
        if (!(start.flags2 & kHasSmartShapes)) continue;
        for (const uint16_t number : LoadSmartShapeEntryMarks(start.entnum))
            if (is_over_short_slur(SMARTSHAPE(number), first)) return true;
    }
    return false;
}

// One that starts on the entry and ends under the sign.
bool TupletSign::is_over_short_slur(const SMARTSHAPE& slur, int16_t first) const {
    const TENTRY& start = *frame_.entry(first);
    if (!slur.IsEntryBasedSlur() || slur.GetEntryStartPt().entry != start.entnum) return false;
    CALCSLURSTATE passed;
    for (int16_t i = first; i >= 0 && i <= last_; i = frame_.NextEntryVoice(i)) {
        const TENTRY& entry = *frame_.entry(i);
        passed.add(entry.flags);
        if (entry.entnum == slur.GetEntryEndPt().entry)
            return entry.hpos - start.hpos < kLeastAroundNumbers &&
                   (passed.side(slur.slur_direction()) == kShapeAbove) == above_;
    }
    return false;
}

void TupletSign::clear_inner_signs(const DrawnSigns& others) {
    const OVPU distance = ovpu_with_fonts(kStaffSpace * 5 / 4);  // room for hooks and numbers
    OVPU push = 0;
    for (const DrawnSign& inner : others) {
        if (inner.above != above_ || inner.first < first_ || inner.last > last_) continue;
        for (const EPOINT end : {inner.left, inner.right})
            push = std::max(push, outwards(end.y - bracket_.height(end.x)) + distance);
    }
    bracket_.raise(outwards(push));
    number_.y += outwards(push);
}

void TupletSign::draw(OVPU reference, DrawnSigns& others) {
    if (look_.tupFlags & kTupletHidden && !GState::CurGState.IsScreen()) return;
    if (by_notes_) {
        const bool several = outer_note(first_, true) < outer_note(last_, false);
        several ? on_beam_ ? follow_beam() : follow_notes() : clear_single_note();
        if (!flat_) bracket_.right.y += outwards(OVPU(look_.slope));
        if (holds_short_slur()) bracket_.raise(outwards(kForSlur)), number_.y += outwards(kForSlur);
        clear_inner_signs(others);
    } else {
        place_by_reference(reference);
    }
    // Hooks lead towards the notes when their length is negative.
    const OVPU left_hook = OVPU(look_.leftHook);
    const OVPU right_hook = look_.tupStyle & kTupletEqualEnds ? left_hook : OVPU(look_.rightHook);
    const bool upwards = by_notes_ ? above_ : !on_beam_ || start_.IsUpstem();
    bracket_.set_hooks(upwards ? left_hook : -left_hook, upwards ? right_hook : -right_hook);
    const OVPU unpushed = number_.y;
    if (look_.tupFlags & kTupletOutsideStaff) leave_staff();
    const bool has_number = number_width_ > 0;
    const bool has_gap = has_number && (look_.tupStyle & kTupletBreaksBracket);
    bracket_.leave_gap(number_.x + origin_ - kNumberGap,
                       number_.x + number_width_ + origin_ + kNumberGap - 1);

    const SAVECOLOR color;
    const LINK_STATE link = TUPLETDEF::GetLinkState(start_.entnum, tuplet_.inci);
    SetOrvenaColorFromItem(staff_.staff == ORVENASTATE::kNoRealStaff ? ECI_STAFF : ECI_TUPLETS,
                           look_.tupFlags & kTupletHidden, link == kUnlinked || link == kPartlyLinked);
    EOBJDATA sign;
    uint32_t object = 0;
    {
        const OBJECT_MARKER_ADDER mark(DLOBJ_TUPLET);
        object = mark.id();
        sign.StartOrvenaObject(kObjectTuplet);
        draw_number(pieces_, number_.x + origin_, number_.y, true);
        if (shape_ != kTupletSlur)
            bracket_.draw(shape_, has_gap, notehead_width_);
        else if (has_number)
            draw_tuplet_slur({number_.x + origin_, number_.y}, number_width_, to_ovpu(start_.lineSpacing),
                             notehead_width_);
        sign.EndOrvenaObject();
    }
    const EPOINT middle{number_centre(), number_.y + number_height_ / 2};
    const bool has_line = shape_ == kTupletStraight || shape_ == kTupletCurve;
    others.push_back(
        {first_, last_, above_, has_line ? bracket_.left : middle, has_line ? bracket_.right : middle});
    report(object, sign.GetBoundRect(), upwards, number_.y - unpushed);
}

void TupletSign::report(uint32_t object, const EBOUNDRECT& bounds, bool upwards, OVPU pushed) const {
    if (gPartListener)
        gPartListener->tuplet({tuplet_, start_.entnum, staff_.staff, staff_.measure,
                               EPOINT{number_centre(), number_.y}, shape_ != kNoTupletBracket,
                               bracket_.leftHook, bracket_.rightHook, bracket_.left, bracket_.right, upwards,
                               pushed, object});
    if (!tuplet_.report) return;
    Tuplet_Object drawn;
    drawn.start = {staff_.staff, start_.entnum};
    drawn.end = {staff_.staff, frame_.entry(last_)->entnum};
    drawn.item = tuplet_.inci;
    drawn.objectID = object;
    drawn.bounds = bounds;
    GetMultiPointTable().AddItem(drawn);
}

}  // namespace

bool CanFlipTuplet(const TupletData& tuplet) {
    return (tuplet.tupStyle & kTupletFollowsNotes) || tuplet.placement() == kTupletAbove ||
           tuplet.placement() == kTupletBelowNotes;
}

void DrawOldTuplets(STGRAF& staff, int16_t index, OVPU notehead_width, const BEAMINFO* beam, bool report) {
    const TENTRY& entry = *staff.frame().entry(index);
    const SAVEFONT font;
    setfont(kFontTuplets);
    for (TupletRec& tuplet : staff.frame().tuplets) {
        if (tuplet.first != index) continue;
        tuplet.report = report;
        tuplet.hasBeam = beam;
        if (beam) tuplet.beam = *beam;
        if (CanFlipTuplet(tuplet.definition)) continue;
        const bool below = tuplet.definition.tupStyle & kTupletBelow;
        const bool both = entry.flags & (kSplitStem | kDoubleStem);
        const OVPU stem = ovpu_with_fonts(to_ovpu(entry.lineSpacing)) / 2 * 7;
        OVPU y = below ? LowNote(entry) : HighNote(entry);
        if (both || entry.IsUpstem() != below) y += below ? -stem : stem;
        DrawnSigns none;
        TupletSign(staff, tuplet, notehead_width).draw(y, none);
    }
}

void DrawNewTuplets(STGRAF& staff) {
    if (!(DrawFlags & kDrawStems)) return;
    const SAVEFONT font;
    setfont(kFontTuplets);
    std::vector<const TupletRec*> shortest_first;
    for (const TupletRec& tuplet : staff.frame().tuplets) shortest_first.push_back(&tuplet);
    std::ranges::stable_sort(shortest_first, {}, [](const TupletRec* tuplet) { return tuplet->span; });
    DrawnSigns drawn;
    for (const TupletRec* tuplet_of_frame : shortest_first) {
        const TupletRec& tuplet = *tuplet_of_frame;
        const TENTRY* entry = staff.frame().entry(tuplet.first);
        if (!entry || !CanFlipTuplet(tuplet.definition) ||
            !(entry->visibility & (kShowsEntry | kShownShaded)) ||
            (entry->noteheadMode == kTablature && !(entry->drawFlags & kDrawsTuplets)))
            continue;
        const ESCALING scaling;
        if (entry->flags & kHasNoteAlterations)
            GState::CurGState.SetFontScalingRelative_Float(LoadEntrySize(entry->entnum));
        TupletSign(staff, tuplet, OVPU(GetGraphicsContext().GetStroke())).draw(0, drawn);
    }
}
