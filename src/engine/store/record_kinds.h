#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/records/item_kinds.h"
#include "engine/records/tags.h"
#include "engine/store/file_forms/field_formats.h"
#include "engine/store/tables/keys.h"
#include "engine/store/tags.h"

// All that the program knows of each kind of record stands in one table, record_kinds.cpp. Whoever looks
// after the records of a measure, a staff, an entry or a definition walks over those that the table says lie
// there:
//
//     for (const RecordKind& kind : KindsThatLie(Lies::kUnderMeasure)) ...

// Who has records of the kind.
enum class Parts : uint8_t {
    kShared,    // one copy for the score and its linked parts
    kSeparate,  // each part has records of its own
    kLinked,    // parts see the score's records, except for what they have set themselves
    kMeasures,  // the measure list
};

// Under which numbers.
enum class Lies : uint8_t {
    kUnderOwnNumber,   // definitions, lists and the like; also what is there once
    kUnderDefinition,  // under the number of the definition that it belongs to
    kUnderMeasure,
    kUnderMeasureForStaves,  // and the first word is a staff
    kUnderFirstMeasure,      // of several
    kUnderStaff,
    kUnderStaffStyle,
    kUnderPage,
    kUnderSystem,
    kUnderSystemAndStaff,
    kUnderStaffAndMeasure,
    kUnderEntry,
    kUnderNote,  // under its entry, and the first word is the note's id
};
constexpr bool IsUnderMeasure(Lies lies) {
    return lies == Lies::kUnderMeasure || lies == Lies::kUnderMeasureForStaves;
}
constexpr bool IsUnderEntry(Lies lies) { return lies == Lies::kUnderEntry || lies == Lies::kUnderNote; }

// ---- What a change touches

// Where a page shows it, and is drawn again. What lies under an entry shows there.
enum class Shows : uint8_t {
    kAnywhere,
    kInItsMeasure,
    kOnItsStaff,  // in its measure
    kInItsFrame,
    kInItsSystem,
    kOnItsPage,
    kInItsShape,      // a smart shape
    kInItsText,       // a text block
    kOutsideSystems,  // that is drawn each time
};
// What has to be measured again before the music is broken into lines.
enum class Spaces : uint8_t { kNothing, kItsMeasure, kLines, kAllMeasures };
// What playback has to learn when a change is undone.
enum class Heard : uint8_t {
    kNever,
    kTime,   // when the music sounds
    kRoute,  // in which order, too
    kInstruments,
    kAudioTracks,
    kStaves,  // both, when one comes or goes
};

// ---- More of where it lies

// The items with which commands copy and clear it.
enum NoItem { kNoItem };
struct RecordItem {
    enum Of : uint8_t { kUnknown, kNothing, kEntry, kMeasure, kStaffInMeasure } of = kUnknown;
    uint8_t kind = 0;  // EETAGS_INDEX, MeasureItem or StaffMeasureItem

    constexpr RecordItem() = default;
    constexpr RecordItem(NoItem) : of(kNothing) {}
    constexpr RecordItem(EETAGS_INDEX kind) : of(kEntry), kind(uint8_t(kind)) {}
    constexpr RecordItem(MeasureItem kind) : of(kMeasure), kind(uint8_t(kind)) {}
    constexpr RecordItem(StaffMeasureItem kind) : of(kStaffInMeasure), kind(uint8_t(kind)) {}
    constexpr bool operator==(const RecordItem&) const = default;
};

// Where its first inci has the place within its measure.
struct PlaceInMeasure {
    enum Unit : uint8_t { kNone, kTime, kLongTime, kDistance } unit = kNone;  // ODU in one or two words; OVPU
    uint8_t word = 0;

    int32_t of(const DETAILBLOCK& record) const;
};
constexpr PlaceInMeasure time_in(int word) { return {PlaceInMeasure::kTime, uint8_t(word)}; }
constexpr PlaceInMeasure long_time_in(int word) { return {PlaceInMeasure::kLongTime, uint8_t(word)}; }
constexpr PlaceInMeasure distance_in(int word) { return {PlaceInMeasure::kDistance, uint8_t(word)}; }

// What becomes of it when the barlines come to stand elsewhere in the music. With a place in its measure it
// keeps that place in the music.
enum class Goes : uint8_t {
    kUnsaid,
    kNowhere,       // it belongs to the measure of this number, whatever that holds
    kWithItsStart,  // to where the barline in front of its measure has come
    kWithItsEnd,    // and to where the one behind it has
    kWithItsMusic,  // with notes, shapes, times, or one part of it here and one there
};

// Where it names two measures: words, counted through its incis. 0: it names none.
struct MeasureWords {
    uint8_t first = 0, last = 0;
};

// How many incis one record takes; said where records of notes and measures are told apart.
enum class Takes : uint8_t { kOneInci = 1, kTwoIncis, kThreeIncis, kFourIncis };

// A row of the table. Its first five columns are the same for all; the facts behind them stand in any order.
// A row that leaves out what the program has to know doesn't compile.
struct RecordKind {
    int16_t tag = 0;
    int16_t code = 0;  // two characters by which older documents and the text form know it; 0: none
    Parts parts = Parts::kShared;
    OXF_FMT_LIST fields;
    FormChoice* form_choice = nullptr;  // in place of the fields
    Lies lies = Lies::kUnderOwnNumber;

    int16_t definition = 0;  // the tag of those under whose numbers it lies
    RecordItem item;
    PlaceInMeasure place;
    Goes goes = Goes::kUnsaid;
    MeasureWords measures;
    Takes takes = Takes::kOneInci;
    Shows shows = Shows::kAnywhere;
    Spaces spaces = Spaces::kNothing;
    Heard heard = Heard::kNever;

    template <class... Facts>
    constexpr RecordKind(int tag, std::string_view code, Parts parts, FieldForm form, Lies lies,
                         Facts... facts)
        : RecordKind(tag, code, form) {
        this->parts = parts, this->lies = lies;
        (set(facts), ...);
        const bool is_in_music =
            IsUnderMeasure(lies) || IsUnderEntry(lies) || lies == Lies::kUnderStaffAndMeasure;
        if (is_in_music && item.of == RecordItem::kUnknown)
            throw "with which items is it copied and cleared? kNoItem: only by code of its own";
        if (IsUnderEntry(lies) && item.of != RecordItem::kEntry)
            throw "with which details does its entry take it along?";
        const bool is_in_measures =
            IsUnderMeasure(lies) || lies == Lies::kUnderFirstMeasure || lies == Lies::kUnderStaffAndMeasure;
        if (is_in_measures && goes == Goes::kUnsaid && place.unit == PlaceInMeasure::kNone)
            throw "where does it go when barlines move? Its place (time_in, distance_in), or Goes";
        if (lies == Lies::kUnderDefinition && !definition) throw "under the number of which definition?";
        if (!IsUnderEntry(lies) && !(... || is_touch<Facts>))
            throw "what does a change touch? Shows, Spaces, Heard";
    }
    // One that is only carried along.
    constexpr RecordKind(int tag, std::string_view code, FieldForm form)
        : tag(int16_t(tag)),
          code(int16_t(code.empty() ? 0 : code[0] << 8 | code[1])),
          fields(form.list(tag < kFirstDetailTag ? kOtherSize : kDetailSize)),
          form_choice(form.choice) {}
    constexpr RecordKind() = default;

private:
    template <class Fact>
    static constexpr bool is_touch =
        std::is_same_v<Fact, Shows> || std::is_same_v<Fact, Spaces> || std::is_same_v<Fact, Heard>;

    constexpr void set(OtherTag fact) { definition = fact; }
    constexpr void set(RecordItem fact) { item = fact; }
    constexpr void set(PlaceInMeasure fact) { place = fact; }
    constexpr void set(Goes fact) { goes = fact; }
    constexpr void set(MeasureWords fact) { measures = fact; }
    constexpr void set(Takes fact) { takes = fact; }
    constexpr void set(Shows fact) { shows = fact; }
    constexpr void set(Spaces fact) { spaces = fact; }
    constexpr void set(Heard fact) { heard = fact; }
};

// By where they lie, and else in the table's order.
std::span<const RecordKind> RecordKinds();
std::span<const RecordKind> KindsThatLie(Lies lies);
// A tag without a row is shared, and all its fields are words.
const RecordKind& KindOf(int16_t tag);
