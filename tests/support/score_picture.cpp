#include "support/score_picture.h"

#include "engine/layout/drawing.h"
#include "engine/reports/drawn_system.h"
#include "engine/reports/page.h"
#include "engine/score/staff_slots.h"
#include "support/drawing.h"

namespace support {

constexpr OVPU kMargin = 150;

void draw_page(EPage& page, int16_t, float percent, const std::string& name) {
    const IULIST staves(kScoreStaves);
    const OVPU height = 2 * kMargin + 4 * kStaffSpace - staves[staves.count() - 1].separation;
    const ERECT origin{kMargin, height - kMargin, 0, 0};
    OVPU width;
    {
        const Drawing measuring(1, 1, percent);
        if (!DrawScrollView(page, 1, &origin, kScoreStaves, int16_t(percent))) return;
        width = page.systems[0].tracker.right() + kMargin;
    }
    const Drawing drawing(width, height, percent);
    DrawScrollView(page, 1, &origin, kScoreStaves, int16_t(percent));
    drawing.save(name);
}

}  // namespace support
