#pragma once

#include <utility>

// Whether storing an entry looks for what changes the times of the music, and tells of it. Holds until the
// end of the scope: for who moves an expression off an entry and back, say.
class StSaveEntryTimeChangedProcessing {
public:
    explicit StSaveEntryTimeChangedProcessing(bool on) : before_(std::exchange(on_, on)) {}
    ~StSaveEntryTimeChangedProcessing() { on_ = before_; }
    StSaveEntryTimeChangedProcessing(const StSaveEntryTimeChangedProcessing&) = delete;
    StSaveEntryTimeChangedProcessing& operator=(const StSaveEntryTimeChangedProcessing&) = delete;

    static bool GetSaveEntryTimeChangedProcessing() { return on_; }

private:
    inline static bool on_ = true;
    bool before_;
};
