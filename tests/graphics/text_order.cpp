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
