#include "platform/instruments/plug_in_world.h"

#include <lv2/atom/atom.h>
#include <lv2/core/lv2.h>
#include <lv2/parameters/parameters.h>

#include <algorithm>
#include <cstdint>
#include <string_view>

namespace platform {

PlugInWorld& PlugInWorld::the() {
    static PlugInWorld world;
    return world;
}

PlugInWorld::PlugInWorld() : lilv_(lilv_world_new()) { lilv_world_load_all(lilv()); }

LV2_URID PlugInWorld::number_of(const char* uri) {
    const std::lock_guard lock(mutex_);
    const auto [found, is_new] = numbers_.try_emplace(uri, LV2_URID(uris_.size() + 1));
    if (is_new) uris_.push_back(found->first.c_str());
    return found->second;
}

const char* PlugInWorld::uri_of(LV2_URID number) {
    const std::lock_guard lock(mutex_);
    return number > 0 && number <= uris_.size() ? uris_[number - 1] : nullptr;
}

HostFeatures::HostFeatures(int rate, int most_frames) : most_frames_(most_frames), rate_(float(rate)) {
    PlugInWorld& world = PlugInWorld::the();
    const auto option = [&](const char* key, const char* type, const void* value) {
        return LV2_Options_Option{LV2_OPTIONS_INSTANCE,  0,    world.number_of(key), sizeof(int32_t),
                                  world.number_of(type), value};
    };
    options_ = {option(LV2_BUF_SIZE__minBlockLength, LV2_ATOM__Int, &least_frames_),
                option(LV2_BUF_SIZE__maxBlockLength, LV2_ATOM__Int, &most_frames_),
                option(LV2_BUF_SIZE__nominalBlockLength, LV2_ATOM__Int, &most_frames_),
                option(LV2_PARAMETERS__sampleRate, LV2_ATOM__Float, &rate_)};
    features_ = {{{LV2_URID__map, &world.map},
                  {LV2_URID__unmap, &world.unmap},
                  {LV2_OPTIONS__options, options_.data()},
                  {LV2_BUF_SIZE__boundedBlockLength, nullptr}}};
}

std::vector<const LV2_Feature*> HostFeatures::list(std::initializer_list<const LV2_Feature*> more) const {
    std::vector<const LV2_Feature*> all(more);
    for (const LV2_Feature& feature : features_) all.push_back(&feature);
    all.push_back(nullptr);
    return all;
}

bool HostFeatures::offers(const char* uri) {
    constexpr std::string_view kOffered[] = {LV2_URID__map, LV2_URID__unmap, LV2_OPTIONS__options,
                                             LV2_BUF_SIZE__boundedBlockLength, LV2_CORE__isLive};
    return std::ranges::find(kOffered, uri) != std::end(kOffered);
}

}  // namespace platform
