#include "app/shell/current_view.h"

#include <vector>

#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/documents/window_focus.h"
#include "app/shell/music_view.h"
#include "engine/layout/asks.h"
#include "engine/store/current_document.h"
#include "engine/store/notices.h"

namespace {

// What a getter of the view answers, or `without` when there is no view.
template <class Value>
Value ask(Value (MusicView::*getter)() const, std::type_identity_t<Value> without) {
    const MusicView* view = GetCurrentMusicView();
    return view ? (view->*getter)() : without;
}

void scroll(bool (MusicView::*setter)(int32_t), int32_t value, SSV_FLAG then, UpdateMode mode) {
    MusicView* view = GetCurrentMusicView();
    if (!view) return;
    (view->*setter)(value);
    if (then == kScrollAndRedraw) view->Redraw(mode);
    if (then == kScrollAndInvalidate) view->Invalidate(mode);
}

void visit_each(const std::vector<DocumentWindow*>& windows, const WindowVisit& visit) {
    for (DocumentWindow* window : windows) {
        if (!DocumentWindow::is_open(window)) continue;  // an earlier visit closed it
        const StWindowFocus focus(*window);
        visit(*window);
    }
}

std::vector<DocumentWindow*> windows_of(int16_t number) {
    const Document* document = Document::GetDocument(number);
    return document ? document->windows() : std::vector<DocumentWindow*>();
}

}  // namespace

MusicView* GetCurrentMusicView() {
    const DocumentWindow* window = GetCurrentDocumentWindow();
    return window ? &window->GetMusicView() : nullptr;
}

TMXVIEW GetTmxView() { return ask(&MusicView::GetTmxView, kPageView); }
EHRECT GetMusicRect() { return ask(&MusicView::GetMusicRect, {}); }

void SetTmxView(TMXVIEW kind) {
    if (MusicView* view = GetCurrentMusicView()) view->SetTmxView(kind);
}

bool HitTestMusicView(EHPOINT place) {
    const MusicView* view = GetCurrentMusicView();
    return view && view->HitTest(place);
}

void ResetActiveMusicView() {
    if (MusicView* view = GetCurrentMusicView()) view->Reset();
}

const Listener kShowsPart(notices::part_chosen, Turn::kViews, [] {
    MusicView* view = GetCurrentMusicView();
    const int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;
    if (view && view->part() != part) view->SetCurrentOrvenaPart(part);
});

// ---- zoom

int16_t GetViewPercent() { return ask(&MusicView::GetViewPercent, 100); }
int16_t GetPreviousViewPercent() { return ask(&MusicView::GetPreviousViewPercent, 100); }

int16_t SetViewPercent(int16_t percent) {
    const int16_t before = GetViewPercent();
    if (MusicView* view = GetCurrentMusicView()) view->SetViewPercent(percent);
    return before;
}

void ScaleMusicView(int16_t percent) {
    if (MusicView* view = GetCurrentMusicView()) view->Scale(percent);
}

void ZoomMusicView(int16_t percent, EHPOINT place) {
    if (MusicView* view = GetCurrentMusicView()) view->Zoom(percent, place);
}

// ---- scrolling

int16_t GetPageScrollVal() { return ask(&MusicView::GetCurrentPage, 1); }
int16_t GetMeasureScrollVal() { return ask(&MusicView::GetCurrentMeasure, 1); }
int32_t GetFinePageScrollVal() { return ask(&MusicView::GetHorizontalPageOffset, 0); }
int32_t GetVerticalScrollVal() { return ask(&MusicView::GetVerticalOffset, 0); }

int16_t SetPageScrollVal(int16_t page, SSV_FLAG then) {
    const int16_t before = GetPageScrollVal();
    scroll(&MusicView::SetCurrentPage, page, then, kDrawAnew);
    return before;
}

int16_t SetMeasureScrollVal(int16_t measure, SSV_FLAG then) {
    const int16_t before = GetMeasureScrollVal();
    scroll(&MusicView::SetCurrentMeasure, measure, then, kDrawAnew);
    return before;
}

int32_t SetFinePageScrollVal(int32_t dots, SSV_FLAG then) {
    const int32_t before = GetFinePageScrollVal();
    scroll(&MusicView::SetHorizontalPageOffset, dots, then, kReplay);
    return before;
}

int32_t SetVerticalScrollVal(int32_t dots, SSV_FLAG then) {
    const int32_t before = GetVerticalScrollVal();
    scroll(&MusicView::SetVerticalOffset, dots, then, kReplay);
    return before;
}

// ---- several windows

void AllWindowsDo(const WindowVisit& visit) { visit_each(DocumentWindow::all(), visit); }

void AllDocumentMusicViewsDo(const WindowVisit& visit) {
    visit_each(windows_of(CurrOrvenaDocClass::CurrentOrvenaDocument), visit);
}

void NewUpdateMusicView(uint16_t flags) {
    std::vector<DocumentWindow*> windows = flags & kUpdateAllDocuments
                                               ? DocumentWindow::all()
                                               : windows_of(CurrOrvenaDocClass::CurrentOrvenaDocument);
    std::erase_if(windows, [flags](const DocumentWindow* window) {
        return (flags & kUpdateCurrentWindow && window != GetCurrentDocumentWindow()) ||
               (flags & kUpdateOtherWindows && window == GetSelectedDocumentWindow());
    });
    visit_each(windows, [flags](DocumentWindow& window) {
        const uint16_t action = flags & kUpdateActionBits, mode = flags & kUpdateModeBits;
        MusicView& view = window.GetMusicView();
        if (action == kUpdateSoon || action == kUpdateNow) {
            if (flags & kUpdateSelection)
                view.InvalidateSelection();
            else if (flags & kUpdateAllDocuments)
                view.Invalidate(mode);
            else
                view.InvalidateEdited(mode);
        }
        if (action == kUpdateNow) view.page_cache();
        if (action == kUpdateCancel) view.Validate();
    });
}

void UpdateDocumentViews(int16_t document) {
    visit_each(windows_of(document), [](DocumentWindow& window) { window.GetMusicView().Redraw(); });
}

void SetTamsorScrollRange() {
    AllDocumentMusicViewsDo([](DocumentWindow& window) { window.GetMusicView().ScaleScrollers(); });
}
const Listener kScalesScrollers(notices::steps_played, Turn::kViews, SetTamsorScrollRange);
void RecalcPageScrollMax() { SetTamsorScrollRange(); }

void DisablePaint() {
    for (const DocumentWindow* window : DocumentWindow::all()) window->GetMusicView().EnablePaint(false);
}

void EnablePaint() {
    for (const DocumentWindow* window : DocumentWindow::all()) window->GetMusicView().EnablePaint(true);
}
