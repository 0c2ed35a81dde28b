#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/records/fonts.h"
#include "engine/score/measures/repeats.h"

enum TextRepeatJustification : int16_t {
    kTextRepeatLeft = 0,
    kTextRepeatRight = 1,  // belongs to the end of the measure
    kTextRepeatCentre = 2,
};

inline constexpr uint16_t kTextRepeatHasEnclosure = 0x0800;  // TextRepeatDef::defFlags

// A word or sign at a measure that playback can obey: "D.C. al Fine". The text, its enclosure and the passes
// are records of their own under the same number.
struct TextRepeatDef {
    int16_t fontID = 0, fontSize = 0;
    uint16_t fontEffects = 0;
    uint16_t defFlags = 0x000C;
    uint16_t kept[2] = {};

    TextRepeatDef() = default;
    explicit TextRepeatDef(int16_t number) { LoadTextRepeatDef(number); }
    bool LoadTextRepeatDef(int16_t number);
    void SaveTextRepeatDef(int16_t number) const;
    static bool Exist(int16_t number);
    static bool Sweep(int16_t& number);
    static int16_t GetNewCmper();
    static int16_t GetLastCmper();
    static void DeleteDeep(int16_t number);
    static bool Move(int16_t from, int16_t to);
    static int16_t Duplicate(int16_t number);
    // Measures still show the same text repeats.
    static void Swap(int16_t a, int16_t b);
    static void DeleteLibraryElementAndClose(int16_t number);  // the numbers behind it move down

    ORVENAFONT GetOrvenaFont() const { return {fontID, fontSize, fontEffects}; }
    void SetOrvenaFont(const ORVENAFONT& font);
    TextRepeatJustification GetJustification() const;
    void SetJustification(TextRepeatJustification justification);
    bool UseEnclosure() const { return (defFlags & kTextRepeatHasEnclosure) != 0; }
    void SetUseEnclosure(bool on) { set_bits(defFlags, kTextRepeatHasEnclosure, on); }

    static std::string LoadText(int16_t number);
    static void SaveText(int16_t number, const std::string& text);
    static std::vector<int16_t> LoadPasses(int16_t number);
    static void SavePasses(int16_t number, const std::vector<int16_t>& passes);

    static bool IsEquivalent(int16_t a, const TextRepeatDef& a_definition, int16_t b,
                             const TextRepeatDef& b_definition);
    void ConvertR10v3() { defFlags |= 0x000C; }
    void ReverseBytes();
};
static_assert(sizeof(TextRepeatDef) == 12);

// The text repeats of older documents.
struct TextRepeatAssignPreR10a10 {
    int16_t horzOffset = 0, passNum = 0, target = 0, defNum = 0, vertOffset = 0;
    uint16_t flags = 0;  // see repeat_flags_from_old
};
static_assert(sizeof(TextRepeatAssignPreR10a10) == 12);

// A text repeat in a measure. A measure has several, by index.
struct TextRepeatAssign {
    int16_t horzOffset = 0;  // OVPU from where the justification puts it
    int16_t passNum = 0;
    int16_t target = 0;
    int16_t defNum = 0;
    int16_t vertOffset = 0;
    uint16_t repFlags = 0;
    int16_t staffList = 0;
    int16_t reserved[5] = {};

    TextRepeatAssign() = default;
    explicit TextRepeatAssign(const TextRepeatAssignPreR10a10& old);
    TextRepeatAssign(int16_t measure, int16_t index) { LoadTextRepeatAssign(measure, index); }
    bool LoadTextRepeatAssign(int16_t measure, int16_t index, int16_t* count = nullptr);
    int16_t SaveTextRepeatAssign(int16_t measure, int16_t index, bool force = false,
                                 LINK_ITEMS_TYPE items = kLinkAll) const;
    static bool Exist(int16_t measure, int16_t index = 0);
    static bool Delete(int16_t measure);
    static bool Delete(int16_t measure, int16_t index);  // with its places on staves
    static void Copy(int16_t from, int16_t to);
    // One of them, behind those that the other measure has.
    static void Move(int16_t from, int16_t index, int16_t to);
    static bool Sweep(int16_t& measure, int16_t& index, bool forward = true);
    static int16_t CountLogIncis(int16_t measure);
    static LINK_STATE GetLinkState(int16_t measure, int16_t index);
    static void SetLinkState(LINK_STATE state, int16_t measure, int16_t index, LINK_ITEMS_TYPE items);

    int16_t GetActuate() const { return passNum; }
    void SetActuate(int16_t pass) { passNum = pass; }
    int16_t GetTarget() const { return target; }
    void SetTarget(int16_t value, bool check);
    RepeatAction GetRepeatAction() const { return repeat_action(repFlags); }
    void SetRepeatAction(RepeatAction action) { set_field<4, 3>(repFlags, action); }
    RepeatTrigger GetRepeatTrigger() const { return repeat_trigger(repFlags); }
    void SetRepeatTrigger(RepeatTrigger trigger) { set_field<10, 2>(repFlags, trigger); }
    bool ResetOnAction() const { return (repFlags & kRepeatResets) != 0; }
    bool MultiplePasses() const { return (repFlags & kRepeatOnPasses) != 0; }
    bool SkipIfIgnoringRepeats() const { return (repFlags & kRepeatAlways) != 0; }
    void SetSkipIfIgnoringRepeats(bool on) { set_bits(repFlags, kRepeatAlways, on); }
    bool TopStaffOnly() const { return (repFlags & kRepeatOnTopStaff) != 0; }
    void SetTopStaffOnly(bool on) { set_bits(repFlags, kRepeatOnTopStaff, on); }
    bool IndividualPositioning() const { return (repFlags & kRepeatPlacedPerStaff) != 0; }
    void SetIndividualPositioning(bool on, int16_t measure, int16_t index);
    static bool IsIndividualPositioningLinked(int16_t measure, int16_t index);

    static void Convert_TmxR10a10();
    void ReverseBytes();
    bool operator==(const TextRepeatAssign&) const = default;
};
static_assert(sizeof(TextRepeatAssign) == 24);

// Documents can hold rehearsal marks of this kind; nothing draws or makes them.
struct REHEARSALMARK {
    int16_t fontID = 0, fontSize = 0;
    uint16_t fontEffects = 0;
    uint16_t kept[3] = {};

    bool Load(int16_t number);
    void Save(int16_t number) const;
    static bool Sweep(int16_t& number);
    static std::string LoadText(int16_t number);
    static void SaveText(int16_t number, const std::string& text);
};
static_assert(sizeof(REHEARSALMARK) == 12);
