#include "app/editing/care/integrity.h"

#include <set>

#include "app/editing/care/entry_set.h"
#include "app/editing/care/status_dialog.h"
#include "app/editing/care/text_references.h"
#include "app/editing/care/unused_data.h"
#include "engine/files/asks.h"
#include "engine/records/entry_flags.h"
#include "engine/records/tags.h"
#include "engine/score/entries/entry_chain.h"
#include "engine/score/entries/entry_details.h"
#include "engine/score/frames/cells.h"
#include "engine/score/marks/expression_assignments.h"
#include "engine/score/marks/smart_shape_marks.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/entry_details.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/texts/texts.h"
#include "platform/windows/main_window.h"
#include "texts/10220-integrity-check.h"

namespace {

constexpr int16_t kIntegrityStatusDialog = 212;

// One way along a chain of entries, and the way back.
struct ChainDirection {
    int32_t HENTRY::*ahead, HENTRY::*back;
};
constexpr ChainDirection kChainDirections[] = {{&HENTRY::next, &HENTRY::prev},
                                               {&HENTRY::prev, &HENTRY::next}};

int incis_of_entry_detail(int16_t tag) {
    if (tag == kArticulationAssignmentTag || tag == kChordTag) return 2;
    return tag == kTupletTag ? 3 : std::max<int>(IncisOfNoteDetail(tag), 1);
}

class IntegrityCheck {
public:
    IntegrityCheck(CLEANUP_STATS& stats, PassStatus& status)
        : stats_(stats), status_(status), unused_(status) {}

    OD_STAT run() {
        const StCurrentPart score(0);
        for (const auto pass : {&IntegrityCheck::check_measures, &IntegrityCheck::delete_unused,
                                &IntegrityCheck::delete_invalid_entries, &IntegrityCheck::clear_dead_links,
                                &IntegrityCheck::join_half_links, &IntegrityCheck::cut_forks_and_loops,
                                &IntegrityCheck::clean_frames, &IntegrityCheck::CleanEntryDetails,
                                &IntegrityCheck::check_staff_lists})
            if (const OD_STAT stop = (this->*pass)()) return stop;
        return OD_STAT_CONTINUE;
    }

private:
    void check_records(int32_t title, int16_t (*check)(bool repair), int32_t& count) {
        const CountedPass pass(status_, title);
        count += check(true);
    }

    OD_STAT check_measures() {
        check_records(kCheckingMeasures, MSPEC::CheckMeasureCorruption, stats_.measures_repaired);
        check_records(kCheckingExpressions, MeasExprAssign::CheckMeasExprAssignCorruption,
                      stats_.expressions_deleted);
        return status_.CheckStatusAbort();
    }

    OD_STAT delete_unused() {
        if (const OD_STAT stop = unused_.DeleteUnusedGFHOLD()) return stop;
        check_records(kCheckingClefs, GFHOLD::CheckClefCorruption, stats_.clef_lists_repaired);
        if (const OD_STAT stop = unused_.DeleteUnusedFrames()) return stop;
        const OD_STAT stop = unused_.DeleteUnusedEntries();
        stats_.entries_deleted += unused_.entries.deleted;
        return stop;
    }

    // ---- entries

    template <class Visit>
    OD_STAT for_each_entry(int16_t pass_number, Visit visit) {
        CountedPass pass(status_, kCheckingEntries, pass_number, unused_.entries.examined);
        HENTRY entry;
        for (int32_t number = 0; (number = GetNextEntryNumber(number));) {
            if (const OD_STAT stop = pass.step()) return stop;
            if (entry.LoadEntry(number)) visit(entry);
        }
        return OD_STAT_CONTINUE;
    }

    void relink(HENTRY& entry, int32_t HENTRY::*link, int32_t to) {
        entry.*link = to;
        entry.SaveEntry();
        ++stats_.links_repaired;
    }

    OD_STAT delete_invalid_entries() {
        return for_each_entry(1, [this](const HENTRY& entry) {
            if (entry.flags & kValidEntry) return;
            DeleteStoredEntry(entry.entnum);
            ++stats_.entries_deleted;
        });
    }

    OD_STAT clear_dead_links() {
        return for_each_entry(2, [this](HENTRY& entry) {
            bool changed = false;
            for (int32_t* link : {&entry.prev, &entry.next})
                if (*link && !HENTRY::ExistEntry(*link)) *link = 0, changed = true;
            if (changed) entry.SaveEntry(), ++stats_.links_repaired;
        });
    }

    // Where only one of two neighbours still knows the other. Cutting there would lose the rest of a frame.
    OD_STAT join_half_links() {
        HENTRY neighbour;
        return for_each_entry(3, [&](const HENTRY& entry) {
            for (const auto [ahead, back] : kChainDirections)
                if (entry.*ahead && neighbour.LoadEntry(entry.*ahead) && !(neighbour.*back))
                    relink(neighbour, back, entry.entnum);
        });
    }

    OD_STAT cut_forks_and_loops() {
        EntrySet seen;
        return for_each_entry(4, [&](const HENTRY& start) {
            if (!seen.add(start.entnum)) return;
            for (const auto [ahead, back] : kChainDirections)
                for (HENTRY entry(start.entnum), neighbour; entry.*ahead; entry = neighbour) {
                    if (!seen.add(entry.*ahead) || !neighbour.LoadEntry(entry.*ahead)) {
                        relink(entry, ahead, 0);
                        break;
                    }
                    if (neighbour.*back != entry.entnum) relink(neighbour, back, entry.entnum);
                }
        });
    }

    OD_STAT clean_frames() { return CleanFrames(stats_, status_); }

    // ---- what hangs on them

    // Before their marks go.
    static void delete_shapes_of_lost_entries() {
        std::set<uint16_t> of_lost, of_living;
        for (eDetailKey key; key.SweepEntryDetails(kSmartShapeEntryMarkTag); key.inci = kAfterLastInci)
            for (const uint16_t shape : LoadSmartShapeEntryMarks(key.GetEntryNumber()))
                (HENTRY::ExistEntry(key.GetEntryNumber()) ? of_living : of_lost).insert(shape);
        for (const uint16_t shape : of_lost)
            if (!of_living.contains(shape)) SMARTSHAPE::DeleteSmartShape(shape);
    }

    OD_STAT CleanEntryDetails() {
        CountedPass pass(status_, kCheckingDetails);
        delete_shapes_of_lost_entries();
        for (const EMASKTAGS& kind : eEtags)
            for (const int16_t tag : kind.tags)
                for (eDetailKey key; tag && key.SweepDetails(tag); key.inci = kAfterLastInci) {
                    if (const OD_STAT stop = pass.step()) return stop;
                    if (HENTRY::ExistEntry(key.GetEntryNumber())) continue;
                    stats_.details_deleted +=
                        1 + (CountDetailIncis(tag, key.cmper1, key.cmper2) - 1) / incis_of_entry_detail(tag);
                    DeleteDetailsMultiple(tag, key.cmper1, key.cmper2);
                }
        for (eDetailKey key; key.SweepDetails(kMirrorNotesTag);) {
            DETAILBLOCK note;
            LoadDetail(key, &note);
            if (HENTRY::ExistEntry(int32_t(uint32_t(note.words[1]) << 16 | note.words[0]))) continue;
            DeleteDetail(key.tag, key.cmper1, key.cmper2, key.inci--);
            ++stats_.details_deleted;
        }
        return OD_STAT_CONTINUE;
    }

    OD_STAT check_staff_lists() {
        const CountedPass pass(status_, kCheckingStaffLists);
        for (uint16_t list = 0xFFFF; INSTUSED::Sweep(list);) {
            if (GetInstFromIUSlot(list, 1)) continue;
            DeleteIUList(list, false);
            ++stats_.staff_lists_removed;
            SSPEC system;
            if (list > INT16_MAX || !system.Load(int16_t(list))) continue;
            set_bits(system.systemFlags, kSystemHasOwnStaves, false);
            system.Save();
        }
        return OD_STAT_CONTINUE;
    }

    CLEANUP_STATS& stats_;
    PassStatus& status_;
    REMOVE_STUFF unused_;
};

}  // namespace

OD_STAT MendDocument(CLEANUP_STATS& stats, PassStatus& status) { return IntegrityCheck(stats, status).run(); }

int FileIntegrityCheck(const ORVENAFILE& file, bool show_progress, bool report_always, bool report_problems,
                       bool check_text_references) {
    const StCurrentPart score(0);
    CLEANUP_STATS stats;
    stats.title = file.CopyFileName();
    {
        StatusDialog status(show_progress ? kIntegrityStatusDialog : StatusDialog::kNeverShown, stats.title);
        if (const OD_STAT stop = MendDocument(stats, status)) return stop;
    }
    const bool reports =
        (stats.ProblemsFound() ? report_problems : report_always) && platform::MainWindow::the();
    if (reports) ShowIntegrityReport(stats);
    if (check_text_references) CheckTextReferences(true, true);
    return reports && stats.ProblemsFound() ? OD_STAT_ERRORS_FOUND : OD_STAT_CONTINUE;
}
