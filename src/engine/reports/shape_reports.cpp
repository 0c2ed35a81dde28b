#include "engine/reports/page_tables.h"
#include "engine/score/asks.h"

namespace {

template <class... Reports>
void delete_pieces(uint16_t shape) {
    const auto of_class = [&](auto probe) {
        probe.shape.shape = shape;
        probe.shape.system = -1;
        while (GetMultiPointTable().DeleteItem(probe)) continue;
    };
    (of_class(Reports()), ...);
}

}  // namespace

void DeleteSmartShapeReports(uint16_t shape) {
    delete_pieces<Meas_Att_Smartshape_Object, Note_Att_Smartshape_Object, Notehead_Att_Smartshape_Object,
                  Lyric_Att_Smartshape_Object>(shape);
}
