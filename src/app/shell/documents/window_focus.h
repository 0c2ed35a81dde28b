#pragma once

#include <memory>

class DocumentWindow;

// Until the end of the scope the engine works with this window's document, part, layer, page cache and scale.
// Nothing that a person sees takes notice: tool, palettes and menus stay with the selected window. For the
// window that has the focus anyway it does nothing and costs nothing.
//
// When another window was selected meanwhile, or the one before was closed, the selected one keeps the focus.
class StWindowFocus {
public:
    explicit StWindowFocus(DocumentWindow& window);
    ~StWindowFocus();
    StWindowFocus(const StWindowFocus&) = delete;
    StWindowFocus& operator=(const StWindowFocus&) = delete;

private:
    struct Before;
    std::unique_ptr<Before> before_;
};
