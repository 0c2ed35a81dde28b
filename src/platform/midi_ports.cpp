#include "platform/midi_ports.h"

#include <alsa/asoundlib.h>
#include <dlfcn.h>
#include <jack/jack.h>
#include <rtmidi/RtMidi.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <QRegularExpression>
#include <atomic>
#include <cstring>
#include <filesystem>
#include <map>

namespace platform {

namespace {

constexpr char kMidiWatcher[] = "Tamsor ports";

void ignore_midi_error(RtMidiError::Type, const std::string&, void*) {}
void ignore_alsa_error(const char*, int, const char*, int, const char*, ...) {}
void ignore_jack_message(const char*) {}

bool open_at(RtMidi& port, const std::string& name, const std::string& address) {
    bool failed = false;
    port.setErrorCallback(
        [](RtMidiError::Type, const std::string&, void* flag) { *static_cast<bool*>(flag) = true; }, &failed);
    if (address.empty()) {
        port.openVirtualPort(name);
    } else {
        const unsigned count = port.getPortCount();
        unsigned number = 0;
        while (number < count && port.getPortName(number) != address) ++number;
        failed = number == count;
        if (!failed) port.openPort(number, name);
    }
    port.setErrorCallback(ignore_midi_error);
    return !failed;
}

struct OpenMidiInput final : MidiPort {
    OpenMidiInput(std::shared_ptr<MidiService> of, RtMidi::Api api, const std::string& client,
                  MidiService::Receiver to)
        : service(std::move(of)), receiver(std::move(to)), port(api, client) {
        port.ignoreTypes(false, false, true);
        port.setCallback([](double, std::vector<unsigned char>* message,
                            void* self) { static_cast<OpenMidiInput*>(self)->receiver(*message); },
                         this);
    }

    const std::shared_ptr<MidiService> service;
    const MidiService::Receiver receiver;
    RtMidiIn port;
};

struct OpenMidiOutput final : MidiPort {
    OpenMidiOutput(std::shared_ptr<MidiService> of, RtMidi::Api api, const std::string& client)
        : service(std::move(of)), port(api, client) {}

    // Without a server nobody empties the library's buffer, and it would wait for room for ever.
    void send(MidiBytes message) override {
        if (!service->is_lost()) port.sendMessage(message.data(), message.size());
    }

    const std::shared_ptr<MidiService> service;
    RtMidiOut port;
};

class LibraryService : public MidiService, public std::enable_shared_from_this<LibraryService> {
public:
    explicit LibraryService(RtMidi::Api api) : api_(api) {}

    std::vector<MidiPortInfo> ports(const std::string& own_client) final {
        std::vector<MidiPortInfo> found;
        for (const bool sources : {true, false}) {
            std::map<std::string, int> namesakes;
            for (const std::string& address : addresses(sources)) {
                if (address.starts_with(own_client)) continue;
                std::string name = lasting_port_name(address);
                if (const int nth = ++namesakes[name]; nth > 1) name += " (" + std::to_string(nth) + ')';
                found.push_back({name, address, sources, name.find("Midi Through") != name.npos,
                                 is_connected(address, sources)});
            }
        }
        return found;
    }

    std::unique_ptr<MidiPort> open(const std::string& client, const std::string& name,
                                   const std::string& address, Receiver receiver) final try {
        const auto opened = [&](auto made) -> std::unique_ptr<MidiPort> {
            return open_at(made->port, name, address) ? std::move(made) : nullptr;
        };
        if (is_lost()) return nullptr;
        return receiver ? opened(std::make_unique<OpenMidiInput>(shared_from_this(), api_, client, receiver))
                        : opened(std::make_unique<OpenMidiOutput>(shared_from_this(), api_, client));
    } catch (const RtMidiError&) {
        return nullptr;
    }

private:
    virtual std::vector<std::string> addresses(bool sources) = 0;
    virtual bool is_connected(const std::string& address, bool source) = 0;

    const RtMidi::Api api_;
};

class AlsaService final : public LibraryService {
public:
    static std::shared_ptr<MidiService> reach() try {
        snd_lib_error_set_handler(ignore_alsa_error);
        snd_seq_t* opened = nullptr;
        if (snd_seq_open(&opened, "default", SND_SEQ_OPEN_DUPLEX, SND_SEQ_NONBLOCK) < 0) return nullptr;
        return std::make_shared<AlsaService>(Sequencer(opened, snd_seq_close));
    } catch (const RtMidiError&) {
        return nullptr;
    }

    using Sequencer = std::unique_ptr<snd_seq_t, int (*)(snd_seq_t*)>;
    explicit AlsaService(Sequencer sequencer)
        : LibraryService(RtMidi::LINUX_ALSA), sequencer_(std::move(sequencer)) {
        sources_.setErrorCallback(ignore_midi_error);
        destinations_.setErrorCallback(ignore_midi_error);
    }

    bool is_lost() const override { return false; }

private:
    std::vector<std::string> addresses(bool sources) override {
        RtMidi& side = sources ? static_cast<RtMidi&>(sources_) : destinations_;
        std::vector<std::string> all;
        for (unsigned number = 0, count = side.getPortCount(); number < count; ++number)
            if (std::string address = side.getPortName(number); !address.empty()) all.push_back(address);
        return all;
    }

    bool is_connected(const std::string& address, bool source) override {
        snd_seq_addr_t place;
        snd_seq_port_info_t* info;
        snd_seq_port_info_alloca(&info);
        if (snd_seq_parse_address(sequencer_.get(), &place, address.substr(address.rfind(' ') + 1).c_str()) ||
            snd_seq_get_any_port_info(sequencer_.get(), place.client, place.port, info))
            return true;  // in doubt, what is open stays so
        return (source ? snd_seq_port_info_get_read_use(info) : snd_seq_port_info_get_write_use(info)) > 0;
    }

    Sequencer sequencer_;
    RtMidiIn sources_{RtMidi::LINUX_ALSA, kMidiWatcher};
    RtMidiOut destinations_{RtMidi::LINUX_ALSA, kMidiWatcher};
};

bool somebody_listens_at(const std::string& path) {
    sockaddr_un address{AF_UNIX, {}};
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    const int probe = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    const bool listens = connect(probe, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
    if (probe >= 0) close(probe);
    return listens;
}

const char* setting_or(const char* variable, const char* otherwise) {
    const char* const value = getenv(variable);
    return value && *value ? value : otherwise;
}

// Many desktops have it in place of JACK's own, whose oldest versions lack this call.
bool is_library_of_pipewire() {
    const auto version = reinterpret_cast<const char* (*)()>(dlsym(RTLD_DEFAULT, "jack_get_version_string"));
    return version && strstr(version(), "PipeWire");
}

// Its clients take long to find no server.
bool pipewire_runs() {
    const std::filesystem::path folder =
        setting_or("PIPEWIRE_RUNTIME_DIR", setting_or("XDG_RUNTIME_DIR", "/run/pipewire"));
    return somebody_listens_at(folder / setting_or("PIPEWIRE_REMOTE", "pipewire-0"));
}

// Even a client that finds no server opens a database that all of the person's JACK programs share, and may
// damage it or crash when another does so at that moment. A server that was killed leaves its socket behind.
bool jack_server_runs() {
    if (is_library_of_pipewire()) return pipewire_runs();
    const char* const chosen = getenv("JACK_DEFAULT_SERVER");
    const std::string server = std::string("/dev/shm/jack_") + (chosen ? chosen : "default");
    return somebody_listens_at(server + '_' + std::to_string(getuid()) + "_0") ||
           somebody_listens_at(server + "_0");  // one for all users
}

// A client of its own watches the server: those of the library tell neither of its absence nor of its end.
class JackService final : public LibraryService {
public:
    static std::shared_ptr<MidiService> reach() {
        if (!jack_server_runs()) return nullptr;
        jack_set_error_function(ignore_jack_message);
        jack_set_info_function(ignore_jack_message);
        jack_client_t* client = jack_client_open(kMidiWatcher, JackNoStartServer, nullptr);
        return client ? std::make_shared<JackService>(client) : nullptr;
    }

    explicit JackService(jack_client_t* client) : LibraryService(RtMidi::UNIX_JACK), client_(client) {
        jack_on_shutdown(
            client, [](void* self) { static_cast<JackService*>(self)->lost_ = true; }, this);
    }
    ~JackService() override { jack_client_close(client_); }

    bool is_lost() const override { return lost_; }

private:
    std::vector<std::string> addresses(bool sources) override {
        if (lost_) return {};
        const char** names = jack_get_ports(client_, nullptr, JACK_DEFAULT_MIDI_TYPE,
                                            sources ? JackPortIsOutput : JackPortIsInput);
        std::vector<std::string> all;
        for (const char** name = names; name && *name; ++name) all.emplace_back(*name);
        jack_free(names);
        return all;
    }

    bool is_connected(const std::string& address, bool) override {
        const jack_port_t* port = jack_port_by_name(client_, address.c_str());
        return port && jack_port_connected(port) > 0;
    }

    jack_client_t* const client_;
    std::atomic<bool> lost_ = false;
};

}  // namespace

// A new JACK client frees those of a server that has ended, behind their owners' backs.
std::shared_ptr<MidiService> MidiService::join() {
    static std::weak_ptr<MidiService> shared;
    std::shared_ptr<MidiService> service = shared.lock();
    if (service) return service->is_lost() ? nullptr : service;
    service = AlsaService::reach();
    if (!service) service = JackService::reach();
    shared = service;
    return service;
}

std::string lasting_port_name(const std::string& address) {
    // ALSA's client and port at the end, or the client in brackets where a bridge shows it to JACK.
    static const QRegularExpression kChanging(R"( \d+:\d+$| \[\d+\])");
    const std::string name = QString::fromStdString(address).remove(kChanging).toStdString();
    const size_t colon = name.find(':');
    if (colon == name.npos) return name;
    const std::string client = name.substr(0, colon), port = name.substr(colon + 1);
    return port.starts_with(client) ? port : client + ": " + port;
}

}  // namespace platform
