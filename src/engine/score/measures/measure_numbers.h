#pragma once

#include <cstdint>
#include <string>

#include "engine/containers/list.h"
#include "engine/records/links.h"
#include "engine/score/marks/enclosure.h"

struct MSPEC;
struct STAFFSPEC;

// MeasNumbRegion::options.
enum NumberRegionOption : uint16_t {
    kNumberAlignmentMask = 0x0003,  // 0 left, 1 right, 2 centred
    kNoNumberAtSystemStart = 0x0004,
    kNumberOnFirstMeasure = 0x0008,
    kNumberIsTime = 0x0010,
    kNumberTimeHasHours = 0x0020,
    kNumberTimeHasFrames = 0x0040,
    kNumberIsPlain = 0x0080,          // counts from 1 as numbers do; else 0 is the first character
    kNumbersOnMeasureRests = 0x0400,  // their range
    kNumberKeepsItsOffset = 0x8000,   // doesn't stretch with the system
};

// MeasNumbRegion::view. Bits 8 to 11 are the precision of times.
enum NumberRegionView : uint16_t {
    kNumberStavesMask = 0x0003,  // 0 top, 1 all, 2 bottom, 3 top and bottom of a system
    kNumberEnclosed = 0x0004,
    kNumberNotInPageView = 0x0010,
    kNumberNotInScrollView = 0x0020,
};

// How the numbers of a run of measures count and look.
struct MeasNumbRegion {
    int16_t fontID = 0, fontSize = 0;
    uint16_t fontEffects = 0;
    int16_t startMeas = 0;
    int16_t endMeas = 0;               // the first one after the region; 32767 = open
    int16_t interval = 0;              // every n-th number shows; 0 = none by count
    uint16_t firstChar = 0;            // stands for 0
    uint16_t base = 0;                 // how many digits there are
    int16_t startNumber = 0;           // of the first measure, from 0
    int16_t xOffset = 0, yOffset = 0;  // from the barline and the top line, OVPU
    char prefix[24] = {}, suffix[24] = {};
    ENCLSPEC enclosure;
    uint16_t options = 0;
    int16_t intervalStart = 0;
    uint16_t regionID = 0;                   // lasting; keys the places of single numbers
    uint16_t restBefore = 0, restAfter = 0;  // characters around the range of a measure rest
    uint16_t view = 0;

    MeasNumbRegion() = default;
    explicit MeasNumbRegion(int16_t index) { LoadMeasNumbRegion(index); }
    // A region as new documents have it.
    static MeasNumbRegion new_region();

    // Regions are named by their place in the list, from 0.
    bool LoadMeasNumbRegion(int16_t index);
    bool SaveMeasNumbRegion(int16_t index) const;
    static bool Sweep(int16_t& index);  // start with -1
    // Loads the first region that holds the measure; its index, or -1.
    int16_t LoadMeasNumbRegionForMeas(int16_t measure);

    bool holds(int16_t measure) const { return startMeas <= measure && measure < endMeas; }
    // What is written at a measure, before it becomes a text.
    int32_t number_of(int16_t measure) const {
        return startNumber + measure - startMeas + (options & kNumberIsPlain ? 1 : 0);
    }

    // `page` is 0 in scroll and studio view.
    bool QueryShowMeasureNumberHere(uint16_t list, int16_t staff, int16_t measure, bool is_rest,
                                    bool starts_system, const MSPEC& record, const STAFFSPEC& definition,
                                    bool any_view, int16_t page) const;
    int16_t GetMeasureNumberTimeStyle(bool& hours) const;
    // What is drawn at a measure, or at a measure rest that ends with `last`.
    std::string BuildNumberText(int16_t measure, int16_t last = 0) const;
    void ReverseBytes();
};
static_assert(sizeof(MeasNumbRegion) == 94);

class MeasNumbRegionList {
public:
    // Those that hold the measure; all for measure 0 or with `all`.
    int16_t LoadMeasNumbRegionList(int16_t measure, bool all);
    bool GetMeasNumbRegion(int16_t i, MeasNumbRegion& out) const;
    int16_t GetCount() const { return int16_t(regions_.count()); }
    int16_t GetRegionIndex(int16_t i) const;  // its place among all regions

protected:
    TMXLIST<MeasNumbRegion> regions_;
    TMXLIST<int16_t> indexes_;
};

// Always holds all regions.
class MeasNumbRegionListEditor : public MeasNumbRegionList {
public:
    MeasNumbRegionListEditor() { LoadMeasNumbRegionList(0, true); }
    bool SetMeasNumbRegion(int16_t i, const MeasNumbRegion& region);
    bool Insert(int16_t i, const MeasNumbRegion& region);
    bool Remove(int16_t i);
    void SaveMeasNumbRegionList() const;
};

enum NumberPlaceFlag : uint16_t {
    kNumberShowMask = 0x0003,  // a NumberShown
    kNumberHasOwnEnclosure = 0x0004,
};
enum NumberShown : uint8_t { kNumberByRegion = 0, kNumberHidden = 1, kNumberForced = 2 };

// The place of one number on one staff. All offsets are in OVPU.
struct MeasNumbIndivPos {
    uint16_t regionID = 0;
    int16_t xLeft = 0;  // when the region's numbers are aligned left or centred
    int16_t y = 0;
    int16_t xRight = 0;  // when they are aligned right
    uint16_t flags = 0;
    ENCLSPEC enclosure;

    NumberShown shown() const { return NumberShown(get_field<0, 2>(flags)); }

    // The place's index in its cell, -1 when there is none; the object is then a new one of that region.
    int16_t LoadMeasNumbIndivPosForRegion(int16_t staff, int16_t measure, uint16_t region);
    bool SaveMeasNumbIndivPosForRegion(int16_t staff, int16_t measure, uint16_t region, bool force = false,
                                       LINK_ITEMS_TYPE items = kLinkAll);
    int16_t CreateMeasNumbIndivPos(int16_t staff, int16_t measure) const;
    static bool Delete(int16_t staff, int16_t measure);
    static bool Delete(int16_t staff, int16_t measure, uint16_t region);
    // Start with index -1, and 0 for what is to be found.
    static bool SweepInstMeasure(int16_t staff, int16_t measure, int16_t& index);
    static bool SweepMeasure(int16_t measure, int16_t& staff, int16_t& index);
    static bool Sweep(int16_t& staff, int16_t& measure, int16_t& index);
    // kHasNumberPositions of the measure is the caller's; the other calls keep it.
    static bool CopyReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure);
    static LINK_STATE GetLinkState(int16_t staff, int16_t measure, uint16_t region);
    static void SetLinkState(LINK_STATE state, int16_t staff, int16_t measure, uint16_t region);
    bool operator==(const MeasNumbIndivPos&) const = default;
};
static_assert(sizeof(MeasNumbIndivPos) == 22);

// Measure numbers as texts of dialogs, and back. With `translate` they are those that the reader sees; each
// text is read back as the measure it was made from.
std::string MeasureNumberToMeasureStr(int16_t measure, bool translate);
std::string MeasureNumberToMeasureStr(int16_t measure);
int16_t MeasureStrToMeasureNumber(const std::string& text, bool translate);
bool GetTranslateMeasureNumbers();
void SetTranslateMeasureNumbers(bool on);

// Regions follow when measures come and go.
void MoveRegionsForInsert(int16_t before, int16_t count = 1);
void MoveRegionsForDelete(int16_t measure);
