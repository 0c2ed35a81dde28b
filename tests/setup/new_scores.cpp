#include <gmock/gmock.h>

#include <fstream>
#include <random>

#include "app/settings/config_file.h"
#include "app/setup/score/instrument_staves.h"
#include "app/setup/score/new_score.h"
#include "app/setup/score/page_fitting.h"
#include "app/shell/document_asks.h"
#include "engine/layout/pages/page_resetting.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "engine/text/staff_names.h"
#include "engine/utility/asks.h"
#include "engine/utility/texts/local_forms.h"
#include "support/program.h"
#include "support/records.h"
#include "support/score_picture.h"

namespace {

class NewScores : public testing::Test {
protected:
    ~NewScores() override { CloseOrvenaDocument(document_); }

    std::vector<TGroupPart> parts(const std::vector<std::string>& ids) const {
        std::vector<TGroupPart> found;
        for (const std::string& id : ids)
            for (const std::string& group : catalogue.groups())
                if (std::ranges::count(catalogue.instruments_of(group), id, &TGroupPart::id))
                    found.push_back({group, id});
        return found;
    }

    void open(int16_t document) { CloseOrvenaDocument(std::exchange(document_, document)); }
    void build(const ScorePlan& plan, const InstrumentCatalogue& from) {
        open(NewTamsorFile(true));
        ASSERT_TRUE(BuildNewScore(from, plan));
        EXPECT_EQ(support::lost_records(), "");
    }
    void build(const ScorePlan& plan) { build(plan, catalogue); }

    // Names and texts lie on the paper, staves between its margins, and nothing on something else.
    void expect_a_clean_page(const std::string& picture) {
        const support::StPaperLook look;
        EPage page;
        const StCurrentEPage current(page);
        ASSERT_TRUE(support::draw_page(page, 1, 70, picture));
        const auto dots = [](int32_t ovpus) { return ovpus * 96 / 288 * 70 / 100; };
        const OVPU nearest = OVPU(114 * 70 / 100), right_edge = OVPU(page.record.pageWidth * 70 / 100);
        DUNIT above = 0;
        for (const SSYSINFO& system : page.systems)
            for (const IMTSTAFFINFO& staff : system.staves) {
                EXPECT_GT(staff.top, above + 8) << picture;
                above = staff.bottom;
                if (staff.name.bounds.left < staff.name.bounds.right) {
                    EXPECT_GE(to_ovpu(staff.name.bounds.left), nearest) << picture;
                }
            }
        EXPECT_LT(above, dots(page.record.pageHeight - page.record.bottomMargin)) << picture;
        for (const Page_Att_Text_Object& text : page.items.list<Page_Att_Text_Object>()) {
            EXPECT_TRUE(text.bounds.left > 0 && text.bounds.bottom > 0 &&
                        to_ovpu(text.bounds.right) < right_edge)
                << picture;
            for (const IMTREPORT& report : page.cells)
                EXPECT_TRUE(text.bounds.bottom > report.cell.bounds.top ||
                            text.bounds.top < report.cell.bounds.bottom)
                    << picture;
        }
    }

    support::Program program;
    const InstrumentCatalogue catalogue{GetComponentHFile(kInstrumentsFileName)};

private:
    int16_t document_ = 0;
};

// Semitones from what the staff shows up to what sounds.
int sounding_interval(int16_t staff) {
    int16_t interval = 0;
    bool chromatic = false;
    const EKeySig key(staff, 1), shown(GetKeySig(staff, 1, true, &interval, nullptr, nullptr, &chromatic));
    TENTRY entry;
    entry.flags = kValidEntry | kNoteEntry, entry.duration = kQuarterNote, entry.numNotes = 1;
    TGRAF frame;
    frame.AddTGFEntry(entry);
    if (interval) frame.Transpose(interval, chromatic, key, shown, false, true);
    const int16_t written = frame.entry(0)->notes[0].tcd;
    return key.ConvertTcdAmtToMIDIKeyNumber(0, 0) -
           shown.ConvertTcdAmtToMIDIKeyNumber(pitch_step(written), pitch_alteration(written));
}

}  // namespace

TEST_F(NewScores, ShowEveryInstrumentInItsKeyAndAtItsInterval) {
    ScorePlan plan;
    for (const std::string& group : catalogue.groups())
        for (const TGroupPart& part : catalogue.instruments_of(group)) plan.instruments.push_back(part);
    ASSERT_EQ(plan.instruments.size(), 62u);
    plan.settings.measures = 1;
    plan.settings.key.key = linear_key(kMajor, -3);
    build(plan);

    // By the semitones, within an octave, that it sounds lower: in B flat, A, G, F, E flat.
    const std::map<int, int> accidentals = {{0, -3}, {2, -1}, {3, -6}, {5, -4}, {7, -2}, {9, 0}};
    int16_t slot = 1;
    for (const TGroupPart& part : plan.instruments) {
        const CatalogueInstrument instrument = catalogue.instrument(part);
        const int16_t staff =
            GetInstFromIUSlot(kScoreStaves, std::exchange(slot, int16_t(slot + instrument.staves())));
        const STAFFSPEC definition(staff);
        EXPECT_EQ(sounding_interval(staff), instrument.transposition) << part.id;
        EXPECT_EQ(definition.has(kStaffHidesKeys), instrument.is_unpitched() || definition.is_tablature())
            << part.id;
        if (!definition.has(kStaffHidesKeys)) {
            EXPECT_EQ(key_accidentals(GetKeySig(staff, 1, true)),
                      accidentals.at((48 - instrument.transposition) % 12))
                << part.id;
        }
        EXPECT_EQ(definition.has(kStaffRepeatsOnlyForced), slot > 2) << part.id;
        if (part.id == "BassGuitarTab") {
            EXPECT_EQ(definition.CountStaffLines(), 4);
        }
    }
    EXPECT_EQ(TranspositionOfInstrument(-2, true).word, 0x0042);
    EXPECT_EQ(TranspositionOfInstrument(-2, false).word & 0x2FFF, 0x2001);
    for (const int semitones : {0, 9999, INT32_MIN})
        EXPECT_EQ(TranspositionOfInstrument(semitones, true).word, 0);
}

TEST_F(NewScores, NumberAndBracketTheirInstruments) {
    const auto staves_and_groups = [] {
        std::string text;
        for (int16_t slot = 1; slot <= CountInstruments(kScoreStaves); ++slot)
            text += GetStaffNameBySlot(kScoreStaves, slot, {.or_default = false}) + ", ";
        for (int16_t id = 0; NEWGROUP::SweepGroups(kScoreStaves, id);) {
            const NEWGROUP group(kScoreStaves, id);
            text += testing::PrintToString(std::tuple(group.firstStaff, group.lastStaff, group.bracketKind,
                                                      group.GetBarlineStyle() == kBarlinesThroughGaps));
        }
        return text;
    };
    const std::pair<std::vector<std::string>, const char*> cases[] = {
        {{"Violin", "Violin", "Viola", "Cello"},
         "Violin 1, Violin 2, Viola, Cello, (1, 4, 6, true)(1, 2, 8, false)"},
        {{"Flute", "Flute"}, "Flute 1, Flute 2, (1, 2, 6, true)"},
        {{"Soprano", "Bass", "Organ", "Timpani"},
         "Soprano, Bass, , , , Timpani, (3, 4, 3, true)(3, 5, 0, false)(1, 2, 6, false)"},
    };
    for (const auto& [ids, expected] : cases) {
        ScorePlan plan;
        plan.instruments = parts(ids);
        build(plan);
        EXPECT_EQ(staves_and_groups(), expected);
    }
}

TEST_F(NewScores, PlayEachInstrumentOnItsOwnChannelAlsoOneThatComesLater) {
    ScorePlan plan;
    plan.instruments = parts({"Violin", "Violin", "Piano", "DrumSet", "SnareDrum"});
    build(plan);
    ASSERT_TRUE(SetupWizardAddStaves(catalogue, parts({"Harp", "SnareDrum"}), {.new_document = false}));
    std::string sounds;
    for (const INSTUSED& slot : IULIST(kScoreStaves)) {
        const int16_t channel = GetVirtualChannel(slot.staff, 0);
        sounds += std::to_string(channel + 1) + ':' +
                  std::to_string(OutputChannel::LoadChannelPatch(channel).GetPatchPC()) + ' ';
    }
    EXPECT_EQ(sounds, "1:40 2:40 3:0 3:0 10:0 10:0 4:46 4:46 10:0 ");
    EXPECT_EQ(PlaybackSlots().size(), 9u);
}

TEST_F(NewScores, OfferAllThatTheDefaultFileDoes) {
    const auto definitions = [] {
        std::vector<int> counts;
        for (const int16_t tag : {kArticulationTag, kStaffStyleTag, kFrettedInstrumentTag})
            counts.push_back(CountOtherCmpers(tag, 1, false));
        return counts;
    };
    open(NewTamsorFile(true));
    const std::vector<int> offered = definitions();
    ScorePlan plan;
    plan.instruments = parts({"Flute"});
    build(plan);
    EXPECT_EQ(definitions(), offered);
}

TEST_F(NewScores, FitOnTheirPaper) {
    const Brightplay::INIFile sizes(GetComponentHFile(kPageSizesFileName));
    const std::vector<std::string> longest = {"SopranoSax", "ClarinetEb",   "BaritoneSax", "BaritoneSax",
                                              "GuitarTab",  "Glockenspiel", "SnareDrum",   "BassGuitarTab"};
    ScorePlan plan;
    plan.texts = {"Concerto Grosso in the Old Style for Several Instruments and a Drum",
                  "In three movements",
                  "A. Composer\n(1901–1999)",
                  "arr. Somebody Else",
                  "Words by a Poet",
                  "© 2026 The Publisher\nAll rights reserved"};
    plan.settings.tempo.on = true;
    for (size_t staves = 1; staves <= longest.size(); ++staves)
        for (const bool across : {false, true}) {
            constexpr int kLetter = 1, kA5 = 9;
            plan.instruments = parts({longest.begin(), longest.begin() + long(staves)});
            plan.score_page = GetPagePopupOVPUs(sizes, staves % 4 == 3 ? kA5 : kLetter, across);
            build(plan);
            expect_a_clean_page("new-score-" + std::to_string(staves) + (across ? "-across" : "-upright"));
        }
}

TEST_F(NewScores, LeaveNoHolesOnTheirPages) {
    const std::pair<std::vector<std::string>, size_t> cases[] = {
        {{"SopranoAlto", "TenorBass"}, 4},
        {{"Violin", "Violin", "Viola", "Cello"}, 2},
        {{"Soprano", "Alto", "Tenor", "Bass", "Piano"}, 2},
        {{"Flute", "Flute", "Oboe", "Oboe", "Horn", "Horn", "Bassoon", "Bassoon"}, 1},
    };
    for (const char* title : {"", "Serenade"})
        for (const auto& [ids, systems] : cases) {
            ScorePlan plan;
            plan.instruments = parts(ids);
            plan.texts.title = plan.texts.composer = plan.texts.arranger = title;
            plan.settings.measures = 100;
            build(plan);
            EXPECT_EQ(SystemsOfPage(1).size(), systems);
            OVPU left = PAGESPEC(2).GetLayoutSpace();
            for (const SSPEC& system : SystemsOfPage(2)) left += system.GetSystemHeight(true);
            EXPECT_LT(left, 2 * kOvpuPerInch) << ids.size() << title;
        }
}

TEST_F(NewScores, HaveTheirSystemsFartherApartThanTheStaves) {
    ScorePlan plan;
    plan.instruments = parts({"Violin", "Violin", "Viola", "Cello"});
    plan.texts.title = plan.texts.composer = "Serenade";
    build(plan);
    EPage page;
    const StCurrentEPage current(page);
    ASSERT_TRUE(support::draw_page(page, 1, 100, "new-score-quartet"));
    const auto &first = page.systems[0].staves, &second = page.systems[1].staves;
    EXPECT_GT(3 * (second[0].top - first[3].bottom), 4 * (first[1].top - first[0].bottom));
}

class OnPaperOfTheCountry : public NewScores, public testing::WithParamInterface<bool> {
protected:
    OnPaperOfTheCountry() { PaperIsA4 = GetParam(); }
    ~OnPaperOfTheCountry() override { PaperIsA4 = false; }
};
INSTANTIATE_TEST_SUITE_P(Paper, OnPaperOfTheCountry, testing::Bool(),
                         [](const auto& paper) { return paper.param ? "A4" : "Letter"; });

TEST_P(OnPaperOfTheCountry, StandNewScores) {
    const auto size = [](const PAGEFORMAT& format) { return std::pair(format.pageWidth, format.pageHeight); };
    const auto paper = GetParam() ? std::pair(2381, 3368) : std::pair(2448, 3168);
    for (const bool from_default_file : {true, false}) {
        open(NewTamsorFile(from_default_file));
        EXPECT_EQ(size(uPageFormat), paper);
        EXPECT_EQ(size(ExtractPartsInfo.pageFormat), paper);
        EXPECT_EQ(PAGESPEC(1).pageHeight, paper.second);
    }
}

TEST_P(OnPaperOfTheCountry, FitTemplates) {
    FolderSpec folder;
    ASSERT_TRUE(GetInitialFolder(folder, kTemplatesFolder, true));
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        open(OpenTamsorFile(ORVENAFILE(file.path()), false));
        EXPECT_EQ(PAGESPEC(1).pageHeight, GetParam() ? 3368 : 3168);
        EXPECT_LE(CountInstruments(kScoreStaves), 8);
        expect_a_clean_page("template-" + file.path().stem().string() + (GetParam() ? "-a4" : ""));
        if (file.path().stem() == "Hymn") {
            EXPECT_LE(IULIST(kScoreStaves)[1].separation, -400);
        }
        EXPECT_LE(CountPages(), 4) << file.path().stem();  // none has one system on each page
        ++count;
    }
    EXPECT_EQ(count, 12);
}

TEST_F(NewScores, SurviveACatalogueOfRandomBytes) {
    std::mt19937 random(1);
    const auto noise = [&] {
        std::string bytes;
        while (bytes.size() < 40) bytes += random() % 4 ? char(14 + random() % 242) : '^';
        return bytes;
    };
    for (int round = 0; round < 6; ++round) {
        std::ofstream(program.home() / "noise")
            << "[GRP:" << noise() << "]\nA=1\nB=1\n[INS:A]\nName=" << noise() << "\nAbbr=^size(30000)"
            << noise() << "\nTransposition=9999\nPatch=-5\nFretInst=" << noise()
            << "\nStaffType=" << (round % 2 ? "tab" : "organ");
        const InstrumentCatalogue damaged(Brightplay::HFile(program.home(), "noise"));
        ScorePlan plan;
        plan.instruments = damaged.instruments_of(damaged.groups().at(0));
        damaged.shown_name(plan.instruments.at(0));
        build(plan, damaged);
        EPage page;
        EXPECT_TRUE(support::draw_page(page, 1, 20, "new-score-noise"));
    }
}
