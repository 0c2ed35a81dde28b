#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "engine/records/graphic_id.h"
#include "engine/records/points.h"

class XGraphic;

// The selected pictures, with eight handles around each, and what a person does to them. Each deed is one
// step of undo. They stay selected while pages are drawn anew.
class SelectionGroup {
public:
    // That one alone.
    void Select(const GraphicID& id, bool hidden);
    void DeselectAll();
    size_t count() const { return selected_.size(); }
    // The only selected one, if the page shows it.
    const XGraphic* only() const;

    // The uppermost of the page at a place in the window.
    static const XGraphic* Locate(EHPOINT place);

    // Call it whenever the page was drawn.
    void BuildHandles();

    void Move(int32_t undo_name, EHPOINT dots);
    void Delete();
    void DoAttributes();

private:
    std::vector<GraphicID> selected_;
    bool hidden_ = false;  // the handles can't be seen
};

SelectionGroup& CurrentSelectionGroup();

// Where new pictures come to hang, a setting of the program.
bool GetAssignNewGraphicToMeasure();
void SetAssignNewGraphicToMeasure(bool on);
