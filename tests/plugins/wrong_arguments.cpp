// A plug-in calls with numbers and pointers that make no sense: nothing may crash, and the score still draws
// and saves.
#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <random>

#include "app/dialogs/answers.h"
#include "app/shell/documents/document.h"
#include "engine/files/document_saving.h"
#include "engine/layout/update.h"
#include "engine/records/staff_lists.h"
#include "engine/reports/page.h"
#include "engine/store/options/options.h"
#include "engine/utility/files/file_object.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "plugins/bundles.h"
#include "support/program.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

std::mt19937 source;

// Mostly something that exists.
int16_t number() {
    constexpr int16_t kOdd[] = {0, -1, INT16_MIN, INT16_MAX, -2, 100, 4096};
    return source() % 8 ? int16_t(1 + source() % 3) : kOdd[source() % std::size(kOdd)];
}
int32_t long_number() {
    constexpr int32_t kOdd[] = {INT32_MIN, INT32_MAX, -1, 1 << 20};
    return source() % 8 ? number() : kOdd[source() % std::size(kOdd)];
}
bool perhaps() { return source() % 8 != 0; }
template <class Value>
Value* perhaps(Value& value) {
    return perhaps() ? &value : nullptr;
}

EREGION region() {
    const auto point = [] {
        return EMUSICPOINT{uint16_t(perhaps() ? 0 : number()), number(), number(), long_number()};
    };
    return {point(), point()};
}
int16_t document() { return perhaps() ? int16_t(PX_GetCurrentOrvenaDocument()) : number(); }
PXCellPlace place() { return {uint16_t(perhaps() ? 0 : number()), number(), number()}; }

const char* text() {
    constexpr const char* kTexts[] = {"",
                                      "^",
                                      "^^",
                                      "^font(",
                                      "^size(99999999999)x",
                                      "^baseline(-)",
                                      "A-b_c",
                                      "C#99999999999999999999",
                                      "\xC3",
                                      "^^^^fontid(70000)^"};
    return source() % 8 ? kTexts[source() % std::size(kTexts)] : nullptr;
}

char buffer[PX_PATH_SIZE];
int16_t size_of_buffer() { return std::min<int16_t>(number(), sizeof buffer); }
PXTextStyle style() {
    return {number(), number(), uint16_t(number()), 0, 0, 0, long_number(), long_number(), long_number()};
}

void edit_music() {
    const EREGION given = region();
    const PXCellPlace from = place(), to = place();
    const PXMetre metre = {uint16_t(number()), uint16_t(number()), uint16_t(number())};
    EXENTRY entry = {};
    entry.number = long_number(), entry.count = number();
    switch (source() % 12) {
        case 0:
            return void(PX_InsertMeasures(number(), int16_t(source() % 4), perhaps(), PX_VERSION));
        case 1:
            return void(PX_DeleteMeasures(number(), number(), perhaps(), PX_VERSION));
        case 2:
            return void(PX_RebarRegion(perhaps(given), uint16_t(number()), perhaps(), perhaps(), perhaps()));
        case 3:
            return void(PX_RebeamRegion(perhaps(given), perhaps(metre)));
        case 4:
            return void(PX_UpdateLayout(number(), number()));
        case 5:
            return void(PX_SelectNote(perhaps(entry), number()));
        case 6:
            return void(PX_NoteMover(perhaps(from), perhaps(to), number(), number(), number()));
        case 7:
            return void(PX_CopyCutMusic(perhaps(given), perhaps()));
        case 8:
            return void(PX_InsertMergeMusic(long_number(), perhaps(given), perhaps()));
        case 9:
            return void(PX_DisposeTmxClipFileToken(long_number()));
        case 10:
            return void(PX_DeleteMidiExpressions(uint16_t(number()), uint16_t(number())));
        default:
            return void(PX_DeleteTempoRecords(number()));
    }
}

void report_work() {
    const EREGION given = region();
    void* report = PX_StartMassEdit(perhaps(given), long_number());
    PX_MassEditProgress(perhaps() ? report : &report, number(), number(), number(), number());
    if (perhaps()) PX_EndMassEdit(perhaps() ? report : &report, number());
}

void ask() {
    const EXNOTE note = {number(), number(), number(), uint32_t(long_number())};
    const uint32_t lyric = perhaps() ? PX_VERSE : uint32_t(long_number());
    int16_t word;
    int32_t width;
    PXTextStyle looks = style();
    EEntryMetrics metrics;
    EMeasureMetrics measure;
    static PXChordList chords;
    const EREGION given = region();
    switch (source() % 16) {
        case 0:
            return void(PX_SyllableInfo(lyric, uint16_t(number()), number(), perhaps(*buffer),
                                        size_of_buffer(), perhaps(word), perhaps(looks), nullptr,
                                        perhaps(width)));
        case 1:
            return void(PX_GetSyllable(text(), number(), lyric, perhaps(looks)));
        case 2: {
            const char* begins = text();
            return void(PX_ParseCaretCommand(begins, perhaps(word), lyric, perhaps(looks)));
        }
        case 3:
            return void(PX_FontNumToName(number(), perhaps(*buffer)));
        case 4:
            return void(PX_FontNameToNum(text()));
        case 5:
            return void(PX_SlotToInst(number(), uint16_t(number())));
        case 6:
            return void(PX_InstToSlot(number(), uint16_t(number())));
        case 7:
            return void(PX_NoteToMidi(perhaps(note), uint16_t(number())));
        case 8:
            return void(PX_MidiNoteToString(number(), perhaps(*buffer), size_of_buffer(), number()));
        case 9:
            return void(PX_StringToMidiNote(text()));
        case 10:
            return void(PX_GetKeySig(number(), number(), perhaps(), perhaps(word)));
        case 11:
            return void(PX_GetMeasureDuration(uint16_t(number()), uint16_t(number())));
        case 12:
            return void(PX_GetShowLayer(number()));
        case 13:
            return void(PX_GetEntryMetrics(number(), number(), long_number(), perhaps(metrics),
                                           perhaps(measure), perhaps()));
        case 14:
            return void(PXP_GetAcPRGChordListMac(perhaps(given), perhaps(chords)));
        default:
            return void(PX_AlertMessage(nullptr, uint16_t(long_number()), long_number(), text(), PX_VERSION));
    }
}

void change_place() {
    const EREGION given = region();
    const PXFont font = {number(), number(), uint16_t(number())};
    EXDocWindow window;
    switch (source() % 12) {
        case 0:
            return void(PX_SetCurERegionMac(perhaps(given)));
        case 1:
            return void(PX_ScrollTo(number(), number()));
        case 2:
            return void(PX_SetCurrentPartID(number()));
        case 3:
            return void(PX_SetCurrentOrvenaDocument(document()));
        case 4:
            return void(PX_SetOrvenaDocumentDirty(document(), number()));
        case 5:
            return void(PX_GetDocumentPath(document(), perhaps(*buffer)));
        case 6:
            return void(PX_SetCurrentWindow(&window));
        case 7:
            return void(PX_GetTamsorPathMac(number(), perhaps(*buffer)));
        case 8:
            return void(PX_SetDefaultMusicFont(font.id, font.size, font.effects));
        case 9:
            return void(PX_StartTamsorEdit(text()));
        case 10:
            return void(PX_EndTamsorEdit());
        default:
            return void(PX_CancelTamsorEdit());
    }
}

TEST(WrongArguments, LeaveAScoreThatDrawsAndSaves) {
    support::Program program;
    const std::string music = support::read_score("tests/scores/invention.txt");
    std::mt19937 seeds{support::soak_time() < std::chrono::seconds(10) ? 1 : std::random_device()()};
    const auto end = std::chrono::steady_clock::now() + support::soak_time();
    do {
        const unsigned seed = seeds();
        SCOPED_TRACE("seed " + std::to_string(seed));
        source.seed(seed);
        program.choose(platform::command("NewD"));
        const support::Score score(music, GetCurrentDocument()->number());
        recalc(kScoreStaves);
        platform::AlertRecorder alerts;
        DialogScripts all_cancelled({});
        {
            const RunningTest plug_in;
            constexpr void (*kCalls[])() = {edit_music, edit_music, ask, ask, change_place, report_work};
            for (int i = 0; i < 100; ++i) kCalls[source() % std::size(kCalls)]();
        }
        recalc(kScoreStaves);
        EPage page;
        support::draw_page(page, 1, 50, "wrong-arguments");
        ORVENAFILE file(platform::temporary_folder() / "wrong-arguments.tqs");
        ASSERT_EQ(SaveMusicFileCopy(file), 0);
        Document::CloseAll();
    } while (std::chrono::steady_clock::now() < end);
}

}  // namespace
