#include "app/pictures/editing/all_pictures.h"

#include "app/pictures/editing/picture_names.h"
#include "app/pictures/picture_file.h"
#include "engine/files/references/xfile.h"
#include "engine/records/tags.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/store/tables/others.h"
#include "engine/utility/texts/texts.h"
#include "texts/10226-pictures.h"

void ForEachGraphic(const std::function<void(const GraphicID&, const TGRAPHIC&)>& use) {
    TGRAPHIC record;
    const auto visit = [&](const GraphicID& id) {
        if (LoadRecord(id, record)) use(id, record);
    };
    int16_t page = 0, staff = 0, measure = 0, index = -1;
    while (SweepPageGraphicAssign(page, index)) visit(MakeGraphicID(kPageGraphicTag, page, -2, index));
    for (index = -1; SweepMeasGraphicAssign(staff, measure, index);)
        visit(MakeGraphicID(kMeasureGraphicTag, staff, measure, index));
    for (eOtherKey key{kShapeGraphicTag, 0, 0}; key.SweepOthers(kShapeGraphicTag);)
        if (key.inci == 0) visit(MakeGraphicID(kShapeGraphicTag, int16_t(key.cmper), -2, 0));
}

std::string ReportGraphics(bool missing) {
    std::string report;
    ForEachGraphic([&](const GraphicID&, const TGRAPHIC& record) {
        const auto file = FileOfPicture(record);
        if (!file || file->IsMissing() != missing) return;
        const std::string now = PathOfPicture(*file);
        const std::string stored = file->embedded() ? now : file->GetFullPath(true, false);
        report += stored + '\r';
        if (!missing && stored != now) report += HardGetString(kPictureFoundAt) + now + '\r';
    });
    return report;
}
