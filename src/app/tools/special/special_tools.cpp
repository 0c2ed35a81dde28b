#include "app/tools/special/special_tools.h"

#include "app/tools/note_parts/switches.h"
#include "app/tools/selection.h"
#include "app/tools/special/flag_handles.h"
#include "app/tools/tool.h"
#include "engine/records/callbacks.h"
#include "engine/reports/cell.h"
#include "engine/reports/find_cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/frames/layers.h"

namespace {

static_assert(int(kTieShapeTool) == int(kTieAdjustTool));

// One for all buttons of the palette. It answers nothing.
class SpecialToolsTool : public TamsorTool {
public:
    SpecialToolsTool() : TamsorTool({.id = TTID_SpecialTools}) {}
};
const RegisteredTool<SpecialToolsTool> kRegisteredSpecialTools;

bool is_one_of(SpecialTool tool, auto... some) { return ((tool == some) || ...); }

}  // namespace

void SetSpecialToolsLocation(int16_t staff, int16_t measure) { gSTInst = staff, gSTMeas = measure; }

bool getSpecialToolsIMT(IMTRACKER* cell) {
    if (gSTMeas >= 0 && find_imt(gSTInst, gSTMeas, cell) >= 0) return true;
    SetSpecialToolsLocation(-1, -1);
    return false;
}

bool getSpecialToolsMeasRect(EHRECT& rect) {
    IMTRACKER cell;
    if (!getSpecialToolsIMT(&cell)) return false;
    rect.top = cell.GetHardTopStaffLine() + GetDeviceOrigin().v;
    rect.bottom = cell.GetHardBottom() + GetDeviceOrigin().v;
    return true;
}

TGRAF& BriskTgraf() {
    static TGRAF frames[kLayers];
    return frames[GetCurrentLayer()];
}

TENTRY* sel_tgfent(int32_t entry) { return BriskTgraf().entry(BriskTgraf().SearchTGF(entry)); }

void enableSpecialToolHandles(bool enable) {
    const SpecialTool tool = getSpecialToolsIMT() && enable ? CurSpTool : kNoSpecialTool;
    SetDoSelectMeasures(false);
    SetDoSelectNotes(is_one_of(tool, kNoteHeadPositionTool, kNoteHeadShapeTool, kDoubleStemTool));
    SetDoSelectAccidentals(tool == kAccidentalPositionTool);
    SetDoSelectStems(tool == kStemAdjustTool);
    SetDoSelectCustomStems(tool == kCustomStemTool);
    SetDoSelectPrimaryBeams(is_one_of(tool, kBeamAdjustTool, kBeamWidthTool));
    SetDoSelectBeamExtensions(tool == kBeamExtendTool);
    SetDoSelectSecondaryBeams(tool == kSecondaryBeamAdjustTool);
    SetDoSelectTies(tool == kTieShapeTool);
    SetDoSelectAugmentDots(tool == kDotAdjustTool);
    SetDoSelectBeamedStems(tool == kBeamStemAdjustTool);
    PrepareFlagHandles(is_one_of(tool, kEntryPositionTool, kFreezeStemTool, kDoubleStemTool, kReverseStemTool,
                                 kSecondaryBeamBreakTool, kFlipStubTool));
    OrvenaCallBacks.stubDrawn = tool == kFlipStubTool ? FlipStubCallBack : nullptr;
}
