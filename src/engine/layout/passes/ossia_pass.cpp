#include "engine/layout/passes/ossia_pass.h"

#include "engine/engraving/part_listener.h"
#include "engine/engraving/signs/brackets.h"
#include "engine/engraving/signs/staff_lines.h"
#include "engine/engraving/staff_frames.h"
#include "engine/engraving/ties/ties.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/layout/passes/barlines.h"
#include "engine/layout/passes/cell_pass.h"
#include "engine/layout/passes/clef_changes.h"
#include "engine/layout/passes/endings.h"
#include "engine/layout/passes/measure_expressions.h"
#include "engine/layout/passes/repeat_bars.h"
#include "engine/records/callbacks.h"
#include "engine/records/far_limits.h"
#include "engine/records/tags.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/frames/cells.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/percussion.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/utility/scoped_value.h"

namespace {

// While it lives, entries that are drawn a second time tell nobody, and all keeps the current colour.
class StShownAgain {
public:
    StShownAgain() { SetUseOrvenaColoring(false), SetUseLinkedColoring(false); }
    ~StShownAgain() { SetUseOrvenaColoring(items_), SetUseLinkedColoring(linked_); }

private:
    const bool items_ = GetUseOrvenaColoring(), linked_ = GetUseLinkedColoring();
    EPage nowhere_;
    const StCurrentEPage current_{nowhere_};
    const StValue<OrvenaCallBackTable> callbacks_{OrvenaCallBacks, {}};
    const StValue<int32_t> selected_{TENTRY::selEntNum, 0};
    const StValue<PartListener*> listener_{gPartListener, nullptr};
};

// What a fragment begins and ends with.
OssiaHeader header_of(uint16_t ossia, int16_t fragment, const OssiaMusic& music) {
    OssiaHeader header;
    if (!LoadOther(kOssiaHeaderTag, ossia, fragment, &header)) {
        header.clef = uDEFCLEF;
        header.SetTimeSig(GetDefaultTimeSig());
    }
    const GFHOLD cell(music.staff, music.measure);
    if (CLEFENUM first;
        (cell.flags & kCellHasClefList) && cell.GetMidMeasureClef(0, &first) && first.position == 0)
        header.clef = first.clef;
    if (header.clef < 0 || header.clef >= kClefs) header.clef = kTrebleClef;
    return header;
}

// A fragment is drawn as a system of one staff and one measure.
class OssiaFragment {
public:
    OssiaFragment(const OssiaMusic& music, const OssiaHeader& header, OssiaPlace place, OVPU before_music)
        : music_(music), header_(header), before_music_(before_music) {
        const int percent = music.percent < 1 ? 100 : music.percent;
        const auto own = [=](OVPU v) { return within_limits(scaled(v, 100, percent)); };
        SSYSTRACKER& tracker = system_.tracker;
        tracker.systemScale = std::max(rounded(GState::CurGState.document_scaling * float(percent)), 1);
        tracker.staffList = kScoreStaves;
        tracker.firstMeasure = music.measure, tracker.endMeasure = saturated<int16_t>(music.measure + 1);

        has_music_ = music.measure > 0 && MSPEC::Exist(music.measure) && STAFFSPEC::Exists(music.staff);
        staff_.staff = music.staff;
        staff_.slot = staff_.markSlot = GetIUSlotFromInst(kScoreStaves, music.staff);
        staff_.reference = own(place.top);
        pass_.measure = pass_.lastMeasure = music.measure;
        pass_.barlineX = pass_.left = own(place.left), pass_.width = own(place.width);
        pass_.atStart = pass_.atEnd = true;
        if (!has_music_) return;
        staff_.definition.LoadStaffSpec(music.staff, music.measure, 0);
        pass_.record = MSPEC(music.measure);
        if (const int mode = music.GetMeasurePositioningMode(); mode != OssiaMusic::kPositioningOfMeasure) {
            pass_.record.set_positioning(MS_POSMODE(mode));
            set_bits(pass_.record.flags1, kEvenSpacing, false);
        }
    }

    void draw() const {
        const SystemPass drawing(system_);
        const CellPass cell(system_, staff_, pass_);
        draw_frame(cell);
        if (!has_music_) return;
        if (!hides(kOssiaHidesRepeats)) DrawRepeats(cell, FindRepeats(system_, pass_));
        draw_layers(cell, drawing.state);
        DrawClefChanges(cell, false);
        if (!hides(kOssiaHidesExpressions)) DrawMeasureExpressions(cell);
    }

private:
    bool hides(OssiaMusicFlag part) const { return music_.flags & part; }
    OFIX bar_top() const { return staff_.definition.GetBarlineTopOFIX(staff_.reference, 100); }
    OFIX bar_bottom() const { return staff_.definition.GetBarlineBottomOFIX(staff_.reference, 100); }

    void draw_frame(const CellPass& cell) const {
        OVPU left = cell.left - before_music_, right = cell.right;
        {
            const SuspendObjects only_measured;
            left -= draw_start(0, kMeasureSign);
            right += to_ovpu(draw_end(0, kMeasureSign));
        }
        if (!hides(kOssiaHidesLines)) DrawStaffLines(cell.definition, left, right, cell.reference);
        if (!hides(kOssiaHidesLeftBarline))
            drawbarline(kNormalBarline, left, bar_top(), bar_bottom(), 0, kDrawSign);
        if (header_.brackets)
            DrawBracketGroup(header_.brackets, to_ovpu(bar_top()), to_ovpu(bar_bottom()), left, kDrawSign);
        draw_start(left, kDrawSign);
        draw_end(cell.right, kDrawSign);
    }

    // Answers the x behind it.
    OVPU draw_start(OVPU x, SignMode mode) const {
        const STAFFSPEC& definition = staff_.definition;
        const OVPU y = staff_.reference;
        if (!hides(kOssiaHidesClef))
            x = drawclef(ClefChart[size_t(header_.clef)], x + OVPU(DefMusSepar.beforeClef), y, 100,
                         definition.GetLineSpacing(), mode) +
                OVPU(DefMusSepar.afterClef);
        if (!hides(kOssiaHidesKey))
            x = DrawKeySignature(EKeySig(header_.key), x, y, header_.clef, definition, nullptr, mode);
        if (!hides(kOssiaHidesMetre)) {
            TIMESIG metre = header_.GetTimeSig();
            metre.SetAbbrv();
            x = DrawTimeSig(metre, x, y, definition, mode);
        }
        if (hides(kOssiaHidesRepeats) || !pass_.record.HasForwardRepeatBar()) return x;
        const int16_t room = !hides(kOssiaHidesMetre)                                 ? uRepeatAfterTimeSpace
                             : !hides(kOssiaHidesKey) && key_accidentals(header_.key) ? uRepeatAfterKeySpace
                             : !hides(kOssiaHidesClef)                                ? uRepeatAfterClefSpace
                                                                                      : int16_t(0);
        x += std::max(scaled(kStaffSpace, room, 64), OVPU());
        x += to_ovpu(DrawRepeatBar({.forward = music_.measure}, x, bar_top(), bar_bottom(), mode));
        if (mode == kDrawSign) DrawRepeatDots(definition, true, x, y);
        return x + GetRepeatDotsWidth(true);
    }

    // Answers its width. A repeat bar takes the place of the barline.
    OFIX draw_end(OVPU x, SignMode mode) const {
        if (hides(kOssiaHidesRepeats) || !pass_.record.HasBackwardRepeatBar())
            return drawbarline(header_.GetBarlineStyle(), x, bar_top(), bar_bottom(), 0, mode);
        if (mode == kDrawSign) DrawRepeatDots(staff_.definition, false, x, staff_.reference);
        return DrawRepeatBar({.backward = music_.measure}, x, bar_top(), bar_bottom(), mode);
    }

    void draw_layers(const CellPass& cell, ORVENASTATE state) const {
        STAFFRANGELIST definitions;
        if (!definitions.LoadStaffRangeList(cell.staff, pass_.measure)) return;
        const StValue<OFIX> ledger_lines(DefLegerlineWidth,
                                         hides(kOssiaHidesLines) ? OFIX() : DefLegerlineWidth);
        const StPercussion percussion(cell.definition);
        const EKeySig key(cell.staff, pass_.measure, &cell.definition);
        const EKeySig shown(
            GetKeySig(cell.staff, pass_.measure, true, nullptr, &pass_.record, &cell.definition));
        const TIMESIG metre(cell.staff, pass_.measure, &pass_.record, &cell.definition);
        const int32_t scale = system_.tracker.systemScale;
        const MDRAW_TIE_INFO ties{{scale, scale}, cell.left, pass_.width};
        MusicPlace place = cell.music_place();
        place.spacing = &pass_.record;

        state.staff = cell.staff, state.measure = pass_.measure;
        STGRAF frames(cell.staff, state.system, pass_.measure);
        const uint16_t used =
            frames.PrepTgrafsForDrawing(GFHOLD(cell.staff, pass_.measure), definitions, key, metre, place);
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            frames.layer = state.layer = layer;
            if (used & 1 << layer) frames.mdraw(kPassPage, state, metre, shown, &ties);
        }
    }

    const OssiaMusic& music_;
    const OssiaHeader& header_;
    const OVPU before_music_;
    bool has_music_;
    SSYSINFO system_;
    ShownStaff staff_;
    MEASUREPASS pass_;
};

// A hidden one shows on the screen alone.
template <class Assignment, class Link>
void draw_assigned_ossia(const Assignment& assignment, OssiaPlace place, ECOLOR_ITEM item, Link link) {
    const bool hidden = assignment.flags & kOssiaHidden;
    if (hidden && !GState::CurGState.IsScreen()) return;
    const SAVECOLOR color;
    SetTrueOrvenaColor(GetOrvenaItemColor(item, hidden, GetUseLinkedColoring() && link() < kLinked));
    DrawOssia(assignment.ossia, place);
}

}  // namespace

void DrawOssia(uint16_t ossia, OssiaPlace place) {
    if (!(DrawFlags & kDrawEntries)) return;
    const StShownAgain again;
    OssiaMusic music;
    for (int16_t fragment = 0; LoadOther(kOssiaMusicTag, ossia, fragment, &music); ++fragment) {
        OssiaBounds bounds;
        LoadOther(kOssiaBoundsTag, ossia, fragment, &bounds);
        const OVPU right = place.left + place.width + OVPU(bounds.right);
        place.top = within_limits(place.top + OVPU(bounds.vert));
        place.left = within_limits(place.left + OVPU(bounds.horz));
        const OssiaHeader header = header_of(ossia, fragment, music);
        OssiaFragment(music, header, {place.top, place.left, std::max(right - place.left, OVPU())},
                      OVPU(bounds.beforeMusic))
            .draw();
    }
}

void DrawPageOssias(EPage& page) {
    const int16_t number = PAGESPEC::AdjustPageNumForCoverPages(page.number, false, false);
    ERECT margins;
    page.record.GetMarginRect(margins);
    PageOssiaAssign assignment;
    for (int16_t i = 0; assignment.LoadPageOssiaAssign(number, i); ++i) {
        const OssiaPlace place{margins.top + OVPU(assignment.vert), margins.left + OVPU(assignment.horz),
                               OVPU(assignment.width) - kStaffSpace};
        Page_Att_Ossia_Object report{number};
        report.item = i;
        report = Reported(report, DLOBJ_PAGE_OSSIA, kObjectOssia, [&] {
            draw_assigned_ossia(assignment, place, ECI_PAGE_OSSIAS,
                                [&] { return PageOssiaAssign::GetLinkState(number, i); });
        });
        if (!IsEmpty(report.bounds)) page.items.AddItem(report);
    }
}

void DrawMeasureOssias(const CellPass& cell) {
    if (!(cell.pass.record.flags2 & kHasOssias) || cell.pass.is_continued()) return;
    const int16_t measure = cell.pass.measure;
    MeasOssiaAssign assignment;
    for (int16_t i = 0; assignment.LoadMeasOssiaAssign(cell.staff, measure, i); ++i) {
        const OssiaPlace place{cell.reference + OVPU(assignment.vert), cell.left + OVPU(assignment.horz),
                               cell.right - cell.left};
        Meas_Att_Ossia_Object report;
        report.item = i;
        cell.file(Reported(report, DLOBJ_MEASURE_OSSIA, kObjectOssia, [&] {
            draw_assigned_ossia(assignment, place, ECI_MEASURE_OSSIAS,
                                [&] { return MeasOssiaAssign::GetLinkState(cell.staff, measure, i); });
        }));
    }
}
