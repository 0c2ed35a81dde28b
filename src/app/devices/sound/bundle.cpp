#include "app/devices/sound/bundle.h"

#include <cstdlib>
#include <mutex>
#include <optional>

#include "platform/files/shared_library.h"

namespace Brightplay {

namespace {

struct BundleBinding {
    std::mutex mutex;
    int instances = 0;
    std::optional<platform::SharedLibrary> library;
    std::optional<WAVBOX::Functions> functions;
    std::optional<WAVBOX::SoundFunctions> sound_functions;

    // `bind_all` fills the table and answers whether every name was there.
    template <class Table>
    const Table* bound(std::optional<Table>& table,
                       bool (*bind_all)(const platform::SharedLibrary&, Table&)) {
        const std::lock_guard lock(mutex);
        if (table) return &*table;
        if (!library) library.emplace(platform::program_folder() / "Wavbox.bundle");
        if (bind_all(*library, table.emplace())) return &*table;
        table.reset();
        if (!functions && !sound_functions) library.reset();
        return nullptr;
    }
};

// Never destroyed: instances at file level may outlive any other static object.
BundleBinding& bundle_binding() {
    static BundleBinding* const binding = new BundleBinding;
    return *binding;
}

#define AND_BOUND(name) &&library.bind(table.name, "WAVBOX_" #name)
bool bind_functions(const platform::SharedLibrary& library, WAVBOX::Functions& table) {
    return true WAVBOX_FUNCTIONS(AND_BOUND);
}
bool bind_sound_functions(const platform::SharedLibrary& library, WAVBOX::SoundFunctions& table) {
    return true WAVBOX_SOUND_FUNCTIONS(AND_BOUND);
}
#undef AND_BOUND

}  // namespace

WAVBOX::WAVBOX() {
    const std::lock_guard lock(bundle_binding().mutex);
    ++bundle_binding().instances;
}

WAVBOX::~WAVBOX() {
    BundleBinding& binding = bundle_binding();
    const std::lock_guard lock(binding.mutex);
    if (--binding.instances > 0) return;
    binding.functions.reset();
    binding.sound_functions.reset();
    binding.library.reset();
}

const WAVBOX::Functions* WAVBOX::Initialize() const {
    return bundle_binding().bound(bundle_binding().functions, bind_functions);
}

const WAVBOX::SoundFunctions* WAVBOX::InitializeSound() const {
    return bundle_binding().bound(bundle_binding().sound_functions, bind_sound_functions);
}

std::vector<std::string> TakeStringBlock(char* block, int32_t count) {
    std::vector<std::string> texts;
    for (const char* text = block; text && std::ssize(texts) < count; text += texts.back().size() + 1)
        texts.emplace_back(text);
    std::free(block);
    return texts;
}

}  // namespace Brightplay
