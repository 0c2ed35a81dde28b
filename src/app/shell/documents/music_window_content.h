#pragma once

#include <memory>

#include "platform/windows/view.h"

class DocumentWindow;
class MusicView;
class StaffStrips;

namespace shell {
class MessageStrip;
class Ruler;
class ScrollBand;
class VScrollBar;
}  // namespace shell

// All that a document's window shows: the music, and around it the message bar, the rulers, the scroll bar
// and the band with layer, page and measure. Whatever concerns the music is asked of GetMusicView().
class MusicWindowContent : public platform::View {
public:
    // For the current document, as its file and the settings for new windows say.
    explicit MusicWindowContent(DocumentWindow& window);
    ~MusicWindowContent() override;
    static MusicWindowContent* in_front();  // null without a window

    MusicView& GetMusicView() const { return *view_; }
    shell::VScrollBar& scroll_bar() const { return *scroll_bar_; }
    shell::ScrollBand& band() const { return *band_; }

    void Activate();
    void Deactivate();

    bool GetRulersShowing() const { return rulers_showing_; }
    bool GetMessageBarShowing() const { return message_bar_showing_; }
    void ShowRulers(bool show);
    void ShowMessageBar(bool show);
    void SyncRulers();

    void paint(platform::Canvas& canvas, const platform::Rect& dirty) override;
    void resized(double, double) override { arrange(); }

private:
    platform::Rect music_place() const;
    void arrange();
    void follow_view();

    bool rulers_showing_, message_bar_showing_;
    std::unique_ptr<MusicView> view_;
    std::unique_ptr<shell::MessageStrip> message_bar_;
    std::unique_ptr<shell::Ruler> ruler_across_, ruler_down_;
    std::unique_ptr<shell::VScrollBar> scroll_bar_;
    std::unique_ptr<shell::ScrollBand> band_;
    std::unique_ptr<StaffStrips> strips_;  // only in studio view
};
