#pragma once

#include <cstdint>

#include "app/shell/per_view.h"
#include "app/tools/page_overlay.h"
#include "engine/records/units.h"

inline constexpr int kStepsOfOctave = 7;

// A pitch as the staff shows it: steps from the tonic of the written key, and the alteration against that
// key.
struct WrittenPitch {
    int16_t step = 0, alteration = 0;
    int16_t string = 0;  // on tablature, from 1; else 0
};

// What a note on a line or space (see staffPos) is there, with the accidental of the palette. On tablature it
// has this fret, or with -1 the staff's default.
WrittenPitch PitchAtStaffPos(int16_t staff, int16_t measure, ODU position, int staff_pos, int fret = -1);

// Where such a pitch stands.
int StaffPosOf(int16_t staff, int16_t measure, ODU position, WrittenPitch pitch);

// Where the keyboard enters music, as it was chosen.
struct CaretPlace {
    int16_t staff = 1, measure = 1;
    ODU position;
    int16_t staff_pos = 4;
    size_t moment = SIZE_MAX;  // when; a new view's place has none

    // Where that is by now: it stays behind its music when measures come or go, and comes back by undo.
    CaretPlace Now() const;
};
inline PerView<CaretPlace> gCaretPlace;

// The caret is shown on the overlay and follows every change that is made through these calls.
class KCEntryCursor {
public:
    bool active = false;       // the tool is open
    bool caretOn = false;      // the caret is in use
    bool caretHidden = false;  // keys work on the selection instead; the place is kept
    int32_t fret = -1;         // typed for the next note on tablature; -1: none

    // Of the mouse's ghost.
    int16_t pauseCount = 0;
    bool ghostSuppressed = false;  // until the mouse moves
    EHPOINT lastPoint;

    int16_t inst() const;
    int16_t meas() const;
    ODU odu() const;
    // Steps down from the top line: 4 is the middle of five. On tablature string n is 2n - 2.
    int16_t staffPos() const;
    bool shown() const { return caretOn && !caretHidden; }

    // ---- the place (caret_moves.cpp)

    // Exactly there, but never before the start of a pickup. The view stays where it is.
    void SetCaretLocation(int16_t staff, int16_t measure, ODU position);
    void SetPlace(const CaretPlace& place);
    // The position may lie behind the end of the measure. It goes on to where the staff can be written on,
    // adding measures if it may. False leaves caret and document as they were. A caret that isn't hidden
    // comes into sight.
    bool CaretMoveTo(int16_t staff, int16_t measure, ODU position);
    // Where it can't go on it waits at the barline, lest the next note replace the last one.
    void MoveOnOrWait(int16_t staff, int16_t measure, ODU position);
    // Behind the last measure too: the next note adds one.
    void WaitBehind(int16_t staff, int16_t measure, ODU position);
    void ScrollToCaret() const;
    bool IsInSight() const { return IsInSight(meas()); }  // with all of its measure
    bool IsInSight(int16_t measure) const;
    // Back into the document, and not behind the last entry of its measure.
    void ValidateCaretPosition();
    // To the first measure in sight, unless its own is.
    void MoveCaretIntoCurrentView();
    // After a step that only cleared measures.
    void AdjustCaretMeasure(int16_t first, int16_t count);

    // ---- the pitch (caret_pitch.cpp)

    void SetStaffPos(int position);  // held within what the staff allows
    void AdjustCaretPitch(int steps_up);
    void SetCaretTabString(int string);
    // To the nearest line or space of a letter: 0 is C, 6 is B. On drum staves it has a drum, if any has.
    void SetCaretPitch(int letter);
    // With the accidental of the palette. It uses up a fret that was typed.
    WrittenPitch GetCaretPitch();

    // ---- being shown (caret.cpp)

    void Init();
    void Exit();
    void TurnCaretOn();  // at a valid place, and not hidden
    void TurnCaretOff();
    void SetHideCaret(bool hide);
    // Shows caret and ghost as things stand now.
    void Update();
    // For each move of the mouse: whether the ghost stays away.
    bool CheckHideCursor(EHPOINT mouse);

private:
    void DrawCaret();

    PageOverlay picture_;
};

inline KCEntryCursor gSimpleEntryCursor;
namespace simple_entry {
inline KCEntryCursor& caret = gSimpleEntryCursor;
}

// The mouse has no ghost until the end of the scope. These nest.
class StCaretPause {
public:
    StCaretPause();
    ~StCaretPause();
    StCaretPause(const StCaretPause&) = delete;
    StCaretPause& operator=(const StCaretPause&) = delete;
};
