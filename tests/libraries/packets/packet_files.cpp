#include "libraries/packets/packet_files.h"

#include <fstream>
#include <iterator>

static void open_packets(LIBFILE& file, EFILE_MODE mode, bool swapped, uint32_t version) {
    file.OpenOrvenaFile(mode);
    file.swapped = swapped;
    file.version = version;
    file.programVersion = kCurrentProgramVersion;
    file.platform = 1;
}

std::string packet_bytes(const std::function<void(LIBFILE&)>& write, bool swapped, uint32_t version) {
    LIBFILE file;
    file.CreateOrvenaTempFile();
    open_packets(file, EFILE_WRITE, swapped, version);
    write(file);
    file.CloseOrvenaFile();
    std::ifstream in(file.GetFullPath(), std::ios::binary);
    file.DeleteOrvenaFile();
    return {std::istreambuf_iterator<char>(in), {}};
}

PacketFile::PacketFile(const std::string& bytes, bool swapped, uint32_t version) {
    CreateOrvenaTempFile();
    std::ofstream(GetFullPath(), std::ios::binary) << bytes;
    open_packets(*this, EFILE_READ, swapped, version);
}

PacketFile::~PacketFile() {
    CloseOrvenaFile();
    DeleteOrvenaFile();
}
