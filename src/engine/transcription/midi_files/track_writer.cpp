#include "engine/transcription/midi_files/track_writer.h"

#include <algorithm>
#include <bit>

#include "engine/playback/packets/patches.h"
#include "engine/score/entries/durations.h"
#include "engine/score/pitch/key.h"
#include "engine/score/time/time_signature.h"

std::string MidiFileNumber(size_t value, int bytes) {
    std::string number;
    while (bytes-- > 0) number += char(value >> 8 * bytes);
    return number;
}

void TrackWriter::quantity(size_t value) {
    for (int shift = 21; shift > 0; shift -= 7)
        if (value >> shift) bytes_ += char(value >> shift | 0x80);
    bytes_ += char(value & 0x7F);
}

void TrackWriter::delta(ODU time) {
    constexpr ODU kLongestDelta = (1 << 28) - 1;
    while (time - now_ > kLongestDelta) meta(now_ + kLongestDelta, kTextEvent, "");
    quantity(size_t(std::max(time - now_, ODU()).value));
    now_ = std::max(now_, time);
}

void TrackWriter::message(ODU time, std::initializer_list<int> bytes) {
    delta(time);
    for (const int byte : bytes) bytes_ += char(byte);
}

void TrackWriter::patch(ODU time, int channel, const TMX_PATCH& patch) {
    for (const MIDIPACKET& part : PatchMessages(patch, {}))
        if ((part.status & 0xF0) == kMidiProgram)
            message(time, {kMidiProgram | channel, part.data1 & 0x7F});
        else
            message(time, {kMidiController | channel, part.data1, part.data2 & 0x7F});
}

void TrackWriter::exclusive(ODU time, std::string_view behind_status) {
    message(time, {kMidiSystemExclusive});
    quantity(behind_status.size());
    bytes_ += behind_status;
}

void TrackWriter::meta(ODU time, MidiMetaType type, std::string_view data) {
    message(time, {kMidiMeta, type});
    quantity(data.size());
    bytes_ += data;
}

void TrackWriter::tempo(ODU time, int32_t rtu_to_odu) {
    const int32_t hundredths =
        std::max(TIMESIG().RTURatioToBPMValue(rtu_to_odu), 1);  // of a quarter a minute
    meta(time, kTempoEvent, MidiFileNumber(size_t(std::clamp(rounded(6e9 / hundredths), 1, 0xFFFFFF)), 3));
}

void TrackWriter::metre(ODU time, const TIMESIG& metre) {
    constexpr int kClocksOfQuarter = 24, kThirtySecondsOfQuarter = 8;
    const int32_t total = metre.CalcTotalDuration().value;
    int32_t beat = metre.GetBeatDuration(0).value;
    if (metre.IsComposite() || !legaldur(ODU(beat), nullptr, true) || CountDots(ODU(beat)) > 1)
        beat = std::min(total & -total, kQuarterNote.value);
    const int32_t unit = std::min(beat & -beat, kWholeNote.value);
    meta(time, kMetreEvent,
         std::string{char(std::min(total / unit, 255)),
                     char(std::countr_zero(uint32_t(kWholeNote.value / unit))),
                     char(std::clamp(beat * kClocksOfQuarter / kQuarterNote.value, 1, 255)),
                     kThirtySecondsOfQuarter});
}

void TrackWriter::key(ODU time, uint16_t key) {
    if (key_mode(key) <= kMinor && std::abs(key_accidentals(key)) <= 7)
        meta(time, kKeyEvent, std::string{char(key_accidentals(key)), char(key_mode(key))});
}

std::string TrackWriter::chunk(std::string_view tag, ODU end) {
    meta(end, kEndOfTrackEvent, "");
    return std::string(tag) + MidiFileNumber(bytes_.size(), 4) + bytes_;
}
