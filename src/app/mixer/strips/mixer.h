#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "app/mixer/strips/master_strip.h"
#include "app/mixer/strips/staff_strip.h"
#include "platform/windows/view.h"
#include "platform/windows/view_parts.h"
#include "platform/windows/windows.h"

// The window of strips: one for each staff, as many whole ones as have room, and the master at their right.
// This edition makes no mixer, so no command offers it.
class Mixer {
public:
    static Mixer* the();  // null until it was shown for the first time
    static bool IsVisible();
    static void Show(bool show);  // makes it when there is none
    static void Destroy();

    void InitData();  // all anew, from the document in front
    void follow(const PlaySettingChange& change);
    void follow_staves();
    void follow_playback();
    void refresh_outputs();
    void forget_document(int16_t document) { first_shown_.erase(document); }

    MixerTrack* GetMixerTrack(int16_t slot) const;  // null when there is none
    MasterTrack& master() const { return *master_; }
    int strips_in_sight() const;

private:
    class Desk;
    Mixer();

    platform::Point ideal_size() const;
    void arrange();

    std::unique_ptr<platform::Window> window_;
    Desk* desk_;
    std::unique_ptr<MasterTrack> master_;
    std::vector<std::unique_ptr<MixerTrack>> tracks_;
    std::unique_ptr<platform::ScrollBar> scroll_bar_;
    std::vector<std::string> names_;  // of the staves
    int16_t document_ = 0;
    std::map<int16_t, int> first_shown_;  // the leftmost strip, for each document
};
