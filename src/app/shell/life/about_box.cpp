#include "app/shell/life/about_box.h"

#include <cmath>

#include "app/dialogs/dialog_class.h"
#include "app/shell/commands/link_item.h"
#include "app/shell/commands/web_links.h"
#include "engine/files/file_header.h"
#include "engine/files/version_text.h"
#include "engine/utility/texts/texts.h"
#include "engine/utility/texts/unicode.h"
#include "platform/controls/drawn.h"
#include "platform/controls/form.h"
#include "platform/drawing/canvas.h"
#include "platform/drawing/fonts.h"
#include "platform/event.h"
#include "platform/windows/look.h"
#include "platform/windows/notice.h"
#include "platform/windows/windows.h"
#include "texts/10107-about.h"
#include "texts/10110-links.h"
#include "texts/10201-program.h"

using platform::Canvas;
using platform::Event;
using platform::EventKind;
using platform::Font;
using platform::Rect;

namespace {

constexpr int16_t kSplashDialog = 160, kAboutDialog = 201;
constexpr int16_t kFaceItem = 2, kWebItem = 5, kMailItem = 6;

std::string version_line() {
    return platform::fill_text(HardGetString(kAboutVersion),
                               {FormatVersionComplete(kCurrentProgramVersion, kMacPlatform, kThisProgram)});
}

// The program's name and version, beside a staff with its clef.
class Face : public platform::View {
public:
    explicit Face(std::function<void()> clicked = {}) : clicked_(std::move(clicked)) {}

    void paint(Canvas& canvas, const Rect&) override {
        canvas.fill_rectangle(bounds(), kGround);
        const Canvas::Scope scope(canvas);
        canvas.translate(0, std::round((height() - kHeight) / 2));
        paint_staff(canvas);
        const Font name(HardGetString(kAboutFont), 40);
        const Font small = platform::text_style().with_size(14);
        canvas.text(name, to_utf16(HardGetString(kProgramName)), {kTextLeft, kBottomLine - 13},
                    platform::kWhite);
        canvas.text(small, to_utf16(HardGetString(kAboutSubtitle)), {kTextLeft, kBottomLine + 34},
                    platform::kWhite);
        canvas.text(small, to_utf16(version_line()), {kTextLeft, kBottomLine + 56}, kPale);
    }

    void mouse(const Event& event) override {
        if (event.kind == EventKind::mouse_down && clicked_) clicked_();
    }

private:
    static constexpr platform::Color kGround{0x2F, 0x6F, 0xDE}, kLines{0x5C, 0x8F, 0xE6},
        kPale{0xD0, 0xE0, 0xFA};
    static constexpr double kHeight = 190, kSpace = 14, kBottomLine = 104, kClefLeft = 36, kTextLeft = 108;

    void paint_staff(Canvas& canvas) const {
        constexpr char32_t kTrebleClef = platform::kMusicPage + '&';
        for (int line = 0; line < 5; ++line) {
            const double y = kBottomLine - line * kSpace;
            canvas.fill_rectangle({0, y, width(), y + 1}, kLines);
        }
        const Font music(platform::kMusicFamily, 4 * kSpace);
        canvas.glyph(music, music.glyph(kTrebleClef), {kClefLeft, kBottomLine - kSpace}, platform::kWhite);
    }

    std::function<void()> clicked_;
};

void set_view(platform::Form& form, int16_t item, std::unique_ptr<platform::View> view) {
    static_cast<platform::DrawnControl*>(form.item(item))->set_view(std::move(view));
}

class AboutBox : public KCTamsorDialog {
public:
    AboutBox() : KCTamsorDialog(kAboutDialog) {}

    bool OnInitDialog() override {
        set_view(*dialog().form(), kFaceItem, std::make_unique<Face>([this] { OnOK(); }));
        ShowLinkItem(dialog(), kWebItem, kProgramOnTheWeb, GetWebPageAddress());
        ShowLinkItem(dialog(), kMailItem, kWriteToDealer, GetDealerMailAddress());
        return true;
    }

    intptr_t OnMSG(unsigned message, intptr_t wParam, intptr_t lParam) override {
        if (message != WM_LBUTTONDOWN && message != WM_KEYDOWN && message != WM_CLOSE)
            return KCTamsorDialog::OnMSG(message, wParam, lParam);
        OnOK();
        return 1;
    }
};

}  // namespace

void DoAbout() { AboutBox().DoModal(); }

std::unique_ptr<platform::Notice> OpenSplashScreen() {
    auto splash = std::make_unique<platform::Notice>(kSplashDialog);
    set_view(splash->form(), kFaceItem, std::make_unique<Face>());
    splash->show();
    return splash;
}
