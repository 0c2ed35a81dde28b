#include "engine/libraries/packets/packet.h"

#include <algorithm>

#include "engine/libraries/packets/library_file.h"
#include "engine/libraries/packets/option_packets.h"
#include "engine/store/file_forms/field_formats.h"

PacketFields::PacketFields(LIBFILE& file, Direction direction)
    : file(file),
      version(file.version),
      reading(direction == kReading),
      swapped(file.swapped),
      is_old_body(false) {}

PacketFields::PacketFields(LIBFILE& file, std::span<const uint8_t> old_body)
    : file(file),
      version(file.version),
      reading(true),
      swapped(false),
      is_old_body(true),
      old_body_(old_body) {}

void PacketFields::bytes(void* data, size_t count) {
    if (error || !count) return;
    if (is_old_body) {
        const size_t there = std::min(count, old_body_.size());
        std::memset(data, 0, count);
        std::memcpy(data, old_body_.data(), there);
        old_body_ = old_body_.subspan(there);
    } else {
        error = reading ? file.ReadOrvenaFileBuf(data, int32_t(count))
                        : file.WriteOrvenaFileBuf(data, int32_t(count));
    }
}

void PacketFields::some_words(void* record, size_t count, WordChoice which) {
    uint8_t travelling[2 * 64] = {};
    const auto for_each_word = [&](auto move) {
        uint8_t* at = travelling;
        for (size_t word = 0; word < count; ++word)
            if (which >> word & 1) move(static_cast<uint8_t*>(record) + 2 * word, at), at += 2;
        return size_t(at - travelling);
    };
    const int low = swapped, high = !swapped;
    bytes(travelling,
          for_each_word([=](uint8_t* word, uint8_t* at) { at[low] = word[0], at[high] = word[1]; }));
    if (reading) for_each_word([=](uint8_t* word, uint8_t* at) { word[0] = at[low], word[1] = at[high]; });
}

void PacketFields::refuse() {
    if (!error) error = reading ? kFileDamaged : kFileNotWritten;
}

bool PacketFields::has_room_for(int64_t count) {
    int32_t length = 0;
    if (reading && !is_old_body) file.GetOrvenaFileLen(length);
    const int64_t left = is_old_body ? std::ssize(old_body_) : length - file.GetOrvenaFilePos();
    if (count < 0 || (reading && count > left)) refuse();
    return !error;
}

void PacketFields::text(std::string& text, int64_t length, size_t most) {
    if (length > int64_t(most) || (!reading && length != std::ssize(text))) refuse();
    if (!has_room_for(length)) return;
    if (reading) text.assign(size_t(length), '\0');
    bytes(text.data(), text.size());
}

void PacketFields::counted_text(std::string& characters, size_t most) {
    auto length = uint16_t(characters.size());
    (*this)(length);
    text(characters, length, most);
}

ORVENA_ERROR LIBPACKET::ReadLibRecord(LIBFILE& file) {
    PacketFields f(file, PacketFields::kReading);
    fields(f);
    return f.error ? file.error = f.error : 0;
}

ORVENA_ERROR LIBPACKET::WriteLibRecord(LIBFILE& file) const {
    if (file.error) return file.error;
    PacketFields f(file, PacketFields::kWriting);
    auto& self = const_cast<LIBPACKET&>(*this);
    f(self.id);
    self.fields(f);
    return file.error = f.error;
}

namespace {

template <class Packet>
void generic_record(Packet& packet, PacketFields& f) {
    auto data = packet.record;
    if (f.swapped && !f.reading) packet.ConvertByteOrder(f.file, data);
    f.bytes(&data, sizeof data);
    if (f.swapped && f.reading) packet.ConvertByteOrder(f.file, data);
    if (f.reading) packet.record = data;
}

}  // namespace

void OTLIB::fields(PacketFields& f) {
    f(cmper);
    generic_record(*this, f);
    if (f.reading && !f.is_old_body) BringOptionUpToDate(f.file, id, record);
}

void OTLIB::ConvertByteOrder(LIBFILE& file, OTHERBLOCK& data) const {
    reverse_fields(
        OXFFILE::which_OTF(id, cmper, file.GetIncident(id, cmper), file.version, file.programVersion), &data);
}

void DTLIB::fields(PacketFields& f) {
    f(cmper, cmper2);
    generic_record(*this, f);
}

void DTLIB::ConvertByteOrder(LIBFILE& file, DETAILBLOCK& data) const {
    eDetailKey& last = file.counters.detail;
    const bool follows = last.tag == id && last.cmper1 == cmper && last.cmper2 == cmper2;
    last = {id, cmper, cmper2, int16_t(follows ? std::min(last.inci + 1, kMaxIncis) : 0)};
    reverse_fields(OXFFILE::which_DTF(id, last.inci, true), &data);
}
