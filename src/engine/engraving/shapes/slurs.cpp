#include "engine/engraving/shapes/slurs.h"

#include <algorithm>
#include <cmath>

#include "engine/engraving/shapes/kinds.h"
#include "engine/engraving/shapes/strokes.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/entry_flags.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page_tables.h"
#include "engine/store/options/option_variables.h"

namespace {

constexpr int kWholeLength = 2048;  // in insets
constexpr OVPU kShortestSlur = 24;  // for one whose ends coincide
constexpr OVPU kBehindSignatures = 6;
constexpr OVPU kLeastBetweenStems = 4 * kStaffSpace;  // for a slur that stands beside them
constexpr OVPU kNearBreak = 8 * kStaffSpace;
constexpr OVPU kBetweenSlurs = kStaffSpace / 2;
constexpr OVPU kHalfTupletNumber = 12, kAroundTupletNumber = 9;

struct Voice {
    int16_t staff = 0, layer = 0, voice = 0;
    bool operator==(const Voice&) const = default;
};
std::optional<Voice> voice_of(const SS_ENTRY_ENDPT& end) {
    if (const ENTREPORT* drawn = FindEntryReport(end.staff, end.measure, end.entry))
        return Voice{end.staff, drawn->layer, (drawn->entryFlags & kVoice2) != 0};
    Voice found{end.staff};
    return GetEndPointLayer(end, found.layer, found.voice) ? std::optional(found) : std::nullopt;
}

// A shape's own two bits, or else the document's option.
bool setting(uint32_t own, uint32_t on, bool of_document) { return own ? own == on : of_document; }

double chord_length(EPOINT a, EPOINT b) { return std::hypot(double(b.x - a.x), double(b.y - a.y)); }
EPOINT whole(DPOINT p) { return {OVPU(p.x), OVPU(p.y)}; }

bool cuts(const FBezier& slur, const ERECT& box) {
    constexpr double kInk = 5;  // on each side of its line
    std::vector<DPOINT> line;
    slur.GetPointList(line);
    for (size_t i = 1; i < line.size(); ++i) {
        const DPOINT a = line[i - 1], b = line[i];
        if (b.x >= double(box.left) && a.x <= double(box.right) &&
            std::max(a.y, b.y) + kInk > double(box.bottom) && std::min(a.y, b.y) - kInk < double(box.top))
            return true;
    }
    return false;
}

}  // namespace

std::unique_ptr<SSDRAWCONTEXT> engraving::new_slur(const ShapeSegment& segment) {
    return std::make_unique<SSDRAWCONTEXT_SLUR>(segment);
}

// ---- the music under it

bool SSDRAWCONTEXT_SLUR::look_at_music() {
    obstacles_.withAccidentals =
        setting(shape_.flags & SS_SLUR_AVOID_ACCI_STATE, kSlurAvoidsAccidentals, SlurAvoidAccidentals);
    CALCSLURSTATE state;
    // Between two voices it knows only its own entries.
    const bool found = voice_of(segment_.entry(kShapeStart)) == voice_of(segment_.entry(kShapeEnd))
                           ? walk(kShapeStart, kShapeEnd, state)
                           : walk(kShapeStart, kShapeStart, state) && walk(kShapeEnd, kShapeEnd, state);
    if (!found) return false;
    rows_ = BuildSlurDrawContext(state, direction, entries_[kShapeStart].report, entries_[kShapeEnd].report);
    direction = rows_.direction;
    const bool is_hook = stands_between_near_stems() && !state.leadsFromGraceNotes;
    for (const ShapeSide side : kShapeSides)
        if (is_hook || has_mark_over_stem(side)) rows_.go_over_stem_tip(side);
    if (gives_way()) note_inner_slurs();
    return true;
}

bool SSDRAWCONTEXT_SLUR::stands_between_near_stems() const {
    const auto x = [&](ShapeSide side) { return UnscaledRect(entries_[side].report.bounds, aspect).left; };
    return segment_.type == kWholeShape && x(kShapeEnd) - x(kShapeStart) < kLeastBetweenStems;
}

// Then the end has no room beside the stem.
bool SSDRAWCONTEXT_SLUR::has_mark_over_stem(ShapeSide side) const {
    const EBOUNDRECT &stem = entries_[side].report.stem, marks = marks_at(side);
    if (IsEmpty(stem) || IsEmpty(marks)) return false;
    return direction == kShapeAbove ? marks.top > stem.top : marks.bottom < stem.bottom;
}

// From the entry of one end to that of another; whether both were met.
bool SSDRAWCONTEXT_SLUR::walk(ShapeSide from, ShapeSide to, CALCSLURSTATE& state) {
    const SS_ENTRY_ENDPT first = segment_.entry(from), last = segment_.entry(to);
    const std::optional<Voice> voice = voice_of(first);
    if (!voice) return false;
    bool started = false;
    const EntryWalkFilter filter{voice->staff, first.measure, last.measure, voice->layer, voice->voice, true};
    return !IterateEntryReports(filter, [&](const WalkedEntry& walked) {
        const ENTREPORT& entry = walked.report;
        if (!started && entry.entnum != first.entry) return true;
        if (!std::exchange(started, true)) entries_[from] = AnchorEntry(walked);
        state.add(entry.entryFlags);
        passed_.push_back(entry.entnum);
        const bool in_the_way =
            walked.onPage && walked.cell.system == segment_.system.system && !entry.has(kReportWithoutNotes);
        const bool own = entry.entnum == first.entry || entry.entnum == last.entry;
        if (in_the_way && gives_way()) obstacles_.add(entry, aspect, own), note_tuplets(entry);
        if (entry.entnum != last.entry) return true;
        entries_[to] = AnchorEntry(walked);
        return false;
    });
}

// Those that begin or end there. A number stands in the middle of its sign.
void SSDRAWCONTEXT_SLUR::note_tuplets(const ENTREPORT& entry) {
    for (const Tuplet_Object& tuplet : GetMultiPointTable().list<Tuplet_Object>()) {
        if ((tuplet.start.entry != entry.entnum && tuplet.end.entry != entry.entnum) ||
            IsEmpty(tuplet.bounds))
            continue;
        const ERECT sign = UnscaledRect(tuplet.bounds, aspect);
        const OVPU middle = (sign.left + sign.right) / 2;
        tuplet_numbers_.push_back(
            {middle - kHalfTupletNumber, sign.top, middle + kHalfTupletNumber, sign.bottom});
    }
}

// Those that lie under this one were drawn before it: see DrawSystemShapes.
void SSDRAWCONTEXT_SLUR::note_inner_slurs() {
    if (passed_.size() < 3) return;
    for (const Note_Att_Smartshape_Object& drawn : GetMultiPointTable().list<Note_Att_Smartshape_Object>()) {
        const Smartshape_Object& inner = drawn.shape;
        if (inner.system != segment_.system.system || inner.direction != direction ||
            !std::ranges::count(passed_, drawn.start.entry) || !std::ranges::count(passed_, drawn.end.entry))
            continue;
        const bool starts_here = drawn.start.entry == segment_.entry(kShapeStart).entry;
        const bool ends_here = drawn.end.entry == segment_.entry(kShapeEnd).entry;
        if ((starts_here && ends_here) || !SMARTSHAPE(inner.shape).IsSmartShapeSlur()) continue;
        const TMXLIST<EPOINT>& handles = inner.points;
        const EPOINT four[] = {handles[5], handles[4], handles[2], handles[1]};
        std::vector<DPOINT> line;
        FBezier(four, FBezier::kAbsolute).GetPointList(line, 8);
        const OVPU away = int(direction) * kBetweenSlurs;
        const auto stay_off = [&](ShapeSide side, OVPU y) {
            std::optional<OVPU>& end = inner_ends_[side];
            end = outermost(end.value_or(y + away), y + away);
        };
        for (const DPOINT& p : line) obstacles_.points.push_back({OVPU(p.x), OVPU(p.y) + away});
        if (starts_here) stay_off(kShapeStart, four[0].y);
        if (ends_here) stay_off(kShapeEnd, four[3].y);
    }
}

bool SSDRAWCONTEXT_SLUR::gives_way() const {
    return setting(shape_.flags & SS_ENGRAVER_SLUR_STATE, kEngraverSlurOn, UseEngraverSlurs);
}

// ---- ends

SSENTCNCTSTYLE SSDRAWCONTEXT_SLUR::connection(ShapeSide side) const {
    return SlurConnectStyles[side == kShapeStart ? rows_.start : rows_.end];
}

EBOUNDRECT SSDRAWCONTEXT_SLUR::marks_at(ShapeSide side) const {
    EBOUNDRECT marks;
    for (const Articulation_Object& mark : entries_[side].report.attached.list<Articulation_Object>())
        if (!LeavesRoomForSlur(mark)) Union(marks, mark.bounds);
    return marks;
}

std::optional<EPOINT> SSDRAWCONTEXT_SLUR::anchor_on_entry(ShapeSide side) const {
    return entries_[side].BuildEntryConnection(connection(side).connection, segment_.entry(side).note,
                                               marks_at(side));
}

bool SSDRAWCONTEXT_SLUR::place_end(ShapeSide side) {
    if (!SSDRAWCONTEXT::place_end(side)) return false;
    SEGMENT_POINTS::End& end = points.ends[side];
    if (end.adjusted) return true;
    const OVPU y = outermost(end.point.y, inner_ends_[side].value_or(end.point.y));
    end.point.y = OVPU(free_height(side, double(y)));
    return true;
}

double SSDRAWCONTEXT_SLUR::free_height(ShapeSide side, double y) const {
    const OVPU x = points.ends[side].point.x;
    for (const ERECT& sign : obstacles_.accidentals)
        if (x >= sign.left && x <= sign.right && y > double(sign.bottom) && y < double(sign.top))
            y = double(direction == kShapeBelow ? sign.bottom : sign.top);
    return off_staff_lines(side, y);
}

double SSDRAWCONTEXT_SLUR::off_staff_lines(ShapeSide side, double y) const {
    const IMTRACKER& cell = entries_[side].cell;
    if (!SlurAvoidStaffLines || !shape_.is_on_entries() || !segment_.has(side) ||
        cell.staffScale != aspect.vertical)
        return y;
    const OVPU height = OVPU(y) - cell.referenceY;
    const OVPU snapped =
        segment_.staves[side].SnapToSpace(height, int16_t(direction), false, SlurAvoidStaffLinesAmt);
    return snapped == height ? y : double(cell.referenceY + snapped);
}

// Behind clef and signatures, outside of the staff and of the nearest notes.
bool SSDRAWCONTEXT_SLUR::place_at_break(ShapeSide side, const IMTRACKER& cell, EPOINT& point) const {
    if (side == kShapeStart) point.x = cell.x + kBehindSignatures;
    point.x += side == kShapeStart ? SlurLeftBreakHorzAdj : SlurRightBreakHorzAdj;
    const OVPU above = cell.topLine + SlurBreakVertAdj, below = cell.bottomLine - SlurBreakVertAdj;
    const bool middle = segment_.type == kMiddleSegment;
    if (direction == kShapeAbove) point.y = middle ? above : std::max(point.y, above);
    if (direction == kShapeBelow) point.y = middle ? below : std::min(point.y, below);
    for (const EPOINT& p : obstacles_.points) {
        if (std::abs((p.x - point.x).value) > kNearBreak) continue;
        point.y = outermost(point.y, p.y);
    }
    // From the last note of a line it rises no more than it is long.
    if (segment_.type == kFirstSegment) {
        const OVPU length = std::max(point.x - start().x, OVPU());
        point.y = std::clamp(point.y, start().y - length, start().y + length);
    }
    return true;
}

// ---- the curve

SSCTLPTADJ SSDRAWCONTEXT_SLUR::GetSlurControlAdj() const {
    const double length =
        std::max(std::floor(chord_length(start(), end())), double(SlurControlStyles[0].length));
    int next = 1;
    while (next + 1 < kSlurControlStyles && length > SlurControlStyles[next].length) ++next;
    const SlurControlStyle &a = SlurControlStyles[next - 1], &b = SlurControlStyles[next];
    const double share = (length - a.length) / (a.length == b.length ? 1 : b.length - a.length);
    const auto between = [&](int from, int to) {
        return saturated<int16_t>(std::max(rounded(from + (to - from) * share), 0));
    };
    const int16_t inset = between(a.inset, b.inset);
    const auto height = int16_t(between(a.height, b.height) * (direction == kShapeBelow ? -1 : 1));
    SSCTLPTADJ controls{inset, height, int16_t(-inset), height};
    controls.flags.set_on(true);
    controls.flags.SetContext({direction});
    return controls;
}

FBezier SSDRAWCONTEXT_SLUR::curve_with(const SSCTLPTADJ& controls) const {
    const double dx = double(end().x - start().x), dy = double(end().y - start().y),
                 length = std::hypot(dx, dy);
    const double inset = (shape_.has(kSlurAlongItsLine) ? length : dx) / kWholeLength;
    const DPOINT level[] = {{0, 0},
                            {controls.x1 * inset, double(controls.y1)},
                            {length + controls.x2 * inset, double(controls.y2)},
                            {length, 0}};
    FBezier curve(level);
    curve.RotateAroundStart(EROTATION(dy, dx), kRotate);
    curve.Offset(double(start().x), double(start().y));
    return curve;
}

// Whether it changed. A tuplet's number may stand on either side of a slur, but not in its line.
bool SSDRAWCONTEXT_SLUR::give_way(FBezier& curve) {
    const SlurEndSnapper snap = [this](ShapeSide side, double y) { return free_height(side, y); };
    const FBezier plain = curve;
    if (end().x - start().x < kLeastAroundNumbers) tuplet_numbers_.clear();
    for (;;) {
        const bool shaped = GenerateCtrlPoints(curve, direction, obstacles_, snap);
        const auto cut =
            std::ranges::find_if(tuplet_numbers_, [&](const ERECT& r) { return cuts(curve, r); });
        if (cut == tuplet_numbers_.end()) return shaped;
        obstacles_.add(*cut, kAroundTupletNumber);
        tuplet_numbers_.erase(cut);
        curve = plain;
    }
}

void SSDRAWCONTEXT_SLUR::place_controls() {
    EPOINT &first = points.ends[kShapeStart].point, &last = points.ends[kShapeEnd].point;
    if (first == last) first.x -= kShortestSlur / 2, last.x += kShortestSlur / 2;
    const std::optional<SSCTLPTADJ> by_hand = controls_by_hand();
    points.controlsAdjusted = by_hand.has_value();
    FBezier curve = curve_with(by_hand.value_or(GetSlurControlAdj()));

    const bool untouched = !by_hand && !points.ends[kShapeStart].adjusted && !points.ends[kShapeEnd].adjusted;
    const bool shaped = untouched && give_way(curve);
    DPOINT p[4];
    curve.GetControlPoints(p);
    points.controls[0] = whole(p[1]), points.controls[1] = whole(p[2]);
    if (!shaped) return;
    if (rows_.on_tablature()) {  // it stays at its fret numbers
        points.controls[0].y += first.y - OVPU(p[0].y);
        points.controls[1].y += last.y - OVPU(p[3].y);
    } else {
        first.y = OVPU(p[0].y), last.y = OVPU(p[3].y);
    }
}

void SSDRAWCONTEXT_SLUR::draw() const {
    const EPOINT four[] = {start(), points.controls[0], points.controls[1], end()};
    const FBezier curve(four, FBezier::kAbsolute);
    if (!shape_.is_dashed_slur())
        return FSlur(curve, SlurThicknessCP1, SlurThicknessCP2, SmartSlurTipWidth).DrawSlur();
    std::vector<DPOINT> line;
    curve.GetPointList(line);
    double length = 0;
    for (size_t i = 1; i < line.size(); ++i)
        length += std::hypot(line[i].x - line[i - 1].x, line[i].y - line[i - 1].y);
    engraving::set_dashed_pen(length);
    curve.DrawBezier();
}

std::vector<EPOINT> SSDRAWCONTEXT_SLUR::handles() const {
    const auto& [first, second] = points.controls;
    return {midpoint(start(), end()), end(), second, midpoint(first, second), first, start()};
}

EGraphicsPath BuildSlur(EPOINT start, EPOINT end, EPOINT control1, EPOINT control2, bool along_chord,
                        bool dashed) {
    const double dx = double(end.x - start.x), dy = double(end.y - start.y);
    const DPOINT to = along_chord ? DPOINT{chord_length(start, end), 0} : DPOINT{dx, dy};
    const double shear = to.x != 0 ? to.y / to.x : 0;
    const auto sheared = [&](EPOINT p) { return DPOINT{double(p.x), double(p.y) + double(p.x) * shear}; };
    const DPOINT a = sheared(control1), b = sheared(control2);
    const DPOINT between{to.x + b.x - a.x, to.y + b.y - a.y};

    EGraphicsPath path;
    path.SetPathFloat(true);
    path.Append_st_startobject(0, 0, along_chord ? EROTATION(dy, dx) : EROTATION());
    if (dashed) {
        path.Append_st_setdash(EFLOAT(DefSmartDashOn), EFLOAT(DefSmartDashOff));
        path.Append_st_linewidth(DefSmartLineWidth);
        path.Append_st_curve(a.x, a.y, between.x, between.y, -b.x, -b.y);
        path.Append_st_stroke();
    } else {
        path.Append_st_slur(a.x, a.y, between.x, between.y, -b.x, -b.y);
        path.Append_st_fillsolid();
    }
    path.Append_End();
    return path;
}
