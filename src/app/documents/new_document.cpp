#include "app/documents/new_document.h"

#include "app/editing/measures/tap_tempo_notes.h"
#include "app/settings/page_sizes.h"
#include "engine/graphics/fonts/default_fonts.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/layout/pages/linked_parts.h"
#include "engine/layout/spacing/allotments.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/record_settings.h"
#include "engine/records/tags.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/frames/layers.h"
#include "engine/score/marks/baselines.h"
#include "engine/score/marks/default_line_styles.h"
#include "engine/score/marks/metatools.h"
#include "engine/score/measures/measure.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/score/pages/pages.h"
#include "engine/score/pages/systems.h"
#include "engine/score/pitch/fretted_instruments.h"
#include "engine/score/staves/staff.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/current_document.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/texts/local_forms.h"
#include "engine/utility/texts/texts.h"
#include "texts/10245-fretted-instruments.h"

namespace {

constexpr int16_t kFirst = 1;

void take_usual_paper() {
    if (!PaperIsA4) return;
    uPageFormat.pageWidth = kA4Width.value, uPageFormat.pageHeight = kA4Height.value;
    ExtractPartsInfo.pageFormat = uPageFormat;
}

void make_staff_and_measure() {
    STAFFSPEC().SaveStaffSpec(kFirst);
    INSTUSED slot;
    slot.staff = kFirst;
    slot.Save(kScoreStaves, -1, false);

    MSPEC measure;
    measure.ResetToDefault();
    measure.CreateMSPEC();
    MeasNumbRegion::new_region().SaveMeasNumbRegion(0);

    STAFFSPEC::CreateTapTempoStaff();
    CreateDefaultTapTempoStaffNotes(kFirst, kFirst, true);
    INSTUSED::DuplicateIULISTForStudio(kScoreStaves);
}

// A thick bar with a thin stroke at each end.
int16_t make_measure_rest_shape() {
    constexpr float kHalfLength = 144, kHalfHeight = 24;
    constexpr OFIX kThick = 768, kThin = 118;
    EGraphicsPath path;
    const auto line = [&path](float x, float y, OFIX width, float dx, float dy) {
        path.Append_st_startobject(x, y);
        path.Append_st_linewidth(width);
        path.Append_st_rmoveto(0, 0);
        path.Append_st_setdash(0, 0);
        path.Append_st_rlineto(dx, dy);
        path.Append_st_stroke();
    };
    path.Append_st_startgroup(0, 0);
    line(-kHalfLength, 0, kThick, 2 * kHalfLength, 0);
    line(-kHalfLength, -kHalfHeight, kThin, 0, 2 * kHalfHeight);
    line(kHalfLength, -kHalfHeight, kThin, 0, 2 * kHalfHeight);
    path.Append_st_endgroup();
    path.Append_End();
    return path.SaveShape(0);
}

// Where the first two layers meet, their stems, ties and rests go apart.
void make_layers() {
    constexpr uint16_t kPlain = kLayerPlays | kLayerAlwaysSet;
    constexpr uint16_t kVoice = kPlain | kLayerTiesFollowStems | kLayerOnlyWithOthers | kLayerOnlyWhenForced |
                                kLayerFixesRests | kLayerFixesStems;
    constexpr struct {
        int16_t rest_offset;
        uint16_t flags;
    } kStandard[kLayers] = {{6, kVoice | kLayerStemsUp}, {-6, kVoice}, {0, kPlain}, {0, kPlain}};
    for (int16_t layer = 0; layer < kLayers; ++layer) {
        LAYERATTS attributes;
        attributes.restOffset = kStandard[layer].rest_offset;
        attributes.layerFlags = kStandard[layer].flags;
        attributes.SaveLayerAttributes(layer);
    }
}

void make_first_page() {
    SSPEC system;
    system.InitToDefault(kFirst, kFirst, kFirst + 1, uPageFormat);
    system.Save(kFirst);
    PAGESPEC page;
    page.InitToDefault(kFirst, kFirst, uPageFormat);
    page.SavePageSpec(kFirst);
}

void make_fretted_instrument() {
    KCFretInst guitar;
    guitar.SetName(HardGetString(kStandardGuitarName).c_str());
    guitar.SaveFretInst(kFirst, true);

    KCFretStyle style;
    style.SetName(HardGetString(kStandardFretStyleName));
    style.SaveFretStyle(kFirst, true);
}

// With the clef tool, each of these keys gives a clef.
void make_clef_keys() {
    constexpr char kKeys[kClefs + 1] = "123456789ABCDEFGHI";
    for (uint16_t clef = 0; clef < kClefs; ++clef)
        METACLEF(int16_t(clef)).SaveMetaToolRecord(uint16_t(kKeys[clef]));
}

}  // namespace

void InitNewTamsorDocument() {
    ResetGlobals();
    take_usual_paper();
    SetupTamsorFonts();
    DefaultLayoutOptions = StdDefaultLayoutOptions;
    SaveAllotments(DefaultLayoutOptions);
    DefaultMultiMeasRest.shapeID = make_measure_rest_shape();

    make_staff_and_measure();
    SetStandardBaselines();
    make_layers();
    make_first_page();
    MakeDefaultSSLineStyles();
    MakeDefaultBendCurveLineStyle();
    make_fretted_instrument();
    make_clef_keys();
    InitializeScorePart({});
    InitPlaybackOfNewStaff(kFirst);
    SaveRecordSpec_NonMultiTrackData(kFirst, RecordTarget::kAllLayers);

    PackGlobalsUnlogged();
    SetCurrentOrvenaDocumentDirtyFlag(kDocumentClean);
}
