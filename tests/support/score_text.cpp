#include "support/score_text.h"

#include <algorithm>
#include <cctype>
#include <sstream>
#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/records/tags.h"
#include "engine/score/entries/durations.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/pickup.h"
#include "engine/score/measures/repeats.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/pitch.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/document_store.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/others.h"
#include "support/score_frame.h"
#include "support/score_marks.h"
#include "support/score_shapes.h"

namespace support {
namespace {

constexpr OVPU kRoomOfVerse = 54;  // between two staves, for each but the first
constexpr std::string_view kLetters = "cdefgab";
constexpr std::string_view kClefNames[kClefs] = {
    "treble",   "alto",  "tenor",   "bass", "percussion", "treble-8", "bass-8", "baritone-f", "violin",
    "baritone", "mezzo", "soprano", "box",  "treble+8",   "tenor-8",  "blank",  "tab",        "low-tab"};

[[noreturn]] void fail(std::string_view text) {
    throw std::invalid_argument("not a score: " + std::string(text));
}

std::vector<std::string> split(std::string_view text, char at) {
    std::vector<std::string> pieces;
    std::istringstream in{std::string(text)};
    for (std::string piece; std::getline(in, piece, at);) pieces.push_back(piece);
    return pieces;
}

int16_t find_clef(std::string_view name) {
    const auto found = std::ranges::find(kClefNames, name);
    return found == std::end(kClefNames) ? int16_t(-1) : int16_t(found - kClefNames);
}

// "F#m"
std::string key_name(const EKeySig& key) {
    char tonic[20];
    key.GetKeyName(tonic, sizeof tonic, 1);
    return tonic + std::string(key_mode(key.key) == kMinor ? "m" : "");
}
uint16_t find_key(std::string_view name) {
    for (const KeyMode mode : {kMajor, kMinor})
        for (int accidentals = -7; accidentals <= 7; ++accidentals)
            if (const uint16_t key = linear_key(mode, accidentals); key_name(EKeySig(key)) == name)
                return key;
    fail(name);
}

std::string metre_name(const TIMESIG& metre) {
    int16_t numerator, denominator;
    if (!metre.GetNormalTimeSigValues(numerator, denominator)) return "composite";
    return std::to_string(numerator) + '/' + std::to_string(denominator);
}
TIMESIG find_metre(int numerator, int denominator) {
    const bool compound = denominator >= 8 && numerator % 3 == 0;
    const int beat = kWholeNote.value / denominator;
    return compound ? TIMESIG::of(numerator / 3, ODU(3 * beat)) : TIMESIG::of(numerator, ODU(beat));
}

// "8." and back
std::string duration_name(ODU duration) {
    const ODU plain = StripDots(duration);
    if (!legaldur(duration, nullptr, true)) return "?" + std::to_string(duration.value);
    return std::to_string(kWholeNote / plain) + std::string(size_t(CountDots(duration)), '.');
}
ODU read_duration(std::istream& in) {
    int kind = -1;
    if (!(in >> kind) || kind < 0) fail("a duration");
    ODU duration = kind ? kWholeNote / kind : kWholeNote * 2;
    for (; in.peek() == '.'; in.get()) duration = AddDurationDot(duration);
    return duration;
}

// "f#5", with the ties that end and start there
std::string note_name(const ENOTE& note, const FETCH_TCD_PARAMS& params) {
    int16_t altered;
    const int step = fetch_tcd(note, params, &altered) + params.key.tonic_offset();
    const int accidental = altered + params.key.GetAlteration(step);
    const int octave = (step + 70) / 7 - 10 + 4;
    return (note.has(kTieEnd) ? "~" : "") + std::string(1, kLetters[size_t(step + 70) % 7]) +
           std::string(size_t(std::abs(accidental)), accidental < 0 ? 'b' : '#') + std::to_string(octave) +
           (note.has(kTieStart) ? "~" : "");
}
ENOTE read_note(std::istream& in, const EKeySig& key) {
    ENOTE note{0, kNoteInUse};
    const auto take = [&](char wanted) { return in.peek() == wanted && in.get(); };
    note.set(kTieEnd, take('~'));
    const size_t letter = kLetters.find(char(in.get()));
    int accidental = 0, octave = 0;
    while (take('#')) ++accidental;
    while (take('b')) --accidental;
    if (letter == kLetters.npos || !(in >> octave)) fail("a pitch");
    note.set(kTieStart, in.good() && take('~'));
    PackTCD(note, int(letter) + 7 * (octave - 4) - key.tonic_offset(),
            accidental - key.GetAlteration(int(letter)));
    return note;
}

// The music of a layer in a measure.
struct Music {
    TGRAF frame;
    struct Tuplet {
        int16_t entry;
        TUPLETDEF definition;
    };
    std::vector<Tuplet> tuplets;
    // What stands before an entry, or behind the last one.
    std::vector<std::pair<int16_t, int16_t>> clefs;
    std::vector<std::pair<int16_t, std::string>> expressions;
    std::vector<EntryMarks> marks;

    void read(const std::string& text, const EKeySig& key) {
        std::istringstream in(text);
        bool voice2 = false;
        while (in >> std::ws && in.peek() != EOF) {
            const auto take = [&](char wanted) { return in.peek() == wanted && in.get(); };
            const int16_t index = frame.CountEntries();
            if (take(')') || take(' ')) continue;
            if (take('}')) {
                voice2 = false;
                continue;
            }
            if (take('{')) {
                if (!index) fail("a second voice needs a first one");
                frame.entry(int16_t(index - 1))->flags |= kLaunchesVoice2 | kStemUp;
                voice2 = true;
                continue;
            }
            if (in.peek() == '"') {
                expressions.push_back({index, read_quoted(in)});
                continue;
            }
            if (std::isalpha(in.peek()) && in.peek() != 'g') {
                std::string clef;
                in >> clef;
                clefs.push_back({index, find_clef(clef)});
                if (clefs.back().second < 0) fail(clef);
                continue;
            }
            if (read_tuplet(in, index)) continue;
            TENTRY entry;
            entry.flags = kValidEntry | (voice2 ? kVoice2 : 0u);
            if (take('g')) {
                entry.flags |= kGraceNote | kStemUp;
                if (take('/')) entry.flags2 |= kGraceSlash;
            }
            entry.duration = read_duration(in);
            if (take('r')) {
                entry.flags |= kFloatingRest;
            } else if (take('s')) {
                entry.flags |= kFloatingRest | kIgnoredEntry;
            } else {
                entry.flags |= kNoteEntry;
                do {
                    const int16_t note = entry.numNotes;
                    entry.SetNumNotes(int16_t(note + 1));
                    entry.notes[note] = read_note(in, key);
                } while (in.good() && take('+'));
            }
            marks.emplace_back().read(in);
            marks.back().announce(entry);
            frame.AddTGFEntry(entry);
        }
    }

    void save(int16_t staff, int16_t measure, int16_t layer) {
        if (frame.CountEntries()) save_frame(staff, measure, layer);
        if (!clefs.empty()) save_clefs(staff, measure);
        for (const auto& [index, text] : expressions) add_expression(measure, staff, time_of(index), text);
    }

private:
    ODU time_of(int16_t index) const {
        return frame.entry(index) ? frame.entry(index)->elldur : frame.CalcTotalElapsedDuration();
    }

    void save_frame(int16_t staff, int16_t measure, int16_t layer) {
        // Tuplets and marks hang on stored entries, and beams start where the times say.
        for (const Tuplet& tuplet : tuplets) frame.entry(tuplet.entry)->flags |= kHasTuplets;
        frame.tgf_ENTRY(0, 0);
        for (const Tuplet& tuplet : tuplets)
            tuplet.definition.CreateTupletDef(frame.entry(tuplet.entry)->entnum);
        for (size_t i = 0; i < marks.size(); ++i)
            marks[i].save(frame.entry(int16_t(i))->entnum, EKeySig(staff, measure));
        frame.set_positions(measure, 0, true);
        frame.rebeam(TIMESIG(staff, measure), 0, TGRAF::kWholeFrame, true, true);
        frame.SaveTGRAF(staff, measure, layer, nullptr, kLeaveTies, false, false, false);
    }

    void save_clefs(int16_t staff, int16_t measure) const {
        GFHOLD cell(staff, measure);
        std::vector<CLEFENUM> list{{.clef = cell.clef, .percent = cell.percent}};
        for (const auto& [index, clef] : clefs)
            list.push_back({.clef = clef, .position = int16_t(time_of(index).value), .percent = uEMCPERCENT});
        const uint16_t number = GetNewOthersCmper(kClefListTag, 1, INT16_MAX, true);
        SaveAllOthers(kClefListTag, number, list.data(), int(list.size()));
        cell.clef = int16_t(number);
        cell.flags |= kCellHasClefList;
        cell.SaveGFHOLD(staff, measure);
    }

    // "3:2/8(", or nothing is read
    bool read_tuplet(std::istringstream& in, int16_t index) {
        const auto start = in.tellg();
        int notes, time, kind;
        char colon, slash, bracket;
        if (in >> notes >> colon >> time >> slash >> kind >> bracket && colon == ':' && slash == '/' &&
            bracket == '(') {
            TUPLETDEF definition;
            definition.SetAutoBracketStyle(kTupletBracketUnlessBeamed);  // as in new documents
            definition.symbolicNum = uint16_t(notes);
            definition.refNum = uint16_t(time);
            definition.symbolicDur = definition.refDur = int16_t(kWholeNote.value / kind);
            tuplets.push_back({index, definition});
            return true;
        }
        in.clear();
        in.seekg(start);
        return false;
    }
};

// What a staff has in a measure beside its notes, from one time to another.
std::string changes_text(int16_t staff, int16_t measure, ODU from, ODU to) {
    std::string text;
    CLEFENUM change;
    const GFHOLD cell(staff, measure);
    for (int16_t i = 1; cell.GetMidMeasureClef(i, &change); ++i)
        if (change.position >= from && change.position < to)
            text += ' ' + std::string(kClefNames[change.clef]);
    return text + expressions_text(measure, staff, from, to);
}

std::string music_text(const TGRAF& frame, int16_t staff, int16_t measure, bool with_changes) {
    const EKeySig key(staff, measure);
    std::string text;
    ODU written = ODU::min();
    for (int16_t i = 0; i < frame.CountEntries(); ++i) {
        const TENTRY& entry = *frame.entry(i);
        const TENTRY* before = frame.entry(int16_t(i - 1));
        const TENTRY* after = frame.entry(int16_t(i + 1));
        if (with_changes && entry.elldur >= written) {
            text += changes_text(staff, measure, written, entry.elldur + 1);
            written = entry.elldur + 1;
        }
        text += ' ';
        if (entry.IsVoice2() && !(before && before->IsVoice2())) text += '{';
        for (const TupletRec& tuplet : frame.tuplets)
            if (tuplet.first == i)
                text += std::to_string(tuplet.definition.symbolicNum) + ':' +
                        std::to_string(tuplet.definition.refNum) + '/' +
                        duration_name(ODU(tuplet.definition.symbolicDur)) + '(';
        if (entry.IsGraceNote()) text += entry.flags2 & kGraceSlash ? "g/" : "g";
        text += duration_name(entry.duration);
        if (entry.is_rest()) text += entry.flags & kIgnoredEntry ? 's' : 'r';
        const FETCH_TCD_PARAMS params(key, entry);
        for (int n = 0; entry.is_note() && n < entry.numNotes; ++n)
            text += (n ? "+" : "") + note_name(entry.notes[n], params);
        text += marks_text(entry, key);
        for (const TupletRec& tuplet : frame.tuplets)
            if (tuplet.last == i) text += ')';
        if (entry.IsVoice2() && !(after && after->IsVoice2())) text += '}';
    }
    return with_changes ? text + changes_text(staff, measure, written, ODU::max()) : text;
}

// Passes of an ending: "1.2."
bool is_ending(const std::string& word) {
    return word.ends_with('.') && word.find_first_not_of("0123456789.") == word.npos;
}
void save_ending(int16_t measure, const std::string& word) {
    std::vector<int16_t> passes;
    for (const std::string& pass : split(word, '.')) passes.push_back(int16_t(std::stoi(pass)));
    RepeatEndingStart ending;
    ending.SetTopStaffOnly(true);
    ending.startHorz = 6, ending.openHorz = -6;
    ending.textHorz = 6, ending.textVert = 30;
    ending.SaveRepeatEndingStart(measure);
    RepeatEndingStart::SavePasses(measure, passes);
}
std::string ending_text(int16_t measure) {
    std::string text;
    for (const int16_t pass : RepeatEndingStart::LoadPasses(measure)) text += std::to_string(pass) + '.';
    return text;
}

void save_repeat(int16_t measure, bool ends_ending) {
    RepeatBack repeat;
    repeat.SetActuate(2);
    repeat.SetRepeatTrigger(ends_ending ? kRepeatEveryTime : kRepeatUntilPass);
    repeat.SetTopStaffOnly(true);
    repeat.openHorz = 6, repeat.hookHorz = -6;
    repeat.SaveRepeatBack(measure);
}

void read_measures(const std::string& line) {
    MSPEC record;
    record.ResetToDefault();
    bool in_ending = false;
    for (std::string measure : split(line + ' ', '|')) {
        const auto take_colon = [&](size_t at) {
            const bool is_there = at < measure.size() && measure[at] == ':';
            if (is_there) measure.erase(at, 1);
            return is_there;
        };
        record.SetHasForwardRepeatBar(take_colon(0));
        record.SetHasBackwardRepeatBar(take_colon(measure.find_last_not_of(' ')));
        std::istringstream in(measure);
        std::vector<std::string> expressions;
        std::string ending;
        while (in >> std::ws && in.peek() != EOF) {
            if (in.peek() == '"') {
                expressions.push_back(read_quoted(in));
                continue;
            }
            std::string word;
            in >> word;
            int numerator, denominator;
            char slash;
            if (is_ending(word))
                ending = word;
            else if (std::istringstream fraction(word); fraction >> numerator >> slash >> denominator)
                record.SetTimeSig(find_metre(numerator, denominator));
            else
                record.key = find_key(word);
        }
        in_ending = !ending.empty() || (in_ending && !record.HasForwardRepeatBar());
        set_bits(record.flags2, kHasEnding, !ending.empty() || (in_ending && record.HasBackwardRepeatBar()));
        const int16_t number = record.CreateMSPEC();
        if (!ending.empty()) save_ending(number, ending);
        if (record.HasBackwardRepeatBar()) save_repeat(number, std::exchange(in_ending, false));
        for (const std::string& text : expressions) add_expression(number, 0, 0, text);
    }
}

// Lines that say how the measures count their time. False for any other line.
bool read_time_line(const std::string& line) {
    std::istringstream in(line);
    std::string word;
    int number = 0, numerator, denominator;
    char slash;
    in >> word >> number;
    if (word == "pickup") SetPickupValue(number);
    if (word != "shown") return word == "pickup";
    MSPEC record{int16_t(number)};
    if (!record.measure || !(in >> numerator >> slash >> denominator)) fail(line);
    record.SetDispTimeSig(find_metre(numerator, denominator));
    record.flags3 |= kShowsOtherMetre;
    return record.SaveMSPEC();
}

std::string measures_text() {
    std::string text;
    MSPEC before;
    for (int16_t m = 1; m <= CountMeasures(); ++m) {
        const MSPEC record(m);
        if (m > 1) text += " |";
        if (record.HasForwardRepeatBar()) text += ':';
        if (m == 1 || !(record.GetTimeSig() == before.GetTimeSig()))
            text += ' ' + metre_name(record.GetTimeSig());
        if (m == 1 || record.key != before.key) text += ' ' + key_name(EKeySig(record.key));
        if (RepeatEndingStart::Exist(m)) text += ' ' + ending_text(m);
        text += expressions_text(m, 0, 0, 1);
        if (record.HasBackwardRepeatBar()) text += " :";
        before = record;
    }
    return text.starts_with(' ') ? text.substr(1) : text;
}

void read_layer(const std::string& music, int16_t staff, int16_t layer) {
    int16_t measure = 0;
    for (std::string text : split(music, '|')) {
        ++measure;
        std::istringstream in(text);
        std::string word;
        if (const int16_t clef = in >> word ? find_clef(word) : int16_t(-1); clef >= 0) {
            GFHOLD cell(staff, measure);
            cell.clef = clef;
            cell.SaveGFHOLD(staff, measure);
            text.erase(0, text.find(word) + word.size());
        }
        Music read;
        read.read(text, EKeySig(staff, measure));
        read.save(staff, measure, layer);
    }
}

std::string layer_text(int16_t staff, int16_t layer) {
    std::string text;
    size_t end = 0;
    for (int16_t m = 1; m <= CountMeasures(); ++m) {
        if (m > 1) text += " |";
        const int16_t clef = GetCurrentClef(staff, m, 0);
        if (layer == 0 && clef != GetCurrentClef(staff, int16_t(m - 1), ODU::max()))
            text += ' ' + std::string(kClefNames[clef]);
        TGRAF frame;
        frame.fetch_GHFRAME(staff, m, layer, true);
        text += music_text(frame, staff, m, layer == 0);
        if (!text.ends_with('|')) end = text.size();
    }
    return text.substr(0, end);
}

void give_instrument(int16_t staff) {
    const auto route = int16_t((staff - 1) % kRoutes);
    OutputChannel instrument;
    instrument.virtChan = route;
    instrument.SaveOutputChannel(int16_t(route + 1));
    KC_StaffPlaySpec(route).Save(staff);
}

// As new documents have them: where two layers have music, their stems, ties and rests go apart.
void part_layers() {
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        const bool up = layer % 2 == 0;
        LAYERATTS attributes;
        attributes.restOffset = up ? 6 : -6;
        attributes.layerFlags = kLayerPlays | kLayerOnlyWithOthers | kLayerOnlyWhenForced | kLayerFixesStems |
                                kLayerFixesRests | kLayerTiesFollowStems;
        if (up) attributes.layerFlags |= kLayerStemsUp;
        attributes.SaveLayerAttributes(layer);
    }
}

}  // namespace

Score::Score(std::string_view text, int16_t document) : document_(document) {
    DeleteAllDocumentRecords();
    std::vector<std::string> lines = split(text, '\n');
    if (lines.empty()) fail(text);
    read_measures(lines[0]);
    SetPickupValue(0);
    std::erase_if(lines, read_time_line);
    int16_t staff = 0, last_layer = 0;
    OVPU next_staff;
    for (size_t i = 1; i < lines.size(); ++i) {
        if (read_frame_line(lines[i])) continue;
        const size_t colon = lines[i].find(':');
        std::istringstream label(lines[i].substr(0, colon));
        std::string name;
        int layer = 1;
        label >> name;
        if (is_lyric(name)) {
            label >> layer;
            if (!staff || colon == std::string::npos) fail(lines[i]);
            add_lyric(staff, name, layer, lines[i].substr(colon + 1));
            if (layer > 1) next_staff -= kRoomOfVerse;
            continue;
        }
        if (name == "shapes" && staff) {
            add_shapes(staff, last_layer, lines[i].substr(colon + 1));
            continue;
        }
        if (name == "layer") {
            label >> layer;
            part_layers();
        } else {
            const int16_t clef = find_clef(name);
            if (clef < 0 || colon == std::string::npos) fail(lines[i]);
            STAFFSPEC definition;
            definition.set_first_clef(clef);
            definition.SaveStaffSpec(++staff);
            INSTUSED slot;
            slot.staff = staff;
            slot.separation = next_staff;
            next_staff += gDefaultStaffSepar;
            slot.Save(kScoreStaves, -1, false);
            give_instrument(staff);
        }
        if (!staff || layer < 1 || layer > kLayers) fail(lines[i]);
        last_layer = int16_t(layer - 1);
        read_layer(lines[i].substr(colon + 1), staff, last_layer);
    }
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
}

std::string Score::text() {
    std::string text = measures_text();
    for (int16_t slot = 1; const int16_t staff = GetInstFromIUSlot(kScoreStaves, slot); ++slot) {
        text += '\n' + std::string(kClefNames[STAFFSPEC(staff).first_clef()]) + ':' + layer_text(staff, 0);
        for (int16_t layer = 0; layer < kLayers; ++layer) {
            if (const std::string music = layer ? layer_text(staff, layer) : ""; !music.empty())
                text += "\n  layer " + std::to_string(layer + 1) + ':' + music;
            if (const std::string shapes = shapes_text(staff, layer); !shapes.empty())
                text += "\n  shapes: " + shapes;
        }
        for (const std::string& lyric : lyrics_text(staff)) text += "\n  " + lyric;
    }
    return text;
}

}  // namespace support
