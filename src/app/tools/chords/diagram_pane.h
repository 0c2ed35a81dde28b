#pragma once

#include "app/dialogs/display.h"

// A drawn item of a dialog that shows something on white paper, at a size that the person chooses. The paper
// can be dragged about.
class DiagramPane {
public:
    DiagramPane() = default;
    virtual ~DiagramPane() = default;
    DiagramPane(const DiagramPane&) = delete;
    DiagramPane& operator=(const DiagramPane&) = delete;

    void Init(EDLG dialog, int16_t item, int32_t percent);
    int32_t percent() const { return percent_; }
    void SetPercent(int32_t percent);
    // The origin in the middle, a sixth of the way down.
    void ResetOrigin();
    void Redraw() const { InvalidateCntlRect(control_, nullptr, true); }

protected:
    // Places are in OVPU from the origin, y upwards.
    virtual void draw() = 0;
    virtual bool press(FPOINT) { return false; }  // false: the paper is dragged
    virtual void drag(FPOINT) {}
    virtual void release() {}

private:
    static intptr_t procedure(ControlRef control, unsigned message, intptr_t wParam, intptr_t lParam,
                              void* pane);
    void paint(platform::Canvas& canvas);
    void mouse(unsigned message, EHPOINT at);

    ControlRef control_ = nullptr;
    int32_t percent_ = 100;
    EHPOINT origin_ = {}, last_ = {};
    enum { kIdle, kDragsPaper, kEdits } state_ = kIdle;
};
