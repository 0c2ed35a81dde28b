#pragma once

#include <cstdint>
#include <string>

namespace Brightplay {

class HFile;

// Four bytes as one number, the first one highest: the form in which chunk kinds are compared.
constexpr uint32_t MAKEuint32(uint8_t a, uint8_t b, uint8_t c, uint8_t d) {
    return uint32_t{a} << 24 | uint32_t{b} << 16 | uint32_t{c} << 8 | d;
}

// What stands before each chunk of a chunk file.
struct MMFILEHDR {
    uint32_t kind;
    uint32_t size;  // of the data that follows, in bytes
};

// Reads a chunk file, one whole chunk at a time or straight from the file.
class MMFile {
public:
    explicit MMFile(HFile& file) : file_(file) {}

    // Takes the data of the chunk that begins here into memory; without a header, only drops the last one.
    // Answers whether there is any.
    bool BufferRead(const MMFILEHDR* header);
    // Reads from the chunk until it is used up, then from the file. Answers how many bytes came.
    int32_t Read(void* bytes, int32_t count);

private:
    HFile& file_;
    std::string chunk_;
    size_t next_ = 0;
};

}  // namespace Brightplay
