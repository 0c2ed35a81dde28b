#include "engine/graphics/display/display_list.h"

#include <gmock/gmock.h>

#include <memory>
#include <set>

#include "engine/graphics/contexts/colors.h"
#include "engine/graphics/contexts/scaling.h"
#include "engine/graphics/paths/curves.h"
#include "support/drawing.h"

using testing::ElementsAre;

namespace {

// Ten measures of two staves, four notes in each: an object for each measure, staff and note. One staff is
// smaller, its notes are blue, and a clip cuts every tenth.
void draw_page() {
    EGraphicsContext& context = GetGraphicsContext();
    context.ResetGraphicsContext();
    for (int16_t measure = 1; measure <= 10; ++measure) {
        const MEAS_MARKER_ADDER measure_mark(measure);
        for (int16_t staff = 1; staff <= 2; ++staff) {
            const INST_MEAS_MARKER_ADDER staff_mark(staff, measure);
            const ESCALING small(GState::CurGState.document_scaling * (staff == 2 ? 0.75f : 1.f));
            const float left = float(measure * 150), bottom = staff == 2 ? 760.f : 300.f;
            {
                const AntialiasScope crisp(false);
                for (int line = 0; line < 5; ++line)
                    context.EGC_Line(left, bottom + 24 * line, left + 150, bottom + 24 * line);
            }
            const SAVECOLOR color;
            if (staff == 2) SetTrueOrvenaColor(ECOLOR_BLUE);
            for (int note = 0; note < 4; ++note) {
                const OBJECT_MARKER_ADDER mark(DLOBJ_ENTRY);
                const float x = left + 10 + 35 * note, y = bottom + 12 * note;
                setfont(kFontNoteheads);
                context.CreateOrvenaPen(kPenWithDocument, OFIX(224));
                const float right = context.EGC_Char(0xCF, x, y);
                const ClipScope clip(note == 3 ? ERECT{OVPU(x), OVPU(y + 70), OVPU(x + 35), OVPU(y - 20)}
                                               : ERECT{-9999, 9999, 9999, -9999});
                context.EGC_Stem(right, y, y + 84, kPenLeftOf);
            }
            setfont(1, 12, kFontItalic);
            context.EGC_String("m" + std::to_string(measure), left, bottom + 140);
        }
        const DPOINT arch[] = {{measure * 150., 450},
                               {measure * 150 + 40., 480},
                               {measure * 150 + 90., 480},
                               {measure * 150 + 130., 440}};
        FSlur(FBezier(arch), {0, 10}, {0, 10}, 1).DrawSlur();
    }
}

// Another page, a hundred dots to the right and below at 100 %.
void draw_next_page(float percent) {
    GState& s = GState::CurGState;
    const DUNIT shift = DUNIT(percent);
    s.SetDeviceUpperLeft(s.device_left + shift, s.device_top + shift);
    DISPLIST::AddToDisplayList(DLDATA_SETHARDISPS{shift, shift});
    draw_page();
    s.SetDeviceUpperLeft(s.device_left - shift, s.device_top - shift);
    DISPLIST::AddToDisplayList(DLDATA_SETHARDISPS{0, 0});
}

// Where the notehead of a note in measure 4 lies, in the document.
FPOINT notehead(int staff, int note) {
    const float scale = staff == 2 ? 0.75f : 1;
    return {(600 + 10 + 35 * note + 14) * scale, ((staff == 2 ? 760 : 300) + 12 * note) * scale};
}

// The page in a window that is scrolled to the middle of it.
class Window {
public:
    explicit Window(float percent) : drawing_(900, 700, percent) {
        GState& s = GState::CurGState;
        s.SetDeviceUpperLeft(DUNIT(-2 * percent), DUNIT(0.2 * percent));
    }
    const platform::Image& image() const { return drawing_.image(); }
    void save(const std::string& name) const { drawing_.save(name); }

private:
    support::Drawing drawing_;
};

int differing_dots(const platform::Image& a, const platform::Image& b) {
    int count = 0;
    for (int y = 0; y < a.height(); ++y)
        for (int x = 0; x < a.width(); ++x) count += a.dot(x, y) != b.dot(x, y);
    return count;
}

std::unique_ptr<DISPLIST> recorded_page() {
    auto list = std::make_unique<DISPLIST>();
    const Window window(100);
    list->StartRecording(10000);
    draw_page();
    EXPECT_TRUE(list->StopRecording());
    return list;
}

EHPOINT device(float x, float y) {
    const platform::Point p = HardContext().place(x, y);
    return {DUNIT(p.y), DUNIT(p.x)};
}

}  // namespace

TEST(DisplayList, plays_at_any_scale_and_place_what_drawing_there_shows) {
    const auto list = recorded_page();
    {
        const Window window(200);  // zoomed in meanwhile
        list->StartRecording(20000);
        draw_next_page(200);
        list->StopRecording();
    }
    const EHRECT whole{0, 0, 9999, 9999}, part{60, 90, 130, 200};
    for (const float percent : {100.f, 200.f, 73.f}) {
        for (const EHRECT& clip : {whole, part}) {
            const Window drawn(percent);
            HardContext().DoClip(clip);
            draw_page();
            draw_next_page(percent);
            const Window played(percent);
            HardContext().DoClip(clip);
            EXPECT_TRUE(list->PlayDisplayList(int32_t(percent * 100)));
            if (clip == whole) played.save("display_list_" + std::to_string(int(percent)));
            EXPECT_EQ(differing_dots(drawn.image(), played.image()), 0) << percent;
        }
    }
}

TEST(DisplayList, clicks_hit_the_same_objects_at_any_scale) {
    const auto list = recorded_page();
    std::vector<uint32_t> hit;
    for (const float percent : {100.f, 200.f}) {
        const Window window(percent);
        std::vector<uint32_t> now;
        for (const int staff : {1, 2}) {
            for (int note = 0; note < 4; ++note) {
                const FPOINT place = notehead(staff, note);
                now.push_back(list->FindObjectAt(int32_t(percent * 100), device(place.x, place.y)));
            }
        }
        if (hit.empty()) hit = now;
        EXPECT_EQ(now, hit);
        EXPECT_EQ(list->FindObjectAt(int32_t(percent * 100), device(600, 1)), 0u);
    }
    ObjInfo staff, measure, note;
    ASSERT_TRUE(list->GetParentObject(2, 4, -1, staff));
    ASSERT_TRUE(list->GetParentObject(0, 4, -1, measure));
    for (size_t i = 0; i < hit.size(); ++i) {
        ASSERT_TRUE(list->GetObjectInfo(hit[i], note));
        EXPECT_EQ(note.code, DLOBJ_ENTRY);
        EXPECT_TRUE(note.start > measure.start && note.end < measure.end);
        EXPECT_EQ(note.start > staff.start && note.end < staff.end, i >= 4);
    }
    EXPECT_EQ(std::set<uint32_t>(hit.begin(), hit.end()).size(), 8u);
}

TEST(DisplayList, objects_are_selected_moved_recoloured_and_deleted) {
    DISPLIST list;
    support::Drawing drawing(200, 100);
    EGraphicsContext& context = GetGraphicsContext();
    const auto box = [&context](int x, uint32_t id = 0) {
        const OBJECT_MARKER_ADDER mark(DLOBJ_GRAPHIC, id);
        context.EGC_Rectangle(OVPU(x), OVPU(40), OVPU(20), OVPU(20), 0, true);
        return mark.id();
    };
    // Which of four places are dark, after the list was played.
    const auto shown = [&](PDL_MODE mode = PDL_ALL, const ECOLOR* color = nullptr) {
        context.EGC_Rectangle(OVPU(-10), OVPU(-10), OVPU(300), OVPU(300), 0, true, 100);
        list.PlayDisplayList(10000, mode, color);
        std::string dark;
        for (const int x : {20, 60, 100, 140}) {
            const platform::Color dot = drawing.dot(OVPU(x), 50);
            dark += dot == platform::kWhite ? '.' : dot == platform::kBlack ? 'x' : 'c';
        }
        return dark;
    };

    list.StartRecording(10000);
    uint32_t outer, inner;
    {
        const MEAS_MARKER_ADDER measure(7);
        outer = measure.id();
        box(10);
        inner = box(50);
    }
    const int32_t before = list.GetDispListSize();
    const uint32_t later = box(90);
    std::vector<uint32_t> ids;
    list.GetObjectIDList(before, 0, ids);
    EXPECT_THAT(ids, ElementsAre(later));
    EXPECT_TRUE(list.StopRecording());

    EXPECT_EQ(shown(), "xxx.");
    EXPECT_EQ(shown(PDL_ALL, &ECOLOR_RED), "ccc.");
    EXPECT_EQ(shown(PDL_SELECTED), "....");
    list.SelectObject(inner);
    EXPECT_EQ(shown(PDL_SELECTED), ".x..");
    EXPECT_EQ(shown(PDL_UNSELECTED), "x.x.");

    // Twenty dots are 80 OVPU. Of the whole measure only what is selected moves.
    EXPECT_TRUE(list.OffsetObject(outer, 20, 0, &ECOLOR_RED));
    EXPECT_EQ(shown(), "x.xc");
    EXPECT_FALSE(list.OffsetObject(outer, 0, 0, &ECOLOR_BLUE));

    // Drawn anew it stays selected, and where it is drawn; then it goes with its measure.
    list.ResumeRecording();
    EXPECT_EQ(box(50, inner), inner);
    list.StopRecording();
    EXPECT_EQ(shown(PDL_SELECTED), ".x..");
    EXPECT_TRUE(list.MoveObjectIntoParentObject(inner, 0, 7, -1));
    EXPECT_FALSE(list.MoveObjectIntoParentObject(inner, 0, 7, -1));
    EXPECT_FALSE(list.MoveObjectIntoParentObject(outer, 0, 7, -1));
    EXPECT_EQ(shown(), "xxx.");
    list.DeselectObject(0);
    EXPECT_TRUE(list.SelectObjectAtOffset(list.FindMeasMarkerObjectOffset(7)));
    EXPECT_EQ(shown(PDL_UNSELECTED), "..x.");
    list.DeleteSelectedObjects();
    EXPECT_EQ(shown(), "..x.");
    EXPECT_EQ(list.FindMeasMarkerObjectOffset(7), -1);
    EXPECT_FALSE(list.DeleteObject(0));
    EXPECT_EQ(shown(), "....");
}

TEST(DisplayList, deleting_leaves_the_rest_as_it_was) {
    const auto list = recorded_page();
    const int32_t size = list->GetDispListSize();
    const auto play = [&list](PDL_MODE mode) {
        const Window window(100);
        list->PlayDisplayList(10000, mode);
        return window.image();
    };
    const auto delete_selected = [&] {
        const platform::Image before = play(PDL_UNSELECTED);
        list->DeleteSelectedObjects();
        EXPECT_EQ(differing_dots(before, play(PDL_ALL)), 0);
    };
    std::vector<uint32_t> ids;
    list->GetObjectIDList(0, 0, ids);
    for (const uint32_t id : ids) {
        ObjInfo object;
        if (list->GetObjectInfo(id, object) && object.code == DLOBJ_ENTRY) list->SelectObject(id);
    }
    delete_selected();
    EXPECT_LT(list->GetDispListSize(), size / 2);  // their room is free again
    EXPECT_TRUE(list->SelectObjectAtOffset(list->FindInstMeasMarkerObjectOffset(2, 8)));
    EXPECT_TRUE(list->SelectObjectAtOffset(list->FindMeasMarkerObjectOffset(9)));
    delete_selected();
    EXPECT_EQ(list->FindInstMeasMarkerObjectOffset(1, 9), -1);
    EXPECT_GE(list->FindInstMeasMarkerObjectOffset(1, 8), 0);
}

TEST(DisplayList, a_list_that_dies_while_it_records_leaves_nothing_behind) {
    const support::Drawing drawing(100, 100);
    DISPLIST next;
    auto list = std::make_unique<DISPLIST>();
    list->StartRecording(10000);
    {
        const OBJECT_MARKER_ADDER mark(DLOBJ_ENTRY);
        next.StartRecording(10000);  // ignored while another list records
        EXPECT_EQ(next.GetMode(), DISPLIST::kIdle);
        list.reset();
        GetGraphicsContext().EGC_Line(OVPU(0), OVPU(0), OVPU(10), OVPU(10));
        next.StartRecording(10000);
    }
    EXPECT_EQ(next.GetDispListSize(), 0);
    const MeasureScope measure;
    GetGraphicsContext().EGC_Line(OVPU(0), OVPU(0), OVPU(10), OVPU(10));
    EXPECT_FALSE(next.StopRecording());
}
