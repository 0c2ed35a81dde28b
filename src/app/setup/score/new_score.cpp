#include "app/setup/score/new_score.h"

#include <algorithm>
#include <span>

#include "app/documents/page_setup.h"
#include "app/editing/care/strip_down.h"
#include "app/editing/measures/tap_tempo_notes.h"
#include "app/setup/score/instrument_staves.h"
#include "app/setup/score/page_fitting.h"
#include "engine/layout/pages/even_systems.h"
#include "engine/layout/pages/name_room.h"
#include "engine/layout/pages/page_resetting.h"
#include "engine/layout/pages/words_room.h"
#include "engine/layout/update.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/undo/edits.h"

namespace {

void take_paper(const ScorePlan& plan) {
    const bool solo = std::ranges::count(plan.instruments, false, &TGroupPart::spacer) == 1;
    if (plan.score_page) SetupPageLayout(uPageFormat, *plan.score_page, solo);
    if (std::optional<PageSize> parts = plan.parts_page) {
        parts->left = -parts->right;
        SetupPageLayout(ExtractPartsInfo.pageFormat, *parts, solo);
    }
}

// The first system begins below them, with room for a tempo mark and high notes.
void make_room_for_titles(const ScoreTexts& texts, FitLimits& limits) {
    constexpr OVPU kAboveStaff = 190;
    const OVPU lowest = std::max(PlaceTitleTexts(texts) - kAboveStaff, OVPU(-uPageFormat.pageHeight / 2));
    limits.first_system_top = lowest;
    uPageFormat.useFirstSystem = true;
    const int16_t without = uPageFormat.firstSystemTop;
    uPageFormat.firstSystemTop = std::min(without, saturated<int16_t>(lowest.value));
    limits.titles = OVPU(without - uPageFormat.firstSystemTop);
}

void make_room_for_verses(int16_t staff, int verses, FitLimits& limits) {
    const OVPU closest = ClosestBelowLyric(staff, kVerseTag, int16_t(verses));
    const bool is_last = GetIUSlotFromInst(kScoreStaves, staff) == CountInstruments(kScoreStaves);
    const OVPU next =
        is_last ? OVPU(uPageFormat.systemBottom + uPageFormat.systemTop) : GetDefaultStaffSepar();
    AddRoomBelowStaff(staff, std::max(next - closest, OVPU(0)));
    limits.closest_below[staff] = closest;
}

// Where no further system fits on a page, its systems and their instruments share what is left.
void spread_instruments(std::span<const StaffedInstrument> instruments, OVPU apart, OVPU titles) {
    constexpr OVPU kMost = 4 * kStaffSpace;  // else nobody sees what plays together
    constexpr OVPU kLaterTitles = 185;       // that somebody may still write
    // Systems stand farther apart than what plays together.
    constexpr int kSharesBetweenSystems = 3;
    PAGESPEC page;
    page.InitToDefault(1, 1, uPageFormat);
    SSPEC first, other;
    first.InitToDefault(1, 1, 2, uPageFormat), other.InitToDefault(2, 2, 3, uPageFormat);
    const OVPU height = -other.GetSystemHeight(true);
    const auto share_of_gap = [&](OVPU room, OVPU reserved) {
        const int systems = room / height, between = systems - 1;
        const int shares = systems * (int(instruments.size()) - 1) + between * kSharesBetweenSystems;
        return (room - reserved - height * systems - apart * between) / std::max(shares, 1);
    };
    const OVPU room = page.GetLayoutSpace(), on_first = room + OVPU(first.topMargin - other.topMargin);
    const OVPU more = std::min({share_of_gap(on_first, std::max(kLaterTitles - titles, OVPU(0))),
                                share_of_gap(room, 0), kMost});
    if (more <= 0) return;
    for (const StaffedInstrument& upper : instruments.first(instruments.size() - 1))
        AddRoomBelowStaff(upper.staves.back(), scaled(more, 10000, other.ComputeReduction()));
}

void lay_out_new_score(std::span<const StaffedInstrument> instruments, const FitLimits& limits) {
    const OVPU apart(-uPageFormat.systemDistance);
    IndentSystemsForNames(uPageFormat, kScoreStaves);
    const NameRoom names;
    ShrinkSystemsToFitOne();
    PackGlobals();
    RedefinePages(PageSides::kAll, 1, INT16_MAX, true);
    Force_UpdateLayout(true, -1, -1, true);
    SpaceSystemsEvenly({.resetDistances = true});
    FitSystemsToPage(limits);
    names.follow();
    spread_instruments(instruments, apart, limits.titles);
    SpaceSystemsEvenly({.resetDistances = true});
    PackGlobals();
}

}  // namespace

bool BuildNewScore(const InstrumentCatalogue& catalogue, const ScorePlan& plan) {
    const StUndoOff no_undo;
    StripDownOrvenaFile(false);
    const auto built = SetupWizardAddStaves(catalogue, plan.instruments, {.named = plan.named});
    if (!built || built->empty() || !SetupScoreSettings(plan.settings, true)) return false;
    CreateDefaultTapTempoStaffNotes(1, CountMeasures(), false);
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);

    FitLimits limits;
    take_paper(plan);
    make_room_for_titles(plan.texts, limits);
    // Of two sung staves, as hymns have them, both read the words between them. Stems of inner voices reach
    // there from both sides.
    constexpr int kLinesForStems = 2;
    const bool is_hymn = built->size() == 2 && built->front().part.group == built->back().part.group;
    for (const StaffedInstrument& made : *built) {
        const int16_t staff = made.staves.back();
        AddRoomBelowStaff(staff, -ExtraHeightOfTablature(staff));
        if (plan.verses && !catalogue.has_group_bars(made.part.group) &&
            !(is_hymn && &made == &built->back()))
            make_room_for_verses(staff, plan.verses + (is_hymn ? kLinesForStems : 0), limits);
    }
    lay_out_new_score(*built, limits);
    return true;
}
