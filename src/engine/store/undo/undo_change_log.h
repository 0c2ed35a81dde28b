#pragma once

#include "engine/store/undo/change_set.h"

// Notes while steps are undone and redone what has to be brought up to date afterwards.
class UndoRedoChangeLog {
public:
    void Reset() { *this = {}; }
    void note(const RecordAddress& record, RecordImage before, RecordImage after);
    void note(uint8_t specials);  // SpecialEdit

    bool NeedResetInstrumentList() const { return instruments_; }
    bool NeedResetAudioFileSchema() const { return audio_; }
    // `route`: also the order in which the measures are played.
    bool NeedTimeChanged(bool& route) const {
        route = route_;
        return time_ || route_;
    }

private:
    bool instruments_ = false;
    bool audio_ = false;
    bool time_ = false;
    bool route_ = false;
};

inline UndoRedoChangeLog gUndoRedoChangeLog;
