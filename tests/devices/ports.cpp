// The whole program among the ports of a JACK server of its own.
#include <fcntl.h>
#include <gmock/gmock.h>
#include <sched.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/mount.h>
#include <sys/prctl.h>
#include <sys/wait.h>

#include <atomic>
#include <mutex>

#include "app/devices/menus/device_menus.h"
#include "app/devices/midi/midi_system.h"
#include "app/devices/midi/system_choice.h"
#include "app/devices/ports/messages.h"
#include "app/devices/ports/port_service.h"
#include "app/dialogs/answers.h"
#include "app/dialogs/dialog.h"
#include "app/dialogs/items/items.h"
#include "app/dialogs/items/popups.h"
#include "app/dialogs/messages.h"
#include "app/shell/documents/document.h"
#include "app/shell/documents/document_window.h"
#include "app/shell/life/preferences.h"
#include "engine/playback/run/playback.h"
#include "platform/windows/alerts.h"
#include "platform/windows/menus.h"
#include "support/midi_keyboard.h"
#include "support/no_devices.h"
#include "support/program.h"
#include "support/score_text.h"

namespace {

using platform::command;
using testing::ElementsAre;
using Bytes = std::vector<uint8_t>;

constexpr uint8_t kWheel = 1;

// The program goes on meanwhile.
bool comes_true(const std::function<bool()>& condition, int patience_ms = 10000) {
    const int64_t end = platform::monotonic_ms() + patience_ms;
    platform::Timer look([] {});
    look.repeat(5);
    platform::run_until([&] { return condition() || platform::monotonic_ms() > end; });
    return condition();
}

class JackServer {
public:
    JackServer() {
        if (!has_own_memory()) flock(turn_, LOCK_EX);
        setenv("JACK_DEFAULT_SERVER", name_.c_str(), 1);
        setenv("JACK_NO_AUDIO_RESERVATION", "1", 1);
        start();
        EXPECT_TRUE(comes_true([] { return platform::MidiService::join() != nullptr; }));
    }
    ~JackServer() {
        end();
        support::hide_devices();
        close(turn_);
    }

    void start() {
        if ((process_ = fork())) return;
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        close(STDOUT_FILENO), close(STDERR_FILENO);
        execlp("jackd", "jackd", "-n", name_.c_str(), "-r", "-S", "-p", "32", "-d", "dummy", "-p", "256",
               nullptr);
        _exit(EXIT_FAILURE);
    }
    void end() {
        if (process_ > 0) kill(process_, SIGTERM), waitpid(std::exchange(process_, 0), nullptr, 0);
    }

private:
    const std::string name_ = "quillet-test-" + std::to_string(getpid());
    pid_t process_ = 0;
    // All servers of a user share a database in /dev/shm, and damage it for each other. Who may has a folder
    // that only this process sees; others take turns.
    static bool has_own_memory() {
        static const bool has = !unshare(CLONE_NEWNS) && !mount("", "/", "", MS_REC | MS_PRIVATE, nullptr) &&
                                !mount("tmpfs", "/dev/shm", "tmpfs", 0, nullptr);
        return has;
    }
    const int turn_ =
        open(("/tmp/quillet-jack." + std::to_string(getuid())).c_str(), O_CREAT | O_CLOEXEC, 0600);
};

// A keyboard, and a module that notes which keys it is told to hold.
class Ports : public testing::Test {
protected:
    Ports() { plug_in(); }

    void plug_in() {
        const auto service = platform::MidiService::join();
        keys = service->open("Keys", "out", "");
        module = service->open("Module", "in", "", [this](platform::MidiBytes bytes) {
            const std::lock_guard lock(mutex);
            for (const MIDIPACKET& packet : PacketsOfBytes(bytes)) {
                if (packet.starts_note()) heard.push_back(packet.data1), ++held;
                if (packet.ends_note()) --held;
                if (!packet.starts_note() && packet.data1 == kWheel) wheel_heard = true;
            }
        });
        gCoreMIDIService->LookAtPorts();
    }
    void unplug() { keys.reset(), module.reset(); }

    // The server makes a connection in a later cycle than it grants it; what is sent in between is lost.
    void wait_for_connections() {
        wheel_heard = false;
        EXPECT_TRUE(comes_true([&] {
            keys->send(Bytes{kMidiController, kWheel, 0});
            return wheel_heard.load();
        }));
    }

    void strike(std::initializer_list<uint8_t> chord) {
        for (const uint8_t key : chord) keys->send(Bytes{kMidiNoteOn, key, 80});
        for (const uint8_t key : chord) keys->send(Bytes{kMidiNoteOff, key, 0});
    }
    bool module_has_played(const Bytes& expected) {
        const bool has =
            comes_true([&] { return std::unique_lock(mutex) && heard == expected && held == 0; });
        const std::lock_guard lock(mutex);
        EXPECT_EQ(std::exchange(heard, {}), expected);
        return has;
    }

    static void pick(EDLG dialog, int16_t popup, int32_t entry) {
        SetTamsorPopupByIndex(dialog, popup, entry);
        SendDlgMessage(dialog, WM_COMMAND, popup, kItemHit);
    }
    void set_up(const DialogScripts::Script& script) {
        const DialogScripts scripts({script});
        program.choose(command("MIDs"));
    }
    void map_both() {
        set_up([](EDLG dialog) {
            pick(dialog, 32, 3), pick(dialog, 4, 3);
            EXPECT_EQ(GetTamsorPopupString(dialog, 32), "Keys: out");
            EXPECT_FALSE(IsTamsorPopupItemEnabled(dialog, 5, 3)) << "a device serves one group";
            press(dialog, 1);
        });
        program.choose(command("ISPo"));
    }

    JackServer server;
    platform::AlertRecorder alerts;
    support::Program program;
    std::mutex mutex;
    Bytes heard;
    int held = 0;
    std::atomic<bool> wheel_heard = false;
    std::unique_ptr<platform::MidiPort> keys, module;
};

TEST_F(Ports, AMappedKeyboardWritesAndIsHeardAlsoAfterItWasUnplugged) {
    map_both();
    SaveProgramOptions();
    program.restart();
    Document::OpenDocument({}, kNewFromDefaults);
    const support::Score score("4/4 C | |\ntreble: ", GetActiveDocumentID());
    program.choose(command("ToSE"));
    const auto shows = [&](const std::string& music) {
        return comes_true([&] { return score.text().find(music) != std::string::npos; });
    };

    wait_for_connections();
    support::let_tool_listen();
    strike({60, 63, 67});
    EXPECT_TRUE(shows("8c4+eb4+g4")) << score.text();
    EXPECT_TRUE(module_has_played({60, 63, 67}));
    program.choose(command("undo"));
    EXPECT_THAT(score.text(), testing::Not(testing::HasSubstr("4+")));

    unplug();  // and back before anybody has looked
    plug_in();
    wait_for_connections();
    strike({62});
    EXPECT_TRUE(shows("treble: 8d4")) << score.text();
    EXPECT_TRUE(module_has_played({62}));
    EXPECT_TRUE(playback({.end = {1, 512}}));
    EXPECT_TRUE(module_has_played({62}));
    EXPECT_THAT(alerts.alerts, testing::IsEmpty());
}

TEST_F(Ports, CancelChangesNothingAndAnAbsentDeviceKeepsItsPlace) {
    map_both();
    const CM_PREF before = gCMPref;
    set_up([](EDLG dialog) {
        pick(dialog, 32, 1), press(dialog, 31), press(dialog, 12), SetDlgItemText(dialog, 29, "40");
        EXPECT_EQ(GetTamsorPopupItemString(dialog, 33, 4), "Tamsor Quillet Input 1");
        pick(dialog, 3, 1), press(dialog, 2);
    });
    EXPECT_TRUE(gCMPref == before && gMidiInLatency == 0 && MidiSyncMode == kSyncNone);
    EXPECT_EQ(gCoreMIDIService->endpoints().size(), 2u);

    gCoreMIDIService->EnableVirtualSourcesAndDestinations(true);
    EXPECT_EQ(gCoreMIDIService->endpoints().size(), 10u);
    EXPECT_EQ(DeviceMenu().menu.items.size(), 1u) << "its own outputs lead nowhere";
    gCoreMIDIService->EnableVirtualSourcesAndDestinations(false);

    keys.reset();
    set_up([](EDLG dialog) {
        EXPECT_EQ(GetTamsorPopupItemStyle(dialog, 32, 3), kItalicEntry);
        press(dialog, 1);
    });
    EXPECT_EQ(alerts.alerts.size(), 1u);
    EXPECT_EQ(gCMPref.devices.size(), 2u);
}

TEST_F(Ports, AServerThatEndsAndComesBackIsJoinedAgain) {
    map_both();
    server.end();
    EXPECT_TRUE(comes_true([] { return !platform::MidiService::join(); }));
    for (int more_than_fits = 0; more_than_fits < 5000; ++more_than_fits)
        TransmitPacketNow(MIDIPACKET::Message(0, kMidiController, kSustainPedal, 0));
    unplug();
    gCoreMIDIService->LookAtPorts();
    server.start();
    ASSERT_TRUE(comes_true([] { return platform::MidiService::join() != nullptr; }));
    plug_in();
    wait_for_connections();
    strike({70});
    EXPECT_TRUE(module_has_played({70}));
}

TEST_F(Ports, AreUsedWhenAComputerHasThemOnlyLater) {
    unplug();
    server.end();
    EXPECT_TRUE(comes_true([] { return !platform::MidiService::join(); }));
    program.restart(SaveProgramOptions);
    EXPECT_EQ(gMIDISystem->id(), kNoMidiPorts);
    EXPECT_EQ(alerts.alerts.size(), 1u);
    server.start();
    ASSERT_TRUE(comes_true([] { return platform::MidiService::join() != nullptr; }));
    program.restart(SaveProgramOptions);
    EXPECT_EQ(gMIDISystem->id(), kMidiPorts);
}

TEST(PortNames, LoseTheNumbersThatChange) {
    EXPECT_EQ(platform::lasting_port_name("Keys 49:Keys 49 MIDI 1 24:0"), "Keys 49 MIDI 1");
    EXPECT_EQ(platform::lasting_port_name("a2j:Keys [24] (capture): out"), "a2j: Keys (capture): out");
}

TEST(PortMessages, AllAreReadAndChunksAreJoined) {
    MessageJoiner joiner;
    std::vector<Bytes> read;
    for (const MIDIPACKET& packet : PacketsOfBytes(
             Bytes{5, 0x91, 60, 0xF8, 64, 62, 0, 0xF0, 1, 2, 0xF7, 0xC0, 7, 0xF2, 1, 2, 3, 0x80, 1})) {
        const auto bytes = joiner.BytesOf(packet);
        read.emplace_back(bytes.begin(), bytes.end());
    }
    EXPECT_THAT(read, ElementsAre(Bytes{0xF8}, Bytes{0x91, 60, 64}, Bytes{0x91, 62, 0}, Bytes{0xC0, 7},
                                  Bytes{0xF2, 1, 2}));

    MIDIPACKET first = MIDIPACKET::Message(0, 0xF0, 0xF0, 0x7E), last = MIDIPACKET::Message(0, 0xF0, 9, 0xF7);
    first.set_kind(MIDIPACKET::kFirstChunk), last.set_kind(MIDIPACKET::kLastChunk);
    EXPECT_TRUE(joiner.BytesOf(last).empty());
    EXPECT_TRUE(joiner.BytesOf(first).empty());
    EXPECT_THAT(joiner.BytesOf(last), ElementsAre(0xF0, 0x7E, 9, 0xF7));
}

TEST(StoredDevices, ManyComeBackAndDamagedBlocksChangeNothing) {
    CM_PREF many, read;
    for (int32_t id = 0; id < 70; ++id) many.devices.push_back({.id = -id, .base = 112, .name = "Clavier é"});
    const std::string block = many.MakePrefResource();
    EXPECT_EQ(block.size(), 32u + 70 * 534);
    EXPECT_FALSE(read.UsePrefResource(block.substr(0, block.size() - 1)));
    EXPECT_TRUE(read.UsePrefResource(block) && read == many);

    std::string old(32 + 54, 'x');  // a name without its zero, and a base beyond all channels
    PutNumberInBlock(old, 0, 0x01000001, 4), PutNumberInBlock(old, 30, 1);
    ASSERT_TRUE(read.UsePrefResource(old));
    const MIDI_PREF_DEV_INFO& device = read.devices.at(0);
    EXPECT_TRUE(device.name.size() == 31 && device.userFlags == 1 && device.base == kUnmappedDevice);
}

}  // namespace
