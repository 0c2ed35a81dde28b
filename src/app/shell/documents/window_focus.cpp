#include "app/shell/documents/window_focus.h"

#include "app/shell/documents/document_window.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/reports/page.h"
#include "engine/score/frames/layers.h"
#include "engine/store/open_documents.h"
#include "engine/store/options/options.h"

// Whoever was interrupted may have set these apart from its window: to print, or to read a new document.
struct StWindowFocus::Before {
    DocumentWindow* focused = GetCurrentDocumentWindow();
    DocumentWindow* selected = GetSelectedDocumentWindow();
    int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    int16_t part = CurrOrvenaDocClass::CurrentOrvenaPart;
    int16_t part_of_options = PartOfOptions();
    int16_t layer = GetCurrentLayer();
    EPage* page = GetCurrentEPagePtr();
    GState drawing = GState::CurGState;

    bool still_holds() const {
        return selected == GetSelectedDocumentWindow() && (!focused || DocumentWindow::is_open(focused));
    }

    void restore() const {
        DocumentWindow::Focus(focused);
        ActivateOrvenaDocument(document);
        if (part_of_options != PartOfOptions()) SetCurrentOrvenaPart(part_of_options, false);
        CurrOrvenaDocClass::CurrentOrvenaPart = part;
        SetCurrentLayer(layer);
        SetCurrentEPagePtr(page);
        GState::CurGState = drawing;
    }
};

StWindowFocus::StWindowFocus(DocumentWindow& window) {
    if (&window == GetCurrentDocumentWindow() &&
        window.GetDocumentID() == CurrOrvenaDocClass::CurrentOrvenaDocument)
        return;
    before_ = std::make_unique<Before>();
    DocumentWindow::Focus(&window);
}

StWindowFocus::~StWindowFocus() {
    if (!before_) return;
    if (before_->still_holds())
        before_->restore();
    else
        DocumentWindow::Focus(GetSelectedDocumentWindow());
}
