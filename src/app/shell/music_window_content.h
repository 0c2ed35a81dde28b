#pragma once

#include <memory>

#include "platform/view.h"

class DocumentWindow;
class MusicView;

// All that a document's window shows. Whatever concerns the music is asked of GetMusicView().
class MusicWindowContent : public platform::View {
public:
    // For the current document, as its file and the settings for new windows say.
    explicit MusicWindowContent(DocumentWindow& window);
    ~MusicWindowContent() override;
    static MusicWindowContent* in_front();  // null without a window

    MusicView& GetMusicView() const { return *view_; }

    void Activate();
    void Deactivate();

    void resized(double width, double height) override;

private:
    std::unique_ptr<MusicView> view_;
};
