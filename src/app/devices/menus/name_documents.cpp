#include "app/devices/menus/name_documents.h"

#include <strings.h>

#include <algorithm>
#include <charconv>
#include <map>

#include "engine/score/performance/midi_expressions.h"
#include "engine/utility/asks.h"
#include "engine/utility/files/file_types.h"
#include "platform/files/xml.h"

namespace {

using platform::XmlElement;

struct IgnoringCase {
    bool operator()(const std::string& a, const std::string& b) const {
        return strcasecmp(a.c_str(), b.c_str()) < 0;
    }
};
bool same_name(std::string_view a, std::string_view b) {
    return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

// Nothing when it is missing, or no number from 0 to 127.
std::optional<uint8_t> midi_number(const XmlElement& element, std::string_view attribute) {
    std::string_view text = element.attribute(attribute).value_or("");
    while (text.starts_with(' ')) text.remove_prefix(1);
    int number = -1;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number >= 0 && number <= 127 ? std::optional(uint8_t(number)) : std::nullopt;
}

// How the messages so far choose a sound.
struct SoundChoice {
    enum Kind { kAsPatch, kByOtherMessages, kUnsound } kind = kAsPatch;
    TMX_PATCH patch = {};
};

class UMIDICommandsLogger : public UMidiLogger {
public:
    // Those of a bank are followed by the program change of each patch.
    SoundChoice Follow(const XmlElement& commands, SoundChoice before, bool of_bank) {
        bool ends_in_program = false;
        for (const XmlElement& message : commands.children) {
            const bool is_program = message.name == "ProgramChange";
            if (!is_program && message.name != "ControlChange") break;
            const auto first = midi_number(message, is_program ? "Number" : "Control");
            const auto second = is_program ? uint8_t(0) : midi_number(message, "Value");
            if (!first || !second) return {SoundChoice::kUnsound};
            Log(is_program ? MidiExprs::kProgram : MidiExprs::kController, *first, *second);
            ends_in_program = is_program;
        }
        if (of_bank || !ends_in_program) Log(MidiExprs::kProgram, 0, 0);

        if (bank_selects_ > 1 || other_messages_ > 0) return {SoundChoice::kByOtherMessages};
        if (bank_selects_ == 1) return {SoundChoice::kAsPatch, lastPatch};
        before.patch.SetPatchPC(uint8_t(saved[0].data1));
        return before;
    }

private:
    void Log(uint8_t status, uint8_t data1, uint8_t data2) { LogMidiExprs({ODU(), status, data1, data2}); }
    void ProcessFullBankSelectData(const TMX_PATCH& patch) override { lastPatch = patch, ++bank_selects_; }
    void ProcessSavedMidiExprs() override { other_messages_ += savedCount; }

    int bank_selects_ = 0, other_messages_ = 0;
};

class BankReader {
public:
    BankReader(const XmlElement& root, int16_t channel) : channel_(channel) {
        FindLists(root);
        ReadBanksIn(root);
    }

    std::vector<NamedBank> banks;

private:
    // Banks may share a list, so a small file can name very many patches.
    static constexpr size_t kMostBanks = 2048, kMostPatches = 65536;

    void FindLists(const XmlElement& element) {
        if (const auto name = element.attribute("Name"); name && element.name == "PatchNameList")
            lists_.emplace(*name, &element);
        for (const XmlElement& child : element.children) FindLists(child);
    }

    void ReadBanksIn(const XmlElement& element) {
        bool available = true;
        for (const XmlElement& child : element.children) {
            if (child.name == "AvailableForChannels")
                available = available && !Excludes(child);
            else if (child.name != "PatchBank")
                ReadBanksIn(child);
            else if (available && banks.size() < kMostBanks)
                ReadBank(child);
        }
    }

    bool Excludes(const XmlElement& channels) const {
        return std::ranges::any_of(channels.children, [this](const XmlElement& entry) {
            return entry.name == "AvailableChannel" && midi_number(entry, "Channel") == channel_ + 1 &&
                   same_name(entry.attribute("Available").value_or(""), "false");
        });
    }

    void ReadBank(const XmlElement& bank) {
        banks.push_back({std::string(bank.attribute("Name").value_or(std::to_string(banks.size() + 1)))});
        SoundChoice choice;
        for (const XmlElement& child : bank.children) {
            if (child.name == "MIDICommands") choice = UMIDICommandsLogger().Follow(child, {}, true);
            if (child.name == "PatchNameList") ReadList(child, choice);
            if (child.name != "UsesPatchNameList") continue;
            const auto list = lists_.find(std::string(child.attribute("Name").value_or("")));
            if (list != lists_.end()) ReadList(*list->second, choice);
        }
    }

    void ReadList(const XmlElement& list, SoundChoice of_bank) {
        for (const XmlElement& patch : list.children) {
            if (++patches_ > kMostPatches) return;
            if (patch.name == "Patch") ReadPatch(patch, of_bank);
        }
    }

    void ReadPatch(const XmlElement& patch, SoundChoice choice) {
        for (const XmlElement& child : patch.children)
            if (child.name == "PatchMIDICommands")
                choice = UMIDICommandsLogger().Follow(child, choice, false);
        const std::optional<uint8_t> program = midi_number(patch, "ProgramChange");
        if (choice.kind == SoundChoice::kUnsound || (!program && patch.attribute("ProgramChange"))) return;
        if (program) choice.patch.SetPatchPC(*program);

        const auto number = patch.attribute("Number"), name = patch.attribute("Name");
        banks.back().patches.push_back(
            {number && name ? std::string(*number) + ' ' + std::string(*name)
                            : std::string(number.value_or(name.value_or("???"))),
             choice.kind == SoundChoice::kAsPatch ? std::optional(choice.patch) : std::nullopt});
    }

    const int16_t channel_;
    std::map<std::string, const XmlElement*, IgnoringCase> lists_;
    size_t patches_ = 0;
};

}  // namespace

std::vector<NamedBank> ReadPatchBanks(const FSSpec& document, int16_t channel) {
    const std::optional<XmlElement> root = platform::read_xml(document);
    return root ? BankReader(*root, channel).banks : std::vector<NamedBank>();
}

FSSpec GeneralMidiNames(bool with_level_2) {
    FolderSpec folder;
    GetInitialFolder(folder, kComponentFilesFolder, true);
    return folder / (with_level_2 ? "General MIDI 1 and 2.midnam" : "General MIDI.midnam");
}

FSSpec FindNameDocument(const std::string& maker, const std::string& model) {
    namespace files = std::filesystem;
    if (maker.empty() || model.empty()) return GeneralMidiNames(true);
    const FSSpec name = FSSpec(model + ".midnam").filename();
    for (const FolderSpec& data : {platform::data_folder(), platform::installed_data_folder()}) {
        std::error_code failed, missing;
        for (files::recursive_directory_iterator
                 at(data / "MIDI Devices", files::directory_options::skip_permission_denied, failed),
             end;
             !failed && at != end; at.increment(failed))
            if (same_name(at->path().filename().string(), maker) &&
                files::is_regular_file(at->path() / name, missing))
                return at->path() / name;
    }
    return GeneralMidiNames(true);
}
