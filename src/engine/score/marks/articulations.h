#pragma once

#include <cstdint>

#include "engine/records/bits.h"
#include "engine/records/fonts.h"
#include "engine/records/links.h"

// ARTICULATION::articFlags, beside the place and the way it is repeated.
enum ArticulationFlag : uint16_t {
    kArticulationAutoHeight = 0x0008,  // the offset counts from the place
    kArticulationCentred = 0x0010,     // over the notehead
    kArticulationFromTop = 0x0080,     // offsets count from the top note
    kArticulationOnScreenOnly = 0x0100,
    kArticulationReported = 0x0200,
    kArticulationOutsideStaff = 0x1000,
    kAltSymbolAbove = 0x2000,  // the alternate symbol serves at or above the reference note
    kAltSymbolBelow = 0x4000,
};
enum ArticulationPlace : uint8_t {
    kArticulationNoteSide = 0,
    kArticulationStemSide = 1,
    kArticulationAbove = 2,
    kArticulationBelow = 3,
    kArticulationByLayer = 4,  // by a forced stem direction, else on the note side
};
enum ArticulationRepeat : uint8_t { kSingleSymbol = 0, kColumnOfSymbols = 2, kRowOfSymbols = 3 };

// ARTICULATION::shapeFlags.
enum ArticulationShapeFlag : uint16_t {
    kArticulationInSpace = 0x0001,  // centred between two staff lines
    kMainSymbolIsShape = 0x0002,
    kAltSymbolIsShape = 0x0004,
    kVelocityIsPercent = 0x0008,
    kStartIsPercent = 0x0010,
    kDurationIsPercent = 0x0020,
    kArticulationPlays = 0x0040,
};

// A symbol that notes can carry: its looks, its place and what it does to the sound. The alternate symbol
// serves on the other side of the notes. Offsets are in OVPU.
struct ARTICULATION {
    uint16_t mainChar = 0;  // packed, see the accessors below
    uint16_t mainFont = 0;
    uint16_t kept[3] = {};
    uint16_t articFlags = 0;
    uint16_t altChar = 0, altFont = 0;
    int16_t mainHorz = 0, mainVert = 0;
    int16_t defVert = 0;
    uint16_t shapeFlags = 0;
    uint16_t kept2[2] = {};
    int16_t altHorz = 0, altVert = 0;
    uint16_t mainShape = 0, altShape = 0;
    int16_t startTop = 0, startBottom = 0;  // of a chord's top and bottom note
    int16_t durTop = 0, durBottom = 0;
    int16_t velTop = 0, velBottom = 0;

    ARTICULATION() = default;
    explicit ARTICULATION(int16_t number) { LoadArticulation(number); }
    bool LoadArticulation(int16_t number);
    void SaveArticulation(int16_t number) const;
    static bool ExistArticulation(int16_t number);
    static bool DeleteArticulation(int16_t number);
    static bool SweepArticulations(int16_t& number);
    static int16_t GetNewArticCmper();
    static int16_t DuplicateArticulation(int16_t number);
    // The notes still show the same articulations.
    static void SwapArticulation(int16_t a, int16_t b);
    static void DeleteLibraryElementAndClose(int16_t number);  // the numbers behind it move down

    bool has(ArticulationFlag flag) const { return (articFlags & flag) != 0; }
    bool has(ArticulationShapeFlag flag) const { return (shapeFlags & flag) != 0; }
    ArticulationPlace place() const { return ArticulationPlace(get_field<0, 3>(articFlags)); }
    ArticulationRepeat repeat() const { return ArticulationRepeat(get_field<5, 2>(articFlags)); }
    uint8_t main_character() const { return uint8_t(mainChar); }
    void set_main_character(uint8_t character) { set_field<0, 8>(mainChar, character); }
    uint8_t alt_character() const { return uint8_t(altChar); }
    void set_alt_character(uint8_t character) { set_field<0, 8>(altChar, character); }
    ORVENAFONT GetOrvenaFontMain() const;
    ORVENAFONT GetOrvenaFontAlt() const;
    // What a new one's offset begins with when it finds its height by itself.
    int16_t first_offset() const { return place() == kArticulationBelow ? int16_t(-defVert) : defVert; }
    // Refused for a font id above 255.
    bool SetOrvenaFontMain(const ORVENAFONT& font);
    bool SetOrvenaFontAlt(const ORVENAFONT& font);

    // Also equal when two shapes with different numbers look alike.
    friend bool operator==(const ARTICULATION& a, const ARTICULATION& b);
    void ReverseBytes();
};
static_assert(sizeof(ARTICULATION) == 48);

inline constexpr uint16_t kArticulationHidden = 0x0001;  // ArticAssign::assignFlags

// An articulation on an entry.
struct ArticAssign {
    uint16_t articNum = 0;
    int16_t horzOffset = 0;
    int16_t stretch = 0;  // row: its length; column: the shift to the right for each staff space down
    int16_t vertOffset = 0;
    int16_t lowerEnd = 0;  // column: the height of its lower end above the bottom note
    uint16_t assignFlags = 0;
    int16_t reserved[4] = {};

    ArticAssign() = default;
    ArticAssign(int32_t entry, int16_t index) { LoadArticAssign(entry, index); }
    bool LoadArticAssign(int32_t entry, int16_t index, int16_t* count = nullptr);
    void SaveArticAssign(int32_t entry, int16_t index, bool force = false,
                         LINK_ITEMS_TYPE items = kLinkAll) const;
    int16_t CreateArticAssign(int32_t entry) const;
    static bool ExistArticAssign(int32_t entry, int16_t index = 0);
    static bool DeleteArticAssign(int32_t entry, int16_t index);
    static bool DeleteArticAssigns(int32_t entry);
    static bool SweepArticAssigns(int32_t& entry, int16_t& index, bool forward = true);
    static LINK_STATE GetLinkState(int32_t entry, int16_t index);
    static void SetLinkState(LINK_STATE state, int32_t entry, int16_t index, LINK_ITEMS_TYPE items);

    // Start lengths of a new repeated symbol, once its offsets are set.
    void InitStretch(const ARTICULATION& definition);
    bool operator==(const ArticAssign&) const = default;
};
static_assert(sizeof(ArticAssign) == 20);
