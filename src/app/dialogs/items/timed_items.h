#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "app/dialogs/handle.h"

// Items that tell how long work goes on: painted at once, but ten times a second at most. What comes in
// between is dropped.
class CTimedDlgTextItem {
public:
    CTimedDlgTextItem(EDLG dialog, int16_t item) : dialog_(dialog), item_(item) {}
    // The next text is shown whenever it comes.
    void SetControlBlank();

protected:
    void show(std::string_view text);

private:
    EDLG dialog_;
    int16_t item_;
    std::optional<uint32_t> shown_at_;  // in ticks
};

struct CUIntDlgItem : CTimedDlgTextItem {
    using CTimedDlgTextItem::CTimedDlgTextItem;
    void SetControlUInt(uint16_t number) { show(std::to_string(number)); }
};

struct CTextDlgItem : CTimedDlgTextItem {
    using CTimedDlgTextItem::CTimedDlgTextItem;
    void SetControlText(std::string_view text) { show(text); }
};

struct CStrIDDlgItem : CTimedDlgTextItem {
    using CTimedDlgTextItem::CTimedDlgTextItem;
    void SetControlStrID(int32_t text_id);
};
