#pragma once

#include "engine/records/graphic_id.h"
#include "engine/records/links.h"
#include "engine/records/placed_graphic.h"
#include "engine/records/units.h"

// The records of placed pictures. Those of one page, one shape or one staff in a measure are counted from 0,
// and later ones move down when one goes. Page 0 has those that show on several pages.
//
// Loading fails for a record that isn't whole. Saving with a negative index makes a new one; it answers the
// index, or a negative number. See UnlinkChangedFields for `force`.

bool LoadPageGraphic(TGRAPHIC& graphic, int16_t page, int16_t index);
bool LoadShapeGraphic(TGRAPHIC& graphic, int16_t shape, int16_t index);
bool LoadMeasGraphic(TGRAPHIC& graphic, int16_t staff, int16_t measure, int16_t index);
int16_t SavePageGraphic(const TGRAPHIC& graphic, int16_t page, int16_t index, bool force = false,
                        LINK_ITEMS_TYPE items = kLinkAll);
int16_t SaveShapeGraphic(const TGRAPHIC& graphic, int16_t shape, int16_t index);
int16_t SaveMeasGraphic(const TGRAPHIC& graphic, int16_t staff, int16_t measure, int16_t index,
                        bool force = false, LINK_ITEMS_TYPE items = kLinkAll);
int16_t GetNewShapeGraphicCmper();  // 0: none is free

void DeletePageGraphicAssign(int16_t page, int16_t index);
void DeleteShapeGraphicAssign(int16_t shape, int16_t index);
void DeleteMeasGraphicAssign(int16_t staff, int16_t measure, int16_t index);
void DeleteMeasGraphicAssign(int16_t staff, int16_t measure, ODU start, ODU end);  // both included

// Those of one cell take the place of those of another.
void MoveMeasGraphicAssignReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure);
void CopyMeasGraphicAssignReplace(int16_t staff, int16_t measure, int16_t to_staff, int16_t to_measure);
// They answer the new index, or -1.
int16_t MoveOnePageGraphicAssign(int16_t page, int16_t index, int16_t to_page);
int16_t MoveOneMeasGraphicAssign(int16_t staff, int16_t measure, int16_t index, int16_t to_staff,
                                 int16_t to_measure);

// To the next one of the document; an index of -1 stands before the first.
bool SweepPageGraphicAssign(int16_t& page, int16_t& index);
bool SweepMeasGraphicAssign(int16_t& staff, int16_t& measure, int16_t& index);

LINK_STATE GetPageBasedLinkState(int16_t page, int16_t index);
LINK_STATE GetMeasBasedLinkState(int16_t staff, int16_t measure, int16_t index);
void SetPageBasedLinkState(LINK_STATE state, int16_t page, int16_t index, LINK_ITEMS_TYPE items);
void SetMeasBasedLinkState(LINK_STATE state, int16_t staff, int16_t measure, int16_t index,
                           LINK_ITEMS_TYPE items);

void SetDisplayType(TGRAPHIC& graphic, uint16_t pages);  // it stays hidden, or shown
void ReverseBytes(TGRAPHIC& graphic);

// ---- By a key of any kind. One of kind 0 names no record: its calls do nothing, and succeed.

GraphicID MakeGraphicID(int16_t kind, int16_t cmper, int16_t measure, int16_t index);  // in this document
bool LoadRecord(const GraphicID& id, TGRAPHIC& graphic);
// The key gets its index; in a shape the number too, when that is -1.
bool CreateRecord(GraphicID& id, const TGRAPHIC& graphic);
bool SaveRecord(GraphicID& id, const TGRAPHIC& graphic, bool force = false, LINK_ITEMS_TYPE items = kLinkAll);
void DeleteRecord(const GraphicID& id);

// Whether both are counted together.
bool SameIndex(const GraphicID& a, const GraphicID& b);
