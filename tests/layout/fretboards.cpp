#include <gmock/gmock.h>

#include "engine/engraving/fretboards/diagram.h"
#include "engine/engraving/fretboards/previews.h"
#include "engine/engraving/items/fretboards.h"
#include "engine/graphics/contexts/bounds.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/reports/page.h"
#include "engine/score/chords/every_chord.h"
#include "engine/score/chords/fret_group.h"
#include "engine/score/chords/fret_presets.h"
#include "engine/score/chords/fret_style.h"
#include "engine/score/pitch/key.h"
#include "engine/score/pitch/transposition.h"
#include "engine/score/staves/staff.h"
#include "engine/store/options/option_variables.h"
#include "support/drawing.h"
#include "support/score_extras.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

namespace {

constexpr const char* kRoots[] = {"A", "Bb", "B", "C", "Db", "D", "Eb", "E", "F", "Gb", "G", "Ab"};

class FretboardDiagrams : public testing::Test {
protected:
    template <class Draw>
    static std::vector<std::byte> dots_of(Draw draw) {
        const support::Drawing drawing(240, 200, 200);
        draw();
        return drawing.image().encode("bmp");
    }

    template <class Draw>
    static ERECT ink_of(Draw draw) {
        EOBJDATA drawn;
        drawn.StartOrvenaObject(kObjectFretboard);
        draw();
        drawn.EndOrvenaObject();
        return drawn.GetERECT();
    }

    const support::StNewDocumentOptions options_;
    const support::StPaperLook look_;
};

TEST_F(FretboardDiagrams, EachChordShowsItsPresetAlsoInAFontThatIsMissing) {
    std::string measures = "4/4 Eb", music = "\ntreble:";
    for (const char* suffix : support::kPresetSuffixes)
        for (const char* root : kRoots) {
            if (music.ends_with(']')) measures += " |", music += " |";
            music += std::string(" 1c5[") + root + suffix + ']';
        }
    const support::Score score(measures + music + "\nfretboards");
    const EKeySig key(1, 1);
    std::vector<ChordAssign> chords;
    change_every_chord([&](ChordAssign& chord) { chords.push_back(chord); });
    ASSERT_EQ(chords.size(), 192u);

    for (int i = 0; i < 192; ++i) {
        ChordAssign chord = chords[size_t(i)];
        KCFretboard board;
        CreateBoard(board, {i / 12, i % 12});
        const auto wanted = dots_of([&] { DrawFretboard(board, {100, 160}, KCFretStyle(1), KCFretInst()); });
        for (const bool in_font : {false, true}) {
            chord.SetUseFretFont(in_font);
            EXPECT_TRUE(dots_of([&] { fingerboard(chord, key, 100 - OVPU(chord.fretHorz), 160); }) == wanted)
                << kRoots[i % 12] << support::kPresetSuffixes[i / 12] << (in_font ? " in the font" : "");
        }
    }

    const support::Drawing sheet(12 * 190 + 40, 16 * 200 + 20, 300);
    for (int i = 0; i < 192; ++i) {
        const OVPU x(100 + i % 12 * 190), y(16 * 200 - 70 - i / 12 * 200);
        setfont(kFontChords);
        GetGraphicsContext().EGC_String(std::string(kRoots[i % 12]) + support::kPresetSuffixes[i / 12],
                                        x - 42, y + 34);
        DrawFretboardDiagram(chords[size_t(i)], key, x, y);
    }
    sheet.save("fret-presets");
}

TEST_F(FretboardDiagrams, ATransposingStaffShowsTheGripsOfItsOwnNames) {
    const auto page_of = [](const std::string& text, STAFF_TRANSPOSITION transposition) {
        const support::Score score(text + "\nfretboards\ntop 400");
        STAFFSPEC staff(1);
        staff.transposition = transposition;
        staff.SaveStaffSpec(1);
        EPage page;
        support::draw_page(page, 1, 100, "transposed-grips");
        return platform::Image::load(support::picture_path("transposed-grips"))->encode("bmp");
    };
    EXPECT_TRUE(page_of("4/4 G\ntreble: 2g4[G] 2c5[Bb7]", STAFF_TRANSPOSITION::by_key(1, 2)) ==
                page_of("4/4 A\ntreble: 2a4[A] 2d5[C7]", {}));
    EXPECT_TRUE(page_of("4/4 C\ntreble: 2g4[E] 2c5[Bb7]", STAFF_TRANSPOSITION::by_chromatic(1, 0)) ==
                page_of("4/4 C\ntreble: 2a4[F#] 2d5[C7]", {}));
}

TEST_F(FretboardDiagrams, GrowAroundTheirHandleAndKeepToTheirGrid) {
    const support::Score score("4/4 C\ntreble: 1c5[C]\nfretboards");
    const support::Drawing drawing(10, 10);
    KCFretboard board;
    const auto ink = [&] {
        return ink_of([&] { DrawFretboard(board, {1000, 500}, KCFretStyle(), KCFretInst()); });
    };
    const ERECT bare = ink();
    board.AddFretCell(7, 1, 1, kClosedMark), board.AddFretCell(0, 1, 0, kOpenMark),
        board.AddFretCell(1, 6, 2, 0);
    board.AddFretBarre(1, 9, 0), board.AddFretBarre(1, 2, 900);
    EXPECT_EQ(ink(), bare);

    SetGlobalFretPercent(5000, false);
    const ERECT large = ink();
    EXPECT_NEAR((large.left + large.right).value, 2000, 2);
    EXPECT_NEAR((500 - large.bottom).value, 10 * (500 - bare.bottom).value, 10);

    ChordAssign without_group;
    without_group.suffix = 9;
    EXPECT_EQ(ink_of([&] { DrawFretboardDiagram(without_group, EKeySig(), 0, 0); }), ink_of([] {}));
}

TEST_F(FretboardDiagrams, PreviewsStayInTheirBoxes) {
    const support::Score score("4/4 C\ntreble: 1c5[C]\nfretboards");
    KCFretGroup group;
    group.LoadFretGroup(kMajorFretGroups, 0, false);
    const support::Drawing drawing(2400, 1000);
    const EHRECT boxes[] = {
        {10, 10, 240, 130}, {10, 140, 90, 230}, {100, 140, 160, 200}, {100, 210, 130, 245}};
    DrawFretboardToFit(group, boxes[0], 1, 3);
    DrawFretboardToFit(group, boxes[1], 1, 11);
    DefaultTextInRect(boxes[2], kMinorFretGroups);
    DefaultTextInRect(boxes[3], kMajorFretGroups);
    std::vector<int> inked(std::size(boxes) + 1);
    for (int y = 0; y < drawing.image().height(); ++y)
        for (int x = 0; x < drawing.image().width(); ++x) {
            const auto holds = [=](const EHRECT& r) {
                return r.left <= x && r.right > x && r.top <= y && r.bottom > y;
            };
            inked[size_t(std::ranges::find_if(boxes, holds) - boxes)] +=
                drawing.image().dot(x, y).green < 200;
        }
    using testing::Gt;
    EXPECT_THAT(inked, testing::ElementsAre(Gt(3000), Gt(200), Gt(100), Gt(10), 0));
    DefaultTextInRect({200, 200, 200, 200}, 1);

    const ESCALING large(600);
    DrawSample({280, 135}, KCFretStyle());
    drawing.save("fretboard-previews");
}

}  // namespace
