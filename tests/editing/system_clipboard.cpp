#include "app/editing/clips/system_clipboard.h"

#include <gtest/gtest.h>

using namespace std::string_view_literals;

TEST(SystemClipboard, TheProgramsOwnTextComesBeforePlainText) {
    const SYSTEM_CLIP_SERVICE& clipboard = gSystemClipService;
    ID_TSL_CLIP_TYPE type;
    clipboard.PutClipboardData(kMidiClip, "", true);
    EXPECT_EQ(clipboard.GetClipboardData(kMidiClip), "");
    EXPECT_FALSE(clipboard.GetClipboardText(type));
    EXPECT_EQ(type, kNoClipType);

    clipboard.SetClipboardText("Чай\0"sv, kPlainTextClip);
    EXPECT_EQ(clipboard.GetClipboardText(type), "Чай");
    EXPECT_EQ(type, kPlainTextClip);

    clipboard.SetClipboardText("^\x85\x01\x01\x01\x02tea", kCaretTextClip);
    EXPECT_EQ(clipboard.GetClipboardText(type), "^\x85\x01\x01\x01\x02tea");
    EXPECT_EQ(type, kCaretTextClip);
    EXPECT_EQ(clipboard.GetClipboardData(kPlainTextClip), "Чай");

    clipboard.EmptyClipboard();
    EXPECT_FALSE(clipboard.HasDataType(kMidiClip));
}
