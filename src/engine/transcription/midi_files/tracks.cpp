#include "engine/transcription/midi_files/tracks.h"

#include <algorithm>

#include "engine/graphics/fonts/character_set.h"
#include "engine/utility/texts/unicode.h"

namespace {

constexpr size_t kChunkHead = 8, kHeaderChunk = 14;
constexpr std::string_view kEndOfTrack("\xFF\x2F\0", 3);

std::string_view take_bytes(std::string_view& bytes, size_t count) {
    const std::string_view taken = bytes.substr(0, count);
    bytes.remove_prefix(taken.size());
    return taken;
}

uint32_t number_at(std::string_view bytes, size_t place, size_t length) {
    uint32_t number = 0;
    for (const char byte : bytes.substr(place, length)) number = number << 8 | uint8_t(byte);
    return number;
}

// Seven bits a byte, four bytes at most.
uint32_t take_quantity(std::string_view& bytes) {
    uint32_t value = 0;
    for (int i = 0; i < 4 && !bytes.empty(); ++i) {
        const auto byte = uint8_t(take_bytes(bytes, 1)[0]);
        value = value << 7 | (byte & 0x7F);
        if (byte < 0x80) break;
    }
    return value;
}

// What follows a delta time; nothing for what is passed over.
std::optional<MidiFileEvent> take_event(TRACK_DATA& track) {
    std::string_view& bytes = track.unread;
    if (bytes.empty()) return {};
    const bool has_status = uint8_t(bytes[0]) >= 0x80 || !track.runningStatus;
    MidiFileEvent event{
        track.tick, has_status ? uint8_t(take_bytes(bytes, 1)[0]) : track.runningStatus, 0, {}};
    if (event.status < 0x80) return {};
    if (event.status == kMidiMeta) event.meta = uint8_t(number_at(take_bytes(bytes, 1), 0, 1));
    const bool tells_length = event.status == kMidiMeta || event.status == kMidiSystemExclusive ||
                              event.status == kMidiEndOfExclusive;
    const size_t length = tells_length ? take_quantity(bytes) : data_bytes_of(event.status);
    event.data = take_bytes(bytes, length);
    if (event.data.size() < length) return {};
    if (event.status == kMidiMeta) return event;
    if (event.status >= kMidiSystemExclusive) return {};
    track.runningStatus = event.status;
    return (event.byte(0) | event.byte(1)) < 0x80 ? std::optional(event) : std::nullopt;
}

}  // namespace

std::string MidiFileEvent::text() const {
    if (to_utf8(to_utf16(data)) == data) return std::string(data);
    return to_utf8(CharacterSet::of(kWindowsCharacterSets).to_unicode(data));
}

std::string MidiFileEvent::name() const {
    std::u16string name = to_utf16(text());
    std::erase_if(name, [](char16_t c) { return c < u' ' || (c >= 0x7F && c < 0xA0); });
    name.erase(name.find_last_not_of(u' ') + 1);
    name.erase(0, name.find_first_not_of(u' '));
    return to_utf8(name);
}

std::optional<MidiFileEvent> TRACK_DATA::FetchMIDIFileEvent(Tick limit) {
    while (!(ended = ended || unread.empty())) {
        std::string_view behind = unread;
        const Tick due = tick + take_quantity(behind);
        if (due >= limit) break;
        tick = due, unread = behind;
        const std::optional<MidiFileEvent> event = take_event(*this);
        ended = event && event->is_meta(kEndOfTrackEvent);
        if (event && !ended) return event;
    }
    return {};
}

MidiTracks::Refusal MidiTracks::FetchMidiFileHeader(std::string_view bytes) {
    tracks_.clear();
    is_cut_short_ = false;
    if (bytes.starts_with("RIFF")) return kWrappedInRiff;
    if (!bytes.starts_with("MThd") || bytes.size() < kHeaderChunk) return kNoMidiHeader;
    if (number_at(bytes, 8, 2) > 1) return kIndependentTracks;
    const size_t declared = number_at(bytes, 10, 2);
    division_ = int16_t(number_at(bytes, 12, 2));
    if (division_ <= 0) return division_ < 0 ? kTimeCodeDivision : kNoDivision;

    while (bytes.size() >= kChunkHead && tracks_.size() < declared) {
        const std::string_view head = take_bytes(bytes, kChunkHead);
        const size_t length = number_at(head, 4, 4);
        const std::string_view chunk = take_bytes(bytes, length);
        if (!head.starts_with("MTrk")) continue;
        tracks_.push_back({chunk});
        is_cut_short_ = chunk.size() < length && !chunk.ends_with(kEndOfTrack);
    }
    has_unread_tracks_ = tracks_.size() > kMostTracks;
    tracks_.resize(std::min(tracks_.size(), kMostTracks));
    return kAccepted;
}

bool MidiTracks::have_ended(Tick settled, Tick full) const {
    return std::ranges::all_of(tracks_, [=](TRACK_DATA track) {
        while (const std::optional<MidiFileEvent> event = track.FetchMIDIFileEvent(full)) {
            const bool sounds = event->strikes() || (event->is_note() && event->tick > settled);
            if (sounds || !event->is_message()) return false;
        }
        return track.ended;
    });
}

void MidiTracks::sync_tracks(Tick limit) {
    for (TRACK_DATA& track : tracks_)
        while (track.FetchMIDIFileEvent(limit)) {
        }
}
