#include "app/dialogs/items/timed_items.h"

#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "engine/utility/texts/texts.h"
#include "platform/event.h"

void CTimedDlgTextItem::SetControlBlank() {
    SetDlgItemBlank(dialog_, item_);
    FlushDlgItem(dialog_, item_);
    shown_at_.reset();
}

void CTimedDlgTextItem::show(std::string_view text) {
    constexpr uint32_t kRestTicks = 6;
    if (shown_at_ && TickCount() - *shown_at_ < kRestTicks) return;
    if (text == GetDlgItemText(dialog_, item_)) return;
    SetDlgItemText(dialog_, item_, text);
    FlushDlgItem(dialog_, item_);
    shown_at_ = TickCount();
}

void CStrIDDlgItem::SetControlStrID(int32_t text_id) { show(HardGetString(text_id)); }
