#pragma once

// For this folder alone: the LV2 plug-ins that are installed on this machine.

#include <lilv/lilv.h>
#include <lv2/buf-size/buf-size.h>
#include <lv2/options/options.h>
#include <lv2/urid/urid.h>

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace platform {

template <auto free>
struct FreeBy {
    template <class Thing>
    void operator()(Thing* thing) const {
        free(thing);
    }
};
using PlugInNode = std::unique_ptr<LilvNode, FreeBy<lilv_node_free>>;

inline std::string text_of(const LilvNode* node) { return node ? lilv_node_as_string(node) : ""; }

// Main thread only, unless told otherwise.
class PlugInWorld {
public:
    static PlugInWorld& the();

    LilvWorld* lilv() const { return lilv_.get(); }
    const LilvPlugins* plug_ins() const { return lilv_world_get_all_plugins(lilv()); }
    PlugInNode uri(const char* uri) const { return PlugInNode(lilv_new_uri(lilv(), uri)); }

    // The numbers by which plug-ins and host speak of URIs. Any thread.
    LV2_URID number_of(const char* uri);
    const char* uri_of(LV2_URID number);

    LV2_URID_Map map{
        this, [](void* world, const char* uri) { return static_cast<PlugInWorld*>(world)->number_of(uri); }};
    LV2_URID_Unmap unmap{
        this, [](void* world, LV2_URID number) { return static_cast<PlugInWorld*>(world)->uri_of(number); }};

private:
    PlugInWorld();

    std::unique_ptr<LilvWorld, FreeBy<lilv_world_free>> lilv_;
    std::mutex mutex_;
    std::map<std::string, LV2_URID, std::less<>> numbers_;
    std::vector<const char*> uris_;  // by number, from 1
};

// What an instrument and its editor are told of their host. Stays where it is: they keep pointers into it.
class HostFeatures {
public:
    HostFeatures(int rate, int most_frames);
    HostFeatures(const HostFeatures&) = delete;
    HostFeatures& operator=(const HostFeatures&) = delete;

    // With more features, and a null at the end.
    std::vector<const LV2_Feature*> list(std::initializer_list<const LV2_Feature*> more = {}) const;
    // Whether a plug-in that can't do without this one can run.
    static bool offers(const char* uri);

private:
    int32_t least_frames_ = 1, most_frames_;
    float rate_;
    std::array<LV2_Options_Option, 5> options_;
    std::array<LV2_Feature, 4> features_;
};

}  // namespace platform
