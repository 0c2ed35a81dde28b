#include <gmock/gmock.h>

#include <array>

#include "engine/score/entries/note_alterations.h"
#include "engine/score/entries/tuplets.h"
#include "engine/score/frames/cells.h"
#include "engine/score/frames/frame.h"
#include "engine/score/marks/separates.h"
#include "engine/score/measures/measure_numbers.h"
#include "engine/store/parts/part_definition.h"
#include "support/score_text.h"

namespace {

// Calls answer what `part` sees, or change it from there.
template <class Call>
auto in(int16_t part, Call call) {
    const StCurrentPart scope(part);
    return call();
}

class LinkedParts : public testing::Test {
protected:
    LinkedParts() {
        for (const uint16_t part : {0, 1, 2}) KCPartDefinition().SavePartDefinition(part);
    }
    const support::Score score_{"4/4 C |\ntreble: 3:2/8(8c5 8d5 8e5) 2.g5"};
};

TEST_F(LinkedParts, KeepWhatIsChangedInThemAndWhatBelongsToIt) {
    constexpr int32_t kEntry = 1;
    const auto change = [](int16_t part, int16_t TUPLETDEF::*field, int value, bool force = false) {
        in(part, [&] {
            TUPLETDEF tuplet;
            EXPECT_TRUE(tuplet.LoadTupletDef(kEntry, 0));
            tuplet.*field = int16_t(value);
            tuplet.SaveTupletDef(kEntry, 0, force);
        });
    };
    // What the score and both parts see of the place, the slope and the written length.
    const auto shown = [] {
        std::string text;
        for (int16_t part = 0; part <= 2; ++part)
            in(part, [&] {
                TUPLETDEF tuplet;
                tuplet.LoadTupletDef(kEntry, 0);
                for (const int value : {tuplet.tupHorz, tuplet.tupVert, tuplet.slope, tuplet.symbolicDur})
                    text += std::to_string(value) + ' ';
                text += "| ";
            });
        return text;
    };
    const auto state = [] { return TUPLETDEF::GetLinkState(kEntry, 0); };

    EXPECT_EQ(shown(), "0 24 0 512 | 0 24 0 512 | 0 24 0 512 | ");
    EXPECT_EQ(state(), kLinked);
    change(1, &TUPLETDEF::tupHorz, 10);
    change(1, &TUPLETDEF::symbolicDur, 256);
    change(0, &TUPLETDEF::tupVert, 30);
    change(0, &TUPLETDEF::slope, 5);
    EXPECT_EQ(shown(), "0 30 5 256 | 10 24 5 256 | 0 30 5 256 | ");
    EXPECT_EQ(state(), kPartlyLinked);
    EXPECT_EQ(in(1, state), kPartlyLinked);
    EXPECT_EQ(in(2, state), kLinked);

    change(0, &TUPLETDEF::slope, 6, true);
    EXPECT_EQ(shown(), "0 30 6 256 | 10 24 5 256 | 0 30 5 256 | ");
    EXPECT_EQ(state(), kUnlinked);
    in(1, [] { TUPLETDEF::SetLinkState(kLinked, kEntry, 0, kLinkPositions); });
    EXPECT_EQ(shown(), "0 30 6 256 | 0 30 6 256 | 0 30 5 256 | ");
    TUPLETDEF::SetLinkState(kLinked, kEntry, 0, kLinkAll);
    EXPECT_EQ(shown(), "0 30 6 256 | 0 30 6 256 | 0 30 6 256 | ");
    EXPECT_EQ(state(), kLinked);
}

TEST_F(LinkedParts, PlaceNumbersAndSpellNotesForThemselves) {
    const auto place = [] {
        MeasNumbIndivPos place;
        place.LoadMeasNumbIndivPosForRegion(1, 1, 1);
        return place.y;
    };
    in(1, [] {
        MeasNumbIndivPos place;
        place.y = 12;
        place.SaveMeasNumbIndivPosForRegion(1, 1, 1);
    });
    EXPECT_THAT((std::array{place(), in(1, place), in(2, place)}), testing::ElementsAre(0, 12, 0));

    const auto is_respelled = [] { return NOTEALTER(1, 1).flags == kNoteIsRespelled; };
    const auto toggle = [] { TENTRY(HENTRY(1)).ToggleSpellEnharmonically(1, true); };
    in(2, toggle);
    EXPECT_THAT((std::array{is_respelled(), in(1, is_respelled), in(2, is_respelled)}),
                testing::ElementsAre(false, false, true));
    in(2, toggle);
    EXPECT_FALSE(NOTEALTER::Exist(1, 1));
}

TEST_F(LinkedParts, MoveItemsOfAMeasureOnSingleStaves) {
    struct Case {
        int16_t part;
        bool item_is_linked, force;
        const char* shown;  // of a new place, then of one that was moved
    };
    const Case kCases[] = {
        {0, true, false, "7 7 7 | 9 9 9 | "}, {0, false, false, "7 7 7 | 9 7 7 | "},
        {0, true, true, "7 7 7 | 9 7 7 | "},  {1, true, false, "0 7 7 | 0 9 7 | "},
        {1, true, true, "7 7 7 | 9 9 9 | "},
    };
    for (const Case& c : kCases) {
        SEPARATES_DYNAMIC::Delete(1);
        std::string shown;
        for (const int16_t horz : {7, 9}) {
            in(c.part, [&] {
                SEPARATES_DYNAMIC place;
                const int16_t inci = place.FindSEPARATES(1, 2, 5);
                EXPECT_EQ(inci, horz == 7 ? -1 : 0);
                place.set_offset(horz, 0);
                place.SaveSEPARATES(1, inci, c.item_is_linked, c.force);
            });
            for (const int16_t part : {0, 1, 2})
                in(part, [&] {
                    SEPARATES_DYNAMIC place;
                    EXPECT_EQ(place.FindSEPARATES(1, 2, 5), 0);
                    shown += std::to_string(place.horz()) + ' ';
                });
            shown += "| ";
        }
        EXPECT_EQ(shown, c.shown) << c.part << c.item_is_linked << c.force;
    }
}

}  // namespace
