#pragma once

#include <cstdint>
#include <functional>

#include "engine/files/asks.h"   // DisablePaint, EnablePaint, StNoPainting
#include "engine/layout/asks.h"  // NewUpdateMusicView
#include "engine/records/points.h"
#include "engine/records/rectangles.h"
#include "engine/records/view_kinds.h"

class DocumentWindow;
class MusicView;

// For all who hold no window: the view of the one that has the focus. Without one, questions have the answers
// of a new view, and nothing else happens.

MusicView* GetCurrentMusicView();

TMXVIEW GetTmxView();
void SetTmxView(TMXVIEW kind);
EHRECT GetMusicRect();
bool HitTestMusicView(EHPOINT place);
void ResetActiveMusicView();

// ---- zoom

int16_t GetViewPercent();
int16_t GetPreviousViewPercent();
int16_t SetViewPercent(int16_t percent);  // only stores it; answers the one before
void ScaleMusicView(int16_t percent);
void ZoomMusicView(int16_t percent, EHPOINT place);

// ---- where it is scrolled to. Setters answer the value before.

enum SSV_FLAG { kScrollQuietly = 0, kScrollAndRedraw = 1, kScrollAndInvalidate = 2 };

int16_t GetPageScrollVal();
int16_t GetMeasureScrollVal();
int32_t GetFinePageScrollVal();  // dots across the page
int32_t GetVerticalScrollVal();
int16_t SetPageScrollVal(int16_t page, SSV_FLAG then);
int16_t SetMeasureScrollVal(int16_t measure, SSV_FLAG then);
int32_t SetFinePageScrollVal(int32_t dots, SSV_FLAG then);
int32_t SetVerticalScrollVal(int32_t dots, SSV_FLAG then);

// ---- several windows. Each has the focus while it is visited, from front to back.

using WindowVisit = std::function<void(DocumentWindow&)>;
void AllWindowsDo(const WindowVisit& visit);
void AllDocumentMusicViewsDo(const WindowVisit& visit);  // those of the current document

// Draws the windows of a document anew, at once.
void UpdateDocumentViews(int16_t document);
// The current document has another number of staves, measures or pages: its windows scroll as far as that.
void SetTamsorScrollRange();
inline void ScaleVerticalScrollMax() { SetTamsorScrollRange(); }
