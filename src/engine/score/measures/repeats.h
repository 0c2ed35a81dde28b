#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/records/bits.h"
#include "engine/records/links.h"

// repFlags of backward repeats, endings and text repeats.
enum RepeatFlag : uint16_t {
    kRepeatPlacedPerStaff = 0x0001,
    kRepeatOnTopStaff = 0x0002,
    kRepeatOnPasses = 0x0008,  // text repeats: on the passes that the definition lists
    kRepeatActionMask = 0x0070,
    kRepeatResets = 0x0080,  // passes count anew after it acted
    kRepeatTriggerMask = 0x0C00,
    kRepeatAlways = 0x2000,  // acts although repeats are ignored: a bar jumps, anything else is skipped
};

enum RepeatAction : int32_t {
    kRepeatAutomatic = 0,  // to the last forward repeat; from an ending on behind its section
    kRepeatToMeasure = 1,
    kRepeatByMeasures = 2,  // from here
    kRepeatToText = 3,      // to the measure that shows a text repeat
    kRepeatStops = 4,
    kRepeatDoesNothing = 5,
};
enum RepeatTrigger : int32_t { kRepeatEveryTime = 0, kRepeatOnPass = 1, kRepeatUntilPass = 2 };

constexpr RepeatAction repeat_action(uint16_t flags) { return RepeatAction(get_field<4, 3>(flags)); }
constexpr RepeatTrigger repeat_trigger(uint16_t flags) { return RepeatTrigger(get_field<10, 2>(flags)); }

// repFlags from those of older documents and plug-ins, which packed them otherwise.
enum class RepeatKind { kBackward, kEnding, kText };
uint16_t repeat_flags_from_old(uint16_t old, RepeatKind kind);

// What a backward repeat bar does, and where its bracket stands. One for a measure at most; the bar itself is
// a flag of the measure. Offsets are in OVPU.
struct RepeatBack {
    int16_t reserved = 0;
    int16_t passNum = 0;
    int16_t target = 0;                  // as the action says
    int16_t hookHorz = 0, hookVert = 0;  // the hooked end, at the bar
    uint16_t repFlags = 0;
    int16_t staffList = 0;  // 0 = all staves
    int16_t reserved2[2] = {};
    int16_t openHorz = 0, openVert = 0;
    int16_t reserved3 = 0;

    RepeatBack() = default;
    explicit RepeatBack(int16_t measure) { LoadRepeatBack(measure); }
    bool LoadRepeatBack(int16_t measure);
    void SaveRepeatBack(int16_t measure, bool force = false, LINK_ITEMS_TYPE items = kLinkAll) const;
    static bool Exist(int16_t measure);
    static bool Delete(int16_t measure);  // with its places on staves
    static void Copy(int16_t from, int16_t to);
    static bool Sweep(int16_t& measure, bool forward = true);
    static LINK_STATE GetLinkState(int16_t measure);
    static void SetLinkState(LINK_STATE state, int16_t measure, LINK_ITEMS_TYPE items);

    // `check` tells playback when the value changes.
    int16_t GetActuate() const { return passNum; }
    void SetActuate(int16_t pass) { passNum = pass; }
    int16_t GetTarget() const { return target; }
    void SetTarget(int16_t value, bool check);
    RepeatAction GetRepeatAction() const { return repeat_action(repFlags); }
    void SetRepeatAction(RepeatAction action) { set_field<4, 3>(repFlags, action); }
    RepeatTrigger GetRepeatTrigger() const { return repeat_trigger(repFlags); }
    void SetRepeatTrigger(RepeatTrigger trigger) { set_field<10, 2>(repFlags, trigger); }
    bool GetResetOnAction() const { return (repFlags & kRepeatResets) != 0; }
    void SetResetOnAction(bool on) { set_bits(repFlags, kRepeatResets, on); }
    bool GetJumpIfIgnoringRepeats() const { return (repFlags & kRepeatAlways) != 0; }
    void SetJumpIfIgnoringRepeats(bool on) { set_bits(repFlags, kRepeatAlways, on); }
    bool TopStaffOnly() const { return (repFlags & kRepeatOnTopStaff) != 0; }
    void SetTopStaffOnly(bool on) { set_bits(repFlags, kRepeatOnTopStaff, on); }
    bool IndividualPositioning() const { return (repFlags & kRepeatPlacedPerStaff) != 0; }
    void SetIndividualPositioning(bool on, int16_t measure);
    static bool IsIndividualPositioningLinked(int16_t measure);

    bool Convert_TmxR5() { return false; }
    bool Convert_TmxR10a9();
    bool operator==(const RepeatBack&) const = default;
};
static_assert(sizeof(RepeatBack) == 24);

// An ending starts in this measure: its bracket, its text and its passes.
struct RepeatEndingStart {
    int16_t staffList = 0;
    int16_t nextEnd = 0;  // the next ending's measure, as the action says
    int16_t textHorz = 0;
    int16_t startHorz = 0, startVert = 0;
    uint16_t repFlags = kRepeatOnPass << 10;
    int16_t reserved = 0;
    int16_t closeVert = 0;
    int16_t textVert = 0;
    int16_t openHorz = 0, openVert = 0;
    int16_t reserved2 = 0;

    RepeatEndingStart() = default;
    explicit RepeatEndingStart(int16_t measure) { LoadRepeatEndingStart(measure); }
    bool LoadRepeatEndingStart(int16_t measure);
    void SaveRepeatEndingStart(int16_t measure, bool force = false, LINK_ITEMS_TYPE items = kLinkAll) const;
    static bool Exist(int16_t measure);
    static bool Delete(int16_t measure);  // with its text, passes and places on staves
    static void Copy(int16_t from, int16_t to);
    static bool Sweep(int16_t& measure, bool forward = true);
    static LINK_STATE GetLinkState(int16_t measure);
    static void SetLinkState(LINK_STATE state, int16_t measure, LINK_ITEMS_TYPE items);

    int16_t GetNextEnd() const { return nextEnd; }
    void SetNextEnd(int16_t value, bool check);
    RepeatAction GetRepeatAction() const { return repeat_action(repFlags); }
    void SetRepeatAction(RepeatAction action) { set_field<4, 3>(repFlags, action); }
    RepeatTrigger GetRepeatTrigger() const { return repeat_trigger(repFlags); }
    void SetRepeatTrigger(RepeatTrigger trigger) { set_field<10, 2>(repFlags, trigger); }
    bool SkipIfIgnoringRepeats() const { return (repFlags & kRepeatAlways) != 0; }
    void SetSkipIfIgnoringRepeats(bool on) { set_bits(repFlags, kRepeatAlways, on); }
    bool TopStaffOnly() const { return (repFlags & kRepeatOnTopStaff) != 0; }
    void SetTopStaffOnly(bool on) { set_bits(repFlags, kRepeatOnTopStaff, on); }
    bool IndividualPositioning() const { return (repFlags & kRepeatPlacedPerStaff) != 0; }
    void SetIndividualPositioning(bool on, int16_t measure);
    static bool IsIndividualPositioningLinked(int16_t measure);

    static std::vector<int16_t> LoadPasses(int16_t measure);
    static void SavePasses(int16_t measure, const std::vector<int16_t>& passes);
    static void SaveEndingText(int16_t measure, const char* text);
    // As it is drawn: without a text of its own, "1., 2."
    static std::string GetEndingText(int16_t measure);
    // The measure whose backward repeat closes the ending that starts here; an open one is a measure long.
    static int16_t GetEndingLastMeasure(int16_t measure);

    bool Convert_TmxR5() { return false; }
    bool Convert_TmxR10a9();
    bool operator==(const RepeatEndingStart&) const = default;
};
static_assert(sizeof(RepeatEndingStart) == 24);

// Calls for each repeat, ending and text repeat that names a measure, with its own and what it names; the
// change stays.
void ChangeRepeatTargets(const std::function<void(int16_t measure, RepeatAction, int16_t& target)>& change);
// After measures came or went: repeats, endings and text repeats still jump to the same music.
void UpdateTextRepeatTargetsAfterInsert(int16_t first, int16_t count);
void UpdateTextRepeatTargetsAfterDelete(int16_t first, int16_t count);
