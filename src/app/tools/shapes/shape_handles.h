#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "app/tools/page_overlay.h"
#include "app/tools/shapes/log_shape.h"

class HitList_Item;
struct SELECTIONS;

// Each segment on the page has a main handle in the SelectTable(). One of them may be logged: it then shows
// its ends and its curve too, and one of its handles is the only selected one.

// SELECTIONS::aux.
struct ShapeHandle {
    uint16_t shape = 0, centre = 0;
    int16_t system = 0, staff = 0;
    SSTRACKPART part = kWholePart;
    SMARTDIR direction = kShapeAutomatic;
    int32_t startEntry = 0;  // of a word extension

    bool is_of_segment(const ShapeHandle& other) const {
        return shape == other.shape && system == other.system;
    }
    std::optional<LOGSHAPE> load() const { return LOGSHAPE::Load(shape, centre, system, part); }
};
const ShapeHandle& ShapeHandleOf(const SELECTIONS& record);
std::vector<ShapeHandle> SelectedShapeHandles();

enum ShapeToolMode {
    kShapesShown,
    kShapesHidden,    // for the selection tool: the handles are there, but don't show
    kWordExtensions,  // for the lyrics tool: only these have handles, one each at their end
};
// Empties the table and fills it for this mode, with nothing logged.
void SmartShapeToolInit(ShapeToolMode mode);
void SmartShapeToolExit();
ShapeToolMode GetShapeToolMode();

// From the page's reports. What was selected stays so; a logged segment that isn't there is logged off.
void BuildSmartShapeSel();
void DeleteSmartShapeSel(uint16_t shape);  // 0xFFFF: all

bool IsShapeLogged();
bool IsLoggedSegment(const ShapeHandle& handle);
// Selects that handle alone. False when the segment isn't on the page.
bool LogOnShape(ShapeHandle handle);
bool LogOnShape(const LOGSHAPE& edited);
bool LogOnShape(const HitList_Item& item);
void LogOffShape();

// The shape that was logged last; it outlasts the tool. A system below 0 leaves that as it is.
uint16_t GetLoggedShapeNum();
void SetLoggedShapeInfo(uint16_t shape, uint16_t centre, int16_t system);
// Logs that one on again, by its end.
void LogOnLastShape();

// Tab: to the next handle of the logged segment, or else to the next segment.
void SelectNextShapeHandle(bool backwards);

// The lines between a slur's ends and its control points; nothing for other shapes.
std::vector<OverlayItem> ControlFrameOf(const LOGSHAPE& log);
// Handles and frame go until they are next built.
void HideShapeHandles();
// The page's objects that show the shapes.
std::vector<uint32_t> CollectShapeIds(const std::function<bool(uint16_t shape)>& wanted);
