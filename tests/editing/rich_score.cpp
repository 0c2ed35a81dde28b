#include "editing/rich_score.h"

#include "editing/edited_score.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/graphics/paths/shape_path.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/detail_packets.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/score/attached/placed_graphics.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/entries/note_details.h"
#include "engine/score/measures/measure.h"
#include "engine/score/staves/staff.h"
#include "engine/store/tables/entries.h"
#include "engine/store/tables/entry_details.h"
#include "engine/store/tables/others.h"
#include "engine/store/tables/raw_texts.h"
#include "engine/text/stored_texts.h"

static void enrich_entry(int16_t font, uint16_t shape) {
    HENTRY entry(entry_at(1, 4, 0));
    entry.flags |= kHasNoteAlterations | kHasBeamAlterations | kHasPerformanceData;
    entry.SaveEntry();
    const auto note = int16_t(entry.notes[0].id());
    NOTEALTER head(entry.entnum, note);
    head.flags = kNoteheadHasFont, head.fontID = font, head.fontSize = 20;
    head.SaveNoteAlter(entry.entnum);
    ACCIALTER accidental(entry.entnum, note);
    accidental.size = 80;
    accidental.SaveAcciAlter(entry.entnum);
    PERFDATA played;
    played.noteId = note, played.velocityOffset = 9;
    played.SavePerfData(entry.entnum, -1);
    const CustomStem stem{.shape = shape};
    CreateEntryDetail(kCustomUpStemTag, entry.entnum, &stem);
}

static void enrich_measure(int16_t font) {
    MeasTextAssign{.textBlock = CreateTextBlock("a tempo", {font, 12, 0}), .horz = 1024, .vert = 90}
        .SaveMeasTextAssign(1, 3, -1);
    MEASGRAPHICASSIGNLIB picture;
    picture.data = "a picture";
    SaveMeasGraphic({.x = 20, .width = 9, .height = 9, .embedNumber = picture.EmbedClippedGraphic()}, 1, 3,
                    -1);
    const OssiaMusic music{.percent = 60, .staff = 1, .measure = 4};
    const OssiaHeader header{.beats = 4, .beatDur = 1024};
    SaveOther(kOssiaMusicTag, 1, 0, &music), SaveOther(kOssiaHeaderTag, 1, 0, &header),
        SaveOther(kOssiaBoundsTag, 1, 0, nullptr);
    MeasOssiaAssign{.ossia = 1, .vert = 200, .horz = 10}.SaveMeasOssiaAssign(1, 3, -1);
    MidiExprs(512, MidiExprs::kController, 64, 127).InsertMidiExprs(1, 3);
    MeasNumbRegion numbers = MeasNumbRegion::new_region();
    numbers.SaveMeasNumbRegion(0);
    MeasNumbIndivPos{.regionID = numbers.regionID, .y = 30, .enclosure = {}}.CreateMeasNumbIndivPos(1, 3);

    MSPEC record(3);
    record.flags1 |= kHasNumberPositions, record.flags2 |= kHasMeasureText | kHasOssias;
    record.SaveMSPEC();
}

void EnrichScore() {
    const int16_t font = AddOrvenaFontName("Liberation Sans", 1);
    EGraphicsPath path;
    path.Append_st_startobject(0, 0), path.Append_st_rlineto(OVPU(5), OVPU(70)), path.Append_st_stroke(),
        path.Append_End();
    const auto shape = uint16_t(path.SaveShape(0));
    enrich_entry(font, shape);
    enrich_measure(font);
    KCFretGroup().SaveFretGroup(kMajorFretGroups, -1);

    TempoDef tempo;
    tempo.position = 512, tempo.ratio = 2 << 16, tempo.timeUnits = uSECS;
    tempo.InsertTempoDef(6);
    MSPEC record(5);
    record.SetBarline(false, kDoubleBarline), record.SetBarline(true, kCustomBarline, shape);
    record.SaveMSPEC();

    TextRepeatDef words;
    words.SetOrvenaFont({font, 12, 0});
    words.SaveTextRepeatDef(1);
    TextRepeatDef::SaveText(1, "D.S.");
    TextRepeatAssign jump;
    jump.defNum = 1, jump.target = 3;
    jump.SetRepeatAction(kRepeatToMeasure);
    jump.SaveTextRepeatAssign(9, -1);
    record.LoadMSPEC(9), record.flags2 |= kHasTextRepeats;
    record.SaveMSPEC();

    STAFFSTYLE style;
    style.styleItems = kStyleSetsLines, style.styleFlags |= kStyleTravels;
    style.SetNormalStaffLines(3), style.SetStyleName("Three lines");
    style.SaveStaffStyle(1);
    bool warn = false;
    STAFFSTYLE_ASSIGN_LIST::AddStaffStyle(1, 2, {4, 0, 5, kMeasureEnd}, warn, false);

    SSLINESTYLE line;
    line.texts[kLeftStartText] = CreateRawTextBlock("rit.", kSmartShapeText);
    line.caps.end = kCapCustomArrow, line.caps.end_value = shape;
    const uint16_t number = SSLINESTYLE::GetNewCmper();
    line.SaveSmartShapeLineStyle(number);
    SMARTSHAPE custom(kCustomLineShape, number);
    custom.SetMeasStartPt({2, 8, 0}), custom.SetMeasEndPt({2, 9, 0});
    CreateSmartShape(custom);
}
