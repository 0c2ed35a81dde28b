#pragma once

#include "engine/records/drawing.h"
#include "engine/records/units.h"
#include "engine/reports/entry_report.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"

class EKeySig;
class EPage;
class STAFFRANGELIST;
struct BEAMINFO;
struct ENTRYBOUNDRECTS;
struct IMTREPORT;
struct MDRAW_TIE_INFO;
struct MeasSpecData;
struct ORVENASTATE;
struct TIMESIG;

// What a pass over entries draws of them; the notes themselves always. DrawFlags masks the items.
enum PassFlag : uint16_t {
    kPassChords = 0x0001,
    kPassLyrics = 0x0002,
    kPassNoteExpressions = 0x0008,
    kPassArticulations = 0x0010,
    kPassWithoutReports = 0x0100,
    kPassFretboards = 0x0400,
    kPassTies = 0x2000,  // notes give their ties to gTieList
    kPassAlone =
        0x4000,  // the entry is measured on its own: no tuplets, hyphens right behind their syllables

    kPassAfterNotes = kPassNoteExpressions | kPassArticulations,
    kPassPage = 0xB6FF,
};

// The same for all entries of a frame while it is drawn.
struct EntryPass {
    const ORVENASTATE& state;
    const TIMESIG& metre;
    const EKeySig& key;
    uint16_t flags;  // PassFlag

    EntryPass with(uint16_t other_flags) const { return {state, metre, key, other_flags}; }
};

// Where the music of a frame goes.
struct MusicPlace {
    OVPU width = 0;                             // of the music, without separations
    OVPU naturalWidth = 0;                      // the same before the system was stretched
    OVPU from = OVPU::max(), to = OVPU::max();  // the shown piece of a split measure, unstretched
    OVPU free = OVPU::max();                    // up to a clef before the barline
    OVPU reference = 0;                         // the height of the staff's reference position
    bool allLayers = false;                     // also those that don't show now
    const MeasSpecData* spacing = nullptr;      // how the entries are spread, if not as in their measure
};

// A staff in a measure, ready to be drawn: the frames of its layers, and where their reports go.
//
//     STGRAF staff(state.staff, state.system, state.measure);
//     staff.PrepTgrafsForDrawing(cell, definitions, key, metre, place);
//     for (staff.layer = 0; staff.layer < kLayers; ++staff.layer) staff.mdraw(kPassPage, state, metre, key);
class STGRAF {
public:
    STGRAF() = default;
    STGRAF(int16_t staff, int16_t system, int16_t measure, int16_t layer = 0)
        : staff(staff), system(system), measure(measure), layer(layer) {}

    int16_t staff = 0, system = 0, measure = 0;
    int16_t layer = 0;  // that is drawn
    IMTREPORT* cell =
        nullptr;  // receives entry reports; without one the state's cell on the current page does
    TGRAF frames[kLayers];

    TGRAF& frame() { return frames[layer]; }
    const TGRAF& frame() const { return frames[layer]; }

    // Loads the frames and makes copies of the notes ready for drawing: clefs, pitch as shown, accidentals,
    // heights and horizontal positions. A bit for each layer that has entries.
    uint16_t PrepTgrafsForDrawing(const GFHOLD& cell, STAFFRANGELIST& definitions, const EKeySig& key,
                                  const TIMESIG& metre, const MusicPlace& place);

    // Draws the current layer. With tie information its ties are drawn at once, else they go to gTieList.
    void mdraw(uint16_t flags, const ORVENASTATE& state, const TIMESIG& metre, const EKeySig& key,
               const MDRAW_TIE_INFO* ties = nullptr);

    // ---- its stages. Entries are named by their index in the frame.

    // A beam group or a single entry; answers the entry after it, -1 at the end.
    int16_t bemdec(int16_t first, const EntryPass& pass);
    // The second voice that an entry launches.
    void cbemdec(int16_t entry, const EntryPass& pass);
    void grace(int16_t first, int16_t last, const EntryPass& pass);
    void beam(int16_t first, int16_t last, bool grace_group, const EntryPass& pass);
    // One entry with all that hangs on it. Beamed ones get stem and report from their beam. Answers the
    // number of notes drawn.
    int16_t edraw(int16_t entry, bool single, const EntryPass& pass, const BEAMINFO* beam = nullptr,
                  ENTRYBOUNDRECTS* drawn = nullptr, Entry_Attached_Table* items = nullptr);
    void doAccidentals(int16_t entry, OVPU notes_left, OVPU notehead_width, EBOUNDRECT* accidentals,
                       const EKeySig& key) const;
};
