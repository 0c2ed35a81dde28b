#pragma once

#include <cstdint>

#include "platform/windows/view.h"

// Whether a volume is sent: waves leave the speaker, or none do, or some.
class SpeakerView final : public platform::View {
public:
    void show(int16_t on);  // as MixLevel::on, or kMixedPlayValue
    void paint(platform::Canvas& canvas, const platform::Rect&) override;

private:
    int16_t on_ = 0;
};
