#include "engine/transcription/midi_files/sweeps.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <utility>

#include "engine/playback/settings/play_defaults.h"
#include "engine/playback/time/midi_time_code.h"
#include "engine/records/playback_tags.h"
#include "engine/score/performance/midi_expressions.h"
#include "engine/score/performance/tempo.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/scale_steps.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/tables/arrays.h"

namespace {

// 6/8 is two dotted quarters.
TIMESIG metre_of(int numerator, int power) {
    const ODU unit(kWholeNote.value >> power);
    const bool is_compound =
        numerator == 6 || numerator == 9 || numerator == 12 || (numerator == 3 && unit < kQuarterNote);
    return is_compound ? TIMESIG::of(numerator / 3, unit * 3) : TIMESIG::of(numerator, unit);
}

// How often tones are struck that the key lacks.
KeyStrikes foreign_strikes(uint16_t key_value, KeyStrikes strikes) {
    const EKeySig key(key_value);
    for (int tone = 0; tone < std::min<int>(key.divisions, 12); ++tone)
        if (key.map(tone) & kMapScaleTone) strikes[size_t(tone)] = 0;
    return strikes;
}

int count_foreign_tones(uint16_t key, const KeyStrikes& strikes) {
    return int(std::ranges::count_if(foreign_strikes(key, strikes), [](int32_t count) { return count > 0; }));
}

bool sounds_minor(uint16_t major_key, const KeyStrikes& strikes) {
    // How well the tones from a tonic up suit the two modes.
    constexpr int kMajorTones[12] = {23, -10, 0, -9, 7, 5, -8, 14, -9, 1, -9, -5};
    constexpr int kMinorTones[12] = {23, -9, -1, 14, -10, -1, -10, 9, 2, -9, -3, -5};
    constexpr size_t kRelativeMinor = 9;
    const auto tonic = size_t(scale_steps::modulo(7 * key_accidentals(major_key), 12));
    int64_t minor = 0, major = 0;
    for (size_t up = 0; up < 12; ++up) {
        major += int64_t(kMajorTones[up]) * strikes[(tonic + up) % 12];
        minor += int64_t(kMinorTones[up]) * strikes[(tonic + kRelativeMinor + up) % 12];
    }
    return minor > major;
}

std::optional<uint16_t> key_of(const MidiFileEvent& event) {
    if (!event.is_meta(kKeyEvent, 2) || std::abs(int8_t(event.byte(0))) > 7 || event.byte(1) > kMinor)
        return {};
    return linear_key(event.byte(1), event.byte(0));
}

// Hands on the messages of a track that aren't notes.
class MessageSweep {
public:
    explicit MessageSweep(std::function<void(const MidiExprs&)> take) : joiner_(std::move(take)) {}

    void read(const MidiTracks& tracks, const SourceTrack& source, const MeasureTicks& measure) {
        tracks.Sweep(source.track, measure.end, [&](const MidiFileEvent& event) {
            if (!source.passes(event) || event.is_note()) return;
            if (std::exchange(channel_, event.channel()) != event.channel()) joiner_.finish();
            joiner_.add({measure.position(event.tick), event.kind(), event.byte(0), event.byte(1)});
        });
        joiner_.finish();
    }

private:
    SoundChoiceJoiner joiner_;
    uint8_t channel_ = 0;
};

}  // namespace

void mfT_tdial(ODU position, int32_t microseconds, int16_t measure) {
    const int32_t hundredths = rounded(6e9 / microseconds);  // of a quarter a minute
    TempoDef tempo;
    tempo.position = position;
    tempo.ratio = TIMESIG().BPMValueToRTURatio(hundredths);
    tempo.timeUnits = uSECS;
    tempo.InsertTempoDef(measure);
}

void SweepForTempo(const MidiTracks& tracks, const MeasureTicks& measure) {
    ODU last;
    tracks.SweepAll(measure.end, [&](const MidiFileEvent& event) {
        if (!event.is_meta(kTempoEvent, 3)) return;
        const int32_t microseconds = event.byte(0) << 16 | event.byte(1) << 8 | event.byte(2);
        const ODU position = event.tick > 0 ? measure.position(event.tick) : ODU();  // before a pickup
        if (microseconds == 0 || position < last) return;
        last = position;
        mfT_tdial(last, microseconds, measure.number);
    });
}

std::optional<TIMESIG> SweepForTimeSigs(const MidiTracks& tracks, MeasureTicks& measure) {
    constexpr int kShortestPower = 12;
    std::optional<TIMESIG> metre;
    tracks.Sweep(0, measure.end, [&](const MidiFileEvent& event) {
        if (metre || !event.is_meta(kMetreEvent, 4) || event.byte(0) == 0 || event.byte(1) > kShortestPower)
            return;
        metre = metre_of(event.byte(0), event.byte(1));
        // Many files hold rubbish here.
        if (const int written = event.byte(3); written == 4 || written == 8 || written == 12 || written == 16)
            measure.thirtySecondsPerQuarter = written;
    });
    return metre;
}

std::optional<uint16_t> SweepForKeyEvents(const MidiTracks& tracks, const MeasureTicks& measure) {
    std::vector<uint16_t> keys;
    for (int track = 0; track < tracks.count() && (track != 1 || keys.empty()); ++track) {
        std::optional<uint16_t> key;
        tracks.Sweep(track, measure.end, [&](const MidiFileEvent& event) {
            if (!key) key = key_of(event);
        });
        if (key) keys.push_back(*key);
    }
    if (keys.empty()) return {};
    const KeyStrikes strikes = amass_kstrikes(tracks, measure.end + 3 * (measure.end - measure.start));
    return *std::ranges::min_element(keys, {}, [&](uint16_t key) {
        const KeyStrikes foreign = foreign_strikes(key, strikes);
        return std::accumulate(foreign.begin(), foreign.end(), int32_t());
    });
}

uint16_t WithModeOfMusic(uint16_t key, const MidiTracks& tracks, const MeasureTicks& measure) {
    if (key_mode(key) != kMajor) return key;
    Tick end = kLastTick;
    tracks.SweepAll(end, [&](const MidiFileEvent& event) {
        if (event.tick >= measure.end && key_of(event).value_or(key) != key) end = std::min(end, event.tick);
    });
    return sounds_minor(key, amass_kstrikes(tracks, end)) ? linear_key(kMinor, key_accidentals(key)) : key;
}

KeyStrikes amass_kstrikes(const MidiTracks& tracks, Tick limit) {
    KeyStrikes strikes{};
    tracks.SweepAll(limit, [&](const MidiFileEvent& event) {
        if (event.strikes() && event.channel() != kDrumChannel) ++strikes[event.byte(0) % 12];
    });
    return strikes;
}

uint16_t infer_key(uint16_t current, const KeyStrikes& strikes, bool force) {
    constexpr int kSignsOfTonic[12] = {0, -5, 2, -3, 4, -1, 6, 1, -4, 3, -2, 5};
    constexpr int kWeightOfInterval[12] = {10, 0, 2, 2, 3, 7, 0, 8, 2, 2, 0, 4};
    if (!force && count_foreign_tones(current, strikes) == 0) return current;
    std::array<int64_t, 12> scores{};
    for (size_t tonic = 0; tonic < 12; ++tonic)
        for (size_t up = 0; up < 12; ++up)
            scores[tonic] += int64_t(kWeightOfInterval[up]) * strikes[(tonic + up) % 12];
    uint16_t best = linear_key(kMajor, kSignsOfTonic[std::ranges::max_element(scores) - scores.begin()]);
    for (const int signs : kSignsOfTonic)
        if (count_foreign_tones(linear_key(kMajor, signs), strikes) < count_foreign_tones(best, strikes))
            best = linear_key(kMajor, signs);
    return best;
}

void SweepForExpressions(const MidiTracks& tracks, const MeasureTicks& measure, const MIDI_TRKSLOT& slot,
                         bool without_first_patch) {
    MessageSweep sweep([&](const MidiExprs& message) {
        const bool is_first_patch =
            message.status == MidiExprs::kProgram && message.time == measure.position(0);
        if (!is_first_patch || !without_first_patch)
            message.SaveMidiExprs(slot.staves[0].staff, measure.number, -1);
    });
    for (const SourceTrack& source : slot.sources) sweep.read(tracks, source, measure);
}

std::optional<TMX_PATCH> InitialPatchSweep(const MidiTracks& tracks, const SourceTrack& source) {
    std::optional<TMX_PATCH> patch;
    MessageSweep([&](const MidiExprs& message) {
        if (message.status == MidiExprs::kProgram) patch = message.GetTmxPatch();
    }).read(tracks, source, {.end = 1});
    return patch;
}

void SweepForTimeCode(const MidiTracks& tracks) {
    tracks.SweepAll(kLastTick, [](const MidiFileEvent& event) {
        if (!event.is_meta(kTimeCodeEvent, 4)) return;
        MTCFrame frame;
        SetFromMTCFullFrameMessage(frame, event.byte(0), event.byte(1), event.byte(2), event.byte(3));
        PLAYDEFS defaults = LoadPlayDefs();
        set_field<0, 4>(defaults.timeCodeType, SMPTETimeType = int16_t(frame.type));
        defaults.timeCodeStart = SMPTEStartTime = frame.GetTime();
        SaveArrayToOthers(kPlayDefaultsTag, 0, 0, &defaults, sizeof defaults);
    });
}
