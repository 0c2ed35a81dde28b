#include "app/editing/voices/explode.h"

#include <algorithm>
#include <set>

#include "app/editing/notes/entry_items.h"
#include "app/editing/notes/mirrors.h"
#include "app/editing/voices/note_mover.h"
#include "engine/score/frames/cells.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/transcription/performed_notes.h"

namespace {

TMXMUSICPOINT point_at(const TMXMUSICPOINT& on_list, int slot, int measure) {
    return {on_list.list, int16_t(slot), int16_t(measure), 0};
}

// One layer of one measure. Its notes are read before any staff is written, and the staff whose marks go
// along is written last.
class Explosion {
public:
    Explosion(const TMXREGION& region, int16_t measure, int16_t layer) : layer_(layer) {
        const auto [top, bottom] = std::minmax(region.start.slot, region.end.slot);
        for (int slot = top; slot <= bottom; ++slot) Read(point_at(region.start, slot, measure));
        const auto in_second_voice = [](const TENTRY& entry) { return entry.IsVoice2(); };
        is_direct_ = top == bottom && std::ranges::none_of(frame_.entries, in_second_voice);
        ComputeMultipleSplits(notes_, gExplode);
    }

    void WriteTo(const TMXMUSICPOINT& top) const {
        if (!source_.slot || (notes_.empty() && !is_direct_) || !MSPEC::Exist(top.measure)) return;
        for (const bool own_staff : {false, true})
            for (int split = 0; split < gExplode.MaxSplitCount; ++split) {
                const TMXMUSICPOINT to = point_at(top, top.slot + gExplode.StaffOfSplit(split), top.measure);
                if (!StaffAt(to) || IsSource(to) != own_staff) continue;
                is_direct_ ? PickFromChords(split, to) : Transcribe(split, to);
                if (gExplode.AssignNewClefs) AssignClef(to, gExplode.StaffOfSplit(split));
            }
    }

private:
    static int16_t StaffAt(const TMXMUSICPOINT& point) {
        return GetInstFromIUSlot(point.list, point.slot, kStaffTrack);
    }
    bool IsSource(const TMXMUSICPOINT& point) const {
        return StaffAt(point) == StaffAt(source_) && point.measure == source_.measure;
    }

    void Read(const TMXMUSICPOINT& point) {
        TGRAF frame;
        if (!StaffAt(point) || !frame.fetch_GHFRAME(StaffAt(point), point.measure, layer_)) return;
        const EKeySig key(StaffAt(point), point.measure);
        frame.ReverseEnharmonicSpelling(StaffAt(point), point.measure);
        keys_.insert(key.key);
        has_tuplets_ |= kill_tupls(frame, false);
        tgf_smeb(frame, notes_, true, key);
        frame_ = std::move(frame), source_ = point;
    }

    // On its own staff, the notes of the others go.
    void PickFromChords(int split, const TMXMUSICPOINT& to) const {
        PickedNotes picked;
        for (int16_t i = 0; const TENTRY* entry = frame_.entry(i); ++i)
            for (int n = 0; entry->is_note() && n < entry->numNotes; ++n)
                if (gExplode.Takes(split, n, entry->numNotes) != IsSource(to))
                    picked.emplace(entry->entnum, entry->notes[n].id());
        emover(source_, to, IsSource(to) ? kDeleteNotes : kCopyReplacing, &picked, layer_);
    }

    void Transcribe(int split, const TMXMUSICPOINT& point) const {
        const FramePlace from{StaffAt(source_), source_.measure, layer_},
            to{StaffAt(point), point.measure, layer_};
        if (IsMirror(to.staff, to.measure)) conv_mirror({point, point});
        const bool key_changed = keys_ != std::set{EKeySig(to.staff, to.measure).key};
        TGRAF written = RewriteFrame(MultipleSplit(notes_, int16_t(split + 1)),
                                     IsSource(point) ? frame_ : TGRAF(), to, has_tuplets_, key_changed);
        if (!IsSource(point) && CopyTGFDetails(frame_, from, written, to, {}))
            SaveFrame(written, to.staff, to.measure, layer_);
    }

    static void AssignClef(const TMXMUSICPOINT& point, int from_top) {
        GFHOLD cell(StaffAt(point), point.measure);
        cell.DeleteClefList();
        set_bits(cell.flags, kCellHasClefList | kCellClefHidden, false);
        cell.clef = GetClefForNewExplodedStaff(from_top);
        cell.SaveGFHOLD(StaffAt(point), point.measure);
    }

    const int16_t layer_;
    ScrbList notes_;
    std::set<decltype(EKeySig::key)> keys_;
    bool is_direct_ = false, has_tuplets_ = false;
    TGRAF frame_;  // the last one that was read
    TMXMUSICPOINT source_;
};

}  // namespace

int16_t GetClefForNewExplodedStaff(int staff) {
    return gExplode.AssignNewClefs && staff >= 0 && staff < kMostSplits
               ? gExplode.MultipleClefs[size_t(staff)]
               : uDEFCLEF;
}

void ExplodeMusic(const TMXREGION& region, const TMXMUSICPOINT& destination, int16_t layer) {
    for (int target = destination.measure; const int16_t measure : RegionMeasures(region))
        Explosion(region, measure, layer).WriteTo(point_at(destination, destination.slot, target++));
}

void ImplodeMusic(const TMXREGION& region, const TMXMUSICPOINT& destination, MM_IMPLODE_TYPE type,
                  int16_t layer) {
    const auto [top, bottom] = std::minmax(region.start.slot, region.end.slot);
    for (int target = destination.measure; const int16_t measure : RegionMeasures(region)) {
        const TMXMUSICPOINT to = point_at(
            destination, type == kImplodeOntoFirstStaff ? region.start.slot : destination.slot, target++);
        for (int slot = top; slot <= bottom; ++slot)
            emover(point_at(region.start, slot, measure), to,
                   type == kImplodeOntoNewStaff && slot == top ? kCopyReplacing : kCopyMerging, nullptr,
                   layer);
    }
}
