// The six calls by which plug-ins read and change the records of a document.
#include "app/mixer/transport/controls.h"
#include "app/plugins/call_context.h"
#include "app/plugins/host_table.h"
#include "app/plugins/records/record_tags.h"
#include "engine/graphics/fonts/default_font_data.h"
#include "engine/records/fonts.h"
#include "engine/records/tags.h"
#include "engine/store/notices.h"
#include "engine/store/options/option_variables.h"
#include "engine/store/options/options.h"
#include "engine/store/tables/keys.h"
#include "engine/store/tags.h"

namespace {

// The key is the plug-in's again, and changed, only when the call succeeds.
template <class Work>
int32_t serve_record(PlugInNeeds needs, uint32_t tag, EDataID* id, uint32_t version, Work work) {
    return ServePlugIn(needs, [&]() -> int32_t {
        if (!id) return 0;
        EDataID key = *id;
        RecordCall call{key, version};
        const RecordKind* kind = plugins::FindRecordKind(tag, call);
        if (!kind || !work(*kind, call)) return 0;
        *id = key;
        return 1;
    });
}

int32_t step(uint32_t tag, EDataID* id, void* buffer, int32_t size, uint32_t version, bool forward) {
    return serve_record(PlugInNeeds::kDocument, tag, id, version,
                        [=](const RecordKind& kind, RecordCall& call) {
                            if (!kind.Step(call, forward)) return false;
                            if (RecordReply reply(buffer, size); buffer && kind.is_read_by_steps())
                                kind.Load(call, reply);
                            return true;
                        });
}

// Older layouts lack a part of their records. Who saves what they have read keeps it all the same.
bool is_saved_already(const RecordKind& kind, const RecordCall& call, const void* buffer, int32_t size) {
    if (!buffer || size <= 0 || !call.is_before(PX_VERSION)) return false;
    const std::string given(static_cast<const char*>(buffer), size_t(size));
    std::string stored = given;
    RecordReply reply(stored.data(), size, false);
    return kind.Load(call, reply) && reply.size() <= given.size() && stored == given;
}

// What the program keeps beside the records follows them.
void follow_changed_record(const RecordCall& call) {
    constexpr int16_t kLivelyPlaybackTag = 158, kDefaultFontsTag = MakeGlobalNumericTag(24);
    notices::times_changed(true);  // repeats and metres, too, come in many forms
    if (call.tag == kLivelyPlaybackTag) PlaybackControls_AdjustContent();
    const bool is_option = IsGlobalNumericTag(call.tag) && call.id.other.number == kOptionsCmper;
    if (!is_option && call.tag != kOptionGroupsTag) return;
    const ORVENAFONT music_font = OrvenaFonts[kFontMusic];
    UnpackGlobals();
    if (call.tag != kDefaultFontsTag || OrvenaFonts[kFontMusic] == music_font) return;
    // The first of the default fonts is that of the music, by which much else goes.
    DEFAULT_FONT_DATA fonts;
    fonts.LoadDefaultFontData();
    fonts.SetDefaultMusicFont(fonts.fonts[kFontMusic]);
    fonts.SaveDefaultFontData();
    PackGlobals();
}

}  // namespace

int32_t PX_LoadEData(uint32_t tag, EDataID* id, void* buffer, int32_t* size, uint32_t version) {
    return serve_record(PlugInNeeds::kDocument, tag, id, version,
                        [=](const RecordKind& kind, RecordCall& call) {
                            if (!size) return false;
                            RecordReply reply(buffer, *size);
                            const bool found = kind.Load(call, reply);
                            if (!buffer || kind.always_tells_size()) *size = int32_t(reply.size());
                            return found;
                        });
}

int32_t PX_SaveEData(uint32_t tag, EDataID* id, const void* buffer, int32_t size, uint32_t version) {
    return serve_record(PlugInNeeds::kChanges, tag, id, version,
                        [=](const RecordKind& kind, RecordCall& call) {
                            if (is_saved_already(kind, call, buffer, size)) return true;
                            if (!kind.Save(call, {buffer, size})) return false;
                            follow_changed_record(call);
                            return true;
                        });
}

int32_t PX_CreateEData(uint32_t tag, EDataID* id, const void* buffer, int32_t size, uint32_t version) {
    return serve_record(PlugInNeeds::kChanges, tag, id, version,
                        [=](const RecordKind& kind, RecordCall& call) {
                            if (!kind.Create(call, {buffer, size})) return false;
                            follow_changed_record(call);
                            return true;
                        });
}

int32_t PX_DeleteEData(uint32_t tag, EDataID* id, uint32_t version) {
    return serve_record(PlugInNeeds::kChanges, tag, id, version,
                        [](const RecordKind& kind, RecordCall& call) {
                            if (!kind.Delete(call)) return false;
                            follow_changed_record(call);
                            return true;
                        });
}

int32_t PX_NextEData(uint32_t tag, EDataID* id, void* buffer, int32_t size, uint32_t version) {
    return step(tag, id, buffer, size, version, true);
}
int32_t PX_PreviousEData(uint32_t tag, EDataID* id, void* buffer, int32_t size, uint32_t version) {
    return step(tag, id, buffer, size, version, false);
}

const HostCalls kRecordCalls([](TamsorFuncs& table) {
    table.PX_LoadEData = PX_LoadEData;
    table.PX_SaveEData = PX_SaveEData;
    table.PX_CreateEData = PX_CreateEData;
    table.PX_DeleteEData = PX_DeleteEData;
    table.PX_NextEData = PX_NextEData;
    table.PX_PreviousEData = PX_PreviousEData;
});
