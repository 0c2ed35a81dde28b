#pragma once

#include <cstdint>
#include <optional>
#include <string>

// What the reading of packets asks of the rooms above.

// A font that the document doesn't have. Nobody is asked when the machine has it; it is then added by its
// name, as when the user wants that.
struct MissingFont {
    bool stop = false;
    std::optional<int16_t> substitute{};
};
MissingFont AskAboutFont(const std::string& name);

// A packet of a file from before the fifth release, in this machine's byte order.
struct OLD_LIBPACKET {
    int16_t tag = 0;
    uint16_t cmper = 0;
    uint16_t words[11] = {};
};
// Brings it up to date; false when it is to be dropped. Without a packet a new file begins.
bool ConvertPreR5LibPacket(uint32_t version, OLD_LIBPACKET* packet);
// Brings the records of one number up to date that such a file has brought, and after each list the document:
// `kind` is the first id of the list. Neither does anything for a file of today.
void ConvertOldLibTree(uint32_t version, int16_t tag, uint16_t number);
void ConvertOldLibrary(uint32_t version, int16_t kind);
