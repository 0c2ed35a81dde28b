#include "engine/utility/files/file_object.h"

#include <cstdio>

#include "support/bench.h"

namespace {

constexpr int kRecords = 200000;
constexpr int32_t kRecordSize = 6;

ORVENAFILE& written() {
    static ORVENAFILE file;
    if (!file.IsSpecified(true)) {
        file.GetOrvenaTempFileName();
        file.OpenOrvenaFile(EFILE_WRITE);
        const char record[kRecordSize] = {};
        for (int i = 0; i < kRecords; ++i) file.WriteOrvenaFileBuf(record, kRecordSize);
        file.CloseOrvenaFile();
    }
    return file;
}

}  // namespace

BENCHES {
    bench::compare(
        "file object: read 200,000 records of 6 bytes, beside fread",
        [] {
            ORVENAFILE& file = written();
            char record[kRecordSize];
            file.OpenOrvenaFile(EFILE_READ);
            while (file.ReadOrvenaFileBuf(record, kRecordSize) == 0) bench::keep(record);
            file.CloseOrvenaFile();
        },
        [] {
            char record[kRecordSize];
            std::FILE* file = std::fopen(written().GetFullPath().c_str(), "r");
            while (std::fread(record, kRecordSize, 1, file) == 1) bench::keep(record);
            std::fclose(file);
        },
        2);
}
