#pragma once

#include <cstdint>

#include "engine/containers/list.h"
#include "engine/records/drawing.h"
#include "engine/records/note.h"
#include "engine/records/units.h"
#include "engine/reports/entry_report.h"

class LTGRAF;
struct ORVENASTATE;

// Where a tie's other end lies.
enum TieReach : int32_t {
    kTieWithinFrame = 0,
    kTieToNextMeasure = 1,
    kTieToSystemEnd = 2,
    kTieFromSystemStart = 3,  // it ends at this note
};

// A tie of a note that was drawn.
struct TIEINFO {
    TieReach reach = kTieWithinFrame;
    int32_t entry = 0;
    int32_t endEntry = 0;  // within a frame
    ENOTE note;
    OVPU y;
    int16_t staff = 0, measure = 0, layer = 0, system = 0;
    int16_t noteIndex = 0;
    float strokeWidth = 0;  // of a notehead
    OVPU topLine;           // of the staff
    bool mayBeAltered = false;
};

// A frame that is drawn alone, with its ties: where its measure stands, separations included.
struct MDRAW_TIE_INFO {
    STAFF_ASPECT aspect;
    OVPU start, width;
};

// The ties of a system, or of a measure that is drawn alone. They are drawn when all their notes are.
class TIELIST {
public:
    TIELIST() = default;
    explicit TIELIST(const MDRAW_TIE_INFO& alone) : alone_(alone), is_alone_(true) {}

    void LogTie(const TIEINFO& tie) { ties_.AddItem(tie); }
    // Reports of entries that aren't on the page, for a measure drawn alone.
    bool GetLogEntryReports() const { return is_alone_; }
    void LogTieEntryReport(const ENTREPORT& report) { entries_.AddItem(report); }
    void Draw();

private:
    // Answers its object in the display list, or 0.
    uint32_t DrawLoggedTie(TIEINFO tie);
    const ENTREPORT* find_entry(const TIEINFO& tie, int32_t entry) const;

    TMXLIST<TIEINFO> ties_;
    TMXLIST<ENTREPORT> entries_;
    MDRAW_TIE_INFO alone_;
    bool is_alone_ = false;
};

inline TIELIST* gTieList = nullptr;  // receives the ties of drawn notes

// Gives it the ties of a note: the one that starts there, and one that arrives from before the system.
void LogTies(const LTGRAF& frame, int16_t entry, int16_t note, const ORVENASTATE& state);

class StTieList {
public:
    explicit StTieList(TIELIST* list) : before_(gTieList) { gTieList = list; }
    ~StTieList() { gTieList = before_; }
    StTieList(const StTieList&) = delete;
    StTieList& operator=(const StTieList&) = delete;

private:
    TIELIST* before_;
};
