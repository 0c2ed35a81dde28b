#include "app/shell/commands/link_item.h"

#include "app/dialogs/display.h"
#include "app/dialogs/items/items.h"
#include "app/shell/commands/web_links.h"
#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/event.h"
#include "platform/windows/cursors.h"
#include "platform/windows/look.h"
#include "platform/windows/view.h"

namespace {

class Link : public platform::View {
public:
    Link(std::string words, std::string address) : words_(to_utf16(words)), address_(std::move(address)) {
        set_cursor(platform::kFingerCursor);
    }

    void paint(platform::Canvas& canvas, const platform::Rect&) override {
        const double baseline = font_.ascent();
        canvas.fill_rectangle(bounds(), platform::look().panel);
        const double end = canvas.text(font_, words_, {0, baseline}, platform::look().accent);
        canvas.fill_rectangle({0, baseline + 2, end, baseline + 3}, platform::look().accent);
    }

    void mouse(const platform::Event& event) override {
        if (event.kind == platform::EventKind::mouse_down) LaunchURL(address_, true);
    }

    std::string hint(platform::Point) override { return address_; }

private:
    const platform::Font font_ = platform::text_style();
    std::u16string words_;
    std::string address_;
};

}  // namespace

void ShowLinkItem(EDLG dialog, int16_t item, int32_t words, const std::string& address) {
    if (address.empty()) return HideDlgControl(dialog, item);
    SetDlgItemView(dialog, item, std::make_unique<Link>(HardGetString(words), address), false);
}
