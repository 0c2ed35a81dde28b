#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "engine/containers/list.h"
#include "engine/records/beam_info.h"
#include "engine/records/tuplet_data.h"
#include "engine/score/entries/entry.h"

class CreatedEntries;
struct FRAMEATTS;
struct FRAMESPEC;
struct GFHOLD;
struct LayerAttributesList;
struct TIMESIG;

// A tuplet of a frame.
struct TupletRec {
    int16_t first = 0, last = 0;  // entries of the frame
    int16_t inci = 0;             // its index on the first entry
    ODU span;                     // the time it really takes
    TupletData definition;
    BEAMINFO beam;  // of the first entry, filled by drawing
    bool hasBeam = false;
    bool report = false;
};

enum CheckTiesParmVals : int32_t {
    kLeaveTies = 0,
    kCheckTieEnds = 1,
    kCheckTies = 2,  // and clear starts that lead to no note
};

// How a note came to another entry: from (entry, note id) to (entry, note id).
using NoteIDMap = std::map<std::pair<int32_t, int16_t>, std::pair<int32_t, int16_t>>;

// The entries of one staff, measure and layer, to read, change and draw. The list holds one spare element
// more than there are entries; the first entry without kValidEntry ends the frame. A second voice stands
// right behind the entry that launches it.
//
// Indexes count from 0, -1 means "none". Ranges of positions include both ends. What changes the list itself
// belongs to TGRAF.
class LTGRAF {
public:
    static constexpr ODU kWholeFrame = ODU::max();

    TMXLIST<TENTRY> entries;
    TMXLIST<TupletRec> tuplets;  // found with the last positions

    LTGRAF();
    LTGRAF(const LTGRAF&) = default;
    LTGRAF(LTGRAF&&) = default;
    LTGRAF& operator=(const LTGRAF&) = default;
    LTGRAF& operator=(LTGRAF&&) = default;
    virtual ~LTGRAF() = default;

    int16_t CountEntries() const { return int16_t(entries.count() - 1); }
    TENTRY* entry(int16_t i) { return i >= 0 && i < CountEntries() ? entries.storage() + i : nullptr; }
    const TENTRY* entry(int16_t i) const {
        return i >= 0 && i < CountEntries() ? entries.storage() + i : nullptr;
    }

    // ---- looking around

    int16_t NextEntry(int16_t i) const;
    int16_t NextEntryVoice(int16_t i) const;
    int16_t PrevEntryVoice(int16_t i) const;
    int16_t SearchTGF(int32_t entry) const;
    // The entry nearest to a position, at most 1 ODU away.
    int16_t elldur_tgf(ODU position, bool grace_notes) const;
    // A signature that finds an entry again after the frame was rebuilt.
    static void PrepareForFindEntry(const TENTRY* entry, ODU& position, bool& grace, bool& voice2,
                                    int16_t& ordinal);
    TENTRY* FindEntryAtElDur(ODU position, bool voice2, bool grace, int16_t ordinal);
    TENTRY* FindFirstSelectedEntry(int16_t* index = nullptr);
    int16_t FindPreviousAlteration(int16_t index, int16_t code, const EKeySig& key) const;
    ODU CalcTotalElapsedDuration() const;
    bool HasVisibleEntries(ODU from, ODU to) const;
    bool CheckDurationsLegal() const;
    int16_t GetTupletRecCount() const { return int16_t(tuplets.count()); }
    bool GetTupletRec(int16_t i, TupletRec& out) const { return tuplets.GetItem(i, out); }
    bool EntryIsInTuplet(int16_t index, int16_t* start = nullptr) const;

    // ---- positions

    // Computes where each entry starts and what it lasts; `quiet` doesn't tell playback.
    void relDur(ODU start, bool quiet);
    void fre_elDur(const FRAMESPEC& frame, bool quiet);
    void fre_elDur(uint16_t frame, bool quiet);
    // As the music stands in its measure: the first one follows the pickup and the metre.
    void set_positions(int16_t measure, ODU stored_start, bool quiet);

    // ---- preparing for layout and drawing

    void InitClefs(int16_t clef, ODU from, ODU to);
    void InitClefsFromClefList(uint16_t list, ODU from, ODU to);
    void SetupNoteheadFont(const ORVENAFONT& font, ODU from, ODU to);
    void SetupNoteheadFont(const STAFFSPEC& definition, ODU from, ODU to);
    void SetupShapeNotes(ODU from, ODU to);
    void ShowEntries(uint16_t shown, ODU from, ODU to);
    void HideEntries(uint16_t shown, ODU from, ODU to);
    void HideEntries(ODU from, ODU to) { HideEntries(kShowsAll, from, to); }
    void HideIgnoredEntries(ODU from, ODU to);
    // Leaves only one piece of a measure that is split between systems.
    void IgnoreMeasureSplit(OVPU from, OVPU to, bool last_piece);
    void SetupStaffClefElements(int16_t measure, const STAFFSPEC& definition, OVPU base, ODU from, ODU to);
    void PrepareHval(uint16_t list, int16_t system, int16_t staff, int16_t measure,
                     const STAFFSPEC& definition, const EKeySig& key, OVPU base, ODU from, ODU to);
    void SetupStaffClefHval(uint16_t list, int16_t system, int16_t staff, int16_t measure,
                            const STAFFSPEC& definition, const EKeySig& key, OVPU base, ODU from, ODU to);
    void SetupTablature(const STAFFSPEC& definition, const EKeySig& key, int16_t measure, ODU from, ODU to);
    void ApplyLayerAttributes(int16_t staff, int16_t measure, int16_t layer, ODU from, ODU to,
                              const STAFFSPEC& definition, const GFHOLD& cell,
                              const LayerAttributesList& attributes, const EKeySig& key, bool force);
    // What a mirror does to its entries.
    void ApplyFrameAttributes(uint16_t frame, int16_t staff, int16_t measure, const TIMESIG& metre,
                              const EKeySig& key, bool quiet);
    void hocketting(int16_t staff, int16_t measure, uint16_t frame, const FRAMEATTS& attributes,
                    const TIMESIG& metre);
    void tranmask(int16_t staff, int16_t measure, uint32_t mask, int16_t interval, uint16_t action,
                  const EKeySig& new_key, const EKeySig& old_key, bool quiet);
    void mask_ents(uint32_t mask, uint16_t mask2);

    // ---- accidentals and spelling

    // Decides which notes show an accidental. Without a key the one in force counts, without `use_key` C
    // major.
    void harm_const(int16_t staff, int16_t measure, bool keep_naturals, const EKeySig* key, bool use_key);
    void tgf_resec(const EKeySig& key);
    // The spelling that is shown, and back to the one that is stored.
    void ApplyEnharmonicSpelling(const EKeySig& key, bool apply = true);
    void ReverseEnharmonicSpelling(int16_t staff, int16_t measure);
    void ghr_keynums(const EKeySig& key);  // pitch codes to MIDI keys, see spelling.h
    void thr_ghr(const EKeySig& key);      // and back

    // ---- transposition; true when a note changed

    bool Transpose(ODU from, ODU to, int16_t interval, bool chromatic, const EKeySig& key_from,
                   const EKeySig& key_to, bool down, bool display);
    bool Transpose(int16_t interval, bool chromatic, const EKeySig& key_from, const EKeySig& key_to,
                   bool down, bool display) {
        return Transpose(0, kWholeFrame, interval, chromatic, key_from, key_to, down, display);
    }
    bool Transpose_TGF_Diatonic(ODU from, ODU to, int16_t steps, const EKeySig& key_from,
                                const EKeySig& key_to, bool down, bool display);
    bool Transpose_TGF_Chromatic(ODU from, ODU to, int16_t steps, int16_t alteration, bool keep,
                                 const EKeySig& key_from, const EKeySig& key_to, bool down, bool display);
    void trans_chords(int16_t mode, const EKeySig& new_key, const EKeySig& old_key);

    // ---- beams, ids and numbers

    // Beams start anew at the beats of a metre.
    void rebeam(const TIMESIG& metre, ODU from, ODU to, bool delete_beam_breaks, bool override_protection);
    bool ID_tgfnotes(bool update_store, const EKeySig* key = nullptr);
    void ClearNoteIDs();
    void ClearEntryNumbers();  // the next save makes new entries

    // ---- the store

    bool tgf_ENTRY(int32_t previous, int32_t next);  // stores all entries and links them
    bool CheckEntryTies(int32_t previous, int32_t next, int16_t staff, int16_t measure, ODU duration,
                        CheckTiesParmVals mode);
    bool ClipFrame() const;
    // Takes entry numbers, flags and details over from another frame with the same music.
    void remasktgf(const LTGRAF& other, NoteIDMap* map);

protected:
    // Of a frame that was cut for display. Such a frame is never saved.
    std::shared_ptr<CreatedEntries> created_;
};

class TGRAF : public LTGRAF {
public:
    // ---- loading and saving

    // A layer's frame number, 0 when nothing was loaded; the frame is then empty. Mirrors load with `force`.
    uint16_t fetch_GHFRAME(int16_t staff, int16_t measure, int16_t layer, bool force = false,
                           GFHOLD* cell = nullptr, bool quiet = false, const STAFFSPEC* definition = nullptr);
    bool frame_tgf(int16_t staff, int16_t measure, uint16_t frame, bool quiet, const STAFFSPEC* definition,
                   bool apply_spelling);
    // Throws when an entry can't be stored, so that the open edit is taken back.
    void SaveTGRAF(int16_t staff, int16_t measure, int16_t layer, GFHOLD* cell, CheckTiesParmVals ties,
                   bool trim_to_pickup, bool update_hyphens, bool tap_tempo);

    // ---- the list

    bool SetTGFSize(int16_t n);
    int16_t AddTGFEntry(int16_t n);  // the first new one; -2 when there is no room
    int16_t AddTGFEntry(const TENTRY& entry);
    TENTRY* InsertTGFEntry(int16_t index);
    // Answers what stands at the index now. `free_voice2` makes a voice that it launched part of the first
    // one.
    TENTRY* DeleteTGFEntry(int16_t index, bool delete_record, bool delete_details, bool free_voice2);
    void DeleteTGFEntries(int16_t index, int16_t n);
    void CopyPartialTGF(const LTGRAF& source, int16_t source_index, int16_t index, int16_t n);

    // Cuts notes and tuplets at a time, `start` being that of the frame. Answers the first entry at or behind
    // it, -1 when there is none. With `create_records` the frame is only for display and copies; else it is
    // saved afterwards. `ties_at_edges` unties what ends or starts there, unless the halves are tied.
    int16_t SplitTGF(ODU position, bool tie, bool create_records, ODU start, bool ties_at_edges);

    // Moves the second voice into a frame of its own, and back; how many entries. Cut at a position, both
    // voices start there anew.
    int16_t stripControlledEntries(TGRAF& second, ODU start);
    void mergeControlledEntries(const TGRAF& second, ODU position);
    // In between, rests plug the gaps of that voice: its entries then follow one another from time 0.
    void fillTgrafHoles();
    void stripFillRests();
    // Makes the tap-tempo staff's frame as long as its measure.
    void CoerceTapTempoTGRAF(int16_t measure, uint16_t frame);

private:
    void subSplitTGF(ODU position, ODU start, bool tie, bool create_records, bool ties_at_edges);
};

// The first and last entry of a layer's frame; false without one.
bool GetFramesEntryBounds(int16_t staff, int16_t measure, int16_t layer, int32_t& first, int32_t& last);
// Ties two halves of a note, or unties them.
void SetTies(TENTRY* first, TENTRY* second, bool tie);
