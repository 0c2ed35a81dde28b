#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/pictures/foreign/held_staff.h"
#include "engine/records/fonts.h"

// What an importer of another notation program's files needs for their tracks: fonts, and staves with the
// music of the measure that is being filled. Tablature becomes a group of staves with one line each.

struct EncoreFont {
    uint16_t name = 0;  // which one of the file's names
    int16_t size = 0;
    uint16_t effects = 0;
};

struct EncoreDocument {
    std::vector<std::string> font_names;
    EncoreFont staff_name_font;

    static constexpr bool IsEncoreTag(uint32_t tag) {
        constexpr uint32_t kOldEncoreMacChunk1 = 0x53434F58, kOldEncoreMacChunk2 = 0x53434F52,
                           kEncoreMacChunk = 0x53434F35, kEncoreWinChunk = 0x53434F57;
        return tag == kOldEncoreMacChunk1 || tag == kOldEncoreMacChunk2 || tag == kEncoreMacChunk ||
               tag == kEncoreWinChunk;
    }
    // A name that the file doesn't have gives the font of text blocks.
    ORVENAFONT CreateOrvenaFont(const EncoreFont& font) const;
};

struct EncoreTrackRecord {
    static constexpr uint8_t kNoDrumMap = 127;
    static constexpr int kMostStrings = 12;

    std::string name{};
    int8_t transposition = 0;  // semitones
    uint8_t size = 2;          // see StaffListItem::percent
    ForeignStaffKind kind = kForeignNotes;
    uint8_t drum_map = kNoDrumMap;
    std::vector<uint8_t> strings{};  // MIDI keys from the lowest string up
};

namespace EncoreImport {

class StaffListItem : public HeldStaff {
public:
    StaffListItem(int16_t id, const EncoreTrackRecord& track, std::vector<int16_t> staves);

    bool IsDrummap(uint8_t number) const;
    // Of a note at this height; `create` makes an empty one.
    TGRAF* GetTGraf(int height, int16_t voice, bool create);
    void Clear();

private:
    const uint8_t drum_map_;
};

class StaffList {
public:
    // The track's staves, within the caller's Edit; null when it can have none.
    StaffListItem* AddStaff(const EncoreDocument& document, int16_t id, const EncoreTrackRecord& track,
                            bool shows_name);
    StaffListItem* FindStaff(int16_t id) const { return FindHeldStaff(items_, id); }
    TGRAF* FindStaff(int16_t id, int height, int16_t voice, bool create) const;
    int16_t Staff2Inst(int16_t id, bool last = false) const;
    bool IsTablatureStaff(int16_t id) const;
    int16_t GetStaffPercent(int16_t id) const;  // 0 for none

private:
    Brightplay::fCList<StaffListItem*> items_;
};

}  // namespace EncoreImport
