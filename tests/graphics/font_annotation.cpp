#include "engine/graphics/fonts/font_annotation.h"

#include <gtest/gtest.h>

#include "engine/graphics/fonts/character_set.h"
#include "engine/graphics/fonts/font_metrics.h"
#include "platform/files/files.h"

TEST(FontAnnotation, our_music_font_has_the_boxes_of_its_glyphs) {
    ASSERT_TRUE(font_annotations().GetFontAnnotation("quillet music"));
    const CFontMetrics& font = CFontMetrics::of("Quillet Music", CharacterSet::music(), 0);
    for (int code = 33; code < 256; ++code) {
        const platform::Rect ink = font.font().with_size(48).box(font.GetGlyphIndex(code));
        if (font.GetGlyphIndex(code) == 0 || ink.empty()) continue;
        const EFRECT box = GetCharBox(font, code, 48);
        EXPECT_NEAR(box.left, ink.left, 0.05) << code;
        EXPECT_NEAR(box.top, -ink.top, 0.05) << code;
        EXPECT_NEAR(box.right, ink.right, 0.05) << code;
        EXPECT_NEAR(box.bottom, -ink.bottom, 0.05) << code;
    }
}

TEST(FontAnnotation, reads_what_it_writes_and_refuses_damage) {
    FontAnnotation written("Old Notes");
    written.characters[81] = {1, -2, 3, -4, 5, -6};
    written.characters[207].top = 7;
    const std::string segment = written.Write();
    EXPECT_EQ(segment.size(), 102u);

    FontAnnotation read;
    ASSERT_EQ(read.Read(segment), 0);
    EXPECT_EQ(read, written);
    EXPECT_EQ(read.name, "Old Notes");

    const platform::FilePath folder = platform::temporary_folder() / "annotations";
    std::filesystem::create_directories(folder);
    written.file.SetFSSpec(folder / "Old Notes.FAN");
    ASSERT_EQ(written.WriteFile(), 0);
    FontAnnotationList list;
    list.LoadFiles(folder);
    ASSERT_TRUE(list.GetFontAnnotation("old notes"));
    EXPECT_EQ(*list.GetFontAnnotation("old notes"), written);

    for (size_t length = 0; length < segment.size(); ++length)
        EXPECT_EQ(read.Read(segment.substr(0, length)), kFileDamaged);
    std::string endless = segment;
    endless[8] = 0;  // the length of the first record
    EXPECT_EQ(read.Read(endless), kFileDamaged);
    EXPECT_EQ(read, written);  // what was there stays
}
