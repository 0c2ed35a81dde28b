// The clips of the score's audio track, as records that follow their measures.
#include <gmock/gmock.h>

#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/editing/measures/measure_shift.h"
#include "app/shell/documents/document.h"
#include "engine/records/staff_lists.h"
#include "engine/score/performance/audio_clips.h"
#include "engine/score/staves/staff_slots.h"
#include "engine/store/undo/edits.h"
#include "engine/store/undo/undo_commands.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event.h"
#include "platform/robot.h"
#include "platform/windows/menus.h"
#include "support/program.h"
#include "support/support.h"

namespace {

using platform::command;

TEST(AudioClips, StandInTheirMeasureAndGoWithTheirTrack) {
    support::Program program;
    Document::OpenDocument({}, kNewFromDefaultFile);
    program.choose(command("AuAD"));
    EXPECT_EQ(program.state_of(command("AuAt")), "dim");

    constexpr uint32_t kClip = 0x30007;
    const int16_t track = GetInstFromIUSlot(kStudioStaves, 2, kAudioTrack);
    ASSERT_GT(track, 0);
    AudioClip clip;
    clip.records[3].words[4] = 5;
    AudioClipOduAttacher place;
    place.set_clip(kClip);
    place.SetAttachmentMeasPoint({2, 512});
    Edit edit(1);
    clip.SaveAudioClip(kClip);
    EXPECT_EQ(place.SaveAudioClipOduAttacher({track, 2, -1}), 0);
    EXPECT_EQ(place.SaveAudioClipOduAttacher({track, 3, -1}), 0);
    InsertMeasuresAndShiftRecords(3, 4);
    edit.end();
    ASSERT_EQ(CountAudioClipAttachers(0, 0, true), 1);

    std::string shown;
    const DialogScripts scripts({[&](EDLG dialog) {
        shown = GetDlgItemText(dialog, 3);
        dialog.form()->picture().save(support::picture_path("audio-clip"));
        platform::robot::press_key(platform::kReturnKey);
    }});
    program.choose(command("AuAt"));
    EXPECT_EQ(shown, "7");

    program.choose(command("AuAD"));
    EXPECT_FALSE(AudioClip().LoadAudioClip(kClip));
    EXPECT_EQ(program.state_of(command("AuAt")), "dim");
    TamsorUndo();
    AudioClipOduAttacher::Key key;
    ASSERT_TRUE(AudioClipOduAttacher::Sweep(key) && place.LoadAudioClipOduAttacher(key));
    EXPECT_EQ(place.GetAttachmentMeasPoint(), MEASPOINT(7, 512));
    EXPECT_TRUE(clip.LoadAudioClip(place.clip()));
    EXPECT_EQ(clip.records[3].words[4], 5);
}

}  // namespace
