#include <gmock/gmock.h>

#include <fstream>
#include <random>

#include "app/dialogs/answers.h"
#include "app/dialogs/items/items.h"
#include "app/plugins/dialogs/open_dialogs.h"
#include "platform/controls/form.h"
#include "platform/drawing/images.h"
#include "platform/event_loop.h"
#include "platform/files/resources.h"
#include "platform/robot.h"
#include "platform/windows/alerts.h"
#include "plugins/bundles.h"
#include "support/program.h"
#include "support/support.h"

namespace {

constexpr int16_t kOwnForm = 128, kClassic = 200, kCutShort = 201, kWithControls = 202;
constexpr int16_t kOk = 1, kWords = 3, kField = 4, kCheck = 5, kHidden = 6, kTimer = 7;

// Words of 16 bits and texts, one after the other.
class Resource {
public:
    Resource& words(std::initializer_list<int> values) {
        for (const int value : values) {
            const auto word = int16_t(value);
            bytes.append(reinterpret_cast<const char*>(&word), sizeof word);
        }
        return *this;
    }
    Resource& text(const std::string& text) {
        bytes += char(text.size());
        bytes += text;
        return *this;
    }
    // Of an item list; the rectangle begins with its top.
    Resource& item(std::initializer_list<int> rectangle, char type, const std::string& data) {
        words({0, 0}).words(rectangle);
        bytes += type;
        text(data);
        if (data.size() % 2) bytes += '\0';
        return *this;
    }
    std::string bytes;
};

std::string item_list() {
    return Resource()
        .words({5})
        .item({80, 180, 100, 250}, 4, "OK")
        .item({80, 100, 100, 170}, 4, "Cancel")
        .item({12, 10, 30, 90}, 8, "Steps:")
        .item({12, 96, 28, 140}, 16, "2")
        .item({44, 10, 62, 250}, 5, "Add staccato dots")
        .item({80, 16384 + 10, 100, 16384 + 80}, 4, "More")
        .bytes;
}

void write(const platform::FilePath& file, const std::string& bytes) {
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << bytes;
}

platform::FilePath resources() {
    const platform::FilePath folder = platform::temporary_folder() / "asking";
    write(folder / "carb/0", "");
    write(folder / "dialogs/128-steps.yaml",
          "dialog: 128\ntitle: Move Notes\nrows:\n"
          "  - [{label: 3, text: Steps}, {edit: 4, width: 5}]\n"
          "  - {check: 5, text: Add staccato dots}\n"
          "buttons: [OK, Cancel]\n");
    const auto dialog = [](int list) {
        return Resource().words({0, 0, 112, 262, 5, 0, 0, 0, 0, list}).text("Move Notes").bytes;
    };
    write(folder / "DLOG/200", dialog(300));
    write(folder / "DITL/300", item_list());
    const Resource letters = Resource().words({0, 3, 0, 0, 1, 6, 0, 18, 1, 0, 0, 0, 0, 0, 0, 0, 0}).text("");
    write(folder / "dftb/300", letters.bytes);
    write(folder / "DLOG/201", dialog(301));
    write(folder / "DITL/301", item_list().substr(0, 60));

    constexpr int kUnknown = 999, kBar = 80;
    for (const int definition : {kUnknown, kBar})
        write(folder / "CNTL" / std::to_string(definition),
              Resource().words({0, 0, 0, 0, 50, 0, 100, 0, definition, 0, 0}).text("").bytes);
    write(folder / "DLOG/202", dialog(302));
    write(folder / "DITL/302", Resource()
                                   .words({1})
                                   .item({10, 10, 30, 90}, 7, Resource().words({kUnknown}).bytes)
                                   .item({10, 100, 90, 120}, 7, Resource().words({kBar}).bytes)
                                   .bytes);
    return folder;
}

struct Log {
    bool fields = false;
    int ticks = 0, steps = 0, dots = 0;
    bool ended = false;
};

intptr_t listen(void* dialog, uint32_t message, intptr_t first, intptr_t, void* data) {
    Log& log = *static_cast<Log*>(data);
    switch (message) {
        case PX_DIALOG_BEGINS:
            PX_SetDlgCntlVal(dialog, kField, nullptr, 2, PX_VERSION);
            PX_SetTimer(dialog, kTimer, 1, PX_VERSION);
            return 0;
        case PX_TIMER:
            log.ticks += first == kTimer;
            return 1;
        case PX_ITEM_HIT:
            if (first == kCheck)
                return PX_SetDlgItemVal(dialog, kCheck, PX_CHECK_BOX,
                                        !PX_GetDlgItemVal(dialog, kCheck, PX_CHECK_BOX, PX_VERSION),
                                        PX_VERSION);
            if (first != kOk) return 0;
            log.fields = PX_GetDlgCntl(dialog, kField, PX_VERSION) && !PX_GetDlgCntl(dialog, 99, PX_VERSION);
            log.steps = PX_GetDlgCntlVal(dialog, kField, nullptr, 0, PX_VERSION);
            log.dots = PX_GetDlgItemVal(dialog, kCheck, PX_CHECK_BOX, PX_VERSION);
            PX_EndDialog(dialog, PX_VERSION);
            return 1;
        case PX_DIALOG_ENDS:
            log.ended = true;
            return 0;
    }
    return 0;
}

void use(EDLG dialog) {
    platform::robot::click(*GetDlgItem(dialog, kCheck));
    platform::robot::click(*GetDlgItem(dialog, kField), 0, 2);
    platform::robot::type(U"7");
    platform::robot::click(*GetDlgItem(dialog, kOk));
}

void save_picture(EDLG dialog, const std::string& name) {
    EXPECT_TRUE(dialog.form()->picture().save(support::picture_path(name)));
}

class DialogsOfPlugIns : public testing::Test {
protected:
    support::Program program;
    std::unique_ptr<TmxPlugIn> plug_in = std::make_unique<TmxPlugIn>(
        build_bundle("Asking.bundle", "odd.c", "-D_POSIX_C_SOURCE=200809L", resources()));
    Log log;

    void SetUp() override { ASSERT_TRUE(plug_in->InitPlugin()); }
    intptr_t open(int16_t number, uint16_t kind) {
        const StPlugInCall call(*plug_in, 0);
        return PX_Dialog(number, listen, nullptr, kind, &log, PX_VERSION);
    }
};

TEST_F(DialogsOfPlugIns, AreUsedLikeThoseOfTheProgram) {
    for (const int16_t number : {kOwnForm, kClassic}) {
        SCOPED_TRACE(number);
        log = {};
        DialogScripts scripts({[&](EDLG dialog) {
            platform::run_waiting();
            save_picture(dialog, "plug-in-dialog-" + std::to_string(number));
            use(dialog);
        }});
        EXPECT_EQ(open(number, PX_MODAL_DIALOG), 0);
        EXPECT_EQ(log.steps, 7);
        EXPECT_TRUE(log.fields);
        EXPECT_EQ(log.dots, 1);
        EXPECT_GT(log.ticks, 0);
        EXPECT_TRUE(log.ended);

        log = {};
        const intptr_t handle = open(number, PX_SHOWN_DIALOG);
        const EDLG dialog = DialogOfPlugIn(reinterpret_cast<void*>(handle));
        ASSERT_TRUE(dialog);
        EXPECT_EQ(IsDlgItemVisible(dialog, kHidden), false);
        use(dialog);
        platform::run_waiting();
        EXPECT_EQ(log.steps, 7);
        EXPECT_TRUE(log.ended);
        EXPECT_FALSE(DialogOfPlugIn(reinterpret_cast<void*>(handle)));
    }
    // One that is open goes with its plug-in.
    log = {};
    EXPECT_TRUE(open(kClassic, PX_HIDDEN_DIALOG));
    plug_in.reset();
    EXPECT_TRUE(log.ended);
}

TEST_F(DialogsOfPlugIns, OpenWithControlsThatWeLackAndUprightBars) {
    const EDLG dialog = DialogOfPlugIn(reinterpret_cast<void*>(open(kWithControls, PX_SHOWN_DIALOG)));
    ASSERT_TRUE(dialog);
    platform::run_waiting();
    const platform::Rect bar = dialog.form()->item(2)->bounds();
    const platform::Image picture = dialog.form()->picture();
    const auto dot = [&](double part) {
        return picture.dot(int(bar.left + bar.width() / 2), int(bar.top + bar.height() * part));
    };
    EXPECT_NE(dot(0.25), dot(0.75)) << "it is half full";
    EXPECT_EQ(dot(0.55), dot(0.9));
}

std::vector<int> keys;
intptr_t log_keys(void* dialog, uint32_t message, intptr_t first, intptr_t, void*) {
    if (message != PX_KEY_DOWN) return 0;
    keys.push_back(int(first));
    if (keys.size() == 4) PX_EndDialog(dialog, PX_VERSION);
    return 1;
}
TEST_F(DialogsOfPlugIns, HearOfCharacters) {
    constexpr int kOneOfKeypad = 561;
    keys.clear();
    DialogScripts scripts({[](EDLG) {
        platform::run_waiting();
        platform::robot::type(U"aA1");
        platform::robot::press_key(kOneOfKeypad);
    }});
    const StPlugInCall call(*plug_in, 0);
    PX_Dialog(kOwnForm, log_keys, nullptr, PX_MODAL_DIALOG, &log, PX_VERSION);
    EXPECT_THAT(keys, testing::ElementsAre('a', 'A', '1', '1'));
}

TEST_F(DialogsOfPlugIns, AreNeverThoseOfTheProgram) {
    constexpr int16_t kPasteMultiple = 14110;
    platform::AlertRecorder recorder;
    EXPECT_EQ(open(kPasteMultiple, PX_SHOWN_DIALOG), 0);
    EXPECT_TRUE(recorder.alerts.empty());
    EXPECT_EQ(open(kCutShort, PX_SHOWN_DIALOG), 0);
    EXPECT_EQ(recorder.alerts.size(), 1);
}

// A damaged list is refused, or read as far as it makes sense.
TEST(ClassicDialogs, CanHoldAnyBytes) {
    const support::Program program;
    std::mt19937 random(1);
    constexpr int kDialogs = 100;
    const platform::FilePath folder = platform::temporary_folder() / "damaged";
    for (int i = 1; i <= kDialogs; ++i) {
        std::string list = item_list();
        for (unsigned damage = random() % 6; damage; --damage) list[random() % list.size()] = char(random());
        if (random() % 2) list.resize(random() % list.size());
        write(folder / "DITL" / std::to_string(i), list);
        write(folder / "DLOG" / std::to_string(i),
              Resource().words({0, 0, 99, 99, 5, 0, 0, 0, 0, i}).text("").bytes);
    }
    const platform::AddedResources lent(support::pack_resources(folder));
    for (int16_t i = 1; i <= kDialogs; ++i) platform::Form::read(i);
}

}  // namespace
