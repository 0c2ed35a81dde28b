#pragma once

#include <cstdint>
#include <map>
#include <vector>

struct SSPEC;

// How the systems of the current part stood on their pages before lines are broken anew. An even distance
// belongs to the page: systems that come onto it take it. Where somebody has moved one, each keeps its own.
//
// Here systems have the numbers that they are stored under, or new ones.
class PageDistances {
public:
    explicit PageDistances(int16_t usual);  // the distance of new systems

    int16_t usual() const { return usual_; }
    // The page where it stood below another one; 0: it began a page, or is new.
    int16_t page_of(const SSPEC& system) const;
    bool is_moved(const SSPEC& system) const;
    // Whether the page showed the measure, with room for all its systems and none of them moved.
    bool held(int16_t page, int16_t measure) const;

private:
    struct Page {
        std::vector<SSPEC> systems;
        bool isEven = true;
    };
    std::map<int16_t, Page> pages_;
    std::vector<int16_t> page_of_;  // by system
    int16_t usual_;
};
