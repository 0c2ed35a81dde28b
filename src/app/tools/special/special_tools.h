#pragma once

#include <cstdint>

#include "app/shell/per_view.h"
#include "engine/records/rectangles.h"

class TGRAF;
struct IMTRACKER;
struct TENTRY;

// The tools for single parts of notes. They work on one measure of one staff, and take no mouse or key
// themselves. Who offers them says where and with what, and drags within an edit:
//
//     SetSpecialToolsLocation(staff, measure), CurSpTool = kDotAdjustTool;
//     BriskTgraf().fetch_GHFRAME(staff, measure, GetCurrentLayer());
//     enableSpecialToolHandles(true);
//     SelectTable().Rebuild([](SELTABLE&) { ReportPartsInSight(); });
//     drag.DoDragAdjust(dots, distance);                                     // drag_step.h
//     SaveFrame(BriskTgraf(), staff, measure, GetCurrentLayer());

enum SpecialTool : int32_t {
    kNoSpecialTool = -1,
    kEntryPositionTool = 500,
    kNoteHeadPositionTool,
    kNoteHeadShapeTool,
    kAccidentalPositionTool,
    kStemAdjustTool,
    kFlipStubTool,
    kFreezeStemTool,
    kDoubleStemTool,
    kReverseStemTool,
    kCustomStemTool,
    kBeamAdjustTool,
    kSecondaryBeamBreakTool,
    kBeamExtendTool,
    kSecondaryBeamAdjustTool,
    kTieShapeTool,
    kDotAdjustTool,
    kBeamWidthTool,
    kBeamStemAdjustTool,
};
inline SpecialTool CurSpTool = kNoSpecialTool;

// ---- the location; -1: none. It is given up when the current page doesn't show it.

inline PerView<int16_t> gSTInst{-1}, gSTMeas{-1};
void SetSpecialToolsLocation(int16_t staff, int16_t measure);
bool getSpecialToolsIMT(IMTRACKER* cell = nullptr);
// Sets top and bottom alone: from the top line to the bottom of the cell, in the view.
bool getSpecialToolsMeasRect(EHRECT& rect);

// The frame of the current layer, as the tools change it, and an entry of it or null.
TGRAF& BriskTgraf();
TENTRY* sel_tgfent(int32_t entry);

// The kinds of handles that the current tool works on are made from now on, and no others.
void enableSpecialToolHandles(bool enable);
