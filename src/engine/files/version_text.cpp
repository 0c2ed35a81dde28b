#include "engine/files/version_text.h"

#include <string_view>

namespace {

enum Stage { kDevelopment = 0, kAlpha = 1, kBeta = 2, kCandidate = 3, kRelease = 4 };

struct Version {
    explicit Version(uint32_t word)
        : major(word >> 24),
          minor(word >> 20 & 0xF),
          maintenance(word >> 16 & 0xF),
          debug(word >> 15 & 1),
          stage(word >> 8 & 0x7F),
          build(word & 0xFF) {}

    int major, minor, maintenance, debug, stage, build;
};

// From this version on a program's releases are called by a label; a null label ends that.
struct Label {
    int application;
    int major, minor;
    const char* label;
};
constexpr Label kLabels[] = {
    {1, 3, 8, "R3"},   {1, 4, 0, "R4"},     {1, 5, 0, "R5"},    {1, 6, 0, "R6"},      {1, 7, 0, "R7"},
    {1, 8, 0, "R8"},   {1, 9, 0, "R9"},     {1, 10, 0, "R10"},  {1, 11, 0, "R11"},    {1, 12, 0, "R12"},
    {1, 13, 0, "R13"}, {1, 14, 0, nullptr},

    {4, 2, 0, "R4"},   {4, 5, 0, "R5"},     {4, 6, 0, "R6"},    {4, 7, 0, "R7"},      {4, 8, 0, "R8"},
    {4, 9, 0, "R9"},   {4, 10, 0, "R10"},   {4, 12, 0, "R12"},  {4, 13, 0, nullptr},

    {6, 7, 0, "R7"},   {6, 8, 0, "R8"},     {6, 11, 0, "R11"},  {6, 12, 0, "R12"},    {6, 13, 0, nullptr},

    {7, 0, 0, "1.0"},  {7, 5, 0, "R5"},     {7, 6, 0, "R6"},    {7, 7, 0, "R7"},      {7, 8, 0, "R8"},
    {7, 9, 0, "R9"},   {7, 11, 0, "R11"},   {7, 12, 0, "R12"},  {7, 13, 0, "R13"},    {7, 14, 0, nullptr},

    {8, 0, 0, "R6"},   {8, 7, 0, "R7"},     {8, 8, 0, "R8"},    {8, 9, 0, "R9"},      {8, 10, 0, "R10"},
    {8, 11, 0, "R11"}, {8, 12, 0, "R12"},   {8, 13, 0, "R13"},  {8, 14, 0, nullptr},

    {11, 0, 0, ""},    {11, 7, 0, "R8"},

    {14, 0, 0, "1.0"}, {14, 10, 0, "R10"},  {14, 12, 0, "R12"}, {14, 13, 0, nullptr},
};

const char* release_label(int application, const Version& version) {
    const char* label = nullptr;
    for (const Label& row : kLabels)
        if (row.application == application &&
            (version.major > row.major || (version.major == row.major && version.minor >= row.minor)))
            label = row.label;
    return label;
}

}  // namespace

std::string FormatVersion(uint32_t word, int16_t platform, int16_t application, bool complete) {
    const Version version(word);
    const bool old_numbering = platform == kMacPlatform && version.major <= 3 && version.minor <= 1;
    const bool is_release = version.stage == kRelease || (old_numbering && version.stage > kBeta);
    const bool detailed = complete || !is_release;
    const std::string letter =
        version.maintenance ? std::string(1, static_cast<char>('a' + version.maintenance - 1)) : "";

    std::string text;
    if (const char* label = release_label(application, version)) {
        text = label + letter + (detailed ? "." : "");
    } else {
        text = std::to_string(version.major) + '.' + std::to_string(version.minor);
        // Only the early versions of this program count maintenance in letters.
        const bool letters = application == 6 && version.major < 7;
        if (letters)
            text += letter.empty() && detailed ? "0" : letter;
        else if (detailed || version.maintenance)
            text += '.' + std::to_string(version.maintenance);
        if (letters && detailed) text += '.';
    }
    if (detailed) {
        constexpr const char* kStages[] = {"v", "a", "b", "rc", "r"};
        if (version.stage > kRelease)
            text += '?';
        else
            text += is_release ? "r" : kStages[version.stage];
        text += std::to_string(version.build);
    }
    if (version.debug) text += 'd';
    return text;
}
