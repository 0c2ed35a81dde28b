#include <gtest/gtest.h>

#include <cstdlib>

#include "engine/reports/page.h"
#include "platform/drawing/images.h"
#include "support/score_picture.h"
#include "support/score_text.h"
#include "support/support.h"

// The first page of each score looks as the picture beside it in tests/scores. When a change is meant, look
// at the new picture closely and put it in the place of the old one.

namespace {

constexpr float kPercent = 200;
// Pictures are compared by the ink in squares of half a space: other smoothing changes that little, a
// missing stem or a step higher much.
constexpr int kSquare = 6, kMostDifference = 40;  // dots; of 255

platform::Image squares_of(const std::string& path) {
    const platform::Image image = platform::Image::load(path).value_or(platform::Image());
    return image.scaled(image.width() / kSquare, image.height() / kSquare);
}

class KeptPages : public testing::TestWithParam<std::string> {};

TEST_P(KeptPages, LookAsBefore) {
    const std::string file = "tests/scores/" + GetParam(), name = "kept-" + GetParam();
    const support::StNewDocumentOptions options;
    const support::StPaperLook look;
    const support::Score score(support::read_score(file + ".txt"));
    support::space_music();
    EPage page;
    ASSERT_TRUE(support::draw_page(page, 1, kPercent, name));

    const platform::Image kept = squares_of(file + ".png"), drawn = squares_of(support::picture_path(name));
    ASSERT_FALSE(kept.empty());
    ASSERT_TRUE(kept.width() == drawn.width() && kept.height() == drawn.height());
    for (int y = 0; y < kept.height(); ++y)
        for (int x = 0; x < kept.width(); ++x)
            ASSERT_LE(std::abs(kept.dot(x, y).green - drawn.dot(x, y).green), kMostDifference)
                << "at " << x * kSquare << ", " << y * kSquare << " of " << support::picture_path(name);
}

INSTANTIATE_TEST_SUITE_P(, KeptPages,
                         testing::Values("invention", "song", "beams", "voices", "slurs", "staves", "signs",
                                         "lead_sheet", "ossias"),
                         [](const auto& info) { return info.param; });

}  // namespace
