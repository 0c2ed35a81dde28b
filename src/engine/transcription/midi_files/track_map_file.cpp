#include "engine/transcription/midi_files/track_map_file.h"

#include <algorithm>
#include <cstring>
#include <map>

#include "engine/files/file_header.h"
#include "engine/files/file_kind.h"
#include "engine/files/segments.h"
#include "engine/files/text_encoding.h"
#include "engine/graphics/fonts/typed_text.h"
#include "engine/records/clef_chart.h"
#include "engine/utility/files/byte_order.h"

namespace {

constexpr int kMostSlots = 128, kSources = 4, kStavesOfSlot = 8, kNoTrack = 255;

// ---- A slot in a file

struct StoredStaff {
    char name[96];
    int16_t staff;
    uint16_t transposition;
    int16_t transposed_clef, clef, separation;
};
struct StoredSlot {
    int16_t index;
    uint8_t tracks[kSources], channels[kSources];
    struct {
        uint8_t key, channel, velocity, unused;
        uint16_t ended;
    } carried_notes[64];  // of a transcription that was under way
    uint16_t split_type;
    int16_t staff_count;
    union {
        struct {
            uint8_t high, low;
        } keys[4];  // of staves or sources
        uint8_t weights[kStavesOfSlot];
        int16_t hands[4];  // right, left, and how wide they are
    };
    StoredStaff staves[kStavesOfSlot];
};
static_assert(sizeof(StoredSlot) == 1254);

// Files of other machines leave out the unused byte of each carried note.
constexpr size_t kCarriedNotesAt = offsetof(StoredSlot, carried_notes);
constexpr size_t kCarriedNoteSize = 6, kShortNoteSize = 5, kCarriedNotes = 64;
constexpr size_t kShortSlotSize = sizeof(StoredSlot) - kCarriedNotes;

void ReverseBytes(StoredSlot& slot) {
    for (int16_t* value : {&slot.index, &slot.staff_count}) *value = reversed_bytes(*value);
    slot.split_type = reversed_bytes(slot.split_type);
    if (slot.split_type == kStavesByHands) reverse_words(slot.hands);
    for (StoredStaff& staff : slot.staves) reverse_words(staff, offsetof(StoredStaff, staff));
}

bool is_sound(const StoredSlot& slot) {
    return slot.index >= 0 && slot.split_type <= kMergedTracks && slot.staff_count >= 1 &&
           slot.staff_count <= kStavesOfSlot &&
           std::ranges::all_of(slot.staves, [](const StoredStaff& staff) {
               return memchr(staff.name, 0, sizeof staff.name) && staff.clef >= 0 && staff.clef < kClefs &&
                      staff.transposed_clef >= 0 && staff.transposed_clef < kClefs;
           });
}

// ---- From and to the slots of a transcription

MIDI_TRKSLOT slot_of(const StoredSlot& stored) {
    MIDI_TRKSLOT slot;
    slot.splitType = SlotSplit(stored.split_type);
    for (int i = 0; i < kSources && stored.tracks[i] != kNoTrack; ++i)
        slot.sources.push_back({stored.tracks[i], stored.channels[i]});
    slot.staves.resize(size_t(stored.staff_count));
    for (size_t i = 0; i < slot.staves.size(); ++i) {
        const StoredStaff& from = stored.staves[i];
        INSTDEF& staff = slot.staves[i];
        staff.name = FromDocumentText(from.name);
        staff.transposition = STAFF_TRANSPOSITION{from.transposition};
        staff.transposedClef = from.transposed_clef, staff.clef = from.clef;
        staff.separation = OVPU(int32_t{from.separation});
    }
    const auto take_keys = [&stored](auto& owners) {
        for (size_t i = 0; i < std::min(owners.size(), std::size(stored.keys)); ++i)
            owners[i].keys = {stored.keys[i].high, stored.keys[i].low};
    };
    if (slot.splitType == kStavesByKeys) take_keys(slot.staves);
    if (slot.splitType == kMergedTracks) take_keys(slot.sources);
    if (slot.splitType == kStavesByChords) std::ranges::copy(stored.weights, slot.extraNotes.begin());
    if (slot.splitType == kStavesByHands)
        slot.rightHand = stored.hands[0], slot.leftHand = stored.hands[1], slot.handWidth = stored.hands[2];
    return slot;
}

StoredSlot stored_slot(const MIDI_TRKSLOT& slot, int16_t index) {
    StoredSlot stored = {};
    stored.index = index;
    std::ranges::fill(stored.tracks, uint8_t(kNoTrack)),
        std::ranges::fill(stored.channels, uint8_t(kNoTrack));
    for (size_t i = 0; i < std::min<size_t>(slot.sources.size(), kSources); ++i)
        stored.tracks[i] = slot.sources[i].track, stored.channels[i] = slot.sources[i].channel;
    stored.split_type = slot.splitType;
    stored.staff_count = int16_t(std::min<size_t>(slot.staves.size(), kStavesOfSlot));
    for (int i = 0; i < stored.staff_count; ++i) {
        const INSTDEF& from = slot.staves[size_t(i)];
        StoredStaff& staff = stored.staves[i];
        ToDocumentText(from.name).copy(staff.name, sizeof staff.name - 1);
        staff.staff = from.staff;
        staff.transposition = from.transposition.word;
        staff.transposed_clef = from.transposedClef, staff.clef = from.clef;
        staff.separation = saturated<int16_t>(from.separation.value);
    }
    const auto store_keys = [&stored](const auto& owners) {
        for (size_t i = 0; i < std::min(owners.size(), std::size(stored.keys)); ++i)
            stored.keys[i] = {owners[i].keys.high, owners[i].keys.low};
    };
    if (slot.splitType == kStavesByKeys) store_keys(slot.staves);
    if (slot.splitType == kMergedTracks) store_keys(slot.sources);
    if (slot.splitType == kStavesByChords)
        std::ranges::transform(slot.extraNotes, stored.weights,
                               [](int16_t weight) { return uint8_t(weight); });
    if (slot.splitType == kStavesByHands)
        stored.hands[0] = slot.rightHand, stored.hands[1] = slot.leftHand, stored.hands[2] = slot.handWidth;
    return stored;
}

// ---- Files

// Positions the file at its records.
struct RecordsInFile {
    uint32_t bytes = 0;
    size_t size = sizeof(StoredSlot);  // of each
    TEXT_ENCODING letters = kMacEncoding;
};

ORVENA_ERROR find_records(ORVENAFILE& file, RecordsInFile& records) {
    constexpr int16_t kMac = 1;
    EFILE_TYPE kind = kUnknownFile;
    ORVENA_ERROR error = IdentifyOrvenaFile(file, kind);
    if (kind == kTrackMapFile) {
        OrvenaFileHeader header;
        error = header.ReadOrvenaFileHeader(file);
        if (!error) error = FindOrvenaFileSegment(file, kTrackMapSegment, records.bytes);
        records.letters = header.GetTextEncoding();
        if (file.platform != kMac) records.size = kShortSlotSize;
        return error;
    }
    if (kind != kUnknownFile || (error && error != kFileKindUnknown)) return error ? error : kNotADocument;

    // The oldest ones are a count and the records.
    uint32_t count = 0;
    int32_t length = 0;
    file.swapped = false;
    error = file.ReadNumber(count);
    if (!error) error = file.GetOrvenaFileLen(length);
    if (error) return kFileKindUnknown;
    if (count >= 0x8000)
        file.swapped = true, count = reversed_bytes(count), records.letters = kWindowsEncoding;
    records.bytes = uint32_t(length) - sizeof count;
    if (records.bytes != count * uint64_t{records.size}) records.size = kShortSlotSize;
    return records.bytes == count * uint64_t{records.size} ? 0 : kFileKindUnknown;
}

ORVENA_ERROR read_record(ORVENAFILE& file, const RecordsInFile& records, StoredSlot& slot) {
    char* to = reinterpret_cast<char*>(&slot);
    if (records.size == sizeof slot) return file.ReadOrvenaFileBuf(to, sizeof slot);
    constexpr size_t kBehindNotes = kCarriedNotesAt + kCarriedNotes * kCarriedNoteSize;
    char skipped[kCarriedNotes * kShortNoteSize];
    ORVENA_ERROR error = file.ReadOrvenaFileBuf(to, kCarriedNotesAt);
    if (!error) error = file.ReadOrvenaFileBuf(skipped, sizeof skipped);
    return error ? error : file.ReadOrvenaFileBuf(to + kBehindNotes, sizeof slot - kBehindNotes);
}

ORVENA_ERROR read_slots(ORVENAFILE& file, TrackSlots& slots) {
    RecordsInFile records;
    ORVENA_ERROR error = find_records(file, records);
    ENCODETEXT_DATA names;
    std::map<int16_t, MIDI_TRKSLOT> by_index;
    for (uint32_t read = 0; !error && read < records.bytes; read += uint32_t(records.size)) {
        StoredSlot slot = {};
        error = read_record(file, records, slot);
        if (file.swapped) ReverseBytes(slot);
        if (!error && !is_sound(slot)) error = kFileDamaged;
        if (error || slot.index >= kMostSlots) continue;
        for (StoredStaff& staff : slot.staves)
            EncodeName(staff.name, sizeof staff.name, kEncodedTrackNames, records.letters, names);
        by_index[slot.index] = slot_of(slot);
    }
    for (auto& [index, slot] : by_index) slots.push_back(std::move(slot));
    return error;
}

ORVENA_ERROR write_slots(ORVENAFILE& file, const TrackSlots& slots) {
    const size_t count = std::min<size_t>(slots.size(), kMostSlots);
    ORVENA_ERROR error = OrvenaFileHeader().WriteNewOrvenaFileHeader(file, kCurrentFileVersion);
    if (!error)
        error = WriteOrvenaFileSegmentHeader(file, OrvenaFileHeader::kSmallestSize, kTrackMapSegment,
                                             uint32_t(count * sizeof(StoredSlot)), false);
    for (size_t i = 0; !error && i < count; ++i) {
        const StoredSlot slot = stored_slot(slots[i], int16_t(i));
        error = file.WriteOrvenaFileBuf(&slot, sizeof slot);
    }
    return error;
}

}  // namespace

TrackMapRead ReadTrackMap(ORVENAFILE& file) {
    TrackMapRead map;
    map.error = file.OpenOrvenaFile(EFILE_READ);
    if (!map.error) map.error = read_slots(file, map.slots);
    file.CloseOrvenaFile();
    if (map.error) map.slots.clear();
    return map;
}

ORVENA_ERROR WriteTrackMap(ORVENAFILE& file, const TrackSlots& slots) {
    file.kind = kTrackMapFile;
    return file.ReplaceOrvenaFile([&](ORVENAFILE& next) { return write_slots(next, slots); });
}
