#pragma once

#include <cstdint>

#include "platform/windows/view.h"

// How loud a staff plays through an instrument. It moves while the document plays that it was made for.
class MeterView final : public platform::View {
public:
    MeterView(int16_t slot, int16_t instrument);
    ~MeterView() override;

    void show_staff(int16_t slot, int16_t instrument);
    void rest(bool rests) { rests_ = rests; }  // while nobody sees it
    void paint(platform::Canvas& canvas, const platform::Rect&) override;
    // Reads the level anew.
    void refresh();

private:
    int16_t slot_, instrument_, document_;
    int level_ = 0;
    bool rests_ = false;
};
