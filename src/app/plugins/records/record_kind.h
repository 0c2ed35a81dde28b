#pragma once

#include <quillet_plugin.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>

// How plug-ins see the records of a document. Each kind of records is a class on RecordKind, which says how
// it is read, saved, made, deleted and found, in the layouts of all versions. It registers itself in its own
// file:
//
//     class SystemRecords : public RecordKind { ... };
//     const RecordsOf<SystemRecords> kSystemRecords{PX_SYSTEM};
//
// `tag` can also be one of the store: then it serves every form in which a plug-in asks for those records.

namespace plugins {
// In a key: choose one.
inline constexpr uint16_t kNewNumber = 0xFFFF;
}  // namespace plugins

// What a plug-in says of a record.
struct RecordCall {
    EDataID& id;             // who makes or finds a record writes its key here
    const uint32_t version;  // of the interface that the plug-in was written for
    int16_t tag = 0;         // of the store
    int incis = 1;           // of the store, that one record takes

    bool is_before(uint32_t changed) const { return version < changed; }
};

// Takes what is read as far as the plug-in's buffer has room; there is none when it asks for the size alone.
class RecordReply {
public:
    // `hears_wishes`: what the buffer holds already can say where something else goes.
    RecordReply(void* buffer, int32_t size, bool hears_wishes = true)
        : buffer_(static_cast<uint8_t*>(buffer)),
          room_(buffer && size > 0 ? size_t(size) : 0),
          hears_wishes_(hears_wishes) {}

    bool asks_for_size() const { return !buffer_; }
    size_t size() const { return size_; }  // of all that came, whether or not it fitted

    void put(const void* bytes, size_t count) {
        if (count && size_ < room_) std::memcpy(buffer_ + size_, bytes, std::min(count, room_ - size_));
        size_ += count;
    }
    template <class Record>
    requires std::is_trivially_copyable_v<Record>
    void put(const Record& record) { put(&record, sizeof record); }
    // With a zero at its end, also when it is cut.
    void put_text(std::string_view text) {
        const bool has_room = size_ < room_;
        put(text.data(), text.size());
        if (has_room) buffer_[std::min(size_, room_ - 1)] = 0;
        ++size_;
    }
    // What the plug-in has put into the buffer, if there is room for all of it.
    template <class Record>
    bool read_wishes(Record& record) const {
        if (!hears_wishes_ || room_ < sizeof record) return false;
        std::memcpy(&record, buffer_, sizeof record);
        return true;
    }
    // What the plug-in has there stays.
    void skip(size_t count) { size_ += count; }

private:
    uint8_t* const buffer_;
    const size_t room_;
    const bool hears_wishes_;
    size_t size_ = 0;
};

// What a plug-in gives to be stored; it may give nothing.
class GivenRecord {
public:
    GivenRecord(const void* bytes, int32_t size)
        : bytes_(static_cast<const char*>(bytes), bytes && size > 0 ? size_t(size) : 0), is_given_(bytes) {}

    bool is_given() const { return is_given_; }
    std::string_view bytes() const { return bytes_; }
    // Whether nothing is given, or at least so much.
    bool fills(size_t size) const { return !is_given_ || bytes_.size() >= size; }
    std::string text() const { return std::string(bytes_.substr(0, bytes_.find('\0'))); }

    // Without anything the record stays as it is. False when not all of it is there.
    template <class Record>
    requires std::is_trivially_copyable_v<Record>
    bool take(Record& record, size_t at = 0) const {
        if (!fills(at + sizeof record)) return false;
        if (is_given_) std::memcpy(static_cast<void*>(&record), bytes_.data() + at, sizeof record);
        return true;
    }

private:
    std::string_view bytes_;
    bool is_given_;
};

class RecordKind {
public:
    virtual ~RecordKind() = default;

    // These answer whether there was such a record, or whether it could be done. What a kind doesn't override
    // it refuses.
    virtual bool Load(const RecordCall& call, RecordReply& reply) const = 0;
    virtual bool Save(const RecordCall&, const GivenRecord&) const { return false; }
    virtual bool Create(const RecordCall&, const GivenRecord&) const { return false; }
    virtual bool Delete(const RecordCall&) const { return false; }
    // To the next record of the kind, or to the one before.
    virtual bool Step(const RecordCall&, bool /*forward*/) const { return false; }

    // Whether stepping reads the record, too.
    virtual bool is_read_by_steps() const { return true; }
    // Whether reading tells the size, also of a record that the buffer holds.
    virtual bool always_tells_size() const { return true; }
};

// Records that have a number each. Who makes one without a number gets a new one.
class NumberedRecords : public RecordKind {
public:
    bool Create(const RecordCall& call, const GivenRecord& given) const override {
        auto& key = call.id.other;
        if (key.place > 0) return false;
        if (key.number == plugins::kNewNumber) key.number = uint16_t(NewNumber());
        return key.number && Save(call, given);
    }

protected:
    virtual int NewNumber() const = 0;  // 0 when there is none
};

// What the Sweep calls of records do, for the key of a plug-in.
template <class Number, class Sweep>
bool step_number(const RecordCall& call, bool forward, Sweep sweep) {
    auto number = Number(call.id.other.number);
    if (!sweep(number, forward)) return false;
    call.id.other.number = uint16_t(number), call.id.other.place = 0;
    return true;
}

template <class Kind>
const RecordKind& the_only() {
    static const Kind kind;
    return kind;
}

void RegisterRecords(uint32_t tag, const RecordKind& kind);

template <class Kind>
class RecordsOf {
public:
    RecordsOf(std::initializer_list<uint32_t> tags) {
        for (const uint32_t tag : tags) RegisterRecords(tag, the_only<Kind>());
    }
};
