#include "support/score_extras.h"

#include <algorithm>
#include <set>

#include "engine/engraving/items/chord_suffixes.h"
#include "engine/engraving/items/fretboards.h"
#include "engine/records/tags.h"
#include "engine/score/attached/ossias.h"
#include "engine/score/chords/chord_keys.h"
#include "engine/score/chords/every_chord.h"
#include "engine/score/chords/fret_presets.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/measures/measure.h"
#include "engine/score/pitch/clef_changes.h"
#include "engine/score/pitch/clefs.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/pitch/key.h"
#include "engine/score/staves/staff_groups.h"
#include "engine/score/time/time_signature.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace support {
namespace {

// The suffix sounds what the document's library says of that kind on C.
void give_preset_grips(const ChordAssign& chord) {
    constexpr int kC = 60;
    const std::string suffix = ChordSuffixToString(chord.suffix);
    const auto kind = int16_t(std::ranges::find(kPresetSuffixes, suffix) - kPresetSuffixes);
    CROSSCHORD on_c;
    if (!LoadDetail(kFretboardChoicesTag, kC, 0, kind, &on_c)) return;
    CreateBoards(chord, GetPresetCharacter({kind, 0}));
    CHSUFFIXPLAY tones;
    for (int i = 1; on_c.keys[i]; ++i) tones.offsets[i - 1] = int16_t(on_c.keys[i] - kC);
    if (chord.suffix) SaveOther(kSuffixPlaybackTag, chord.suffix, 0, &tones);
}

// The percent, then staff and measure of each fragment. A brace joins several.
uint16_t read_ossia(std::istream& in, uint16_t flags) {
    constexpr int16_t kBetweenFragments = 180;
    const uint16_t ossia = GetNewOthersCmper(kOssiaMusicTag, 1, 0xFFFF, true);
    OssiaMusic music{.flags = flags};
    music.SetMeasurePositioningMode(OssiaMusic::kPositioningOfMeasure);
    in >> music.percent;
    int16_t count = 0;
    for (; in >> music.staff >> music.measure; ++count) {
        OssiaHeader header{GetTransposedClef(music.staff, music.measure, 0),
                           GetKeySig(music.staff, music.measure)};
        header.SetTimeSig(TIMESIG(music.staff, music.measure));
        header.SetBarlineStyle(kNormalBarline);
        const OssiaBounds bounds{.vert = count ? -kBetweenFragments : 0};
        const BRACKSPEC brace{kPianoBrace, -12, int16_t(kBetweenFragments * 100 / music.percent)};
        if (count == 1) header.brackets = SaveBracketList(0, &brace, 1);
        CreateOther(kOssiaMusicTag, ossia, &music);
        CreateOther(kOssiaHeaderTag, ossia, &header);
        CreateOther(kOssiaBoundsTag, ossia, &bounds);
    }
    return ossia;
}

}  // namespace

void read_fretboards(std::istream& in) {
    std::string characters;
    in >> characters;
    gFretboardOptions = kFretboardsEverywhere | kFretboardWithoutBass;
    KCFretInst().SaveFretInst(1, true);
    KCFretStyle().SaveFretStyle(1, true);
    MakeOrvenaGuitarRecords();
    BASELINES line;
    line.displacement = 246;
    line.SaveBaselinesRecord(kFretboardBaselineTag, 0, 0);
    line.displacement = 288;
    line.SaveBaselinesRecord(kChordBaselineTag, 0, 0);
    std::set<uint16_t> given;
    change_every_chord([&](ChordAssign& chord) {
        chord.SetUseFretFont(!characters.empty());
        if (given.insert(chord.GetFretGroupNumber()).second) give_preset_grips(chord);
    });
}

void read_capo(std::istream& in) {
    int16_t measure = 0, fret = 0;
    in >> measure >> fret;
    TGRAF frame;
    frame.fetch_GHFRAME(1, measure, 0);
    for (int16_t i = 0; i < frame.CountEntries(); ++i)
        if (ChordAssign chord; chord.LoadChordAssign(frame.entry(i)->entnum, 0)) {
            chord.SetUseLocalCapo(true), chord.SetLocalCapoFretNum(fret);
            chord.SaveChordAssign(frame.entry(i)->entnum, 0);
        }
}

void read_measure_ossia(std::istream& in) {
    int16_t staff = 0, measure = 0;
    MeasOssiaAssign assignment;
    in >> staff >> measure >> assignment.vert;
    assignment.ossia = read_ossia(in, kOssiaHidesMetre);
    assignment.SaveMeasOssiaAssign(staff, measure, -1);
    MSPEC record(measure);
    record.flags2 |= kHasOssias;
    record.SaveMSPEC();
}

void read_page_ossia(std::istream& in) {
    PageOssiaAssign assignment{.width = 600};
    in >> assignment.horz >> assignment.vert;
    assignment.ossia = read_ossia(in, 0);
    assignment.SavePageOssiaAssign(1, -1);
}

}  // namespace support
