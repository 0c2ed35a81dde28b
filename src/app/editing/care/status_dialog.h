#pragma once

#include <chrono>
#include <string>

#include "app/dialogs/dialog_class.h"
#include "engine/libraries/definitions/pass_status.h"

// Shows how far the passes over a document are, once they have taken half a second, and lets a person stop
// them. Meanwhile no other window takes input, and no music is painted.
//
// Items: 1 stops; 3 the title; 4 the count; 5 and 6 the limit; 7 and 8 the pass; 9 what is worked on.
class StatusDialog : public PassStatus, private KCTamsorDialog {
public:
    static constexpr int16_t kNeverShown = 0;
    inline static std::chrono::milliseconds patience{500};

    explicit StatusDialog(int16_t id, std::string subject = {});
    ~StatusDialog() override;

    void ShowOldDataType(int32_t title) override;
    void ShowOldDataLimit(int32_t limit) override { limit_ = limit; }
    void ShowOldDataCount(int32_t count) override { count_ = count; }
    void ShowOldDataPass(int16_t pass) override { pass_ = pass; }
    OD_STAT CheckStatusAbort() override;

    void show_title(std::string title) { title_ = std::move(title); }
    // Out of the way of a question. It comes back when the work goes on for long again.
    void hide();

private:
    using Clock = std::chrono::steady_clock;

    void OnOK() override { stopped_ = true; }
    void OnCancel() override { stopped_ = true; }
    void show();

    std::string subject_, title_;
    int32_t limit_ = -1, count_ = -1;
    int16_t pass_ = 0;
    Clock::time_point next_look_ = Clock::now() + patience;
    bool stopped_ = false;
};

// One pass: it names itself, counts what it has seen, and asks now and then whether to stop.
//
//     CountedPass pass(status, kTitle);
//     for (...) if (const OD_STAT stop = pass.step()) return stop;
class CountedPass {
public:
    CountedPass(PassStatus& status, int32_t title, int16_t number = 0, int32_t limit = -1);
    OD_STAT step();

private:
    PassStatus& status_;
    int32_t count_ = 0;
};
