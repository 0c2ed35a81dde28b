#pragma once

#include <cstdint>
#include <memory>
#include <string>

inline constexpr int16_t kOwnFonts = 20;  // the fonts of a ScoreOfUses lie behind this number

// A score that has a use of each kind of definition in every place. `order` tells the looks of the
// definitions of one kind, in the order of their numbers; the others are "ab". The score uses the first 'a'
// and the first 'b'; of an upper-case letter, which looks the same, it uses that one. 'u' is never used.
class ScoreOfUses {
public:
    explicit ScoreOfUses(int16_t kind = 0, const std::string& order = "");

private:
    std::shared_ptr<void> score_;
};
