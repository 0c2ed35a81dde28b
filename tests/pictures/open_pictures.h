#pragma once

#include <gmock/gmock.h>

#include "app/shell/commands/commands.h"
#include "app/shell/current_view.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/music_view.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/records/tags.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/measures/measure.h"
#include "engine/store/undo/edits.h"
#include "platform/event_loop.h"
#include "support/pictures.h"
#include "support/program.h"
#include "support/score_text.h"

// The running program with a score that holds a red picture on its page, a green one in measure 2 and a blue
// one in a shape.
class OpenPictures : public testing::Test {
protected:
    static constexpr platform::Color kRed{255, 0, 0}, kGreen{0, 200, 0}, kBlue{0, 0, 255};

    OpenPictures() {
        Edit edit(kUndoNameQuiet);
        on_page = support::place_picture(MakeGraphicID(kPageGraphicTag, 1, -2, -1),
                                         support::write_tiff(program.home() / "page.tif", kRed),
                                         {.x = 100, .y = -20, .width = 240, .height = 160});
        in_measure = support::place_picture(MakeGraphicID(kMeasureGraphicTag, 1, 2, -1),
                                            support::write_tiff(program.home() / "measure.tif", kGreen),
                                            {.x = 30, .y = 40, .width = 120, .height = 80});
        const GraphicID in_shape = support::place_picture(
            MakeGraphicID(kShapeGraphicTag, -1, -2, -1),
            support::write_tiff(program.home() / "shape.tif", kBlue), {.width = 60, .height = 60});
        EGraphicsPath path;
        path.Append_st_startobject(0, OVPU(-90));
        PATHDATA* values = path.GetPathData(path.AppendPathInst({.code = kPathGraphic, .count = 3}));
        values[0].whole = 60, values[1].whole = 60, values[2].whole = in_shape.cmper;
        path.Append_st_fillsolid();
        path.Append_End();
        MSPEC third(3);
        third.SetBarline(false, kCustomBarline, uint16_t(path.SaveShape(0)));
        third.SaveMSPEC();
        edit.end();
        NewUpdateMusicView(0);
    }

    support::Program program;
    Document& document = *Document::OpenDocument({}, kNewFromDefaults);
    MusicView& view = document.front_window().GetMusicView();
    support::Score score{"4/4 | | |\ntreble: 4c5 4d5 2e5 | 2g5 2e5 | 1d5 | 1c5",
                         document.front_window().GetDocumentID()};
    GraphicID on_page, in_measure;
};
