#pragma once

#include <array>
#include <string>

#include "app/pictures/foreign/held_staff.h"
#include "engine/records/fonts.h"
#include "engine/records/page_format.h"
#include "engine/records/smart_shapes.h"

struct TENTRY;
struct TUPLETDEF;

// Brings what a reader finds in a foreign file into the current document, measure by measure:
//
//     document.staves.AddStaff(document, {.id = 1, .name = "Flute"});      first all staves
//     document.Post(std::make_unique<...>(...));                           what hangs on the next note
//     ImportNote{.document = document, .measure = 1, ...}.Create();        the note
//     document.ImportStaves();                                             after the last one
//     document.ImportPostItems(true);
//
// All of it belongs inside one Edit. Staves go by their ids in the file.
namespace ImportDocumentLibrary {

class ImportDocument;

// With nothing but these margins and the room below a system.
PAGEFORMAT PlainPageFormat(PageMargins margins);

// A marking that waits until its notes are there.
class PostItem {
public:
    virtual ~PostItem() = default;
    // Tried after each note. Whether it is done with; `last_time`: there will be no more notes.
    virtual bool Execute(ImportDocument& document, bool last_time) = 0;
};

struct ImportStaffStruct {
    int16_t id = 1;
    std::string name{};
    bool shows_name = true;
    bool hides_clefs = false, hides_metres = false;
    bool own_key = false, own_metre = false;  // if the document's reader allows them
    int16_t percent = 0;                      // 0 means 100
    ForeignStaffKind kind = kForeignNotes;
    OVPU separation{};
};

class StaffListItem : public HeldStaff {
public:
    using HeldStaff::HeldStaff;

    // In which layer a voice is stored; -1 in none.
    std::array<int8_t, kVoices> layers{0, 1, 2, 3, -1, -1, -1, -1};

    // With `create` that starts with what the measure holds already.
    TGRAF* GetTGraf(int16_t measure, int height, int voice, bool create);
    // As it stands, so that what hangs on entries finds them.
    void Store(int16_t measure, int slot) const;
    // Stores all voices of a finished measure, and lets them go.
    void Import(int16_t measure);
    OVPU origin() const;

private:
    int layer_of(int slot) const;
};

class StaffList {
public:
    // The staff of this id; a new one in the document if there is none. Null when there can't be one.
    StaffListItem* AddStaff(const ImportDocument& document, const ImportStaffStruct& wanted);
    StaffListItem* FindStaff(int16_t id) const { return FindHeldStaff(items_, id); }
    // These answer 0 and -1 for a staff that there isn't.
    int16_t Staff2Inst(int16_t id, bool last = false) const;
    int16_t Voice2Layer(int16_t id, int16_t voice) const;
    OVPU GetStaffOriginOvpuY(int16_t id) const;
    void Import(int16_t measure);

private:
    Brightplay::fCList<StaffListItem*> items_;
};

class ImportDocument {
public:
    ImportDocument();
    virtual ~ImportDocument();

    StaffList staves;
    ORVENAFONT staff_name_font;
    bool own_keys = false, own_metres = false;  // staves may have them
    int16_t staff = 0, measure = 0;             // where the reader is

    virtual PAGEFORMAT GetPageFormat() const;
    // Of each note placed; `note` is null for a rest.
    virtual void SetCurrentEntry(const TENTRY&, const struct ENOTE*) {}
    // Before music comes to a measure. False: it can't.
    virtual bool MeasureNeeded(int16_t measure);

    // ---- music. Null when there is none; pointers hold until the next note of that voice.

    // Going to another measure stores the one before.
    TGRAF* StaffNeeded(int16_t staff, int16_t measure, int16_t voice);
    void ImportStaves();
    // Only where the reader is.
    TENTRY* FindEntryByNumber(int16_t staff, int16_t measure, int32_t number) const;
    TENTRY* FindLastEntry(int16_t staff, int16_t measure, int16_t voice) const;
    // By the key of notes that sound together; without `exact` the nearest one.
    TENTRY* FindEntry(int16_t staff, int16_t measure, int16_t voice, int16_t key, bool exact) const;

    // ---- what hangs on it

    void Post(std::unique_ptr<PostItem> item) { items_.InsertAt(0, std::move(item)); }
    // With `last_time` nothing more can be placed afterwards.
    void ImportPostItems(bool last_time);

    bool NewArticulation(TENTRY& entry, int16_t definition, OVPU x, OVPU y) const;
    int16_t MakeTuplet(TENTRY& entry, const TUPLETDEF& tuplet) const;
    // Between the heights of two places, which count from the start of their measure's music and from the top
    // line. Both answer the shape's number; 0 when one end isn't in the score.
    uint16_t CreateOduBasedSmartShape(int16_t staff, int16_t first, OVPU x, OVPU y, int16_t last, OVPU end_x,
                                      OVPU end_y, PRESET_SMART_SHAPE kind);
    uint16_t CreateEntryBasedSmartShape(int16_t staff, int16_t first, int32_t entry, int16_t last,
                                        int32_t end_entry, PRESET_SMART_SHAPE kind);

private:
    TGRAF* held_music(int16_t staff, int16_t measure, int16_t voice) const;

    int16_t held_measure_ = 0;
    bool finished_ = false;
    Brightplay::fCList<PostItem*> items_;
};

}  // namespace ImportDocumentLibrary
