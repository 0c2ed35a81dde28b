#include "engine/graphics/fonts/text_order.h"

#include <gtest/gtest.h>

TEST(TextOrder, is_that_of_the_paper_from_the_left) {
    struct Case {
        std::u16string typed, drawn;
    };
    for (const Case& c : std::initializer_list<Case>{
             {u"אבג (ד) 12!", u"!12 (ד) גבא"},
             {u"Op. 12 אב", u"Op. 12 בא"},
             {u"سلام", u"\uFEE1\uFEFC\uFEB3"},  // two letters in one sign, then one alone
             {u"بَب", u"\uFE90\u064E\uFE91"},    // a vowel sign keeps its form
         })
        EXPECT_EQ(OrderOnPaper(c.typed), c.drawn);
}

TEST(TextOrder, carets_stand_where_the_next_letter_comes) {
    const std::vector<double> as_typed{0, 10, 20, 25, 32}, on_paper{32, 22, 12, 0, 7};
    EXPECT_EQ(CaretsOnPaper(u"אב c", as_typed), on_paper);
    EXPECT_EQ(CaretsOnPaper(u"ab c", as_typed), as_typed);
}
