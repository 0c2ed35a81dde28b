#include "app/tools/simple_entry/caret.h"

#include "app/shell/music_globals.h"
#include "app/tools/simple_entry/mouse.h"
#include "engine/reports/highlights.h"

int16_t KCEntryCursor::inst() const { return gToolPlaces.caretStaff; }
int16_t KCEntryCursor::meas() const { return gToolPlaces.caretMeasure; }
ODU KCEntryCursor::odu() const { return gToolPlaces.caretPosition; }
int16_t KCEntryCursor::staffPos() const { return gToolPlaces.caretValue; }

void KCEntryCursor::Init() {
    SetCurrentIMT(-1);
    active = true;
    ghostSuppressed = true;  // nobody has told where the mouse is
}

void KCEntryCursor::Exit() {
    active = false;
    Update();
}

void KCEntryCursor::TurnCaretOn() {
    ValidateCaretPosition();
    caretOn = true;
    SetHideCaret(false);
}

void KCEntryCursor::TurnCaretOff() {
    caretOn = false;
    Update();
}

void KCEntryCursor::SetHideCaret(bool hide) {
    caretHidden = hide;
    Update();
}

void KCEntryCursor::Update() { UpdateMouseGhost(); }

bool KCEntryCursor::CheckHideCursor(EHPOINT mouse) {
    if (mouse != lastPoint) ghostSuppressed = false;
    lastPoint = mouse;
    return ghostSuppressed;
}

StCaretPause::StCaretPause() {
    ++gSimpleEntryCursor.pauseCount;
    UpdateMouseGhost();
}

StCaretPause::~StCaretPause() {
    --gSimpleEntryCursor.pauseCount;
    UpdateMouseGhost();
}
