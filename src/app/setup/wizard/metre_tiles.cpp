#include "app/setup/wizard/metre_tiles.h"

#include <algorithm>
#include <iterator>

#include "app/dialogs/display.h"
#include "app/settings/choosers/choice_tiles.h"
#include "engine/engraving/signs/signs.h"
#include "engine/engraving/signs/staff_lines.h"
#include "engine/graphics/contexts/gstate.h"
#include "engine/graphics/contexts/paint.h"
#include "engine/score/staves/staff.h"
#include "platform/drawing/canvas.h"
#include "platform/texts.h"

namespace {

// In the order of their names, which are texts.
constexpr StdTimeSigType kTileMetres[] = {kMetre2_2,    kMetreCut, kMetre2_4, kMetre3_4, kMetre4_4,
                                          kMetreCommon, kMetre3_8, kMetre6_8, kMetre9_8, kMetre12_8};

void engrave(platform::Canvas& canvas, const platform::Rect& place, const TIMESIG& metre) {
    constexpr OVPU kSide = 12;
    const PaintScope paint(canvas, 125);
    const GrafGlobals at_origin;
    const STAFFSPEC staff;
    const ERECT box = GState::CurGState.EHRECTtoERECT(device_rect(place));
    const OVPU top_line = (box.top + box.bottom) / 2 + 2 * kStaffSpace;
    ERECT sign;
    DrawTimeSig(metre, 0, top_line, staff, kMeasureSign, &sign);
    DrawFiveLineStaff(top_line, box.left + kSide, box.right - kSide);
    DrawTimeSig(metre, (box.left + box.right - sign.left - sign.right) / 2, top_line, staff, kDrawSign);
}

}  // namespace

std::optional<StdTimeSigType> TileOfMetre(const TIMESIG& shown) {
    for (const StdTimeSigType type : kTileMetres)
        if (TIMESIG(type).LooksLike(shown)) return type;
    return {};
}

void ShowMetreTiles(EDLG dialog, int16_t item, std::optional<StdTimeSigType> chosen,
                    std::function<void(StdTimeSigType)> on_choice) {
    const auto draw = [](platform::Canvas& canvas, const platform::Rect& tile, int index) {
        engrave(canvas, tile, TIMESIG(kTileMetres[index]));
    };
    const StdTimeSigType* marked = std::find(std::begin(kTileMetres), std::end(kTileMetres), chosen);
    ShowChoiceTiles(dialog, item,
                    {.count = int(std::size(kTileMetres)),
                     .chosen = int(marked - kTileMetres),
                     .engrave = draw,
                     .on_choice = [on_choice](int index) { on_choice(kTileMetres[index]); },
                     .name = [](int index) { return std::string(platform::text(29261, index + 1)); }});
}
