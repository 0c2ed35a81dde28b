#pragma once

#include <utility>

// Owns one object, and copies the object whenever the pointer is copied.
template <class T>
class TmxSmartPtr {
public:
    using MovesAsBytes = TmxSmartPtr;

    TmxSmartPtr() = default;
    explicit TmxSmartPtr(const T& value) : object_(new T(value)) {}
    explicit TmxSmartPtr(const T* object) : object_(object ? new T(*object) : nullptr) {}  // a copy, too
    TmxSmartPtr(const TmxSmartPtr& other) : TmxSmartPtr(other.object_) {}
    TmxSmartPtr(TmxSmartPtr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    virtual ~TmxSmartPtr() { delete object_; }

    TmxSmartPtr& operator=(const TmxSmartPtr& other) {
        if (this != &other) *this = TmxSmartPtr(other);
        return *this;
    }
    TmxSmartPtr& operator=(TmxSmartPtr&& other) noexcept {
        if (this != &other) delete std::exchange(object_, std::exchange(other.object_, nullptr));
        return *this;
    }

    explicit operator bool() const { return object_; }
    T* get() { return object_; }
    T& operator*() { return *object_; }
    T* operator->() { return object_; }
    const T* get() const { return object_; }
    const T& operator*() const { return *object_; }
    const T* operator->() const { return object_; }

protected:
    T* object_ = nullptr;
};

// The same, and never empty; only one that was moved from is, until it is assigned to.
template <class T>
class TmxStrictSmartPtr : public TmxSmartPtr<T> {
public:
    using MovesAsBytes = TmxStrictSmartPtr;

    TmxStrictSmartPtr() { this->object_ = new T(); }
    explicit TmxStrictSmartPtr(const T& value) : TmxSmartPtr<T>(value) {}
    TmxStrictSmartPtr(const TmxStrictSmartPtr& other) : TmxSmartPtr<T>(other) {
        if (!this->object_) this->object_ = new T();
    }
    TmxStrictSmartPtr(TmxStrictSmartPtr&& other) noexcept = default;

    TmxStrictSmartPtr& operator=(const TmxStrictSmartPtr& other) {
        if (this != &other) *this = TmxStrictSmartPtr(other);
        return *this;
    }
    TmxStrictSmartPtr& operator=(TmxStrictSmartPtr&& other) noexcept {
        std::swap(this->object_, other.object_);
        return *this;
    }
};
