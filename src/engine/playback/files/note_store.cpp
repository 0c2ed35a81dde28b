#include "engine/playback/files/note_store.h"

#include <algorithm>
#include <bit>

#include "engine/utility/files/byte_order.h"

void VNOTEKEY::TransformNoteKey(bool to_stored) {
    if (to_stored) time ^= INT32_MIN;
    if constexpr (std::endian::native == std::endian::little)
        time = reversed_bytes(time), second = reversed_bytes(second);
    if (!to_stored) time ^= INT32_MIN;
}

bool NoteStore::WriteBeatPool(BT_POOL& pool) {
    if (!pool.active || pool.current == pool.written) return true;
    if (pool.current.key != pool.written.key && beats.contains(pool.current.key)) return false;
    beats.erase(pool.written.key);
    pool.written = beats[pool.current.key] = pool.current;
    return true;
}

bool NoteStore::close_nvMEM() {
    const bool written = std::ranges::all_of(pools, [this](BT_POOL& pool) { return WriteBeatPool(pool); });
    *this = {};
    return written;
}
