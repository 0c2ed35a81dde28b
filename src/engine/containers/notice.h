#pragma once

#include <cstdint>
#include <type_traits>

// Who hears of a notice first. Within a turn no order is promised.
enum class Turn : uint8_t {
    kEngine,    // caches, and what follows from the records
    kViews,     // the music on the screen, and the tool that works on it
    kPalettes,  // windows that only show a state
};

template <class... Args>
class Listener;

// Something that a room tells without knowing who cares. Rooms above listen from their own files:
//
//     inline Notice<int16_t> document_closes;                                    // the room's notices.h
//     notices::document_closes(number);                                          // where it happens
//     const Listener kForgetsDocument(notices::document_closes, Turn::kEngine, forget);  // a room above
//
// A notice needs no constructor to run, so listeners at file level may join in any order. Main thread only.
template <class... Args>
class Notice {
public:
    void operator()(Args... args) const {
        for (const Listener<Args...>* listener = first_; listener; listener = listener->next_)
            listener->hear_(args...);
    }

private:
    friend Listener<Args...>;
    const Listener<Args...>* first_ = nullptr;
};

// Hears of a notice as long as it lives.
template <class... Args>
class Listener {
public:
    using Hear = void (*)(Args...);

    Listener(Notice<Args...>& notice, Turn turn, std::type_identity_t<Hear> hear)
        : notice_(notice), turn_(turn), hear_(hear) {
        const Listener** link = &notice_.first_;
        while (*link && (*link)->turn_ <= turn_) link = &(*link)->next_;
        next_ = *link;
        *link = this;
    }
    ~Listener() {
        const Listener** link = &notice_.first_;
        while (*link != this) link = &(*link)->next_;
        *link = next_;
    }
    Listener(const Listener&) = delete;
    Listener& operator=(const Listener&) = delete;

private:
    friend Notice<Args...>;
    Notice<Args...>& notice_;
    Turn turn_;
    Hear hear_;
    mutable const Listener* next_;
};

template <class... Args, class Hear>
Listener(Notice<Args...>&, Turn, Hear) -> Listener<Args...>;
