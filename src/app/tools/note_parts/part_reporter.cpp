// While reports are on, what is drawn is written into the current selection table.

#include <algorithm>
#include <span>
#include <unordered_map>

#include "app/tools/note_parts/part_records.h"
#include "app/tools/note_parts/switches.h"
#include "app/tools/selection_table.h"
#include "app/tools/special/flag_handles.h"
#include "engine/engraving/beams/beam_alterations.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/layout/passes/drawing.h"
#include "engine/reports/asks.h"
#include "engine/reports/drawing_state.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/find_entries.h"
#include "engine/reports/page.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/entry.h"
#include "engine/store/options/option_variables.h"
#include "engine/utility/scoped_value.h"
#include "engine/utility/texts/numbers.h"
#include "platform/drawing/canvas.h"

namespace {

using PartRecords = std::span<SELECTIONS>;

// Finds the records of a part again, however many the table holds.
class PartIndex {
public:
    void forget() { table_ = nullptr; }

    // `count` records of the entry that follow one another: those whose first one `fits`, else new ones.
    PartRecords find_or_add(int32_t entry, size_t count, auto fits) {
        std::vector<SELECTIONS>& all = catch_up();
        size_t first = all.size();
        for (auto [known, end] = places_.equal_range(entry); known != end; ++known)
            if (known->second < first && known->second + count <= all.size() && fits(all[known->second]))
                first = known->second;
        if (first == all.size()) all.resize(first + count);
        const PartRecords records(&all[first], count);
        for (SELECTIONS& record : records) record.active = true, record.SetEntryNumber(entry);
        return records;
    }

private:
    std::vector<SELECTIONS>& catch_up() {
        std::vector<SELECTIONS>& all = SelectTable().all();
        if (table_ != &SelectTable() || places_.size() > all.size()) places_.clear();
        table_ = &SelectTable();
        for (size_t i = places_.size(); i < all.size(); ++i) places_.emplace(all[i].GetEntryNumber(), i);
        return all;
    }

    const SELTABLE* table_ = nullptr;
    std::unordered_multimap<int32_t, size_t> places_;
};

// x counts from the start of the measure's music.
void MakeEntrySelection(SELECTIONS& record, int16_t tag, OVPU x, OVPU y) {
    record.tag = tag;
    record.SetEPoint(x + GState::CurGState.music_left, y);
}

// Whether a record has such a struct, and that names this note.
template <class Stuff>
bool is_of_note(const SELECTIONS& record, int id) {
    const Stuff* stuff = std::any_cast<Stuff>(&record.aux);
    return stuff && stuff->note.id() == id;
}

int16_t inci_of_beam_alteration(const DrawnBeam& beam) {
    BEAMALT alteration;
    for (int16_t i = 0; beam.tag && LoadBeamAlt(alteration, beam.tag, beam.entry.entnum, i); ++i)
        if (ODU(alteration.level) == beam.level) return i;
    return 0;
}

class PartReporter : public PartListener {
public:
    EPage* shown = nullptr;  // whose display list the handles name, if not that of the page being drawn
    void begin() { index_.forget(); }

    void layer(int16_t layer) override { layer_ = layer; }
    void frame(const LTGRAF& drawn, const ORVENASTATE& state) override {
        CreateMiscSpecialToolsHandles(drawn, state.staff, state.measure, layer_);
    }
    void measure(const ORVENASTATE& state, OVPU start, OVPU end) override;
    void note(const DrawnNote& drawn, const ORVENASTATE& state) override;
    void accidental(const DrawnAccidental& drawn) override;
    void stem(const DrawnStem& drawn) override;
    void stem_start(const DrawnStemStart& drawn) override;
    void beam(const DrawnBeam& drawn) override;
    void beam_extension(const DrawnBeam& drawn) override;
    void dots(const DrawnDots& drawn) override;
    void tie(const DrawnTie& drawn) override;
    void syllable(const DrawnSyllable& drawn) override;

private:
    bool wanted(bool on) const { return on && layer_ == GetCurrentSpecialToolsLayer(); }
    bool passes_staff_filter(const ORVENASTATE& state);
    BeamAngleSelection beam_records(const DrawnBeam& drawn, BeamHandleKind kind, EPOINT on_line);
    uint32_t object_of(const DrawnSyllable& drawn) const;

    PartIndex index_;
    int16_t layer_ = 0;
    int16_t filtered_system_ = 0;
};

void PartReporter::measure(const ORVENASTATE& state, OVPU start, OVPU end) {
    if (!GetDoSelectMeasures()) return;
    SELECTIONS& record = SelectTable().all().emplace_back();
    record.cmper1 = uint16_t(state.measure), record.cmper2 = uint16_t(state.staff);
    record.tag = kMeasureTag, record.shape = kInvisibleHandle, record.locked = true;
    record.aux = MEASURESELECTION{state.system, OVPUtoSelPnt_X(start), OVPUtoSelPnt_X(end)};
}

bool PartReporter::passes_staff_filter(const ORVENASTATE& state) {
    if (GetDoSelectNoteInstFilter() == kNotesOfFirstStaff) {
        SetDoSelectNoteInstFilter(state.staff);
        filtered_system_ = state.system;
    }
    return GetDoSelectNoteInstFilter() == kNotesOfAllStaves ||
           (GetDoSelectNoteInstFilter() == state.staff && filtered_system_ == state.system);
}

void PartReporter::note(const DrawnNote& drawn, const ORVENASTATE& state) {
    const bool any_layer = GetCurrentSpecialToolsLayer() == kNoSpecialToolsLayer;
    if (!GetDoSelectNotes() || !(any_layer || wanted(true))) return;
    if (!passes_staff_filter(state)) return;
    const auto& [entry, note, info, x, y] = drawn;
    SELECTIONS& record = index_.find_or_add(entry.entnum, 1, [&](const SELECTIONS& known) {
        return is_of_note<NoteSelectStuff>(known, drawn.note.id());
    })[0];
    const bool altered = info.noteAlterIndex >= 0;
    MakeEntrySelection(record, altered ? int16_t(kNoteAlterationTag) : int16_t(kPlainNoteheadTag), x, y);
    record.inci = altered ? info.noteAlterIndex : int16_t(0);
    const bool has_font = info.noteAlter.flags & kNoteheadHasFont;
    record.aux = NoteSelectStuff{.note = note,
                                 .asIs = (entry.drawFlags & kShowsRespelling) || entry.codesAsTheyStand,
                                 .duration = entry.duration,
                                 .step = info.step,
                                 .alteration = info.alteration,
                                 .elapsed = entry.elldur,
                                 .actualDuration = entry.actdur,
                                 .hasHeight = (info.noteAlter.flags & kNoteheadHasHeight) != 0,
                                 .hasFont = has_font,
                                 .font = has_font ? info.noteAlter.font() : entry.noteheadFont};
}

void PartReporter::accidental(const DrawnAccidental& drawn) {
    if (!wanted(GetDoSelectAccidentals())) return;
    SELECTIONS& record = index_.find_or_add(drawn.entry.entnum, 1, [&](const SELECTIONS& known) {
        const auto* stuff = std::any_cast<AcciSelectStuff>(&known.aux);
        return stuff && stuff->noteID == drawn.note.id();
    })[0];
    const NOTEINFO& info = drawn.info;
    const bool altered = info.acciAlterIndex >= 0;
    MakeEntrySelection(record, altered ? int16_t(kAccidentalAlterationTag) : int16_t(kPlainAccidentalTag),
                       drawn.x, drawn.y);
    record.inci = altered ? info.acciAlterIndex : int16_t(0);
    const bool has_font = info.acciAlter.flags & kAccidentalHasFont;
    record.aux = AcciSelectStuff{int16_t(drawn.note.id()),
                                 drawn.offset1,
                                 drawn.offset2,
                                 drawn.character,
                                 drawn.ordinaryCharacter,
                                 drawn.manual,
                                 has_font,
                                 has_font ? info.acciAlter.font() : OrvenaFonts[kFontAccidentals]};
}

void PartReporter::stem(const DrawnStem& drawn) {
    if (!wanted(drawn.beamed ? GetDoSelectBeamedStems() : GetDoSelectStems())) return;
    const PartRecords ends = index_.find_or_add(drawn.entry, 2, [](const SELECTIONS& known) {
        return known.data[kUpperStemEndWord] &&
               (known.tag == kPlainStemTag || known.tag == kBeamedStemTag || known.tag == kStemTag);
    });
    const int16_t tag =
        drawn.altered ? int16_t(drawn.beamed ? kBeamedStemTag : kStemTag) : int16_t(kPlainStemTag);
    MakeEntrySelection(ends[0], tag, to_ovpu(drawn.upX), drawn.upEnd);
    MakeEntrySelection(ends[1], tag, to_ovpu(drawn.downX), drawn.downEnd);
    ends[0].data[kUpperStemEndWord] = 1;
}

void PartReporter::stem_start(const DrawnStemStart& drawn) {
    if (!wanted(GetDoSelectCustomStems())) return;
    SELECTIONS& record = index_.find_or_add(drawn.entry, 1, [](const SELECTIONS& known) {
        return known.aux.type() == typeid(DrawnStemStart);
    })[0];
    MakeEntrySelection(record, drawn.tag ? drawn.tag : int16_t(kPlainCustomStemTag), to_ovpu(drawn.x),
                       to_ovpu(drawn.y));
    record.data[kCustomStemRisesWord] = drawn.up;
    record.aux = drawn;
}

BeamAngleSelection PartReporter::beam_records(const DrawnBeam& drawn, BeamHandleKind kind, EPOINT on_line) {
    const BeamAngleSelection beam(index_.find_or_add(drawn.entry.entnum, 2, [&](SELECTIONS& known) {
        const BeamAngleSelection pair(known);
        return pair.end.tag == kBeamEndTag && pair.kind() == kind && pair.level() == drawn.level &&
               pair.up() == drawn.up;
    })[0]);
    const auto [left, right] = std::minmax({to_ovpu(drawn.left), to_ovpu(drawn.right)});
    const auto height = [&](OVPU x) { return slopevert(drawn.run, drawn.rise, on_line.x, on_line.y, x); };
    const bool altered = drawn.tag && kind != kBeamExtensionHandles;
    MakeEntrySelection(beam.start, altered ? drawn.tag : int16_t(kPlainBeamStartTag), left, height(left));
    MakeEntrySelection(beam.end, kBeamEndTag, right, height(right));
    const auto word = [](auto length) { return saturated<int16_t>(length.value); };
    beam.start.data = {word(drawn.run),
                       word(drawn.rise),
                       word(on_line.x),
                       int16_t(on_line.y.value),
                       int16_t(on_line.y.value >> 16),
                       drawn.up};
    beam.end.data = {word(left), word(right), drawn.index, word(drawn.level), kind, drawn.up};
    return beam;
}

void PartReporter::beam(const DrawnBeam& drawn) {
    const bool primary = drawn.level >= kQuarterNote / 2;
    if (!wanted(primary ? GetDoSelectPrimaryBeams() : GetDoSelectSecondaryBeams())) return;
    const EPOINT on_line{to_ovpu(drawn.x), to_ovpu(primary ? drawn.y - drawn.thickness : drawn.y)};
    const auto beam = beam_records(drawn, primary ? kPrimaryBeamHandles : kSecondaryBeamHandles, on_line);
    beam.start.inci = beam.end.inci = primary ? int16_t(0) : inci_of_beam_alteration(drawn);
}

void PartReporter::beam_extension(const DrawnBeam& drawn) {
    if (wanted(GetDoSelectBeamExtensions()))
        beam_records(drawn, kBeamExtensionHandles, {to_ovpu(drawn.x), to_ovpu(drawn.y)});
}

void PartReporter::dots(const DrawnDots& drawn) {
    const int count = std::min<int>(CountDots(drawn.entry.duration), 2);
    if (!wanted(GetDoSelectAugmentDots())) return;
    for (int i = 0; i < count; ++i) {
        const bool first = i == 0;
        SELECTIONS& record = index_.find_or_add(drawn.entry.entnum, 1, [&](const SELECTIONS& known) {
            return is_of_note<DotSelectStuff>(known, drawn.note) &&
                   std::any_cast<DotSelectStuff>(known.aux).firstDot == first;
        })[0];
        MakeEntrySelection(record, kDotOffsetTag, first ? drawn.first : drawn.last, drawn.y);
        const int side = first ? -1 : 1;
        record.MoveSelectHandle(side * (GetSelectionHandleWidth() / 2),
                                side * (GetSelectionHandleHeight() / 2));
        ENOTE note = drawn.entry.notes[std::max<int>(drawn.entry.FindNoteID(drawn.note), 0)];
        note.set_id(drawn.note);  // a rest has none of its own
        record.aux = DotSelectStuff{note, first};
    }
}

void PartReporter::tie(const DrawnTie& drawn) {
    if (!GetDoSelectTies() || drawn.layer != GetCurrentSpecialToolsLayer()) return;
    const int16_t tag = drawn.arrives ? kTieEndTag : kTieStartTag;
    const PartRecords records = index_.find_or_add(drawn.entry, kTieHandles, [&](const SELECTIONS& known) {
        return known.tag == tag && known.data[kTieNoteWord] == drawn.note;
    });
    if (!records[kTieStartHandle].aux.has_value())
        for (SELECTIONS& carrier : records.subspan(kTieControl1))
            carrier.shape = kInvisibleHandle, carrier.locked = true;

    const TIEREPORT& curve = drawn.curve;
    const EPOINT points[kTieHandles] = {curve.start, curve.control1, curve.end, curve.control1,
                                        curve.control2};
    const int flags = (drawn.arrives ? kHandleOfArrivingTie : 0) | (drawn.altered ? kHandleOfAlteredTie : 0) |
                      (drawn.over ? kHandleOfTieOver : 0);
    for (size_t i = 0; i < kTieHandles; ++i) {
        records[i].tag = tag;
        records[i].SetEPoint(points[i].x, points[i].y);
        records[i].data[kTieHandleWord] = int16_t(int(i) * 256 + flags);
        records[i].data[kTieNoteWord] = drawn.note;
    }
    records[kTieStartHandle].MoveSelectHandle(-GetSelectionHandleWidth() / 2, 0);
    records[kTieEndHandle].MoveSelectHandle(GetSelectionHandleWidth() / 2, 0);
    records[kTieStartHandle].aux = TIE_SEL_AUX_INFO{
        drawn.start, drawn.end, drawn.directionChosen, {drawn.controls[0], drawn.controls[1]}};
}

uint32_t PartReporter::object_of(const DrawnSyllable& drawn) const {
    const StCurrentEPage page(shown ? *shown : *GetCurrentEPagePtr());
    Lyric_Object probe;
    probe.item = drawn.index, probe.lyric = int16_t(drawn.lyric->lyric_number()), probe.tag = drawn.tag;
    const ENTREPORT* entry = FindEntryReport(drawn.staff, drawn.measure, drawn.entry);
    const Lyric_Object* report = entry ? entry->attached.FindItem(probe) : nullptr;
    return report ? report->objectID : 0;
}

void PartReporter::syllable(const DrawnSyllable& drawn) {
    if (GetDoSelectLyrics() == kSelectNoLyrics) return;
    const bool syllables = GetDoSelectLyrics() == kSelectSyllables;
    const auto number = int16_t(drawn.lyric ? drawn.lyric->lyric_number() : 0);
    SELECTIONS& record = index_.find_or_add(drawn.entry, 1, [&](const SELECTIONS& known) {
        return known.tag == drawn.tag && known.data[kLyricNumberWord] == number;
    })[0];
    record.tag = drawn.tag, record.inci = drawn.inci;
    record.data = {0,      drawn.alignOfDocument, drawn.justifyOfDocument, drawn.hasExtension, drawn.align,
                   number, drawn.justify};
    record.aux =
        LYRIC_SEL_AUX_INFO{drawn.left, drawn.right, drawn.baseline, OVPUtoSelPnt_X(drawn.extensionEnd.x),
                           drawn.lyric ? *drawn.lyric : LyricData()};
    if (!drawn.lyric) {
        constexpr DUNIT kGap = 4;
        record.SetEPoint(drawn.noteCentre, drawn.baseline, 0, -(2 * GetSelectionHandleHeight() + kGap));
        record.locked = !syllables, record.shape = syllables ? kHollowHandle : kInvisibleHandle;
    } else if (syllables) {
        const OVPU x = drawn.justify == kLyricLeft    ? drawn.left
                       : drawn.justify == kLyricRight ? drawn.right
                                                      : (drawn.left + drawn.right) / 2;
        record.SetEPoint(x, drawn.baseline);
        record.objectID = object_of(drawn);
    } else {
        record.SetEPoint(drawn.extensionEnd.x, drawn.extensionEnd.y);
    }
}

PartReporter part_reporter;
bool gDoSelReports = false;

}  // namespace

bool GetDoSelReports() { return gDoSelReports; }

bool SetDoSelReports(bool on) {
    if (on) part_reporter.begin();
    if (on != gDoSelReports) gPartListener = on ? &part_reporter : nullptr;
    return std::exchange(gDoSelReports, on);
}

void ReportPartsInSight() {
    const StValue named(part_reporter.shown, GetCurrentEPagePtr());
    const StValue reporting(gDoSelReports, true);
    part_reporter.begin();
    TellOfPartsInSight(part_reporter);
}

// Into a page of its own, since the shown one would lose its objects' ids.
void TellOfPartsInSight(PartListener& listener) {
    EPage& shown = *GetCurrentEPagePtr();
    if (shown.systems.count() == 0) return;
    const auto percent = int16_t(shown.viewScale / 100);
    const StValue listening(gPartListener, &listener);

    platform::Canvas no_ink;
    const PaintScope paint(no_ink, percent);
    const MeasureScope measuring;
    EPage page;
    page.SetPageNum(shown.number);
    if (shown.number != 0) {
        DrawPage(page, shown.staffList, nullptr, true);
        return;
    }
    const SSYSTRACKER& stretch = shown.systems[0].tracker;
    const ERECT area{0, 0, scaled(stretch.right(), percent, 100), 0};
    DrawScrollView(page, stretch.firstMeasure, &area, shown.staffList, percent);
}
