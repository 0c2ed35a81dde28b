#include "app/editing/clips/pasting.h"

#include <algorithm>
#include <map>

#include "app/editing/clearing.h"
#include "app/editing/clips/asks.h"
#include "app/editing/clips/clip_files.h"
#include "app/editing/clips/failure.h"
#include "app/editing/clips/paste.h"
#include "app/editing/clips/tuplet_fitting.h"
#include "app/editing/current_region.h"
#include "app/editing/mass_edit.h"
#include "app/editing/measures/measures.h"
#include "app/editing/measures/staff_items.h"
#include "app/editing/notes/tablature.h"
#include "app/shell/current_view.h"
#include "engine/layout/asks.h"
#include "engine/layout/pages/even_systems.h"
#include "engine/layout/pages/words_room.h"
#include "engine/layout/spacing/spacing.h"
#include "engine/layout/update.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"
#include "engine/utility/error_reports.h"
#include "engine/utility/exceptions.h"
#include "engine/utility/message_box.h"
#include "platform/refusal.h"
#include "texts/2200-region-edits.h"
#include "texts/29410-pasting.h"

namespace clips {
namespace {

// The staves of the current part that music can be pasted on, from a slot down.
struct Slots {
    explicit Slots(const TMXMUSICPOINT& top) {
        const IULIST list(top.list);
        for (int16_t slot = 1; slot <= list.count(); ++slot) {
            const int16_t staff = list.GetInstFromIUSlot(slot, kStaffTrack);
            if (!staff || staff == kTapTempoStaff) continue;
            are_all &= slot >= top.slot;
            if (slot >= top.slot) slots.push_back(slot), staves.push_back(staff);
        }
    }
    std::vector<int16_t> slots, staves;
    bool are_all = true;
};

// Pastes the copies of one clip that one command asks for.
class Paster {
public:
    Paster(Clip& clip, const MMMem& switches, const TMXREGION& region, int32_t copies)
        : clip_(clip),
          switches_(switches),
          slots_(region.start),
          definitions_(clip.file),
          progress_(region, copies * int32_t(clip.staves.size())) {
        if (!clip.was_cut) return;
        switches_.staffItems.set();
        switches_.measureItems.set(kNumberItem);
    }

    const Slots& slots() const { return slots_; }
    MEASRANGE pasted;          // the time of the last copy
    MEASPOINT behind;          // where the next one would start
    int16_t last_changed = 0;  // measure

    // `row`: so many staves below the first one.
    void PasteMeasures(MEASPOINT start, size_t row, bool merge) {
        const std::span staves = std::span(slots_.staves)
                                     .subspan(row)
                                     .first(std::min(clip_.staves.size(), slots_.staves.size() - row));
        const StCurrentPart score(0);
        NeedMeasure(start.measure);
        start.odu = WritableEdge(staves, start.measure, std::max(start.odu, GetMeasureStart(start.measure)),
                                 Outward::kBack);
        if (start.odu >= MSPEC(start.measure).GetMeasureDuration()) start = {int16_t(start.measure + 1), 0};
        NeedMeasure(start.measure);
        const std::optional<int16_t> fret = lowest_fret(staves.front(), start);

        Paste paste{
            clip_, definitions_, lyrics_, progress_, switches_, !merge, LayersWithin(Reach::kSelection)};
        const bool is_stack = clip_.has_whole_measures() && start.odu == GetMeasureStart(start.measure) &&
                              slots_.are_all && staves.size() == slots_.staves.size();
        const bool has_measures =
            is_stack && (merge ? take_over_measures(paste, start, staves) : insert_measures(paste, start));
        map_time(paste, start, staves);
        PasteStaffStyles(paste);
        if (has_measures) {
            PasteFLOATS(paste, start.measure);
            PasteRepeats(paste, start.measure);
        }
        map_time(paste, start, staves);  // a staff's own metre may have come

        if (merge)
            clear_items(paste);
        else if (!has_measures)
            PushMusicOn(paste);
        merge && !paste.switches.entryAction.active ? MergeEntryDetails(paste) : PasteEntries(paste);
        PasteClefs(paste);
        PasteSmartShapes(paste);
        PasteMeasureExpressions(paste);
        PasteStaffItems(paste);
        if (fret)
            ChangeLowestFret(RegionOfStaff(staves.front(), paste.staves[0].time.covered()), *fret, false);

        pasted = paste.time.covered();
        behind = paste.time.to.at(paste.time.length());
        last_changed = std::max(last_changed, merge || has_measures ? pasted.end.measure : CountMeasures());
        rows_ = std::max(rows_, row + staves.size());
    }

    // Answers the last slot that got any.
    int16_t finish() {
        const StCurrentPart score(0);
        lyrics_.save();
        return slots_.slots[rows_ - 1];
    }

private:
    std::optional<int16_t> lowest_fret(int16_t staff, MEASPOINT start) {
        if (clip_.staves.size() != 1 || clip_.staves[0].instrument ||
            !STAFFSPEC(staff, start.measure, start.odu).is_tablature())
            return {};
        if (!fret_ && !(fret_ = AskLowestFretForPaste())) throw PasteFailure{PasteFailure::kCancelled};
        return fret_;
    }

    // A pickup counts as a measure whose notes stand at its end.
    TimeMapping mapping(int16_t staff, std::optional<size_t> source, MEASPOINT start) const {
        TimeMapping time{.from = clip_.timeline(source), .to = Timeline::of_score(staff, start, 0)};
        const Timeline::Span first = time.to.spans().front();
        if (first.opens && clip_.pickup() > 0) time.lead = std::max(first.length() - clip_.pickup(), ODU(0));
        time.to = Timeline::of_score(staff, start, time.length());
        return time;
    }

    void map_time(Paste& paste, MEASPOINT start, std::span<const int16_t> staves) const {
        paste.time = mapping(0, {}, start);
        paste.staves.clear();
        int16_t last = paste.time.covered().end.measure;
        for (size_t i = 0; i < staves.size(); ++i) {
            paste.staves.push_back({clip_.staves[i], staves[i], mapping(staves[i], i, start)});
            if (paste.staves.back().time.from.length() <= 0) throw PasteFailure{kFileDamaged};
            last = std::max(last, paste.staves.back().time.covered().end.measure);
        }
        NeedMeasure(last);
    }

    void set_pickup(MEASPOINT& start, ODU length) const {
        if (start.measure != 1 || length == (GetMeasureStart(1) > 0 ? GetPickupValue(1) : ODU(0))) return;
        SetPickup(length.value);
        start.odu = GetMeasureStart(1);
    }

    // They are the clip's measures, with all that those have.
    bool insert_measures(Paste& paste, MEASPOINT& start) const {
        if (!AddMeasures({.count = int(clip_.measures.size()), .before = start.measure, .lay_out = false}))
            throw PasteFailure{PasteFailure::kNoRoom};
        paste.switches.measureItems.set();
        // Copies can be for other instruments.
        paste.switches.entryAction.clefs = clip_.was_cut ? kPasteAllClefs : kPasteClefChanges;
        paste.switches.clearStaffStyles = true;
        paste.layers = LayersWithin(Reach::kEverything);
        PasteMeasureRecords(paste, start.measure);
        set_pickup(start, clip_.pickup());
        start.odu = GetMeasureStart(start.measure);
        return true;
    }

    // False where the measures of the score can't stand for those of the clip, one for one.
    bool take_over_measures(Paste& paste, MEASPOINT& start, std::span<const int16_t> staves) const {
        // Repeats and metres also serve the staves that a part doesn't show.
        if (std::ssize(staves) < CountInstruments(kScoreStaves, kStaffTrack)) return false;
        if (paste.switches.entryAction.active && clip_.pickup() != GetPickupValue(1)) set_pickup(start, 0);
        if (!paste.switches.measureItems.has(kMetreItem) && !mapping(0, {}, start).keeps_measures())
            return false;
        NeedMeasure(start.measure + int(clip_.measures.size()) - 1);
        PasteMeasureRecords(paste, start.measure);
        start.odu = GetMeasureStart(start.measure);
        return true;
    }

    bool brings(int16_t tag) const {
        return std::ranges::any_of(clip_.measures, [tag](const ClipMeasure& measure) {
            return std::ranges::count(measure.items, tag, [](const READLIB& at) { return at.current()->id; });
        });
    }

    // A tempo or a "rit." belongs to its place: it goes only when the clip has some of its kind.
    void clear_items(const Paste& paste) const {
        StaffMeasureItems items = paste.switches.staffItems;
        if (!brings(kMeasureTextTag)) items.set(kMeasureTextItem, false);
        if (!brings(kMeasureExpressionTag)) items.set(kExpressionItem, false);
        std::vector<TMXREGION> runs;
        for (const PastedStaff& staff : paste.staves) {
            const TMXREGION region = RegionOfStaff(staff.staff, staff.time.covered());
            if (!runs.empty() && runs.back().end.slot + 1 == region.start.slot &&
                MEASRANGE(runs.back()) == MEASRANGE(region))
                runs.back().end = region.end;
            else
                runs.push_back(region);
        }
        for (const TMXREGION& run : runs) {
            if (paste.switches.entryAction.active)
                ShortenSlurs(WithoutMargins(run, clip_), Reach::kSelection);
            DeleteSelectedInstMeasDetails(run, items);
        }
        if (paste.switches.measureItems.has(kTempoItem) && brings(kTempoTag))
            TempoDef::Delete(RegionOfStaff(paste.staves[0].staff, paste.time.covered()));
    }

    Clip& clip_;
    MMMem switches_;
    const Slots slots_;
    PastedDefinitions definitions_;
    PastedLyrics lyrics_;
    Progress progress_;
    std::optional<int16_t> fret_;
    size_t rows_ = 0;
};

void paste_copies(Paster& paster, const PASTE_MULTIPLE_DATA& data, MEASPOINT start, size_t height, bool merge,
                  TMXREGION& region) {
    const int16_t last_measure = CountMeasures();
    const size_t staves = paster.slots().staves.size();
    for (size_t row = 0, down = 0;
         row < staves && (data.fillDown || down < std::max<size_t>(data.timesDown, 1));
         row += height, ++down) {
        int across = 0;
        do {
            paster.PasteMeasures(across ? paster.behind : start, row, merge);
            if (!across++ && !row)
                region.start.measure = paster.pasted.start.measure,
                region.start.odu = paster.pasted.start.odu;
        } while (data.fillAcross ? paster.behind.measure <= last_measure : across < data.timesAcross);
    }
    region.start.slot = paster.slots().slots.front();
    region.end = {region.start.list, paster.finish(), paster.pasted.end.measure, paster.pasted.end.odu};
}

// With which the measure begins.
std::vector<int16_t> clefs_of(std::span<const int16_t> staves, int16_t measure) {
    std::vector<int16_t> clefs;
    for (const int16_t staff : staves) clefs.push_back(GetCurrentClef(staff, measure, 0));
    return clefs;
}

bool has_words(const Clip& clip) {
    for (const ClipStaff& staff : clip.staves)
        for (const auto& [measure, cell] : staff.cells)
            for (const ClipFrame& frame : cell.layers)
                for (const ClipEntry& entry : frame)
                    if (std::ranges::any_of(entry.details, &ClipDetail::syllable)) return true;
    return false;
}

// A staff that gets words below those it had gets room for them.
class RoomForWords {
public:
    RoomForWords(const Clip& clip, std::span<const int16_t> staves) {
        if (!has_words(clip)) return;
        for (const int16_t staff : staves) closest_before_[staff] = ClosestBelowWords(staff);
    }
    void make() const {
        for (const auto& [staff, before] : closest_before_)
            if (ClosestBelowWords(staff) < before) MakeRoomForWords(staff);
    }

private:
    std::map<int16_t, OVPU> closest_before_;
};

bool paste_as_one_step(Clip& clip, const PASTE_MULTIPLE_DATA& data, TMXREGION& selected, bool merge,
                       const MMMem& switches, int32_t undo_name) {
    TMXREGION region = selected;
    NormalizeMusicRegion(region);
    if (!MSPEC::Exist(region.start.measure) || region.start.slot < 1 || Slots(region.start).staves.empty())
        return false;

    CancellableEdit edit(undo_name);
    const ChangedPages pages;
    int16_t last_changed = 0;
    const std::vector<int16_t> staves = Slots(region.start).staves;
    const std::vector<int16_t> clefs = clefs_of(staves, region.start.measure);
    const size_t rows = data.fillDown ? staves.size() : std::max<size_t>(data.timesDown, 1);
    const size_t reached = std::min(rows * clip.staves.size(), staves.size());
    const RoomForWords room(clip, std::span(staves).first(reached));
    if (merge && switches.entryAction.active && !data.fillAcross && data.timesAcross <= 1)
        FitIntoTuplet(clip, staves, MEASPOINT(region.start));
    {
        Paster paster(clip, switches, region,
                      data.fillAcross ? CountMeasures() : std::max<int32_t>(data.timesAcross, 1));
        paste_copies(paster, data, MEASPOINT(region.start), clip.staves.size(), merge, region);
        last_changed = paster.last_changed;
    }
    notices::times_changed(true);
    // It shows in the measure before.
    const bool changes_clef = clefs_of(staves, region.start.measure) != clefs;
    ApplyAutomaticSpacing(int16_t(region.start.measure - changes_clef),
                          std::min(last_changed, CountMeasures()), 0);
    if (RecalcGlobals.autoUpdate) {
        Force_UpdateLayout(false);
        pages.space_evenly();
    }
    room.make();
    SetCurrentRegion(selected = WithoutMargins({region.start, region.end}, clip));
    edit.end();
    return true;
}

bool paste_and_show(const LIBFILE& file, const PASTE_MULTIPLE_DATA& data, TMXREGION& region, bool merge,
                    const MMMem& switches, int32_t undo_name) {
    Clip clip;
    ORVENA_ERROR error = file.OrvenaFileExists() ? clip.read(file) : kLibraryEnded;
    bool is_done = false;
    try {
        is_done = !error && paste_as_one_step(clip, data, region, merge, switches, undo_name);
    } catch (const PasteFailure& failure) {
        error = failure.error;
    } catch (const platform::Refusal&) {
        error = PasteFailure::kNoRoom;  // for a frame
    } catch (const KCException&) {
        error = PasteFailure::kNoRoom;  // for an entry
    }
    SetTamsorScrollRange();
    notices::times_settled(false);
    NewUpdateMusicView(kUpdateSoon);
    if (error == PasteFailure::kNoRoom)
        TmxMessageBox(nullptr, kStopSign, kNoRoomForPaste);
    else if (error && error != kLibraryEnded)
        HardError(error == kUnknownPacket ? kFileDamaged : error);
    return is_done;
}

}  // namespace

void Paste::step(int16_t staff) const {
    if (!progress.step(staff, 0)) throw PasteFailure{PasteFailure::kCancelled};
}

}  // namespace clips

bool DoInsertMergeMusic(TMXREGION& region, bool merge, const MMMem& switches, const LIBFILE& clip) {
    return clips::paste_and_show(clip, {}, region, merge, switches, merge ? kUndoPaste : kUndoInsert);
}

bool InsertMergeMusic(TMXREGION region, bool merge, bool drag) {
    return DoInsertMergeMusic(region, merge, GetMMMem(), ClipFile(drag));
}

bool DoPasteMultiple(const PASTE_MULTIPLE_DATA& data, TMXREGION& region, const MMMem& switches, bool drag) {
    return clips::paste_and_show(ClipFile(drag), data, region, true, switches, kUndoPasteMultiple);
}
