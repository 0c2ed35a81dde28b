#include "app/pictures/foreign/encore_staves.h"

#include <cstdlib>

#include "app/pictures/foreign/foreign_texts.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/score/frames/frame.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/option_variables.h"

ORVENAFONT EncoreDocument::CreateOrvenaFont(const EncoreFont& font) const {
    const int16_t id =
        font.name < font_names.size() ? AddOrvenaFontName(font_names[font.name], 1) : int16_t(-1);
    return {id < 0 ? OrvenaFonts[kFontTextBlocks].id : id, font.size, font.effects};
}

namespace EncoreImport {

namespace {

// How a staff writes what sounds so many semitones higher.
STAFF_TRANSPOSITION written_transposition(int semitones) {
    struct Interval {
        int steps, alteration;
    };
    constexpr Interval kIntervals[] = {{0, 0},   {-1, 1},  {-1, 0},  {-2, 1},  {-2, 0},   {-3, 0},  {-3, -1},
                                       {-4, 0},  {-4, -1}, {-5, 0},  {-6, 1},  {-6, 0},   {-7, 0},  {-8, 1},
                                       {-8, 0},  {-9, 1},  {-9, 0},  {-10, 0}, {-10, -1}, {-11, 0}, {-11, -1},
                                       {-12, 0}, {-13, 1}, {-13, 0}, {-14, 0}};
    const auto [steps, alteration] = kIntervals[size_t(std::abs(semitones)) % std::size(kIntervals)];
    return semitones < 0 ? STAFF_TRANSPOSITION::by_chromatic(-steps, -alteration)
                         : STAFF_TRANSPOSITION::by_chromatic(steps, alteration);
}

// The letters beside a tablature, whose size and place go by its strings.
struct TablatureName {
    int16_t size, x, y;
};
constexpr TablatureName kTablatureNames[EncoreTrackRecord::kMostStrings] = {
    {7, 17, 11},  {7, 17, 11},  {7, 17, 11},  {7, 17, 11},  {10, 23, 5},  {12, 29, 2},
    {15, 36, -4}, {17, 41, -6}, {19, 43, -9}, {22, 50, -9}, {24, 50, -9}, {28, 54, -11}};

void group_tablature(const std::vector<int16_t>& staves) {
    const TablatureName& look = kTablatureNames[staves.size() - 1];
    const ORVENAFONT font{DefaultFont_SansSerif(), look.size, kFontBold};
    NEWGROUP group;
    group.firstStaff = staves.front(), group.lastStaff = staves.back();
    group.SetBarlineStyle(kBarlinesThroughGaps);
    group.SetShowName(true);
    for (int16_t* block : {&group.fullNameBlock, &group.abbrevNameBlock})
        *block = int16_t(CreateForeignTextBlock("T\rA\rB", font, kJustifyCentre));
    group.fullNameHorz = group.abbrevNameHorz = look.x;
    group.fullNameVert = group.abbrevNameVert = look.y;
    group.SetJustifyFull(kJustifyCentre), group.SetJustifyAbrv(kJustifyCentre);
    group.SetAlignFull(kAlignCentre), group.SetAlignAbrv(kAlignCentre);
    group.SetIndivPosFull(true), group.SetIndivPosAbrv(true);
    group.SaveNewGroup(kScoreStaves, NEWGROUP::GetNewGroupID(kScoreStaves));
}

// From the highest string down; none when numbers run out.
std::vector<int16_t> CreateTablature(const std::vector<uint8_t>& strings) {
    constexpr OVPU kUnderStaff = -355, kStringDistance = -36;
    constexpr uint16_t kHidden = kStaffHidesClefs | kStaffHidesMetres | kStaffHidesKeys | kStaffNoRepeatBars |
                                 kStaffRepeatsOnlyForced | kStaffHidesMeasureNumbers |
                                 kStaffExpressionsOnlyForced;
    std::vector<int16_t> staves;
    for (auto pitch = strings.rbegin(); pitch != strings.rend(); ++pitch) {
        const OVPU separation = staves.empty() ? kUnderStaff : kStringDistance;
        const int16_t number = AppendForeignStaff({.options = kHidden, .separation = separation});
        if (!number) return {};
        staves.push_back(number);
        STAFFSPEC staff(number);
        staff.fretInstrument = int16_t(KCFretInst::CreateSingleStringInst(*pitch));
        staff.SetOrvenaFont(OrvenaFonts[kFontTablature]);
        staff.SetNormalStaffLines(1);
        set_bits(staff.staffFlags, kStaffNotation, false);
        staff.staffFlags |= kStaffIsTablature | kStaffTabDefaults;
        set_bits(staff.stemSettings, kStaffShowsRests | kStaffShowsDots | kStaffShowsStems, false);
        staff.SaveStaffSpec(number);
    }
    group_tablature(staves);
    return staves;
}

std::vector<int16_t> create_notes(const EncoreDocument& document, const EncoreTrackRecord& track,
                                  bool shows_name) {
    uint16_t options = track.kind == kForeignRhythm
                           ? kHiddenOnRhythmStaff | kStaffHidesClefs | kStaffHidesMetres
                           : kStaffHasOwnKey;
    if (!shows_name) options |= kStaffNoNameInScore;
    const int16_t number = AppendForeignStaff(
        {.kind = track.kind,
         .options = options,
         .name = CreateForeignTextBlock(track.name, document.CreateOrvenaFont(document.staff_name_font),
                                        kJustifyRight),
         .transposition = written_transposition(track.transposition)});
    return number ? std::vector{number} : std::vector<int16_t>();
}

}  // namespace

// ---- a track

StaffListItem::StaffListItem(int16_t id, const EncoreTrackRecord& track, std::vector<int16_t> staves)
    : HeldStaff(id, track.kind, std::move(staves)), drum_map_(track.drum_map) {
    constexpr int16_t kPercents[] = {70, 80, 100, 150};
    percent = kPercents[track.size % std::size(kPercents)];
}

bool StaffListItem::IsDrummap(uint8_t number) const {
    return drum_map_ != EncoreTrackRecord::kNoDrumMap && drum_map_ == number;
}

TGRAF* StaffListItem::GetTGraf(int height, int16_t voice, bool create) {
    const int place = slot(height, voice);
    if (place < 0) return nullptr;
    std::unique_ptr<TGRAF>& music = music_[place];
    if (!music && create) music = std::make_unique<TGRAF>();
    return music.get();
}

void StaffListItem::Clear() { music_.clear(); }

// ---- all

StaffListItem* StaffList::AddStaff(const EncoreDocument& document, int16_t id, const EncoreTrackRecord& track,
                                   bool shows_name) {
    if (StaffListItem* there = FindStaff(id)) return there;
    const bool tablature = track.kind == kForeignTablature;
    if (tablature && (track.strings.empty() || track.strings.size() > EncoreTrackRecord::kMostStrings))
        return nullptr;
    std::vector<int16_t> staves =
        tablature ? CreateTablature(track.strings) : create_notes(document, track, shows_name);
    if (staves.empty()) return nullptr;
    items_.InsertAt(0, std::make_unique<StaffListItem>(id, track, std::move(staves)));
    return items_[items_.count() - 1];
}

TGRAF* StaffList::FindStaff(int16_t id, int height, int16_t voice, bool create) const {
    StaffListItem* item = FindStaff(id);
    return item ? item->GetTGraf(height, voice, create) : nullptr;
}

int16_t StaffList::Staff2Inst(int16_t id, bool last) const { return StaffInScore(items_, id, last); }

bool StaffList::IsTablatureStaff(int16_t id) const {
    const StaffListItem* item = FindStaff(id);
    return item && item->kind == kForeignTablature;
}

int16_t StaffList::GetStaffPercent(int16_t id) const {
    const StaffListItem* item = FindStaff(id);
    return item ? item->percent : int16_t(0);
}

}  // namespace EncoreImport
