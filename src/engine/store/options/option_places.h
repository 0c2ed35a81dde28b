#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/records/far_limits.h"
#include "engine/records/rounding.h"
#include "engine/store/tables/keys.h"

// Where options lie in the records of a document, and how a value becomes words there. See option_table.h.
namespace option_places {

struct Word {
    enum Form : uint8_t { kPlain, kOneIfOff, kOneMore, kWritten };

    int16_t tag;
    int16_t place;  // counted through all incis
    uint16_t cmper;
    Form form = kPlain;
    bool is_wide = false;
    bool keeps_at_zero = false;

    void save(int32_t value) const;
    std::optional<int32_t> load() const;  // none without a record, or when the variable is to stay

    Word next() const { return {tag, int16_t(place + 1), cmper, form, is_wide, keeps_at_zero}; }
};
constexpr Word word(int16_t tag, int16_t place, uint16_t cmper = kOptionsCmper) {
    return {tag, place, cmper};
}
constexpr Word wide(int16_t tag, int16_t place, uint16_t cmper = kOptionsCmper) {
    return {tag, place, cmper, Word::kPlain, true};
}
constexpr Word nonzero(Word place) {
    place.keeps_at_zero = true;
    return place;
}
constexpr Word one_if_off(int16_t tag, int16_t place) {
    return {tag, place, kOptionsCmper, Word::kOneIfOff, false, true};
}
constexpr Word one_more(int16_t tag, int16_t place) {
    return {tag, place, kOptionsCmper, Word::kOneMore, false, true};
}
constexpr Word written(int16_t tag, int16_t place) { return {tag, place, kOptionsCmper, Word::kWritten}; }

struct Record {
    int16_t tag;
    uint16_t cmper;

    void save(std::span<const std::byte> bytes) const;
    void load(std::span<std::byte> bytes) const;
};
constexpr Record record(int16_t tag, uint16_t cmper = kOptionsCmper) { return {tag, cmper}; }

struct Nowhere {};
inline constexpr Nowhere nowhere;

template <size_t kSize, class T>
std::span<std::byte, kSize> first_bytes(T& value) {
    return std::as_writable_bytes(std::span(&value, 1)).template first<kSize>();
}

// ---- One call for every kind of variable and place

template <class T>
void save(const Word& place, const T& value) {
    if constexpr (std::is_floating_point_v<T>)
        place.save(rounded(double(value) * 10000));
    else
        place.save(int32_t(value));
}
template <class T>
void load(const Word& place, T&& value) {
    const std::optional<int32_t> stored = place.load();
    if (!stored) return;
    if constexpr (std::is_floating_point_v<std::remove_reference_t<T>>)
        value = float(*stored / 10000.0);
    else if constexpr (std::is_same_v<T, OVPU&> || std::is_same_v<T, OFIX&>)
        value = within_limits(std::remove_reference_t<T>(*stored));
    else
        value = std::remove_reference_t<T>(*stored);
}

// Several numbers in words that follow one another.
template <class T, size_t kExtent>
void save(Word place, std::span<T, kExtent> values) {
    for (const T& value : values) save(place, value), place = place.next();
}
template <class T, size_t kExtent>
void load(Word place, std::span<T, kExtent> values) {
    for (T& value : values) load(place, value), place = place.next();
}

template <class T>
void save(const Record& place, const T& value) {
    place.save(std::as_bytes(std::span(&value, 1)));
}
template <class T>
void load(const Record& place, T& value) {
    place.load(std::as_writable_bytes(std::span(&value, 1)));
}
template <size_t kSize>
void save(const Record& place, std::span<std::byte, kSize> bytes) {
    place.save(bytes);
}
template <size_t kSize>
void load(const Record& place, std::span<std::byte, kSize> bytes) {
    place.load(bytes);
}

template <class T>
void save(Nowhere, const T&) {}
template <class T>
void load(Nowhere, const T&) {}

}  // namespace option_places
