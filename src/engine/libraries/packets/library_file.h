#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/files/file_header.h"
#include "engine/files/segments.h"
#include "engine/files/text_encoding.h"
#include "engine/libraries/packets/packet.h"
#include "engine/utility/files/file_object.h"

struct EFONTINFO;

inline constexpr ORVENA_ERROR kUnknownPacket = -15;
inline constexpr ORVENA_ERROR kLibraryEnded = -17;    // no failure: there is nothing, or nothing more
inline constexpr ORVENA_ERROR kReadingStopped = -28;  // by the user, at a missing font

// The definitions that were written or read in one pass, by their tag and their number in the file.
class LIBRUSEDFILE {
public:
    // Both note what they don't find.
    bool LibraryHasBeenWritten(int16_t tag, uint16_t number) {
        return !used_.try_emplace({tag, number}).second;
    }
    bool LibraryHasBeenRead(int16_t tag, uint16_t number, uint16_t& new_number);
    // Its number in the document; null when it wasn't met.
    uint16_t* SearchLibrUsed(int16_t tag, uint16_t number);

private:
    std::map<std::pair<int16_t, uint16_t>, uint16_t> used_;
};

// The packet at which the reading of a file stands. Packets come from the file one by one, or from memory
// once a whole list was loaded. A copy of a reader marks its place.
class READLIB {
public:
    using Packet = std::shared_ptr<const LIBPACKET>;

    // Null before the first packet and after a failure.
    const Packet& current() const { return current_; }
    ORVENA_ERROR GetNextLibPacket(LIBFILE& file);

    // Reads up to the next null packet, and then stands at the first one. The file isn't needed any more.
    ORVENA_ERROR LoadList(LIBFILE& file);
    // In a loaded list: to the first packet with this id and number. False when there is none.
    bool seek(int16_t id, uint16_t number);

private:
    struct List;
    Packet current_;
    std::shared_ptr<const List> list_;
    size_t index_ = 0;
};

// A library or a clip, and what one pass over it has to remember. The first failure stays in `error`; from
// then on there is no current packet and nothing is written, so that steps need no checks between them.
//
//     while (const auto packet = file.take<OTLIB>(kKeyMapTag)) CreateOther(kKeyMapTag, key, &packet->record);
class LIBFILE : public ORVENAFILE {
public:
    LIBFILE() = default;
    explicit LIBFILE(const ORVENAFILE& file) : ORVENAFILE(file) {}

    uint32_t headerVersion = 0, programVersion = 0;   // of who saved it last
    ENCODETEXT_DATA texts{.encoding = kMacEncoding};  // how they came, and how many have been converted
    bool needs_encoding() const { return texts.encoding != kMacEncoding; }

    READLIB reader;
    LIBRUSEDFILE used;
    // Shapes, pictures and instruments that come with a definition give way to equal ones of the document.
    bool reusesEqual = false;

    // What packets of old files need to know of those before them.
    struct {
        eDetailKey detail;
        uint16_t beaming = 0x001A;
        int32_t articulation = -1, articulationInci = -1;
        uint16_t LastLibCmper = 0;
    } counters;

    // ---- reading

    int16_t current_id() const { return !error && reader.current() ? reader.current()->id : int16_t(0); }
    bool next() { return !error && !reader.GetNextLibPacket(*this); }
    template <class Packet>
    const Packet* peek(int16_t id = Packet::kId) const {
        return current_id() == id ? dynamic_cast<const Packet*>(reader.current().get()) : nullptr;
    }
    // The current packet when it is such a one, and has this number; the reader then steps on.
    template <class Packet>
    std::shared_ptr<const Packet> take(int16_t id = Packet::kId, std::optional<uint16_t> number = {}) {
        const Packet* packet = peek<Packet>(id);
        if (!packet || (number && packet->cmper != *number)) return nullptr;
        std::shared_ptr<const Packet> taken(reader.current(), packet);
        next();
        return taken;
    }
    // The number of a new definition; 0, which says that none is free, fails the pass.
    uint16_t claim(int number);

    // The inci of the next packet with this tag and number.
    int16_t GetIncident(int16_t tag, uint16_t cmper);
    void ResetIncident(int16_t tag, uint16_t cmper) { incidents_.erase({tag, cmper}); }

    // The document's font of this name. One that the machine lacks too is asked about, once.
    // -1 when the user stops: that fails the pass.
    int16_t ProcessFont(const EFONTINFO& info, const std::string& name);

    // ---- writing

    bool write(const LIBPACKET& packet) { return !packet.WriteLibRecord(*this); }

private:
    std::map<std::pair<int16_t, uint16_t>, int16_t> incidents_;
    std::vector<std::pair<std::string, int16_t>> substitutes_;
};

// Opens a library or a clip for reading, and leaves it at its start; after a failure it is closed. A file of
// no known kind counts as an old library without a header, of version 0.
ORVENA_ERROR OpenTamsorLibrary(LIBFILE& file, EFILE_TYPE expected);

// Writes a whole file: the header, and one segment with the packets that `write_packets` writes.
ORVENA_ERROR WritePacketFile(LIBFILE& file, EFILE_SEG segment, const std::function<void()>& write_packets);

// A text that goes on in the packets of one tag and number, twelve bytes in each; at most so many are kept.
std::string ReadLibString(LIBFILE& file, int16_t tag, uint16_t cmper, size_t most);
