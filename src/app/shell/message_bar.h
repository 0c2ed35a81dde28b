#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>

#include "engine/store/asks.h"
#include "engine/utility/abort.h"
#include "platform/texts.h"

struct TMXREGION;

// One message for the whole program, and a meter beside it. The bars of all windows show them.

// A finished text in UTF-8, never a format.
void HardMessage(const std::string& text);
// A text by its number, filled with the arguments.
void HardMessage(int32_t id, std::initializer_list<platform::TextArgument> arguments = {});
// Shows the name of the chosen tool again.
void HardResetMessage();
const std::string& GetMessage();
// What undo and redo have told goes with the person's next act.
void EndPassingMessage();

// A limit of 0 is no meter. Setters answer the value before.
int32_t GetMsgBarMeterLimit();
int32_t GetMsgBarMeterValue();
int32_t SetMsgBarMeterLimit(int32_t limit);
// May be called for every step of a loop: the meter is painted five times a second at most.
int32_t SetMsgBarMeterValue(int32_t value);

struct MSGBARSTATE {
    int32_t meterLimit = 0, meterValue = 0;
    std::string text;
    std::string behind = {};  // a passing message; this one shows again after it

    void GetMsgBarState();
    void SetMsgBarState() const;
};

// Reports long work in the bar. Of nested reports only the outermost shows.
//
//     PROGRESSDATA progress;
//     progress.StartMassEdit(&region);
//     for (...)
//         if (!progress.EditProgress(kAbortByKeys, 1, staff, measure)) break;
//     progress.EndMassEdit();              or the end of its scope, without a chime
class PROGRESSDATA {
public:
    PROGRESSDATA() = default;
    ~PROGRESSDATA();
    PROGRESSDATA(const PROGRESSDATA&) = delete;
    PROGRESSDATA& operator=(const PROGRESSDATA&) = delete;

    // Without a count the work is that of all layers of the region's cells.
    void StartMassEdit(const TMXREGION* region, int32_t count = 0);
    // False when the person cancelled. Staff and measure 0 and layer -1 aren't named.
    bool EditProgress(uint16_t abort_flags, int32_t work, int16_t staff, int16_t measure, int16_t layer = -1,
                      bool force = false);
    void EndMassEdit(bool chime_only_if_long = true);

private:
    void end();

    bool started_ = false, shown_ = false;
    MSGBARSTATE saved_;
    int32_t limit_ = 0, done_ = 0;
    uint32_t start_ticks_ = 0;
};
