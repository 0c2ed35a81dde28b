#include <algorithm>

#include "engine/files/conversion/early/old_shapes.h"
#include "engine/libraries/packets/clip_packets.h"
#include "engine/libraries/packets/definition_packets.h"
#include "engine/libraries/packets/detail_packets.h"
#include "engine/libraries/packets/library_file.h"
#include "engine/libraries/packets/measure_packets.h"
#include "engine/libraries/packets/old_packets.h"
#include "engine/libraries/packets/option_packets.h"
#include "engine/store/record_kinds.h"
#include "engine/store/tags.h"

namespace {

constexpr uint32_t kLastVersionOfOldTags = 0x0B000105;

bool is_other_tag(int16_t id) { return id > 0 && id < kFirstDetailTag && KindOf(id).tag == id; }
bool is_detail_tag(int16_t id) { return id > kFirstDetailTag && KindOf(id).tag == id; }

struct PacketClass {
    int16_t id;
    std::shared_ptr<LIBPACKET> (*make)();
};

template <class Packet>
constexpr PacketClass packet_class(int16_t id = Packet::kId) {
    return {id, [] { return std::shared_ptr<LIBPACKET>(std::make_shared<Packet>()); }};
}

// The most frequent ones first.
constexpr PacketClass kPacketClasses[] = {
    packet_class<ENTRYDATA>(),
    packet_class<LAYERCLIP>(),
    packet_class<GFHOLDCLIP>(),
    packet_class<ENTRYDATA>(kOldEntryPacket),
    packet_class<NULLPACKET>(kNullPacket),
    packet_class<CCPIHEADER>(),
    packet_class<CCPIHEADER>(kCutHeaderPacket),
    packet_class<INSTUSEDLIB>(),
    packet_class<FIRSTCLEFCLIP>(),
    packet_class<MSPECLIB>(),
    packet_class<FRAMEDURA>(),
    packet_class<LYRCLIP>(kChorusSyllablePacket),
    packet_class<LYRCLIP>(kSectionSyllablePacket),
    packet_class<LYRCLIP>(kVerseSyllablePacket),

    packet_class<AcciAlterLib>(),
    packet_class<ArticAssignLib>(),
    packet_class<BeamAltLib>(kDownBeamTag),
    packet_class<BeamAltLib>(kUpBeamTag),
    packet_class<BeamAltLib>(kDownSecondaryBeamTag),
    packet_class<BeamAltLib>(kUpSecondaryBeamTag),
    packet_class<ChordAssignLib>(),
    packet_class<LyricEntryInfoLib>(),
    packet_class<NoteAlterLib>(),
    packet_class<NoteExprAssignLib>(),
    packet_class<PerfDataLib>(),
    packet_class<SMARTSHAPEENTMARKLIB>(),
    packet_class<TupletDefLib>(),

    packet_class<RepeatBackLib>(),
    packet_class<RepeatEndingStartLib>(),
    packet_class<TEXTREPASSIGNLIB>(),
    packet_class<TempoDefLib>(),
    packet_class<MEASEXPRASSIGNLIB>(),
    packet_class<SMARTSHAPEMEASMARKLIB>(),
    packet_class<SMARTSHAPELIB>(),
    packet_class<CENTERSHAPELIB>(),
    packet_class<MidiExprsLib>(),
    packet_class<FLOATSLib>(),
    packet_class<MeasNumbIndivPosLib>(),
    packet_class<MEASTEXTASSIGNLIB>(),
    packet_class<MEASOSSIALIB>(),
    packet_class<MEASGRAPHICASSIGNLIB>(),

    packet_class<ArticDefLib>(),
    packet_class<TEXTEXPRLIB>(),
    packet_class<SHAPEEXPRLIB>(),
    packet_class<EXECSHAPELIB>(),
    packet_class<TextRepeatDefLib>(),
    packet_class<TEXTBLOCKLIB>(),
    packet_class<FONTNAMELIB>(),
    packet_class<SSLINESTYLELIB>(),
    packet_class<SSLINESTYLE_TEXT_LIB>(),
    packet_class<STAFFSTYLELIB>(),
    packet_class<SSASSIGNLIB>(),
    packet_class<NOTESHAPELIB>(kStaffNoteShapesTag),
    packet_class<NOTESHAPELIB>(kStyleNoteShapesTag),
    packet_class<DRUMSTAFFLIB>(kStaffPercussionTag),
    packet_class<DRUMSTAFFLIB>(kStylePercussionTag),
    packet_class<DRUMMAPLIB>(),
    packet_class<FRETINSTLIB>(),
    packet_class<NAMEPOSLIB>(kShortNamePositionTag),
    packet_class<NAMEPOSLIB>(kStyleShortNamePositionTag),
    packet_class<NAMEPOSLIB>(kFullNamePositionTag),
    packet_class<NAMEPOSLIB>(kStyleFullNamePositionTag),

    packet_class<PAGEFORMATLIB>(),
    packet_class<PAGEFORMATLIB2>(),
    packet_class<EXTRACTPARTSINFOLIB>(),
    packet_class<LAYOPTLIB>(),
};

int16_t after_release_2(int16_t tag) {
    if (tag == kOldShapeDataTag) return kShapeDataTag;
    return tag == kOldShapeInstructionsTag ? int16_t(kShapeInstructionsTag) : tag;
}

// -1 for a code that stands for nothing.
int16_t todays_id(int16_t code, uint32_t version) {
    const bool is_no_tag = code == kNullPacket || code >= kPageFormat2Packet;
    if (is_no_tag && std::ranges::count(kPacketClasses, code, &PacketClass::id)) return code;
    for (const int16_t tag :
         {OldToNewOtherTag(code), OldToNewDetailTag(code), NEWTEXTBLOCK::OldToNewTextTag(code)})
        if (tag) return version <= kLastOfReleaseTwo ? after_release_2(tag) : tag;
    return -1;
}

ORVENA_ERROR read_fixed_body(LIBFILE& file, LIBPACKET& packet) {
    OLD_LIBPACKET old{.tag = packet.id};
    const std::span body(reinterpret_cast<uint8_t*>(&old) + sizeof old.tag, sizeof old - sizeof old.tag);
    if (const ORVENA_ERROR error = file.ReadOrvenaFileBuf(body.data(), int32_t(body.size()))) return error;

    const auto turn = [&](auto generic, uint16_t* record) {
        std::memcpy(generic.record.words, record, sizeof generic.record);
        generic.ConvertByteOrder(file, generic.record);
        std::memcpy(record, generic.record.words, sizeof generic.record);
    };
    if (file.swapped && is_other_tag(old.tag)) {
        reverse_words(old.cmper);
        turn(OTLIB(old.tag, old.cmper), old.words);
    } else if (file.swapped && is_detail_tag(old.tag)) {
        reverse_words(old.cmper), reverse_words(old.words[0]);
        turn(DTLIB(old.tag, old.cmper, old.words[0]), old.words + 1);
    }
    if (old.tag != kOldEntryPacket) ConvertPreR5LibPacket(file, old);
    PacketFields f(file, body);
    packet.fields(f);
    return f.error;
}

}  // namespace

std::shared_ptr<LIBPACKET> MakeLibPacket(int16_t id) {
    std::shared_ptr<LIBPACKET> packet;
    if (const auto own = std::ranges::find(kPacketClasses, id, &PacketClass::id);
        own != std::end(kPacketClasses))
        packet = own->make();
    else if (is_other_tag(id))
        packet = std::make_shared<OTLIB>();
    else if (is_detail_tag(id))
        packet = std::make_shared<DTLIB>();
    if (packet) packet->id = id;
    return packet;
}

std::shared_ptr<LIBPACKET> LIBPACKET::GetNextLibPacket(LIBFILE& file, ORVENA_ERROR& error) {
    std::shared_ptr<LIBPACKET> packet;
    int16_t code = 0;
    if (!(error = file.ReadNumber(code))) {
        packet = MakeLibPacket(file.version <= kLastVersionOfOldTags ? todays_id(code, file.version) : code);
        if (!packet)
            error = kUnknownPacket;
        else if (packet->id != kNullPacket && file.version <= kLastVersionOfFixedBodies)
            error = read_fixed_body(file, *packet);
        else
            error = packet->ReadLibRecord(file);
    }
    if (!error) return packet;
    file.error = error;
    return nullptr;
}
