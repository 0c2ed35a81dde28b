#pragma once

#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <new>
#include <type_traits>
#include <utility>

// How lists make, move and end their elements.
namespace containers {

// Elements that stay valid when their bytes are moved to another address. Plain records do; a class
// with owners inside says so with `using MovesAsBytes = ITSELF;`. All others are moved by their move
// constructors. (A std::string, a std::map and whatever holds one must not say so.)
template <class T>
concept MovesAsBytes = std::is_trivially_copyable_v<T> || requires {
    requires std::is_same_v<typename T::MovesAsBytes, T>;
};

template <class T>
void destroy(T* first, std::ptrdiff_t n) {
    if constexpr (!std::is_trivially_destructible_v<T>)
        for (; n > 0; --n, ++first) first->~T();
}

// Moves an element into a raw slot; its old slot is raw afterwards.
template <class T>
void relocate(T* to, T* from) noexcept {
    if constexpr (MovesAsBytes<T>) {
        std::memcpy(static_cast<void*>(to), static_cast<const void*>(from), sizeof(T));
    } else {
        static_assert(std::is_nothrow_move_constructible_v<T>,
                      "a list element needs a noexcept move constructor, or to say that it MovesAsBytes");
        ::new (static_cast<void*>(to)) T(std::move(*from));
        from->~T();
    }
}

// The same for a run; the two places may overlap.
template <class T>
void relocate(T* to, T* from, std::ptrdiff_t n) noexcept {
    if (n <= 0 || to == from) return;
    if constexpr (MovesAsBytes<T>) {
        std::memmove(static_cast<void*>(to), static_cast<const void*>(from), std::size_t(n) * sizeof(T));
    } else if (to < from) {
        for (std::ptrdiff_t i = 0; i < n; ++i) relocate(to + i, from + i);
    } else {
        for (std::ptrdiff_t i = n; i-- > 0;) relocate(to + i, from + i);
    }
}

// Raw room for n elements that are on their way; a small one costs no allocation.
template <class T>
class Scratch {
public:
    explicit Scratch(std::ptrdiff_t n) {
        const std::size_t size = std::size_t(n) * sizeof(T);
        if (size <= sizeof near_) return;
        far_ = std::malloc(size);
        if (!far_) throw std::bad_alloc();
    }
    ~Scratch() { std::free(far_); }
    Scratch(const Scratch&) = delete;
    Scratch& operator=(const Scratch&) = delete;

    T* slots() { return static_cast<T*>(far_ ? far_ : near_); }

private:
    void* far_ = nullptr;
    alignas(std::max_align_t) std::byte near_[512];
};

}  // namespace containers
