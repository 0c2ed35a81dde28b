#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/utility/files/hfile.h"

// The data files in the folder of components: INI text in UTF-8, which a person may have changed.

inline constexpr std::string_view kInstrumentsFileName = "instrument.txt",
                                  kPageSizesFileName = "pagesizes.txt", kEnsemblesFileName = "ensembles.txt";

Brightplay::HFile GetComponentHFile(std::string_view name);

//     const TmxConfigFile sizes(kPageSizesFileName);
//     if (sizes.VerifyConfigFile()) use(Brightplay::INIFile(sizes.file));
struct TmxConfigFile {
    explicit TmxConfigFile(std::string_view name) : file(GetComponentHFile(name)), name(name) {}

    // Whether it exists. The message takes the file's name; 0: the usual one.
    bool VerifyConfigFile(bool show_message = true, int32_t message = 0) const;

    Brightplay::HFile file;
    std::string name;
};
