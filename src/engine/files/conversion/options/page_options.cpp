#include <cstring>

#include "engine/files/conversion/options/option_words.h"
#include "engine/files/conversion/options/page_steps.h"
#include "engine/layout/pages/linked_parts.h"
#include "engine/records/part_extraction.h"
#include "engine/records/rounding.h"
#include "engine/records/tags.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/136-old-documents.h"

using namespace option_places;
using namespace conversion;

// The page format of a document and of its parts.

namespace {

int16_t top_of_score() { return saturated<int16_t>(IULIST(kScoreStaves).GetTopStaffSepar().value); }

}  // namespace

// The room above the top staff lay in the list of staves; now it belongs to the systems. The first system and
// the first page have values of their own, which were added to those of the others.
void ConvertPageFormatForScore_TmxR6(Conversion&) {
    const int16_t above_staff = top_of_score();
    const auto old = [](const Word& place) { return place.load().value_or(0); };
    const int32_t top = old(word(31, 0)), left = old(word(31, 1)), page_top = old(word(30, 0));
    const bool has_first_page_top = old(word(16, 5)) != 0;
    const auto add = [](const Word& place, int32_t more) {
        change_option(place, [more](int32_t value) { return saturated<int16_t>(value + more); });
    };

    set_option(word(15, 4), top);  // between systems
    set_option(word(15, 5), 0);
    add(word(17, 0), above_staff + top);
    add(word(17, 1), left);
    add(word(16, 5), page_top);
    set_option(word(31, 0), above_staff);
    set_option(word(27, 5), true);
    if (has_first_page_top) set_option(word(27, 4), true);
}

namespace {

constexpr int16_t kPartsPagesTag = 91;

struct OldPartsPages {
    int32_t height, width;
    int16_t percent;
    PageMargins left_page, right_page;
    int16_t system_top, system_left, system_bottom, system_right;
    int16_t facing_pages;
    int16_t first_page_top, first_system_top, first_system_left;  // added to those of the others
    int16_t kept[17];
    ORVENAFONT fonts[2];
    int16_t last;

    static constexpr size_t kBytes = 90;
};
static_assert(offsetof(OldPartsPages, last) + sizeof(int16_t) == OldPartsPages::kBytes);

struct PartsPages {
    int32_t height, width;
    int16_t percent;
    PageMargins left_page, right_page;
    int16_t system_top, system_left, system_bottom, system_right, system_distance;
    int16_t facing_pages, use_first_system, use_first_page_top;
    int16_t first_page_top, first_system_top, first_system_left, first_system_distance;
    int16_t kept[17];
    ORVENAFONT fonts[2];
    int16_t last[2];
};
static_assert(sizeof(PartsPages) == 100);

}  // namespace

void ConvertPageFormatForParts_TmxR6(Conversion&) {
    OldPartsPages old;
    if (!UnpackOtherBank(kOptionsCmper, kPartsPagesTag, &old, OldPartsPages::kBytes)) return;
    const auto sum = [](auto... values) { return saturated<int16_t>((int32_t{values} + ...)); };
    const int16_t above_staff = top_of_score();
    PartsPages pages{.height = old.height,
                     .width = old.width,
                     .percent = old.percent,
                     .left_page = old.left_page,
                     .right_page = old.right_page,
                     .system_top = above_staff,
                     .system_left = old.system_left,
                     .system_bottom = old.system_bottom,
                     .system_right = old.system_right,
                     .system_distance = old.system_top,
                     .facing_pages = old.facing_pages,
                     .use_first_system = true,
                     .use_first_page_top = old.first_page_top != 0,
                     .first_page_top = sum(old.first_page_top, old.left_page.top),
                     .first_system_top = sum(above_staff, old.system_top, old.first_system_top),
                     .first_system_left = sum(old.system_left, old.first_system_left),
                     .first_system_distance = 0,
                     .kept = {},
                     .fonts = {old.fonts[0], old.fonts[1]},
                     .last = {old.last, 1}};
    std::memcpy(pages.kept, old.kept, sizeof pages.kept);
    SaveArrayToOthers(kPartsPagesTag, kOptionsCmper, 0, &pages, sizeof pages);
}

void TellAboutPageFormat_TmxR6(Conversion&) { TmxMessageBox(nullptr, kNoteSign, kPageFormatNotConverted); }

// Spacing got four values.
void ConvertLayoutOptions_TmxR10v4(Conversion&) {
    constexpr int16_t kLayoutTag = 108;
    constexpr size_t kWordsThen = 13;
    int16_t words[17] = {};
    if (!UnpackOtherBank(kOptionsCmper, kLayoutTag, words, kWordsThen * sizeof words[0])) return;
    std::ranges::copy(std::initializer_list<int16_t>{84, 12, 0, 2}, words + kWordsThen);
    SaveArrayToOthers(kLayoutTag, kOptionsCmper, 0, words, sizeof words);
}

// What the score's views show became a matter of each part.
void ConvertGlobals_TmxR12b24(Conversion&) {
    constexpr int kStudioStavesThen = 65400;
    const bool transposes = word(26, 0).load().value_or(true) != 0;
    write_options(kPartGlobalsTag,
                  {transposes, kScoreStaves, kStudioStavesThen, word(37, 4).load().value_or(kScoreStaves)});
}

void ConvertScorePartDefinition_TmxR12b46(Conversion&) {
    const StUnpackedOptions options;
    InitializeScorePart({});
}
