#include "app/plugins/internal_plug_ins.h"

#include <map>
#include <memory>

#include "app/mixer/transport/lively.h"
#include "app/plugins/plug_in.h"
#include "app/shell/life/start_up.h"
#include "engine/utility/files/file_object.h"
#include "engine/utility/message_box.h"
#include "engine/utility/texts/texts.h"
#include "texts/10255-plug-ins.h"

namespace {

struct InternalPlugin {
    std::string bundle_name;
    std::unique_ptr<TmxPlugIn> plug_in;  // null: the bundle can't be used
};
std::map<INTERNAL_PLUGIN_ID, InternalPlugin> internal_plug_ins;

void tell_of_missing(const InternalPlugin& slot) {
    TmxMessageBox(nullptr, kStopSign, kPlugInNotUsed, slot.bundle_name);
}

bool invoke_lively_playback(LivelyCommand command) { return InvokePlugin(kLivelyPlaybackPlugIn, command); }

void initialize_internal_plug_ins() {
    const platform::FilePath bundle = platform::program_folder() / "LP.bundle";
    std::error_code error;
    if (std::filesystem::exists(std::filesystem::symlink_status(bundle, error)))
        LoadInternalPlugin(kLivelyPlaybackPlugIn, bundle);
}

const StartUpStep kInternalPlugIns(Stage::kEngine, initialize_internal_plug_ins, UnloadInternalPlugins);

}  // namespace

void LoadInternalPlugin(INTERNAL_PLUGIN_ID id, const platform::FilePath& bundle) {
    InternalPlugin& slot = internal_plug_ins[id];
    slot = {bundle.filename(), nullptr};
    auto plug_in = std::make_unique<TmxPlugIn>(bundle);
    if (!plug_in->InitPlugin()) return tell_of_missing(slot);
    slot.plug_in = std::move(plug_in);
    if (id == kLivelyPlaybackPlugIn) LivelyPlaybackPlugin = invoke_lively_playback;
}

void UnloadInternalPlugins() {
    LivelyPlaybackPlugin = nullptr;
    internal_plug_ins.clear();
}

TmxPlugIn* GetInternalPlugin(INTERNAL_PLUGIN_ID id) {
    const auto slot = internal_plug_ins.find(id);
    return slot == internal_plug_ins.end() ? nullptr : slot->second.plug_in.get();
}

bool InvokePlugin(INTERNAL_PLUGIN_ID id, int16_t command, const ORVENAFILE* file) {
    const auto slot = internal_plug_ins.find(id);
    if (slot == internal_plug_ins.end()) return true;
    TmxPlugIn* plug_in = slot->second.plug_in.get();
    if (!plug_in) {
        tell_of_missing(slot->second);
        return false;
    }
    if (command >= 0) return plug_in->Invoke(command);
    return command == kImportFile && id == kMusicXmlPlugIn && file && plug_in->Import(*file);
}
