#include <gmock/gmock.h>
#include <unistd.h>

#include <cstdlib>

#include "app/plugins/host_table.h"
#include "app/plugins/internal_plug_ins.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "plugins/bundles.h"
#include "support/program.h"

using platform::AlertRecorder;
using platform::FilePath;
using testing::ElementsAre;
using testing::Field;
using testing::HasSubstr;

namespace {

const char* counted(const char* what) {
    const char* count = std::getenv(what);
    return count ? count : "0";
}

TEST(PlugIns, BundlesThatCantBeTrustedOrUsedAreRefusedWithOneMessage) {
    const auto write = [](const FilePath& file, const std::string& bytes) {
        ASSERT_FALSE(platform::replace_file(file, bytes));
    };
    using std::filesystem::perms;
    const struct {
        const char* what;
        const char* flags;
        std::function<void(const FilePath&)> spoil;
        bool used, loaded, ended;
    } cases[] = {
        {"whole", "", {}, true, true, true},
        {"oldest version", "-DVERSION=0x05000001", {}, true, true, true},
        {"older version", "-DVERSION=0x05000000", {}, false, true, true},
        {"newer version", "-DVERSION=0x0D000001", {}, false, true, true},
        {"failing init", "-DINIT=0", {}, false, true, true},
        {"missing entry", "-DWITHOUT_ENTRY", {}, false, true, false},
        {"no marker", "", [&](auto& bundle) { write(bundle / "resources.block", std::string(4, '\0')); },
         false, false, false},
        {"cut block", "",
         [](auto& bundle) {
             const FilePath block = bundle / "resources.block";
             std::filesystem::resize_file(block, std::filesystem::file_size(block) - 1);
         },
         false, false, false},
        {"no code", "", [](auto& bundle) { std::filesystem::remove(bundle / "plugin.so"); }, false, false,
         false},
        {"code that others can write to", "",
         [](auto& bundle) {
             std::filesystem::permissions(bundle / "plugin.so", perms::others_write,
                                          std::filesystem::perm_options::add);
         },
         false, false, false},
        {"folder that other people's group can write to", "",
         [](auto& bundle) {
             constexpr gid_t kDaemons = 1;
             const bool is_given = chown(bundle.c_str(), uid_t(-1), kDaemons) == 0;  // which only root may
             std::filesystem::permissions(bundle, is_given ? perms::group_write : perms::others_write,
                                          std::filesystem::perm_options::add);
         },
         false, false, false},
        {"folder that the owner's own group can write to", "",
         [](auto& bundle) {
             std::filesystem::permissions(bundle, perms::group_write, std::filesystem::perm_options::add);
         },
         true, true, true},
    };
    for (const auto& [what, flags, spoil, used, loaded, ended] : cases) {
        SCOPED_TRACE(what);
        for (const char* count : {"ODD_LOADED", "ODD_ENDED"}) unsetenv(count);
        const FilePath bundle =
            build_bundle("Odd.bundle", "odd.c", std::string("-D_POSIX_C_SOURCE=200809L ") + flags);
        if (spoil) spoil(bundle);
        AlertRecorder recorder;
        LoadInternalPlugin(kTextSearchPlugIn, bundle);
        EXPECT_EQ(GetInternalPlugin(kTextSearchPlugIn) != nullptr, used);
        EXPECT_STREQ(counted("ODD_LOADED"), loaded ? "1" : "0");
        EXPECT_EQ(recorder.alerts.size(), used ? 0 : 1);
        EXPECT_EQ(InvokePlugin(kTextSearchPlugIn, 1), used);
        for (const platform::Alert& alert : recorder.alerts) EXPECT_THAT(alert.text, HasSubstr("Odd.bundle"));
        UnloadInternalPlugins();
        EXPECT_STREQ(counted("ODD_ENDED"), ended ? "1" : "0");
    }
}

TEST(PlugIns, CommandsAreOfferedWithTheirPlugIn) {
    support::Program program;
    constexpr int32_t kFindText = platform::command("TSaR");
    EXPECT_EQ(program.state_of(kFindText), "hidden");
    EXPECT_TRUE(InvokePlugin(kTextSearchPlugIn, 1));
    LoadInternalPlugin(kTextSearchPlugIn, build_bundle("Sample.bundle", "sample/sample.c"));
    EXPECT_EQ(program.state_of(kFindText), "dim");
    program.choose(platform::command("NewD"));
    EXPECT_EQ(program.state_of(kFindText), "enabled");

    constexpr int32_t kHarmonize = platform::command("MEah");
    EXPECT_EQ(program.state_of(kHarmonize), "hidden");
    LoadInternalPlugin(kHarmonyPlugIn, build_bundle("Harmony.bundle", "sample/sample.c"));
    EXPECT_EQ(program.state_of(kHarmonize), "dim");
    program.choose(platform::command("TOSe"));
    program.choose(platform::command("sall"));
    EXPECT_EQ(program.state_of(kHarmonize), "enabled");
}

}  // namespace
