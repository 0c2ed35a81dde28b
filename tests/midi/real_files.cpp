#include <algorithm>
#include <array>
#include <map>
#include <random>
#include <set>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "engine/reports/page.h"
#include "engine/score/frames/frame.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/open_documents.h"
#include "engine/text/staff_names.h"
#include "engine/transcription/settings.h"
#include "midi_files.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/robot.h"
#include "platform/windows/menus.h"
#include "support/records.h"
#include "support/score_picture.h"
#include "support/support.h"

using namespace testing;

namespace {

bool is_soaking() { return support::soak_time() >= std::chrono::seconds(10); }

// What midicsv prints, in ODU.
struct Piece {
    struct Note {
        double start, end;
        int track, velocity;
    };
    std::map<int, std::vector<Note>> notes;  // by key
    std::map<long, double> tempos{{0, 500000}};
    std::vector<std::pair<int, int>> metres{{4, 2}};
    std::vector<std::string> keys{"0 \"major\""};

    explicit Piece(std::string csv) {
        std::erase(csv, ',');
        std::istringstream lines(csv);
        std::map<std::array<int, 3>, std::vector<size_t>> sounding;
        double division = 1;
        int track, a, b, c;
        long tick;
        for (std::string kind, rest; lines >> track >> tick >> kind && getline(lines, rest);) {
            std::istringstream(rest) >> a >> b >> c;
            const double time = double(tick) * 1024 / division;
            if (kind == "Header") division = c;
            if (kind == "Tempo") tempos[long(time)] = a;
            if (kind == "Time_signature" && track == 1) change(metres, {a, b}, tick);
            if (kind == "Key_signature" && track == 1) change(keys, rest.substr(1), tick);
            if (kind != "Note_on_c" && kind != "Note_off_c") continue;
            std::vector<size_t>& open = sounding[{track, a, b}];
            if (kind == "Note_on_c" && c > 0) {
                open.push_back(notes[b].size());
                notes[b].push_back({time, 1e12, track, c});
            } else if (!open.empty()) {
                notes[b][open.front()].end = time;
                open.erase(open.begin());
            }
        }
    }

    template <class Value>
    static void change(std::vector<Value>& values, const Value& value, long tick) {
        if (tick == 0) values.clear();
        if (values.empty() || values.back() != value) values.push_back(value);
    }
};

constexpr double kThirtySecond = 129;

// How many of its notes didn't come back. Of those that fell into one chord, one is enough.
int count_lost(const Piece& before, Piece& after) {
    int lost = 0;
    for (const auto& [key, notes] : before.notes)
        for (const Piece::Note& note : notes) {
            const auto came_back = [&](const Piece::Note& sent) {
                return std::ranges::any_of(after.notes[key], [&](const Piece::Note& back) {
                    return back.velocity == sent.velocity &&
                           std::abs(back.start - sent.start) <= kThirtySecond;
                });
            };
            const auto stands_in = [&](const Piece::Note& other) {
                return other.track == note.track && std::abs(other.start - note.start) <= 2 * kThirtySecond &&
                       came_back(other);
            };
            lost += note.end - note.start >= 32 && !came_back(note) && std::ranges::none_of(notes, stands_in);
        }
    return lost;
}

// But for those on a barline over which their key was held.
int count_added(Piece& before, const Piece& after) {
    std::set<double> barlines;
    ODU time;
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure)
        barlines.insert((time += TIMESIG(0, measure).CalcTotalDuration()).value);
    int added = 0;
    for (const auto& [key, notes] : after.notes)
        for (const Piece::Note& back : notes)
            added += std::ranges::none_of(before.notes[key], [&](const Piece::Note& sent) {
                return std::abs(back.start - sent.start) <= kThirtySecond ||
                       (sent.start < back.start && back.start < sent.end && barlines.contains(back.start));
            });
    return added;
}

// Measures that aren't exactly full, and ties with one end.
std::string flaws_of_score() {
    std::ostringstream flaws;
    for (const INSTUSED& slot : IULIST(kScoreStaves)) {
        std::set<int> tied;
        for (int16_t measure = 1; measure <= CountMeasures() + 1; ++measure) {
            TGRAF frame;
            const bool has_music = frame.fetch_GHFRAME(slot.staff, measure, 0);
            const EKeySig key(slot.staff, measure);
            bool is_sound = has_music
                                ? frame.CheckDurationsLegal() && frame.CalcTotalElapsedDuration() ==
                                                                     TIMESIG(0, measure).CalcTotalDuration()
                                : std::exchange(tied, {}).empty();
            for (int16_t i = 0; const TENTRY* entry = frame.entry(i); ++i) {
                std::set<int> starts, ends;
                for (int n = 0; entry->is_note() && n < entry->numNotes; ++n) {
                    const int pitch = key.ConvertNoteToMIDIKeyNumber(entry->notes[n], {});
                    if (entry->notes[n].has(kTieStart)) starts.insert(pitch);
                    if (entry->notes[n].has(kTieEnd)) ends.insert(pitch);
                }
                is_sound &= std::exchange(tied, starts) == ends;
            }
            if (!is_sound) flaws << "staff " << slot.staff << " measure " << measure << '\n';
        }
    }
    return flaws.str() + support::lost_records();
}

bool has_tuplets() { return support::Score::text().find("(") != std::string::npos; }

}  // namespace

TEST_F(MidiFiles, RealPiecesGoInAndComeOutAgain) {
    std::set<platform::FilePath> pieces{kGameMusic / "midnight_snow_run.mid",
                                        kGameMusic / "5432gone_redfarn.mid"};
    for (const auto& folder : {kGameMusic, kLongMusic})
        for (const auto& file : std::filesystem::directory_iterator(folder))
            if (is_soaking() && file.path().extension() == ".mid") pieces.insert(file);

    for (const platform::FilePath& path : pieces) {
        SCOPED_TRACE(path.filename().string());
        ASSERT_TRUE(open(path));
        for (const char* name : {"back.mid", "back.tqs", "again.mid"}) remove(program.home() / name);
        EXPECT_EQ(flaws_of_score(), "");
        {
            const support::StPaperLook paper;
            EPage page;
            EXPECT_TRUE(support::draw_page(page, 1, 150, "midi-" + path.stem().string()));
        }

        Piece before(output_of("midicsv", path)), after(output_of("midicsv", save_as("back.mid")));
        size_t notes = 0;
        for (const auto& of_key : before.notes) notes += of_key.second.size();
        EXPECT_LE(size_t(count_lost(before, after)), path.parent_path() == kLongMusic ? notes / 1000 : 0);
        EXPECT_EQ(count_added(before, after), 0);
        EXPECT_EQ(before.metres, after.metres);
        EXPECT_EQ(before.keys, after.keys);
        for (const auto& [time, tempo] : before.tempos)
            EXPECT_NEAR(std::prev(after.tempos.upper_bound(time))->second, tempo, tempo * 0.0002) << time;

        const std::string written = music();
        ASSERT_TRUE(open(save_as("back.tqs")));
        EXPECT_TRUE(music() == written);
        EXPECT_TRUE(bytes_of(save_as("again.mid")) == bytes_of(program.home() / "back.mid"));
        EXPECT_THAT(told.alerts, IsEmpty());
    }
}

TEST_F(MidiFiles, RealPiecesHaveTheirStavesNamesAndMetres) {
    open(kGameMusic / "chemistry_lab.mid");
    EXPECT_EQ(CountInstruments(kScoreStaves), 6);
    EXPECT_EQ(CountMeasures(), 64);  // a fade-out behind the last one needs no measure
    EXPECT_THAT(music(), StartsWith("4/4 C\n"));

    open(kGameMusic / "coconut_run2.mid");
    EXPECT_EQ(GetStaffNameBySlot(kScoreStaves, 1), "Spår 1");

    open(kGameMusic / "ttsong_iii_imuh3.mid");
    for (int16_t measure = 1; measure <= CountMeasures(); ++measure)
        EXPECT_EQ(TIMESIG(0, measure).beats, measure == 25 ? 2 : 4) << measure;
}

TEST_F(MidiFiles, TheDialogSwitchesTupletsOff) {
    open(kGameMusic / "5432gone_redfarn.mid");
    EXPECT_THAT(music(), StartsWith("5/4"));
    EXPECT_TRUE(has_tuplets());
    const DialogScripts person({[&](EDLG dialog) {
        const auto click = [&](int16_t item) {
            platform::robot::click(*dialog.form()->item(item)), platform::run_waiting();
        };
        dialog.form()->picture().save(support::picture_path("quantization"));
        click(6), click(9);
        dialog.form()->picture().save(support::picture_path("quantization-changed"));
        SetDlgItemText(dialog, 4, "3"), click(1);
        EXPECT_THAT(told.alerts, SizeIs(1));
        SetDlgItemText(dialog, 4, "512"), platform::robot::click(*dialog.form()->item(1));
    }});
    program.choose(platform::command("Quan"));
    EXPECT_EQ(std::tuple(StandardQuantResolution, FQ_TEMPER, softEBEATS), std::tuple(512, 256, false));
    open(kGameMusic / "5432gone_redfarn.mid");
    EXPECT_FALSE(has_tuplets());
    EXPECT_EQ(program.state_of(platform::command("iMIo")), "hidden");
}

TEST_F(MidiFiles, SaveNeverReplacesTheImportedFile) {
    const std::string bytes = bytes_of(file_of_events({"0 on 60; 1024 off 60;"}));
    open(file_of(bytes, "tune.mid"));
    std::string proposed;
    platform::replace_file_dialogs([&](const platform::FileQuestion& question) {
        return proposed = question.name, platform::FileAnswer();
    });
    program.type("Ctrl+S");
    EXPECT_EQ(proposed, "tune.tqs");
    EXPECT_EQ(bytes_of(program.home() / "tune.mid"), bytes);
}

TEST_F(MidiFiles, DamagedOnesGiveAMessageOrAScore) {
    const std::string whole = bytes_of(kGameMusic / "5432gone_redfarn.mid");
    std::mt19937 random(1);
    for (int round = 0; round < 6; ++round) {
        std::string bytes = whole.substr(0, 1 + random() % 2000);
        for (auto n = random() % 12; n > 0; --n)
            bytes[random() % (n % 4 ? bytes.size() : std::min<size_t>(bytes.size(), 16))] = char(random());
        told.alerts.clear();
        if (!open(file_of(bytes))) {
            ASSERT_THAT(told.alerts, SizeIs(1));
            ASSERT_THAT(Document::all(), IsEmpty());
            ASSERT_EQ(CurrOrvenaDocClass::CurrentOrvenaDocument, 0);
            continue;
        }
        platform::run_waiting();
        ASSERT_EQ(flaws_of_score(), "") << round;
        ASSERT_TRUE(open(save_as(std::to_string(round) + ".tqs"))) << round;
    }
}
