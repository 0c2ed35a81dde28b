#pragma once

#include <utility>

#include "engine/store/current_document.h"
#include "engine/store/open_documents.h"

// An open document that goes again with this, unless it is kept; the one before is current then.
class StPassingDocument {
public:
    // `open` makes it current and answers its number; 0 when it couldn't.
    template <class Open>
    explicit StPassingDocument(Open open)
        : before_(CurrOrvenaDocClass::CurrentOrvenaDocument), number_(open()) {}
    ~StPassingDocument() {
        if (!number_) return;
        CloseOrvenaDocument(number_);
        ActivateOrvenaDocument(before_);
    }
    StPassingDocument(const StPassingDocument&) = delete;
    StPassingDocument& operator=(const StPassingDocument&) = delete;

    explicit operator bool() const { return number_ != 0; }
    int16_t keep() { return std::exchange(number_, int16_t(0)); }

private:
    const int16_t before_;
    int16_t number_;
};
