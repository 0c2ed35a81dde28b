#include "app/shell/music_window_content.h"

#include "app/shell/music_view.h"
#include "app/shell/program_options.h"
#include "engine/files/file_header.h"
#include "platform/view_parts.h"

namespace {

TMXVIEW kind_of_new_view() {
    OrvenaFileHeader header;
    header.GetOrvenaFileHeader();
    const int16_t wished = header.GetDefaultView();
    return (wished < 0 ? NewWindowScrollView : wished != kPageView) ? kScrollingView : kPageView;
}

}  // namespace

MusicWindowContent::MusicWindowContent(DocumentWindow& window)
    : view_(std::make_unique<MusicView>(window, kind_of_new_view(), NewWindowViewPercent)) {
    platform::place_in(*this, *view_, bounds());
    platform::pass_focus(*this, *view_);
    platform::set_opaque(*view_);
}

MusicWindowContent::~MusicWindowContent() = default;

MusicWindowContent* MusicWindowContent::in_front() {
    const platform::Window* front = platform::front_document();
    return front ? dynamic_cast<MusicWindowContent*>(&front->content()) : nullptr;
}

void MusicWindowContent::Activate() { view_->Activate(); }
void MusicWindowContent::Deactivate() { view_->Deactivate(); }

void MusicWindowContent::resized(double, double) { platform::place_in(*this, *view_, bounds()); }
