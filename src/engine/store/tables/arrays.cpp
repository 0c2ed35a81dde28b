#include "engine/store/tables/arrays.h"

#include <algorithm>
#include <cstring>

#include "engine/store/document_store.h"
#include "engine/store/tables/details.h"
#include "engine/store/tables/others.h"

namespace {

// The calls for other records and for details, so that both can be written once.
struct Others {
    static constexpr size_t kSize = kOtherSize;
    int16_t tag;
    uint16_t cmper;

    int load(int inci, int n, void* records) const {
        return LoadOthersBlock(tag, cmper, int16_t(inci), int16_t(n), records);
    }
    void save(int inci, const OTHERBLOCK& record) const { SaveOther(tag, cmper, int16_t(inci), &record); }
    void save_all(const void* records, int n) const { SaveAllOthers(tag, cmper, records, n); }
    void cut(int inci) const { DeleteOthersMultiple(tag, cmper, int16_t(inci)); }
    int count() const { return CountOtherIncis(tag, cmper); }
    using Record = OTHERBLOCK;
};
struct Details {
    static constexpr size_t kSize = kDetailSize;
    int16_t tag;
    uint16_t cmper1, cmper2;

    int load(int inci, int n, void* records) const {
        return LoadDetailsBlock(tag, cmper1, cmper2, int16_t(inci), int16_t(n), records);
    }
    void save(int inci, const DETAILBLOCK& record) const {
        SaveDetail(tag, cmper1, cmper2, int16_t(inci), &record);
    }
    void save_all(const void* records, int n) const { SaveAllDetails(tag, cmper1, cmper2, records, n); }
    void cut(int inci) const { DeleteDetailsMultiple(tag, cmper1, cmper2, int16_t(inci)); }
    int count() const { return CountDetailIncis(tag, cmper1, cmper2); }
    using Record = DETAILBLOCK;
};

template <class Records>
int16_t save_array(const Records& to, int16_t first, const void* data, size_t length, bool truncate) {
    std::vector<typename Records::Record> records((length + Records::kSize - 1) / Records::kSize);
    if (length && data) std::memcpy(records.data(), data, length);
    const int end = first + int(records.size());
    eDocRec* store = MakeCurrentStore();
    if (!store) return first;
    if (first == 0 && truncate) {
        to.save_all(records.data(), end);
        return int16_t(end);
    }
    const LoggedChange change(store->history);
    for (int i = 0; i < int(records.size()); ++i) to.save(first + i, records[i]);
    if (truncate) to.cut(end);
    return int16_t(end);
}

template <class Records>
size_t load_array(const Records& from, int16_t first, void* buffer, size_t length) {
    auto* bytes = static_cast<uint8_t*>(buffer);
    const size_t whole = length / Records::kSize;
    size_t loaded = whole ? from.load(first, int(whole), bytes) * Records::kSize : 0;
    typename Records::Record last;
    if (loaded == whole * Records::kSize && loaded < length && from.load(first + int(whole), 1, &last)) {
        std::memcpy(bytes + loaded, &last, length - loaded);
        loaded = length;
    }
    if (loaded < length) std::memset(bytes + loaded, 0, length - loaded);
    return loaded;
}

template <class Records>
std::string load_string(const Records& from, int16_t first) {
    std::string text(size_t(std::max(from.count() - first, 0)) * Records::kSize, '\0');
    load_array(from, first, text.data(), text.size());
    text.resize(std::min(text.find('\0'), text.size()));
    return text;
}

}  // namespace

int16_t SaveArrayToOthers(int16_t tag, uint16_t cmper, int16_t first, const void* data, size_t length,
                          bool truncate) {
    return save_array(Others{tag, cmper}, first, data, length, truncate);
}
size_t LoadArrayFromOthers(int16_t tag, uint16_t cmper, int16_t first, void* buffer, size_t length) {
    return load_array(Others{tag, cmper}, first, buffer, length);
}
int16_t SaveArrayToDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t first, const void* data,
                           size_t length, bool truncate) {
    return save_array(Details{tag, cmper1, cmper2}, first, data, length, truncate);
}
size_t LoadArrayFromDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t first, void* buffer,
                            size_t length) {
    return load_array(Details{tag, cmper1, cmper2}, first, buffer, length);
}

void SaveStringToOthers(int16_t tag, uint16_t cmper, int16_t first, std::string_view text) {
    SaveArrayToOthers(tag, cmper, first, text.data(), text.size());
}
std::string LoadStringFromOthers(int16_t tag, uint16_t cmper, int16_t first) {
    return load_string(Others{tag, cmper}, first);
}
void SaveStringToDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t first,
                         std::string_view text) {
    SaveArrayToDetails(tag, cmper1, cmper2, first, text.data(), text.size());
}
std::string LoadStringFromDetails(int16_t tag, uint16_t cmper1, uint16_t cmper2, int16_t first) {
    return load_string(Details{tag, cmper1, cmper2}, first);
}

std::vector<int16_t> LoadTwobyteArrayFromOthers(int16_t tag, uint16_t cmper, int16_t first, size_t most) {
    std::vector<int16_t> numbers(
        std::min<size_t>(most, std::max(CountOtherIncis(tag, cmper) - first, 0) * 6));
    LoadArrayFromOthers(tag, cmper, first, numbers.data(), numbers.size() * sizeof(int16_t));
    if (const auto end = std::ranges::find(numbers, 0); end != numbers.end())
        numbers.erase(end + 1, numbers.end());
    return numbers;
}

std::vector<int16_t> LoadTwobyteList(int16_t tag, uint16_t cmper, int16_t first, size_t most) {
    std::vector<int16_t> numbers = LoadTwobyteArrayFromOthers(tag, cmper, first, most);
    std::erase(numbers, 0);
    return numbers;
}
