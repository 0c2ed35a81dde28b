#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/typed_items.h"
#include "app/midi/midi_file.h"
#include "app/midi/track_map/map_dialog.h"
#include "app/midi/track_map/split_dialogs.h"
#include "engine/transcription/midi_files/track_map_file.h"
#include "engine/transcription/settings.h"
#include "engine/utility/scoped_value.h"
#include "midi_files.h"
#include "platform/controls/form.h"
#include "platform/controls/table.h"
#include "platform/drawing/images.h"
#include "support/support.h"

using namespace testing;
using namespace std::string_literals;

namespace {

// All that a file keeps of slots.
std::string text_of(const TrackSlots& slots) {
    std::ostringstream text;
    for (const MIDI_TRKSLOT& slot : slots) {
        for (const SourceTrack& source : slot.sources)
            text << int(source.track) << ':' << int(source.channel) << ' ';
        text << slot.splitType << '[';
        for (const INSTDEF& staff : slot.staves)
            text << staff.name << ' ' << staff.clef << ' ' << staff.transposition.word << ' '
                 << staff.separation.value << ' ' << int(staff.keys.low) << ',';
        text << "] " << slot.rightHand << ' ' << slot.extraNotes[1] << '\n';
    }
    return text.str();
}

TrackSlots some_slots() {
    TrackSlots slots(3);
    slots[0].sources = {{2, 9}, {3}};
    slots[0].staves = {{.name = "Flûte", .transposition = {0x41C0}, .separation = -240, .keys = {127, 60}},
                       {.name = "Bass", .clef = 3, .keys = {59, 0}}};
    slots[0].splitType = kStavesByKeys;
    slots[1].splitType = kStavesByHands, slots[1].rightHand = 70;
    slots[2].splitType = kStavesByChords, slots[2].extraNotes = {1, 2};
    return slots;
}

}  // namespace

TEST_F(MidiFiles, TrackMapsComeBackFromTheirFiles) {
    ORVENAFILE file(program.home() / "map.tkm");
    ASSERT_EQ(WriteTrackMap(file, some_slots()), 0);
    EXPECT_EQ(text_of(ReadTrackMap(file).slots), text_of(some_slots()));

    // The oldest ones have no header; this one is from a machine of the other byte order.
    const std::string bytes = bytes_of(program.home() / "map.tkm");
    constexpr size_t kSlot = 1254, kStaffCount = 396, kStaves = 406, kStaff = 106;
    std::string records = bytes.substr(bytes.size() - 3 * kSlot);
    const auto turn = [&](size_t slot, size_t at) {
        std::swap(records[slot * kSlot + at], records[slot * kSlot + at + 1]);
    };
    for (size_t slot = 0; slot < 3; ++slot) {
        for (const size_t at : {size_t(0), kStaffCount - 2, kStaffCount}) turn(slot, at);
        for (size_t staff = 0; staff < 8; ++staff)
            for (size_t at = 96; at < kStaff; at += 2) turn(slot, kStaves + staff * kStaff + at);
    }
    for (size_t at = 398; at < 404; at += 2) turn(1, at);
    ORVENAFILE old(file_of("\0\0\0\3"s + records, "old.tkm"));
    TrackMapRead map = ReadTrackMap(old);
    EXPECT_EQ(map.error, 0);
    ASSERT_EQ(map.slots.size(), 3);
    map.slots[0].staves[0].name = "Flûte";  // in letters of the other machine
    EXPECT_EQ(text_of(map.slots), text_of(some_slots()));

    // One bad slot, and none is read.
    for (const size_t at : {kStaffCount, kStaffCount - 2, kStaves + kStaff - 4}) {
        std::string damaged = bytes;
        damaged[bytes.size() - kSlot + at] = 99;
        ORVENAFILE bad(file_of(damaged, "bad.tkm"));
        map = ReadTrackMap(bad);
        EXPECT_NE(map.error, 0) << at;
        EXPECT_TRUE(map.slots.empty());
    }
    for (const std::string& other : {"MThd"s, bytes.substr(0, bytes.size() - 10), ""s}) {
        ORVENAFILE bad(file_of(other, "bad.tkm"));
        EXPECT_NE(ReadTrackMap(bad).error, 0);
    }
}

TEST_F(MidiFiles, APersonSaysWhichTracksGoToWhichStaves) {
    const StValue ask(TrackAssignmentMode, kAskForTrackMap);
    const auto show = [](const char* name, EDLG dialog) {
        dialog.form()->picture().save(support::picture_path(name));
    };
    const DialogScripts person({
        [&](EDLG map) {
            press(map, 28);
            press(map, 7);
            press(map, 25);
            dynamic_cast<platform::TableControl&>(*GetDlgItem(map, 17)).select_only(0);
            press(map, 23);
            show("track-map", map);
            press(map, 1);
        },
        [&](EDLG channels) { press(channels, 3), show("track-map-channels", channels), press(channels, 1); },
        [&](EDLG spacing) { press(spacing, 1); },
        [&](EDLG slot) {
            press(slot, 25);
            SetDlgItemText(slot, 28, "Above");
            SetDlgItemText(slot, 29, "Below");
            SetDlgItemSignedShort(slot, 46, 3);
            show("track-map-slot", slot);
            press(slot, 1);
        },
        [&](EDLG chords) {
            SetDlgItemSignedShort(chords, 6, 2);
            SetDlgItemText(chords, 7, "21");
            show("track-map-chords", chords);
            press(chords, 1);
        },
    });
    ASSERT_TRUE(open(file_of_events({"0 on 48; 0 on 60; 0 on 64; 4090 off 48; 4090 off 60; 4090 off 64;"})));
    EXPECT_THAT(person.opened, ElementsAre(27917, 28173, 375, 28138, 17113));
    EXPECT_THAT(music(), HasSubstr("bass: 1e4\nbass: 1c3+c4"));
}

TEST_F(MidiFiles, ATrackMapNamesTranspositions) {
    constexpr std::pair<STAFF_TRANSPOSITION, const char*> kStaves[] = {{{}, ""},
                                                                       {{0x4042}, "In B♭"},
                                                                       {{0x41C0}, "An octave lower"},
                                                                       {{0x2F02}, "In A"},
                                                                       {{0x4083}, "Other"}};
    MidiFile reader("", "");
    for (const auto& [transposition, name] : kStaves)
        reader.slots.emplace_back().staves[0].transposition = transposition;
    const DialogScripts person({[&](EDLG map) {
        const auto& table = dynamic_cast<platform::TableControl&>(*GetDlgItem(map, 17));
        for (int row = 0; row < int(std::size(kStaves)); ++row)
            EXPECT_EQ(table.cell_text({row, 3}), kStaves[row].second);
        press(map, 2);
    }});
    MTrkInfo_dialog(nullptr, reader);
    EXPECT_THAT(person.opened, SizeIs(1));
}

TEST_F(MidiFiles, SlotsAreDividedByKeysByHandsAndByTracks) {
    MIDI_TRKSLOT slot;
    slot.sources = {{2, 9}, {3}};
    const auto keys = [](const KeyRange& range) {
        return std::to_string(range.low) + '-' + std::to_string(range.high);
    };
    int shown = 0;
    const auto type = [&shown](EDLG dialog, std::vector<std::pair<int16_t, std::string>> texts) {
        for (const auto& [item, text] : texts) SetDlgItemText(dialog, item, text);
        const std::string name = "track-map-split-" + std::to_string(++shown);
        dialog.form()->picture().save(support::picture_path(name));
        press(dialog, 1);
    };
    const DialogScripts person({
        [&](EDLG d) {
            type(d, {{20, "2"}, {7, "C4"}, {8, "G9"}, {9, "0"}, {10, "B3"}});
        },
        [&](EDLG d) {
            type(d, {{7, "E4"}, {8, "C3"}, {9, "30"}});
        },
        [&](EDLG d) {
            type(d, {{15, "C4"}, {16, "C5"}});
        },
    });
    ASSERT_TRUE(DPatch2Split(nullptr, kStavesByKeys, slot));
    ASSERT_EQ(slot.staves.size(), 2u);
    EXPECT_EQ(keys(slot.staves[0].keys) + ' ' + keys(slot.staves[1].keys), "60-127 0-59");
    ASSERT_TRUE(DPatch2Split(nullptr, kStavesByHands, slot));
    EXPECT_THAT((std::vector{slot.rightHand, slot.leftHand, slot.handWidth}), ElementsAre(64, 48, 13));
    ASSERT_TRUE(DPatch2Split(nullptr, kMergedTracks, slot));
    EXPECT_EQ(slot.staves.size(), 1u);
    EXPECT_EQ(keys(slot.sources[0].keys) + ' ' + keys(slot.sources[1].keys), "60-72 0-127");
}
