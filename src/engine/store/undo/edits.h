#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/records/tools.h"

constexpr TMXTOOLID kNoTool = TTID_None;

// Undo names whose steps join the step before them, so that no menu ever shows them.
constexpr int32_t kUndoNameSystem = 0x11F80024;    // a change outside of any edit
constexpr int32_t kUndoNameLayout = 0x11F80026;    // layout brought up to date; leaves a clean document clean
constexpr int32_t kUndoNamePlayback = 0x11F80057;  // playback settings put back
constexpr int32_t kUndoNameQuiet = 0x08980037;

// One undoable step of the current document. All changes since it began are taken back unless it was ended.
//
//     Edit edit(kUndoTranspose);  // from resources/texts
//     ... change records; a return or an exception here leaves the document as it was ...
//     edit.end();
//
// Edits nest: only the outermost one makes a step, and only that one takes changes back.
class Edit {
public:
    // `force`: as for StartTamsorEdit.
    explicit Edit(int32_t undo_name, TMXTOOLID tool = kNoTool, bool force = false);
    ~Edit();
    Edit(const Edit&) = delete;
    Edit& operator=(const Edit&) = delete;

    // Answers whether a step was kept: one that changed nothing isn't, unless asked for.
    bool end(bool keep_when_empty = false);

private:
    size_t level_;  // 0: none is open
};

// The same as two calls, for edits that begin in one event and end in another. A step has a string
// identifier or a text of its own as its name. `force` records, and so can cancel, also while undo is off.
// Answers the id of the open transaction, 0 when there is none.
uint32_t StartTamsorEdit(int32_t undo_name, bool force = false, TMXTOOLID tool = kNoTool,
                         const void* tool_data = nullptr, int16_t tool_data_length = 0,
                         const char* name = nullptr);
bool EndTamsorEdit(bool keep_when_empty = false);
void CancelTamsorEdit();

// The open transaction of the current document, or 0.
uint32_t GetCurrentUndoID();

struct UndoSettings {
    enum : int32_t {
        kOn = 1,
        kOff = 0,
        kOffForSpace = -1,  // histories were cleared to gain room
        kSuspended = -2,    // a document is being read: edits aren't even counted
    };
    inline static int32_t undoEnabled = kOn;
};

// Records nothing until the end of the scope.
class StUndoOff {
public:
    explicit StUndoOff(int32_t state = UndoSettings::kOff) : before_(UndoSettings::undoEnabled) {
        UndoSettings::undoEnabled = state;
    }
    ~StUndoOff() { UndoSettings::undoEnabled = before_; }
    StUndoOff(const StUndoOff&) = delete;
    StUndoOff& operator=(const StUndoOff&) = delete;

private:
    int32_t before_;
};
