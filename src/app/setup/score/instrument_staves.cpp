#include "app/setup/score/instrument_staves.h"

#include <algorithm>
#include <span>

#include "app/editing/measures/new_staves.h"
#include "app/setup/score/instrument_sounds.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/playback/settings/new_instruments.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/name_positions.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_list_making.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"
#include "engine/text/caret_text.h"
#include "engine/text/staff_names.h"
#include "engine/text/stored_texts.h"
#include "engine/utility/message_box.h"
#include "engine/utility/scoped_value.h"
#include "texts/29260-wizard.h"
#include "texts/308-sheets.h"

namespace {

using StaffKind = CatalogueInstrument::Kind;

// The commands of a name stay commands; 0 for an empty one.
int16_t block_for_name(const std::string& name, EFONTIDX slot) {
    if (name.empty()) return 0;
    TEXTSTYLE style;
    style.font = OrvenaFonts[slot];
    std::string stored;
    for (CaretTextReader piece(name, style); piece.next();) {
        if (!piece.is_plain()) {
            stored += piece.source;
            continue;
        }
        const int16_t font = piece.style.font.id;
        const TypedText typed = StoreTypedText(piece.characters, font);
        const std::vector<TypedRun> runs =
            typed.missing.empty() ? typed.runs : FitText(piece.characters, font);
        stored += MakeCaretText(runs, font);
        if (!runs.empty() && runs.back().font != font) stored += CreateFontFormatString(font);
    }
    return int16_t(CreateTextBlock(stored, OrvenaFonts[slot]));
}

// Without one of this name, the document's first.
int16_t fretted_instrument_named(const std::string& wanted) {
    uint16_t first = 0;
    for (uint16_t number = 0; KCFretInst::Sweep(number);) {
        char name[KCFretInst::kNameSize + 1];
        KCFretInst(number).GetName(name, sizeof name);
        if (FromDocumentText(name) == wanted) return int16_t(number);
        if (!first) first = number;
    }
    return int16_t(first);
}

// Its names move down to its middle.
void make_tablature(STAFFSPEC& staff, const CatalogueInstrument& instrument) {
    set_bits(staff.staffFlags, kStaffNotation, false);
    staff.staffFlags |= kStaffIsTablature;
    staff.fretInstrument = fretted_instrument_named(instrument.fretted_instrument);
    set_bits(staff.stemSettings, kTabShowsLetters, instrument.tab_letters);
    staff.SetStaffSpecToTabDefaults(true);
    staff.stemSettings |= kTabErasesLines;
    for (const bool abbreviated : {false, true}) {
        NAMEPOS place;
        staff.GetStaffNamePosition(abbreviated, place);
        place.SetIndivPos(true);
        place.vertOffset += int16_t((staff.GetStaffBottomOVPU(0) + 4 * kStaffSpace).value / 2);
        abbreviated ? place.SaveNamePosAbbrv(staff.staffNumber) : place.SaveNamePosFull(staff.staffNumber);
    }
}

void give_notation(STAFFSPEC& staff, const CatalogueInstrument& instrument) {
    set_bits(staff.staffOptions, kStaffHidesKeys, !instrument.shows_keys);
    set_bits(staff.stemSettings, kStaffShowsStems, instrument.shows_stems);
    if (instrument.transposed_clef >= 0 && instrument.staves() == 1) {
        staff.set_transposed_clef(instrument.transposed_clef);
        staff.transposition.word |= STAFF_TRANSPOSITION::kShowsOtherClef;
    }
    if (instrument.kind == StaffKind::kTablature) make_tablature(staff, instrument);
    if (instrument.kind == StaffKind::kPercussion) staff.staffFlags |= kStaffIsPercussion;
    if (instrument.kind == StaffKind::kColoredNotes) staff.staffFlags |= kStaffColorsNotes;
    if (instrument.kind == StaffKind::kSingleLine) staff.FactoryStaffSetup(kOneLine);
}

NEWGROUP group_of_staves(int16_t first, int16_t last, BracketType bracket, bool barlines_through) {
    NEWGROUP group;
    group.firstStaff = first, group.lastStaff = last;
    group.fullNameHorz = int16_t(-2 * kStaffSpace.value);
    group.bracketKind = bracket;
    group.bracketHorz = int16_t(DefBracketPos.value * (bracket == kThinBracket ? 2 : 1));
    // The barlines of a single line are longer than the staff.
    group.bracketTop = STAFFSPEC(first).GetTopBarlineOffset();
    group.bracketBottom = STAFFSPEC(last).GetBottomBarlineOffset();
    group.SetBarlineStyle(barlines_through ? kBarlinesThroughGaps : kBarlinesOnStaves);
    return group;
}

void add_group(const NEWGROUP& group) {
    group.SaveNewGroup(kScoreStaves, NEWGROUP::GetNewGroupID(kScoreStaves));
}

class StaffBuilder {
public:
    StaffBuilder(const InstrumentCatalogue& catalogue, const std::vector<TGroupPart>& parts,
                 const StaffBuilding& how)
        : catalogue_(catalogue),
          parts_(parts),
          how_(how),
          abbreviates_(!how.new_document || std::ranges::count(parts, false, &TGroupPart::spacer) > 1),
          slot_(how.slot) {}

    bool add_staves() {
        for (size_t i = 0; i < parts_.size(); ++i)
            if (!parts_[i].spacer && !add_instrument(i)) return false;
        return true;
    }

    // Neighbours of one family get a bracket; a braced instrument ends it.
    void add_brackets() const {
        const auto of_one_family = [](const StaffedInstrument& a, const StaffedInstrument& b) {
            return a.part.group == b.part.group && a.staves.size() == 1 && b.staves.size() == 1;
        };
        each_run(built, of_one_family, [this](Run family) { bracket_family(family); });
    }

    std::vector<StaffedInstrument> built;

private:
    using Run = std::span<const StaffedInstrument>;

    // Those of two and more.
    static void each_run(Run all, auto together, auto visit) {
        for (size_t first = 0, end = 1; first < all.size(); first = end++) {
            while (end < all.size() && together(all[end - 1], all[end])) ++end;
            if (end - first > 1) visit(all.subspan(first, end - first));
        }
    }

    bool add_instrument(size_t index) {
        constexpr int16_t kBassClef = 3;
        StaffedInstrument made{parts_[index], catalogue_.instrument(parts_[index]), {}};
        const CatalogueInstrument& instrument = made.instrument;
        const int count = instrument.staves();
        const STAFF_TRANSPOSITION transposition =
            TranspositionOfInstrument(instrument.transposition, instrument.shows_keys);
        for (int i = 0; i < count; ++i) {
            const int16_t clef = count == 1 ? instrument.clef : i ? kBassClef : int16_t(0);
            const bool takes_room = i == (how_.slot ? count - 1 : 0);
            const int16_t number = MMAppendInst({.clef = &clef,
                                                 .transposed_clef = &clef,
                                                 .transposition = &transposition,
                                                 .extra_distance = takes_room ? extra_room(index) : OVPU(0)},
                                                slot_ ? slot_++ : int16_t(0), false);
            if (number <= 0) return false;
            made.staves.push_back(number);
            STAFFSPEC staff(number);
            give_notation(staff, instrument);
            if (i) staff.staffOptions |= kStaffHidesMeasureNumbers;
            if (number != GetInstFromIUSlot(kScoreStaves, 1))
                staff.staffOptions |= kStaffRepeatsOnlyForced;  // they would run through the words of a song
            if (count == 1) {
                staff.fullNameBlock = name(instrument.name, index, kFontStaffNames);
                staff.abbrevNameBlock = short_name(instrument.abbreviation, index, kFontShortStaffNames);
            }
            staff.SaveStaffSpec(number);
        }
        if (count > 1) brace(made, index);
        built.push_back(std::move(made));
        return true;
    }

    // Spacers above it, or below one that is inserted.
    OVPU extra_room(size_t index) const {
        const int step = how_.slot ? 1 : -1;
        int spacers = 0;
        while ((index += size_t(step)) < parts_.size() && parts_[index].spacer) ++spacers;
        return GetDefaultStaffSeparIncr() * spacers;
    }

    // With its number, where there are several of its kind.
    int16_t name(std::string text, size_t index, EFONTIDX font) const {
        if (text.empty() || !how_.named) return 0;
        if (std::ranges::count(parts_, parts_[index]) > 1)
            text +=
                ' ' + std::to_string(std::ranges::count(std::span(parts_).first(index + 1), parts_[index]));
        return block_for_name(text, font);
    }
    int16_t short_name(const std::string& text, size_t index, EFONTIDX font) const {
        return abbreviates_ ? name(text, index, font) : int16_t(0);
    }

    // An organ's pedal stands outside the brace, in a group that isn't seen.
    void brace(const StaffedInstrument& made, size_t index) const {
        const auto add = [&](NEWGROUP group, const std::string& suffix) {
            group.fullNameBlock = name(made.instrument.name + suffix, index, kFontGroupNames);
            group.abbrevNameBlock =
                short_name(made.instrument.abbreviation + suffix, index, kFontShortGroupNames);
            group.SetShowName(group.bracketKind == kPianoBrace);
            group.SetGroupOptMode(1);
            add_group(group);
        };
        add(group_of_staves(made.staves[0], made.staves[1], kPianoBrace, true), "");
        if (made.staves.size() > 2)
            add(group_of_staves(made.staves[0], made.staves[2], kNoBracket, false),
                HardGetString(kWithPedal));
    }

    void bracket_family(Run family) const {
        const std::string& group = family.front().part.group;
        bracket(family, kGroupBracket, catalogue_.has_group_bars(group), group);
        std::vector<int16_t> staves;
        for (const StaffedInstrument& member : family) staves.push_back(member.staves[0]);
        if (how_.new_document) CreateStaffList(staves, ToDocumentText(group));
        for (const int16_t number : std::span(staves).subspan(1)) {
            STAFFSPEC staff(number);
            staff.staffOptions |= kStaffHidesMeasureNumbers;
            staff.SaveStaffSpec(number);
        }
        const auto alike = [](const StaffedInstrument& a, const StaffedInstrument& b) {
            return a.part == b.part;
        };
        each_run(family, alike, [&](Run run) {
            if (run.size() < family.size()) bracket(run, kThinBracket, false, run.front().part.id);
        });
    }

    static void bracket(Run run, BracketType kind, bool barlines_through, const std::string& hidden_name) {
        NEWGROUP group = group_of_staves(run.front().staves[0], run.back().staves[0], kind, barlines_through);
        group.fullNameBlock = int16_t(CreateGroupName(hidden_name, true));
        add_group(group);
    }

    const InstrumentCatalogue& catalogue_;
    const std::vector<TGroupPart>& parts_;
    const StaffBuilding how_;
    const bool abbreviates_;
    int16_t slot_;
};

}  // namespace

STAFF_TRANSPOSITION TranspositionOfInstrument(int32_t semitones, bool by_key) {
    constexpr struct {
        int steps, alteration;
    } kIntervals[12] = {{0, 0}, {0, 1}, {1, 0}, {2, -1}, {2, 0},  {3, 0},
                        {3, 1}, {4, 0}, {4, 1}, {5, 0},  {6, -1}, {6, 0}};
    constexpr int kFifthsOfStep[7] = {0, 2, 4, -1, 1, 3, 5};  // from C
    const int within_octave = (semitones % 12 + 12) % 12;
    const auto [step, alteration] = kIntervals[within_octave];
    const int64_t steps = step + (int64_t(semitones) - within_octave) / 12 * 7;
    if (semitones == 0 || std::abs(steps) > (by_key ? 31 : 127)) return {};

    // What is written lies as far on the other side. A second down is a minor one, counted from C.
    const bool minor_from_c = steps < 0 && step != 0 && step != 3 && step != 4;
    STAFF_TRANSPOSITION transposition =
        by_key ? STAFF_TRANSPOSITION::by_key(int(-steps), -kFifthsOfStep[step] - 7 * alteration)
               : STAFF_TRANSPOSITION::by_chromatic(int(-steps), -alteration - minor_from_c);
    transposition.SetDefaultSimplifyKey();
    return transposition;
}

std::optional<std::vector<StaffedInstrument>> SetupWizardAddStaves(const InstrumentCatalogue& catalogue,
                                                                   const std::vector<TGroupPart>& parts,
                                                                   const StaffBuilding& how) {
    const StValue sounds_come_later(gAutoInstCreate, false);
    StaffBuilder builder(catalogue, parts, how);
    if (!builder.add_staves()) {
        TmxMessageBox(nullptr, kStopSign, kNoInstrumentsAdded);
        return {};
    }
    builder.add_brackets();
    if (how.new_document)
        GiveSoundsToNewScore(builder.built);
    else
        std::ranges::for_each(builder.built, AddMidiInstrument);
    return std::move(builder.built);
}
