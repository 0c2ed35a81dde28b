#include "engine/score/performance/bank_presets.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"

namespace {

constexpr size_t kMostIncis = std::numeric_limits<int16_t>::max();

// Where a long preset goes on when the incis of one cmper are full.
uint16_t cmper_of_piece(uint16_t bank, size_t piece) {
    return piece == 0 ? bank : uint16_t(bank * 5000 + 1000 + piece - 1);
}
constexpr size_t kMostPieces = 4000;  // up to those of the next bank

}  // namespace

std::vector<uint8_t> ReadBankPresetDataFromOrvenaDatabase(uint16_t bank) {
    std::vector<uint8_t> data;
    for (size_t piece = 0, incis = kMostIncis; incis == kMostIncis && piece < kMostPieces; ++piece) {
        const uint16_t cmper = cmper_of_piece(bank, piece);
        incis = size_t(CountOtherIncis(kBankPresetTag, cmper));
        data.resize(data.size() + incis * kOtherSize);
        if (incis)
            LoadOthersBlock(kBankPresetTag, cmper, 0, int16_t(incis),
                            data.data() + data.size() - incis * kOtherSize);
    }
    return data;
}

void WriteBankPresetDataToOrvenaDatabase(uint16_t bank, const void* data, size_t length) {
    constexpr size_t kPiece = kMostIncis * kOtherSize;
    const size_t pieces = (length + kPiece - 1) / kPiece;
    for (size_t piece = 0; piece < pieces; ++piece)
        SaveArrayToOthers(kBankPresetTag, cmper_of_piece(bank, piece), 0,
                          static_cast<const uint8_t*>(data) + piece * kPiece,
                          std::min(length - piece * kPiece, kPiece));
    for (size_t piece = pieces; DeleteOthersMultiple(kBankPresetTag, cmper_of_piece(bank, piece));) ++piece;
}

std::string LoadBankPreset(uint16_t bank) {
    const std::vector<uint8_t> data = ReadBankPresetDataFromOrvenaDatabase(bank);
    uint32_t length = 0;
    if (data.size() < sizeof length) return {};
    std::memcpy(&length, data.data(), sizeof length);
    if (length > data.size() - sizeof length) return {};
    return {data.begin() + sizeof length, data.begin() + int64_t(sizeof length + length)};
}

void SaveBankPreset(uint16_t bank, std::string_view preset) {
    const uint32_t length = uint32_t(preset.size());
    std::string data(reinterpret_cast<const char*>(&length), sizeof length);
    data += preset;
    WriteBankPresetDataToOrvenaDatabase(bank, data.data(), preset.empty() ? 0 : data.size());
}
