#include "engine/libraries/packets/measure_packets.h"

#include <algorithm>

#include "engine/records/measure_data.h"
#include "engine/score/marks/smart_shape_fields.h"
#include "engine/score/stored_words.h"
#include "engine/store/tables/graphics.h"
#include "engine/utility/files/file_object.h"

namespace {

// Leaves `bytes` empty when the file isn't as long as wanted.
ORVENA_ERROR read_picture_file(ORVENAFILE& file, std::string& bytes, int64_t wanted = -1) {
    int32_t length = 0;
    ORVENA_ERROR error = file.OpenOrvenaFile(EFILE_READ);
    if (!error) error = file.GetOrvenaFileLen(length);
    bytes.assign(wanted < 0 || wanted == length ? size_t(length) : 0, '\0');
    if (!error) error = file.ReadOrvenaFileBuf(bytes.data(), int32_t(bytes.size()));
    file.CloseOrvenaFile();
    return error;
}

}  // namespace

void SMARTSHAPELIB::fields(PacketFields& f) {
    auto words = ToStoredWords<kSmartShapeWords>(record, kSmartShapeFields);
    f(cmper), f.words(words);
    if (!f.reading) return;
    FromStoredWords(words, record, kSmartShapeFields);
    record.number = cmper;
}

void MEASGRAPHICASSIGNLIB::fields(PacketFields& f) {
    auto length = int32_t(data.size());
    int32_t second_length = 0;  // of a resource fork
    std::string second;
    RecordPacket::fields(f);
    f(fileKind, length, second_length);
    f.text(data, std::max(length, 0));
    f.text(second, std::max(second_length, 0));
}

ORVENA_ERROR MEASGRAPHICASSIGNLIB::ClipEmbeddedGraphic() {
    ORVENAFILE file;
    if (!record.embedNumber || !LoadGraphic(file, record.embedNumber)) return 0;
    fileKind = int16_t(file.GetEfileType());
    return read_picture_file(file, data);
}

uint16_t MEASGRAPHICASSIGNLIB::EmbedClippedGraphic() const {
    if (data.empty()) return 0;
    ORVENAFILE file;
    std::string bytes;
    for (uint16_t number = 0; NextGraphic(file, number);)
        if (!read_picture_file(file, bytes, std::ssize(data)) && bytes == data) return number;

    file.Clear();
    ORVENA_ERROR error = file.CreateOrvenaTempFile();
    file.kind = EFILE_TYPE(fileKind);
    if (!error) error = file.OpenOrvenaFile(EFILE_WRITE);
    if (!error) error = file.WriteOrvenaFileBuf(data.data(), int32_t(data.size()));
    const uint16_t number = file.CloseOrvenaFile() || error ? 0 : CreateGraphic(file);
    file.DeleteOrvenaFile();
    return number;
}
