#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/records/tags.h"
#include "engine/records/tools.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/marks/chords.h"
#include "engine/score/time/time_signature.h"

struct eOtherKey;

// A metatool is a preset of a tool under a key of the keyboard, 'A' to 'Z' or '0' to '9'. Presets lie in the
// document under the key's code, so they travel with it and follow the definitions that they name.

enum MetaToolTag : int16_t {
    kArticulationKeyTag = 165,
    kChordKeyTag = 166,
    kClefKeyTag = 167,
    kExpressionKeyTag = 168,
    kKeySignatureKeyTag = 169,
    kRepeatKeyTag = 170,
    kSmartShapeKeyTag = 171,
    kMetreKeyTag = 173,  // before it kStaffStyleKeyTag
    kTupletKeyTag = 174,
};

namespace metatools {
bool load(int16_t tag, uint16_t key, void* preset, size_t size);
void save(int16_t tag, uint16_t key, const void* preset, size_t size);
bool erase(int16_t tag, uint16_t key);
uint16_t next_key(int16_t tag, uint16_t after);  // 0 behind the last
}  // namespace metatools

// What all kinds have in common. The fields of a `Preset` are its stored bytes.
template <class Preset, int16_t tag>
struct METATOOL {
    static constexpr int16_t kTag = tag;

    // False, and this is the empty preset, when the key has none.
    bool LoadMetaToolRecord(uint16_t key) {
        Preset& self = static_cast<Preset&>(*this);
        if (metatools::load(tag, key, &self, sizeof self)) return true;
        self = Preset();
        return false;
    }
    // Each an undoable step.
    void SaveMetaToolRecord(uint16_t key) const {
        metatools::save(tag, key, static_cast<const Preset*>(this), sizeof(Preset));
    }
    static bool DeleteMetaToolRecord(uint16_t key) { return metatools::erase(tag, key); }

    // The first key behind `after` whose preset fits, or 0. So do all SearchForMetaTool; start with 0.
    static uint16_t Search(uint16_t after, auto fits) {
        Preset preset;
        while ((after = metatools::next_key(tag, after)) != 0)
            if (preset.LoadMetaToolRecord(after) && fits(preset)) break;
        return after;
    }
};

// A preset that is no more than the number of a definition.
template <int16_t tag>
struct NumberedMetaTool : METATOOL<NumberedMetaTool<tag>, tag> {
    int16_t number = 0;
    int16_t reserved[5] = {};

    NumberedMetaTool() = default;
    explicit NumberedMetaTool(int16_t number) : number(number) {}
    static uint16_t SearchForMetaTool(int16_t number, uint16_t after = 0) {
        return NumberedMetaTool::Search(after, [=](const auto& preset) { return preset.number == number; });
    }
};
using METAARTIC = NumberedMetaTool<kArticulationKeyTag>;
using METACLEF = NumberedMetaTool<kClefKeyTag>;
using METAREPEAT = NumberedMetaTool<kRepeatKeyTag>;
using METASTAFFSTYLE = NumberedMetaTool<kStaffStyleKeyTag>;

struct METACHORD : METATOOL<METACHORD, kChordKeyTag> {
    ChordAssign chord;
    int16_t reserved[2] = {};

    METACHORD() = default;
    explicit METACHORD(const ChordAssign& chord) : chord(chord) {}
    static bool DeleteMetaToolRecord(uint16_t) = delete;

    static bool Sweep(eOtherKey& key);  // to the next preset
    static void SwapSuffixCMPERS(uint16_t a, uint16_t b);
    static void SwapFretIncis(uint16_t suffix, int16_t a, int16_t b);
};

struct METADYNAM : METATOOL<METADYNAM, kExpressionKeyTag> {
    int16_t number = 0;
    uint16_t isText = 0;  // else a shape expression
    int16_t reserved[4] = {};

    METADYNAM() = default;
    METADYNAM(int16_t number, bool text) : number(number), isText(text) {}
    static uint16_t SearchForMetaTool(int16_t number, bool text, uint16_t after = 0);
};

struct METAKEYSIG : METATOOL<METAKEYSIG, kKeySignatureKeyTag> {
    int16_t key = 0;
    int16_t mode = 0;  // a KeyChangeMode
    int16_t firstOption = 0, secondOption = 1;
    int16_t reserved[2] = {};

    METAKEYSIG() = default;
    explicit METAKEYSIG(int16_t key) : key(key) {}
    static uint16_t SearchForMetaTool(int16_t key, int16_t mode, bool first, bool second, uint16_t after = 0);
};

// Documents may bring them; none is ever written or deleted.
struct METASHAPE : METATOOL<METASHAPE, kSmartShapeKeyTag> {
    int16_t shape = 0;
    uint16_t lineStyle = 0;
    int16_t reserved[4] = {};

    void SaveMetaToolRecord(uint16_t) const {}
    static bool DeleteMetaToolRecord(uint16_t) { return false; }
    static void SwapLineIDs(uint16_t, uint16_t) {}
    // The line style counts for tools that draw with one.
    static uint16_t SearchForMetaTool(TMXTOOLID tool, uint16_t line_style, uint16_t after = 0);

    static TMXTOOLID MetaShapeToTmxToolID(int16_t shape);  // TTID_None for any other number
    static int16_t TmxToMetaShapeToolID(TMXTOOLID tool);   // 0 for any other tool
};

struct METATIMESIG : METATOOL<METATIMESIG, kMetreKeyTag> {
    TIMESIG metre, shown;

    static bool DeleteMetaToolRecord(uint16_t key);  // with the lists of composite metres
    static uint16_t SearchForMetaTool(const TIMESIG& metre, const TIMESIG& shown, uint16_t after = 0);
};

struct METATUPLET : METATOOL<METATUPLET, kTupletKeyTag> {
    TUPLETDEF tuplet;

    METATUPLET() = default;
    explicit METATUPLET(const TUPLETDEF& tuplet) : tuplet(tuplet) {}
    static uint16_t SearchForMetaTool(const TUPLETDEF& tuplet, uint16_t after = 0);
};

static_assert(sizeof(METAARTIC) == 12 && sizeof(METADYNAM) == 12 && sizeof(METAKEYSIG) == 12 &&
              sizeof(METASHAPE) == 12 && sizeof(METATIMESIG) == 12);
static_assert(sizeof(METACHORD) == 24 && sizeof(METATUPLET) == 30);
