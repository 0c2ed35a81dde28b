#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "app/pictures/foreign/import_document.h"

namespace Brightplay {
class MMFile;
}

// What a recognition program has read from scanned music, on its way into the current document. A reader of
// its files fills in what lies below and gives the notes in their order; what hangs on a note is posted
// before it (scanned_marks.h).

struct SSFontDescription {
    int16_t name = -1;  // where it stands among the texts
    int16_t size = 0;   // in twentieths of a point
    uint8_t effects = 0;
};

// What the file knows of the place of a staff.
struct SSStaffPlace {
    int16_t height = 0;     // in the file's units
    int32_t times[4] = {};  // ODU
};

struct SSNoteEvent {
    uint8_t notehead = 0;
    int8_t height = 0;      // half line spaces above the lowest line
    uint32_t duration = 0;  // a fraction of a whole note
    int16_t key = 0;        // of notes that sound together
    bool grace = false;
};

struct SSTimeSlice {
    ODU positions[HeldStaff::kVoices];  // by the voice
};

class SmartScoreDocument : public ImportDocumentLibrary::ImportDocument {
public:
    enum Units : int16_t { kNoUnits = 0, kInches = 1, kCentimetres = 2, kPoints = 3 };
    static constexpr int kStaves = 64;

    explicit SmartScoreDocument(Brightplay::MMFile* file = nullptr) : file_(file) {}
    static constexpr bool IsValidFileType(uint32_t tag) {
        constexpr uint32_t kBigEndian = 0x52494658, kLittleEndian = 0x52494646;
        return tag == kBigEndian || tag == kLittleEndian;
    }

    // ---- the file. A missing byte throws a KCException.

    bool little_endian = false;
    void Read(void* bytes, int32_t count);
    int16_t Read16bit();
    int32_t Read32bit();
    uint32_t ReadIDType();

    // ---- what the file says once

    Units units = kNoUnits;
    int16_t resolution = 0;  // to the unit
    std::string texts;       // each ends with a zero
    std::vector<SSFontDescription> fonts;
    int16_t font_percent = 100;
    SSStaffPlace staff_places[kStaves];

    OVPU to_ovpu(int32_t length) const;
    static ODU Rational2Odus(uint32_t fraction);
    std::optional<std::string_view> text_at(int16_t offset) const;
    std::optional<ORVENAFONT> GetOrvenaFont(int16_t description, bool scaled);

    // ---- music

    PAGEFORMAT GetPageFormat() const override;
    void SetCurrentEntry(const TENTRY& entry, const ENOTE* note) override;
    // A note or rest goes where its voice has room, else to the last layer. `join`: the chord that it belongs
    // to.
    TENTRY* CreateNote(int16_t staff, int16_t measure, int16_t voice, bool rest, const SSTimeSlice& slice,
                       const SSNoteEvent& event, TENTRY* join = nullptr);
    bool CreateDynamic(int16_t expression, int16_t staff, int16_t measure, ODU time, OVPU height) const;

    // The note placed last, while its measure is being filled.
    TENTRY* current_entry() const { return FindEntryByNumber(staff, measure, entry_); }
    ENOTE* GetCurrentNote() const;

private:
    ODU position_of(int16_t voice, const SSTimeSlice& slice, const SSNoteEvent& event) const;

    Brightplay::MMFile* file_;
    int32_t entry_ = 0;
    int16_t note_id_ = 0;
};
