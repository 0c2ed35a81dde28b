#include <strings.h>

#include <algorithm>
#include <bit>
#include <map>
#include <string>

#include "engine/files/conversion/early/music_steps.h"
#include "engine/files/conversion/early/old_instruments.h"
#include "engine/files/conversion/playback/playback_steps.h"
#include "engine/libraries/kinds/kind_readers.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/playback/settings/output_channels.h"
#include "engine/playback/settings/staff_play_spec.h"
#include "engine/records/playback_tags.h"
#include "engine/store/tables/others.h"

// Output routes and percussion maps: how staves sound.

namespace {

constexpr int16_t kInitialPatchesTag = 142;
constexpr uint32_t kFirstVersionWithWholeMaps = 0x06000000;

// The first one by its name.
int16_t default_route() {
    int16_t first = 1;
    std::string first_name;
    bool found = false;
    for (eOtherKey key; key.SweepOthers(kOutputChannelNameTag); key.inci = kAfterLastInci) {
        OutputChannel channel;
        if (key.cmper < 1 || key.cmper > kRoutes || !channel.LoadOutputChannel(int16_t(key.cmper))) continue;
        const std::string name = channel.GetName();
        if (found && strcasecmp(name.c_str(), first_name.c_str()) >= 0) continue;
        first = int16_t(key.cmper), first_name = name, found = true;
    }
    return int16_t(first - 1);
}

using Names = std::map<int16_t, std::string>;  // of the instruments, by their routes

Names names_of_routes() {
    Names names;
    for (int16_t route = -1; (route = InstrumentRecords::FindNextInst(route)) >= 0 && route < kRoutes;)
        names[route] = InstrumentRecords::LoadName(route);
    return names;
}

// Where an instrument of the same name is now; -1 when there is none.
int16_t same_instrument(int16_t route, const Names& before, const Names& now) {
    const auto name = before.find(route);
    if (name == before.end()) return -1;
    if (const auto there = now.find(route); there != now.end() && there->second == name->second) return route;
    const auto same = std::ranges::find(now, name->second, &Names::value_type::second);
    return same == now.end() ? int16_t(-1) : same->first;
}

// Staves keep their instruments by name. The others play through the default one.
void route_staves(const Names& before) {
    const Names now = names_of_routes();
    const int16_t other = default_route();
    for (eOtherKey key; key.SweepOthers(kStaffPlaybackTag); key.inci = kAfterLastInci) {
        KC_StaffPlaySpec staff;
        if (!staff.Load(int16_t(key.cmper))) continue;
        for (int16_t entry = 0; entry < kPlayEntries; ++entry) {
            if (staff.GetOutputRoute(entry) < 0) continue;
            const int16_t same = same_instrument(staff.GetOutputRoute(entry), before, now);
            staff.SetOutputRoute(entry, same < 0 ? other : same);
            if (same < 0) staff.SetPlay(entry, true);
        }
        staff.Save(int16_t(key.cmper));
    }
}

// As in a document of that age.
void convert_old_routes(uint32_t version) {
    ORVENAFILE none;
    Conversion conversion{.file = none};
    conversion.versions.file = version;
    for (const ConversionStep& step : conversion_steps())
        for (const ConversionAct act :
             {ConvertOutputChannels_Tmx30a1, ConvertInitialPatchData, ConvertAllOutputChannels_R11v7})
            if (step.act == act && step.gate.holds(conversion.versions)) act(conversion);
    for (eOtherKey key; key.SweepOthers(kOutputChannelTag); key.inci = kAfterLastInci)
        MakeNewInstName(key.cmper);
}

// Names went on in further packets, a piece in each.
template <size_t kSize>
void append(char (&name)[kSize], const void* piece, size_t length) {
    const size_t used = strnlen(name, kSize - 1);
    const char* more = static_cast<const char*>(piece);
    std::copy_n(more, std::min(strnlen(more, length), kSize - 1 - used), name + used);
}

void read_old_map(LIBFILE& file) {
    const uint16_t number = file.reader.current()->cmper;
    char name[DRUMITEM::kNameSize] = {};
    DRUMLIB map;
    for (bool more = true; more;) {
        more = false;
        if (const auto piece = file.take<OTLIB>(kPercussionMapTag, number)) {
            append(name, &piece->record, sizeof piece->record);
            more = true;
        } else if (const auto note = file.take<DTLIB>(kPercussionNoteTag, number)) {
            map.AddDrumItem({.key = int16_t(note->cmper2), .info = std::bit_cast<DRUMINFO>(note->record)});
            more = true;
        } else if (const auto text = file.take<DTLIB>(kPercussionNoteNameTag, number)) {
            if (DRUMITEM item; map.FindDrumItem(int16_t(text->cmper2), item))
                append(item.name, &text->record, sizeof text->record), map.SaveDrumItem(item);
            more = true;
        }
    }
    const uint16_t saved = file.claim(GetAvailableDrumLibCmper());
    if (file.error) return;
    map.SaveDrumLib(saved);
    SaveDrumLibName(saved, name);
}

}  // namespace

void ReadOutputRoutesLibrary(LIBFILE& file) {
    constexpr int16_t kTags[] = {kOutputChannelTag, kOutputChannelNameTag, kInitialPatchesTag};
    const Names before = names_of_routes();
    for (const int16_t tag : kTags) SweepDeleteOthers(tag);
    for (int16_t id; (id = file.current_id());) {
        const auto packet = file.take<OTLIB>(id);
        if (!packet)
            file.next();
        else if (std::ranges::count(kTags, id))
            CreateOther(id, packet->cmper, &packet->record);
    }
    if (file.error) return;
    convert_old_routes(file.version);
    route_staves(before);
}

void ReadDrumLibrary(LIBFILE& file) {
    while (const int16_t id = file.current_id()) {
        if (id == kPercussionMapTag && file.version < kFirstVersionWithWholeMaps) {
            read_old_map(file);
        } else if (const auto map = file.take<DRUMMAPLIB>()) {
            if (const uint16_t number = file.claim(GetAvailableDrumLibCmper())) map->Save(number);
        } else {
            file.next();
        }
    }
    if (!file.error) DRUMLIB::DeleteDuplicates(1);
}
